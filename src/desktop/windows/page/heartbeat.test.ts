/*
 * Drives the heartbeat with fake timers through three stretches of a minute: no page, a page that
 * answers at once, and a page that stays silent until it answers late.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createHeartbeat } from './heartbeat';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('tells once when a page stops answering, and when it answers again', () => {
  const told: boolean[] = [];
  let isThere = false;
  const ask = vi.fn();
  const heartbeat = createHeartbeat({ isThere: () => isThere, ask, onChange: (responsive) => told.push(responsive) });
  vi.advanceTimersByTime(60_000);
  expect(ask).not.toHaveBeenCalled();

  isThere = true;
  ask.mockImplementation(() => heartbeat.answered());
  vi.advanceTimersByTime(60_000);
  expect(told).toEqual([]);

  ask.mockReset();
  // The first tick asks, the second reports the silence, and the other ten add nothing.
  vi.advanceTimersByTime(60_000);
  expect(told).toEqual([false]);
  heartbeat.answered();
  expect(told).toEqual([false, true]);
  heartbeat.stop();
});
