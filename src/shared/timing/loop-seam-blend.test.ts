/*
 * Checks both ways in which a loop's laps cross, and the move of a single level along the same
 * curves. Progress below 0 and above 1 is included, since the gains hold at their ends.
 */
import { expect, it } from 'vitest';
import { equalPower } from './equal-power';
import { loopSeamGains } from './loop-seam-blend';

it.each([-0.5, 0, 0.25, 0.5, 0.75, 1, 1.5])('sums to one lap at %d of a seam', (progress) => {
  const gain = loopSeamGains('equal-gain', progress);
  expect(gain.incoming).toBe(Math.min(1, Math.max(0, progress)));
  // Quarters are exact in binary, so this sum needs no tolerance; the squared sines and cosines
  // below do.
  expect(gain.outgoing + gain.incoming).toBe(1);
  const power = loopSeamGains('equal-power', progress);
  expect(power.outgoing ** 2 + power.incoming ** 2).toBeCloseTo(1, 12);
});

it('lets the incoming lap rise on a sine at equal power', () => {
  expect(loopSeamGains('equal-power', 0.25).incoming).toBeCloseTo(0.382683, 6);
  expect(loopSeamGains('equal-power', 2)).toEqual(loopSeamGains('equal-power', 1));
});

// Rising from 0.25 to 1, halfway is 0.25 + 0.75 × sin 45° = 0.7803; falling from 0.5 to 0, a
// quarter is 0.5 × cos 22.5° = 0.4619.
it.each([
  [0, 1, 0.5, Math.SQRT1_2],
  [0.25, 1, 0, 0.25],
  [0.25, 1, 0.5, 0.7803301],
  [0.5, 0, 0.25, 0.4619398],
  [1, 0.2, 0.75, 0.5061467],
])('moves a level from %d to %d: at %d it is %d', (from, to, progress, level) =>
  expect(equalPower(from, to, progress)).toBeCloseTo(level, 7),
);

it('arrives exactly', () => expect([equalPower(0.8, 0.3, 1), equalPower(0.25, 1, 1)]).toEqual([0.3, 1]));
