/*
 * Checks `round` at halves on both sides of zero; `toBe` would also notice a negative zero.
 */
import { expect, it } from 'vitest';
import { round } from './rounding';

it.each<[value: number, places: number, rounded: number]>([
  [2.5, 0, 3],
  [-2.5, 0, -2],
  [0.5005, 3, 0.5],
  [0.0015, 3, 0.002],
  [-0.0015, 3, -0.001],
  [-0.0001, 3, 0],
  [60000 / 72, 7, 833.3333333],
])('rounds %s to %i places: %s', (value, places, rounded) => {
  expect(round(value, places)).toBe(rounded);
});
