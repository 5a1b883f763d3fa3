/*
 * Runs the activity indicator on a fake clock, which moves the timers and Date.now together, and
 * records what a subscriber hears.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createNetworkStatus } from './network-status';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('shows work for half a second at least, whoever does it, and tells only changes', () => {
  const status = createNetworkStatus();
  const told: boolean[] = [];
  status.subscribe(() => told.push(status.getStatus().hasActivity));

  status.startActivity();
  vi.advanceTimersByTime(100);
  status.stopActivity();
  status.stopActivity();
  // Shown at 0 and stopped at 100, the activity is held for the remaining 400 ms, so 399 falls
  // just short.
  vi.advanceTimersByTime(399);
  expect(told).toEqual([true]);
  vi.advanceTimersByTime(1);
  expect(told).toEqual([true, false]);

  status.setRemoteActivity(true);
  status.startActivity();
  status.stopActivity();
  // 800 ms outlasts the minimum of 500, so the end is told at once, without a hold.
  vi.advanceTimersByTime(800);
  status.setRemoteActivity(false);
  expect(told).toEqual([true, false, true, false]);
});
