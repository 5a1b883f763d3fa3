/** Notes, chords and words as the scores write them. */

export interface Chord {
  readonly symbol: string;
  /** Pitch classes: C is 0. */
  readonly root: number;
  readonly bass: number;
  readonly tones: readonly number[];
}

export interface Note {
  readonly beat: number;
  readonly length: number;
  /** As MIDI counts them. */
  readonly pitches: readonly number[];
}

/** Each name stands at its pitch class. */
const LETTERS = 'C D EF G A B';
export const SHARPS = ['C', 'C#', 'D', 'D#', 'E', 'F', 'F#', 'G', 'G#', 'A', 'A#', 'B'];
export const FLATS = ['C', 'Db', 'D', 'Eb', 'E', 'F', 'Gb', 'G', 'Ab', 'A', 'Bb', 'B'];

const QUALITIES: Readonly<Record<string, readonly number[]>> = {
  '': [0, 4, 7],
  m: [0, 3, 7],
  5: [0, 7],
  6: [0, 4, 7, 9],
  7: [0, 4, 7, 10],
  maj7: [0, 4, 7, 11],
  m7: [0, 3, 7, 10],
  add9: [0, 2, 4, 7],
  sus2: [0, 2, 7],
  sus4: [0, 5, 7],
  '7sus4': [0, 5, 7, 10],
  m7b5: [0, 3, 6, 10],
  dim: [0, 3, 6],
};

export const pitchClassOf = (pitch: number): number => ((pitch % 12) + 12) % 12;

const stepOf = (name: string): number => {
  const accidental = { '#': 1, b: -1 }[name.charAt(1)] ?? 0;
  return LETTERS.indexOf(name.charAt(0)) + accidental;
};

export const readPitchClass = (name: string): number => pitchClassOf(stepOf(name));

/** "C4" is 60. */
export const readPitch = (name: string): number => stepOf(name) + 12 * (Number(name.at(-1)) + 1);

/** A chord moved up by semitones, and spelt by the given names when it moves. */
export function readChord(symbol: string, up = 0, names: readonly string[] = SHARPS): Chord {
  const [, rootName = '', quality = '', bassName] = /^([A-G][#b]?)([^/]*)(?:\/([A-G][#b]?))?$/.exec(symbol) ?? [];
  const steps = QUALITIES[quality];
  if (rootName === '' || !steps) throw new Error(`Unknown chord ${symbol}`);
  const root = pitchClassOf(readPitchClass(rootName) + up);
  const bass = bassName ? pitchClassOf(readPitchClass(bassName) + up) : root;
  const moved = `${names[root]}${quality}${bassName ? `/${names[bass]}` : ''}`;
  return { symbol: up === 0 ? symbol : moved, root, bass, tones: steps.map((step) => pitchClassOf(root + step)) };
}

/**
 * "@-1 .5 D4 G4 2 B4+D5 -": from a beat on, a number sets the length of the notes after it, "-" rests. Answers where
 * they end, too.
 */
export function readNotes(text: string, up = 0): { notes: Note[]; end: number } {
  let beat = 0;
  let length = 1;
  const notes: Note[] = [];
  for (const word of text.split(/\s+/)) {
    if (word.startsWith('@')) beat = Number(word.slice(1));
    else if (/^[\d.]/.test(word)) length = Number(word);
    else {
      if (word !== '-') notes.push({ beat, length, pitches: word.split('+').map((name) => readPitch(name) + up) });
      beat += length;
    }
  }
  return { notes, end: beat };
}

export interface Words {
  readonly text: string;
  /** Each with its word, and how many notes it is sung on. */
  readonly syllables: readonly { readonly word: number; readonly notes: number }[];
  /** Each over a word and its first syllable there; over no word when it comes after the last. */
  readonly chords: readonly { readonly symbol: string; readonly word: number | null; readonly syllable: number }[];
}

/** "[G]Lan-terns on the hill-side": a syllable a note, "_" for each further note, chords where they change. */
export function readWords(line: string): Words {
  const words: string[] = [];
  const syllables: { word: number; notes: number }[] = [];
  const chords: { symbol: string; word: number; syllable: number }[] = [];
  for (const token of line.split(/\s+/)) {
    let word = '';
    for (const piece of token.split(/(\[[^\]]+\])/)) {
      if (piece.startsWith('[')) {
        chords.push({ symbol: piece.slice(1, -1), word: words.length, syllable: syllables.length });
        continue;
      }
      for (const syllable of piece.split('-').filter(Boolean)) {
        word += syllable.replaceAll('_', '');
        syllables.push({ word: words.length, notes: syllable.split('_').length });
      }
    }
    if (word) words.push(word);
  }
  return {
    text: words.join(' '),
    syllables,
    chords: chords.map((chord) => ({ ...chord, word: chord.word < words.length ? chord.word : null })),
  };
}
