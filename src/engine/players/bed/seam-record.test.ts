/*
 * Records two seams over the same pair of elements and closes one early, the other after a stall.
 * Fake timers move the clock by exact amounts, so the times can be compared to the millisecond.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { recordSeam } from './seam-record';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * An event target with two numbers is enough, as the record reads nothing else of an element.
 */
function createElement(facts: { currentTime: number; duration: number }) {
  return Object.assign(new EventTarget(), facts);
}

it('tells a track that stalls until the one before has run out from one that came in time', () => {
  const leaving = createElement({ currentTime: 194.004, duration: 200 });
  const arriving = createElement({ currentTime: 0, duration: 100 });
  const inTime = recordSeam(leaving, arriving, 4);
  const stalled = recordSeam(leaving, arriving, 4);
  vi.advanceTimersByTime(50);
  arriving.dispatchEvent(new Event('playing'));
  const facts = { fadeSeconds: 4, waitedFor: 'playing', outgoingDuration: 200, outgoingDurationAtSettle: 200 };
  expect(inTime.close()).toEqual({
    ...facts,
    playToPlayingMs: 50,
    outgoingEndedBeforeIncomingPlaying: false,
    worstTickGapMs: 0,
    outgoingCurrentTime: 194,
    outgoingCurrentTimeAtSettle: 194,
  });

  // Together with the first 50 ms this makes 6 seconds, the rest of the track from 194 to 200.
  // `playing` comes again at 7000 ms and replaces the earlier 50, so the end now lies before it.
  vi.advanceTimersByTime(5950);
  leaving.currentTime = 200;
  leaving.dispatchEvent(new Event('ended'));
  vi.advanceTimersByTime(1000);
  arriving.dispatchEvent(new Event('playing'));
  arriving.dispatchEvent(new Event('timeupdate'));
  expect(stalled.close()).toEqual({
    ...facts,
    playToPlayingMs: 7000,
    outgoingEndedBeforeIncomingPlaying: true,
    worstTickGapMs: 7000,
    outgoingCurrentTime: 200,
    outgoingCurrentTimeAtSettle: 200,
  });
});
