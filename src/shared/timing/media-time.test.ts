/*
 * Checks how start, count and rate make the media second: at rate 1.1, ten seconds lead from 30 to
 * 41, but in a loop to 40.
 */
import { expect, it } from 'vitest';
import { absoluteMediaTimeOf } from './media-time';

const trimmed = { startTime: 30, playbackRate: 1.1, loop: false };

it.each([
  ['no slide', null, 10],
  ['a trimmed slide at its own tempo', trimmed, 41],
  ['a loop', { ...trimmed, loop: true }, 40],
  ['a slide without a rate', { ...trimmed, playbackRate: 0 }, 40],
])('finds the media second of %s', (_, slide, mediaSec) =>
  expect(absoluteMediaTimeOf(slide, 10)).toBeCloseTo(mediaSec, 9),
);
