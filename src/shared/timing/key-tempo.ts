import { round } from '../values/rounding';

/** How far a slide's key and tempo can be moved. Each caller holds its own values to these limits. */

/** Semitones, in the order a control offers them. */
export const KEY_OFFSETS = [-2, -1, 0, 1, 2] as const;
export const KEY_OFFSET_MIN = -2;
export const KEY_OFFSET_MAX = 2;

/** Whole per cent from the recording. */
export const TEMPO_PERCENT_MIN = -10;
export const TEMPO_PERCENT_MAX = 10;

// Written out: computed from the per cents, they could differ in the last bit from the rates that are stored.
export const PLAYBACK_RATE_MIN = 0.9;
export const PLAYBACK_RATE_MAX = 1.1;

export function playbackRateOf(percent: number): number {
  return 1 + percent / 100;
}

/** A stored rate reads back as the per cent it was made from, though 0.93 sits a hair short of its own. */
export function tempoPercentOf(rate: number): number {
  return round((rate - 1) * 100, 0);
}
