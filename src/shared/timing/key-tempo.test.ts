/*
 * Checks that tempo per cents survive the way to a rate and back, and that the written-out key
 * limits agree with the list.
 */
import { expect, it } from 'vitest';
import {
  KEY_OFFSET_MAX,
  KEY_OFFSET_MIN,
  KEY_OFFSETS,
  PLAYBACK_RATE_MAX,
  PLAYBACK_RATE_MIN,
  playbackRateOf,
  TEMPO_PERCENT_MAX,
  TEMPO_PERCENT_MIN,
  tempoPercentOf,
} from './key-tempo';

it('reads every rate back as the per cent it was made from', () => {
  const percents = Array.from({ length: 21 }, (_, step) => TEMPO_PERCENT_MIN + step);
  expect(percents.at(-1)).toBe(TEMPO_PERCENT_MAX);
  expect(percents.map((percent) => tempoPercentOf(playbackRateOf(percent)))).toEqual(percents);
});

// 0.93 comes out as about -6.999999999999995 before rounding. `toBe` tells 0 from -0, so a rate a
// hair under 1 has to read as plain 0.
it.each([
  [0.93, -7],
  [0.92, -8],
  [1.09, 9],
  [PLAYBACK_RATE_MAX, 10],
  [PLAYBACK_RATE_MIN, -10],
  [1.0000000004, 0],
  [0.9999999996, 0],
])('reads the stored rate %d as %d per cent', (rate, percent) => expect(tempoPercentOf(rate)).toBe(percent));

it('offers every key between the limits', () => {
  expect([KEY_OFFSETS[0], KEY_OFFSETS.at(-1)]).toEqual([KEY_OFFSET_MIN, KEY_OFFSET_MAX]);
});
