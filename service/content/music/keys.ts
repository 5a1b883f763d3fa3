import { pitchClassOf, readPitchClass } from '../songs/notes';

/** The one name of each pitch class by which the application finds a pad. */
export const PAD_KEYS = ['C', 'C#', 'D', 'Eb', 'E', 'F', 'F#', 'G', 'Ab', 'A', 'Bb', 'B'] as const;
export type PadKey = (typeof PAD_KEYS)[number];

/** The major key with the same notes. */
export function padKeyOf(key: string): PadKey {
  const root = readPitchClass(key) + (key.endsWith('m') ? 3 : 0);
  return PAD_KEYS[pitchClassOf(root)] ?? 'C';
}
