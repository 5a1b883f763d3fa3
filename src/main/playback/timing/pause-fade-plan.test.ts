/*
 * Checks the length and start of the fade to black before a hold.
 */
import { expect, it } from 'vitest';
import { pauseFadePlan, pauseWindowStartSec } from './pause-fade-plan';

// Undefined falls back to an endless remainder, leaving 2 seconds or the slide's length as the
// limit: 1.5 fades from 0.
it.each([
  ['a slide armed at its start', 10, undefined, 2, 8],
  ['a slide with a second left', 10, 1, 1, 9],
  ['a slide with nothing left', 10, 0, 0, 10],
  ['a short slide', 1.5, undefined, 1.5, 0],
])('fades %s to black by its end', (_, lengthSec, remainingSec, durationSec, startSec) => {
  expect(pauseFadePlan(lengthSec, remainingSec)).toEqual({ durationSec, startSec });
});

it('opens its window where an early fade would begin', () => {
  expect([10, 1.5, Number.POSITIVE_INFINITY].map(pauseWindowStartSec)).toEqual([8, 0, null]);
});
