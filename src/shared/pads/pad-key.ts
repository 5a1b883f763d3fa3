import { keyMode, keyToPitchClass, relativeMajorPitchClass, transposeKey, wrap } from '../music/music-key';

/** The catalogue's one name for the pad at each pitch, from C. */
export const PUBLISHED_PAD_KEYS = ['C', 'C#', 'D', 'Eb', 'E', 'F', 'F#', 'G', 'Ab', 'A', 'Bb', 'B'] as const;

/**
 * The pad that a slide's key plays, by its name in the first list that has one at that pitch. Pads are major, so a minor
 * key plays its relative major's; a transposed slide plays another pad, and only a song that is moved while it plays moves
 * its own. A list is read only when those before it have no answer: reading one may load a catalogue.
 */
export function computeEffectivePadKey(
  stored: string | null,
  offset: number | null,
  ...lists: readonly Iterable<string>[]
): string | null {
  const own = relativeMajorPitchClass(stored);
  if (own === null) return stored;
  const semitones = Math.trunc(offset || 0);
  const pitch = wrap(own + semitones, 12);
  for (const list of lists) {
    const found = nameAt(pitch, list, semitones === 0 ? stored : null);
    if (found !== null) return found;
  }
  if (keyMode(stored) === 'minor') return PUBLISHED_PAD_KEYS[pitch] ?? null;
  return semitones === 0 ? stored : (transposeKey(stored, semitones) ?? stored);
}

/** By how many semitones a slide's key is moved where it plays this pad; null when either has no pitch. */
export function offsetOfPad(stored: string | null, padKey: string | null): number | null {
  const own = relativeMajorPitchClass(stored);
  const pad = relativeMajorPitchClass(padKey);
  return own === null || pad === null ? null : wrap(pad - own + 6, 12) - 6;
}

/** The list's name for a pitch: of two the one that is preferred, else the first. */
function nameAt(pitch: number, list: Iterable<string>, preferred: string | null): string | null {
  let first: string | null = null;
  for (const name of list) {
    if (keyToPitchClass(name) !== pitch) continue;
    if (preferred === null || name === preferred) return name;
    first ??= name;
  }
  return first;
}
