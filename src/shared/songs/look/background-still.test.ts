/*
 * Checks how the still of a background video is sized and at which second it is taken, including
 * videos and clips with unusable numbers.
 */
import { expect, it } from 'vitest';
import { backgroundStillSize, backgroundStillTime } from './background-still';

it.each([
  [1920, 1080, 960, 540],
  [3840, 2160, 960, 540],
  [640, 360, 640, 360],
  [1080, 1920, 304, 540],
  [2560, 720, 960, 270],
  [100_000, 10, 960, 1],
])('draws a video of %d × %d at %d × %d', (width, height, stillWidth, stillHeight) =>
  expect(backgroundStillSize({ width, height })).toEqual({ width: stillWidth, height: stillHeight }),
);

it.each([
  [0, 1080],
  [1920, Number.NaN],
])('has no still of a video of %d × %d', (width, height) => expect(backgroundStillSize({ width, height })).toBeNull());

// An unknown length, NaN or infinity isn't a short clip, so the still stays at one second.
it.each([
  [34, 1],
  [1, 0],
  [0, 0],
  [null, 1],
  [Number.NaN, 1],
  [Number.POSITIVE_INFINITY, 1],
])('takes the still of a clip of %j s at %d', (lengthSec, at) => expect(backgroundStillTime(lengthSec)).toBe(at));
