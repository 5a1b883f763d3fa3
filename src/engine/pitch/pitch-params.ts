/** What the pitch processor does for a key and a tempo. */
export interface PitchParams {
  /** The shift is too small to be heard. */
  readonly bypass: boolean;
  readonly semitones: number;
  /** Keeps voices natural in another key; a tempo's own shift takes the formants back to where they were recorded. */
  readonly formantScale: number;
}

const BYPASS_SEMITONES = 0.0001;

/** The one shift that takes back what the rate does to the pitch, and adds the whole semitones of the key. */
export function pitchParamsFor(keyOffset: number, playbackRate: number): PitchParams {
  const key = Math.trunc(keyOffset);
  const semitones = key - 12 * Math.log2(playbackRate || 1);
  return {
    bypass: Math.abs(semitones) < BYPASS_SEMITONES,
    semitones,
    formantScale: pitchScaleOf(-key),
  };
}

export function pitchScaleOf(semitones: number): number {
  return 2 ** (semitones / 12);
}
