import { FLAT_NAMES, rootSpelling, SHARP_NAMES, transposeKey, wrap } from './music-key';

/** A song's move to another key: the key it lands in, and how each of its chord symbols reads there. */
export interface KeyMove {
  readonly landingKey: string;
  chord(symbol: string): string;
}

/**
 * The move of a song written in `key` by whole semitones; null when nothing moves. Every note goes by the same number
 * of semitones and of letters, so a third stays a third and a flat-side chord stays on the flat side.
 */
export function transposition(key: unknown, offset: number): KeyMove | null {
  const songRoot = rootSpelling(key);
  const landingKey = transposeKey(key, offset);
  if (offset === 0 || songRoot === null || landingKey === null) return null;
  const letterShift = letterIndex(landingKey) - letterIndex(songRoot);

  /** Moves the note that leads a text and keeps the rest; null when no note leads it. */
  function moved(text: string): string | null {
    const note = /^([A-G])([#b]?)/.exec(text);
    if (note === null) return null;
    const [name, letter = '', accidental = ''] = note;
    const from = letterIndex(letter);
    const pitchClass = wrap(naturalPitchClass(from) + (ACCIDENTAL_SEMITONES[accidental] ?? 0) + offset, 12);
    return spellNote(pitchClass, wrap(from + letterShift, 7)) + text.slice(name.length);
  }

  return {
    landingKey,
    chord(symbol) {
      const slash = symbol.indexOf('/');
      if (slash === -1) return moved(symbol) ?? symbol;
      const head = moved(symbol.slice(0, slash));
      const bass = symbol.slice(slash + 1);
      return head === null ? symbol : `${head}/${moved(bass) ?? bass}`;
    },
  };
}

const LETTERS = 'CDEFGAB';
const NATURAL_PITCH_CLASSES: readonly number[] = [0, 2, 4, 5, 7, 9, 11];
const ACCIDENTAL_SEMITONES: Readonly<Record<string, number>> = { '#': 1, b: -1 };

const letterIndex = (name: string) => LETTERS.indexOf(name.charAt(0));
const naturalPitchClass = (letter: number) => NATURAL_PITCH_CLASSES[letter] ?? 0;

/** Names a pitch on the given letter, or by its plain name where that letter would need a double accidental. */
function spellNote(pitchClass: number, letter: number): string {
  const accidental = wrap(pitchClass - naturalPitchClass(letter) + 6, 12) - 6;
  if (accidental >= 2) return SHARP_NAMES[pitchClass] ?? '';
  if (accidental <= -2) return FLAT_NAMES[pitchClass] ?? '';
  if (accidental === 0) return LETTERS.charAt(letter);
  return LETTERS.charAt(letter) + (accidental === 1 ? '#' : 'b');
}
