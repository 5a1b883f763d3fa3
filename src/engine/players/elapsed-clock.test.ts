/*
 * Sets the time by hand from 5000 ms, so that a clock that took `now` itself for the played time
 * would be found out.
 */
import { expect, it } from 'vitest';
import { createElapsedClock } from './elapsed-clock';

function clockAt() {
  const time = { ms: 5000 };
  return { time, clock: createElapsedClock(() => time.ms) };
}

it('counts only the time that it runs', () => {
  const { time, clock } = clockAt();
  expect([clock.running, clock.currentSec]).toEqual([false, 0]);

  clock.start(12);
  time.ms += 3000;
  // Resuming a running clock must not move its start, or the 3 seconds would be lost.
  clock.resume();
  expect([clock.running, clock.currentSec]).toEqual([true, 15]);

  clock.pause();
  time.ms += 60_000;
  // A second pause a minute later still finds 15.
  clock.pause();
  expect([clock.running, clock.currentSec]).toEqual([false, 15]);

  clock.resume();
  time.ms += 500;
  expect(clock.currentSec).toBe(15.5);
});

it('starts anew while it runs, and never before 0', () => {
  const { time, clock } = clockAt();
  clock.start(8);
  time.ms += 1000;
  clock.start(-3);
  time.ms += 250;
  // The new start drops the 9 seconds reached so far, and -3 counts as 0.
  expect(clock.currentSec).toBe(0.25);
});
