/*
 * Checks which toasts stand and for how long, on a fake clock. The store and its timers belong to
 * the module, so each test's leftovers are dismissed before the next.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { dismissToast, holdToasts, pauseToast, resumeToast, showToast, toasts } from './toasts';

const shown = () => toasts.getState().map(({ message }) => message);

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  for (const { id } of toasts.getState()) dismissToast(id);
  vi.useRealTimers();
});

it('holds five, the newest last, and one of an id', () => {
  for (const message of ['1', '2', '3', '4', '5']) showToast('info', message, { id: message });
  // A replaced toast moves to the newest place, so '6' then pushes out '1'.
  showToast('success', '2 again', { id: '2' });
  expect(shown()).toEqual(['1', '3', '4', '5', '2 again']);
  showToast('info', '6');
  expect(shown()).toEqual(['3', '4', '5', '2 again', '6']);
  vi.advanceTimersByTime(3000);
  expect(shown()).toEqual([]);
});

it('stands for its whole time again once nobody reads it any more, and for ever when it was told to', () => {
  const id = showToast('info', 'read');
  showToast('info', 'stays', { id: 'stays', duration: 0 });
  vi.advanceTimersByTime(2900);
  // Paused 100 ms before its end, it gets the full 3000 ms on resuming, not the rest.
  pauseToast(id);
  vi.advanceTimersByTime(1000);
  resumeToast(id);
  resumeToast('stays');
  vi.advanceTimersByTime(2999);
  expect(shown()).toEqual(['read', 'stays']);
  vi.advanceTimersByTime(1);
  expect(shown()).toEqual(['stays']);
});

it('stands for its whole time once all that were held are let go', () => {
  showToast('info', 'before');
  vi.advanceTimersByTime(2000);
  const letGo = holdToasts();
  // Raised while held, it gets no timer until letGo, and then ends together with 'before'.
  showToast('info', 'meanwhile');
  vi.advanceTimersByTime(60_000);
  letGo();
  vi.advanceTimersByTime(2999);
  expect(shown()).toEqual(['before', 'meanwhile']);
  vi.advanceTimersByTime(1);
  expect(shown()).toEqual([]);
});
