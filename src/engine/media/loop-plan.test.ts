/*
 * Checks when laps of a loop cross, for how long, and when they are cut instead.
 */
import { expect, it } from 'vitest';
import { loopFadePlan, seamThreshold } from './loop-plan';

// A lap of 6.6 leaves (6.6 − 0.5 − 0.1) / 2 = 3 seconds, and a fade must be shorter than that. An
// unknown length compares as false, so the fade stays.
it.each([
  ['the configured fade', 10, 3, 3],
  ['a cut when no fade is configured', 10, 0, 0],
  ['a cut for a fade that is no number', 10, Number.NaN, 0],
  ['a cut for a lap without room for two fades', 6, 3, 0],
  ['a cut for a lap with exactly their room', 6.6, 3, 0],
  ['the configured fade while the length is unknown', Number.NaN, 2, 2],
])('plans %s', (_, lapSec, configuredSec, fadeSec) => {
  expect(loopFadePlan(lapSec, configuredSec)).toBe(fadeSec);
});

it('begins a seam half a second before the fade would have to, and never before the media', () => {
  expect([seamThreshold(10, 3), seamThreshold(10, 0), seamThreshold(1, 3)]).toEqual([6.5, 9.5, 0]);
});
