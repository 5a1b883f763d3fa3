/*
 * Checks the shift and the formant scale for pairs of key and rate, where the formant scale
 * follows the key alone.
 */
import { expect, it } from 'vitest';
import { pitchParamsFor } from './pitch-params';

// A key of 1.7 counts as 1, and a rate of 0 or NaN as 1.
it.each([
  [0, 1, 0, 1, true],
  [0, 0, 0, 1, true],
  [0, Number.NaN, 0, 1, true],
  [2, 1, 2, 0.8908987181403393, false],
  [1.7, 1, 1, 0.9438743126816935, false],
  [-1.7, 1, -1, 1.0594630943592953, false],
  [0, 1.00001, -0.00017312, 1, false],
  [0, 1.1, -1.6500422849992202, 1, false],
  [-1, 0.9, 0.8240371213405995, 1.0594630943592953, false],
  [2, 1.1, 0.34995771500077977, 0.8908987181403393, false],
])('shifts key %f at rate %f by %f semitones', (key, rate, semitones, formantScale, bypass) => {
  expect(pitchParamsFor(key, rate)).toEqual({
    bypass,
    semitones: expect.closeTo(semitones, 8),
    formantScale: expect.closeTo(formantScale, 12),
  });
});
