/*
 * Moves the clock by hand, so that each gap is exact.
 */
import { expect, it } from 'vitest';
import { createTickGaps } from './tick-gaps';

it('tells the longest time between two ticks, and never that of a pause', () => {
  let now = 0;
  const ticks = createTickGaps(() => now);
  expect(ticks.sinceTickMs()).toBeNull();
  for (const at of [0, 250, 900, 1150]) {
    now = at;
    ticks.tick();
  }
  now = 1200;
  // The gaps are 250, 650 and 250; taking the worst clears it, and 50 ms have passed since 1150.
  expect([ticks.takeWorstMs(), ticks.takeWorstMs(), ticks.sinceTickMs()]).toEqual([650, 0, 50]);
  ticks.rest();
  now = 60_000;
  ticks.tick();
  expect(ticks.takeWorstMs()).toBe(0);
});
