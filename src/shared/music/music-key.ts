import { capitalised } from '../values/texts/capitalised';

/**
 * The one authority on musical keys. A key is free text ("E", "eb minor", "F#maj7"): a root note, then a quality that
 * only decides whether the key is minor. Whatever has no readable root answers null.
 */

/** Every spelling that has a pitch class (C is 0, a semitone is 1), in rising order. */
const PITCH_CLASS_BY_NAME: Readonly<Record<string, number>> = {
  C: 0,
  'B#': 0,
  'C#': 1,
  Db: 1,
  D: 2,
  'D#': 3,
  Eb: 3,
  E: 4,
  Fb: 4,
  F: 5,
  'E#': 5,
  'F#': 6,
  Gb: 6,
  G: 7,
  'G#': 8,
  Ab: 8,
  A: 9,
  'A#': 10,
  Bb: 10,
  B: 11,
  Cb: 11,
};

export const KEYS: readonly string[] = Object.keys(PITCH_CLASS_BY_NAME);

/** The name of each pitch class on the sharp and on the flat side. */
export const SHARP_NAMES: readonly string[] = ['C', 'C#', 'D', 'D#', 'E', 'F', 'F#', 'G', 'G#', 'A', 'A#', 'B'];
export const FLAT_NAMES: readonly string[] = ['C', 'Db', 'D', 'Eb', 'E', 'F', 'Gb', 'G', 'Ab', 'A', 'Bb', 'B'];

// The key on each class whose signature needs the fewest accidentals; six against six goes to the flats.
const MAJOR_KEY_ROOTS = FLAT_NAMES;
const MINOR_KEY_ROOTS: readonly string[] = ['C', 'C#', 'D', 'Eb', 'E', 'F', 'F#', 'G', 'G#', 'A', 'Bb', 'B'];

export type KeyMode = 'major' | 'minor';

export function keyToPitchClass(key: unknown): number | null {
  return PITCH_CLASS_BY_NAME[rootSpelling(key) ?? ''] ?? null;
}

/** Whether the key can be played: its root is one of `KEYS`. */
export function isValidKey(key: unknown): boolean {
  return keyToPitchClass(key) !== null;
}

export function keyMode(key: unknown): KeyMode | null {
  const root = rootSpelling(key);
  if (root === null || typeof key !== 'string') return null;
  const quality = key.slice(root.length).trimStart();
  if (/^maj/i.test(quality)) return 'major';
  // A lone capital "M" means major, a lower-case one minor.
  return quality.startsWith('m') || /^min/i.test(quality) ? 'minor' : 'major';
}

/** The pitch class of the major key that has the same notes. */
export function relativeMajorPitchClass(key: unknown): number | null {
  const pitchClass = keyToPitchClass(key);
  if (pitchClass === null) return null;
  return keyMode(key) === 'minor' ? wrap(pitchClass + 3, 12) : pitchClass;
}

/** The key's single written form: its root as spelt, and "m" when it is minor. */
export function keySpelling(key: unknown): string | null {
  const root = rootSpelling(key);
  if (root === null) return null;
  return keyMode(key) === 'minor' ? `${root}m` : root;
}

/** Names the key some semitones away by its conventional name; a key that doesn't move keeps its own spelling. */
export function transposeKey(key: unknown, offset?: number | null): string | null {
  const pitchClass = keyToPitchClass(key);
  if (pitchClass === null) return null;
  const semitones = Math.trunc(offset || 0);
  if (semitones === 0) return keySpelling(key);
  const minor = keyMode(key) === 'minor';
  const root = (minor ? MINOR_KEY_ROOTS : MAJOR_KEY_ROOTS)[wrap(pitchClass + semitones, 12)];
  if (root === undefined) return null;
  return minor ? `${root}m` : root;
}

/** The root note that leads a key text, its letter in upper case and its accidental as written. */
export function rootSpelling(key: unknown): string | null {
  if (typeof key !== 'string') return null;
  const root = /^[A-G][#b]?/i.exec(key)?.[0];
  return root === undefined ? null : capitalised(root);
}

/** The remainder in 0 to `size` - 1, also of a negative number. */
export function wrap(value: number, size: number): number {
  return ((value % size) + size) % size;
}
