import {
  type Chord,
  FLATS,
  type Note,
  pitchClassOf,
  readChord,
  readNotes,
  readPitch,
  readPitchClass,
  readWords,
  SHARPS,
} from './notes';
import { PARTS, type Part, type Player } from './playing/band';

/** A whole song as it is written down; `content/README.md` explains the writing. */
export interface Score {
  readonly title: string;
  readonly writers: readonly string[];
  readonly about: string;
  readonly key: string;
  readonly bpm: number;
  readonly time: string;
  /** How much of a beat its first half takes; 0.5 when absent. */
  readonly swing?: number;
  /** The length of every beat of a bar that leaves the tempo. */
  readonly tempoChanges?: readonly { readonly bar: number; readonly beatMs: readonly number[] }[];
  /** What an instrument of this song has of its own. */
  readonly band?: Readonly<Partial<Record<Part, Partial<Player>>>>;
  /** In decibels. */
  readonly levels?: Readonly<Partial<Record<Part, number>>>;
  readonly sections: readonly ScoreSection[];
  readonly themes: Readonly<Record<string, Theme>>;
  readonly patterns: Readonly<Partial<Record<Part, Readonly<Record<string, Pattern>>>>>;
}

/** Marks that divide a bar evenly: in one row, in rows by their names, or `notes` written out like a tune. */
export type Pattern = string | Readonly<Record<string, string>>;

export interface ScoreSection {
  readonly id: string;
  readonly type: string;
  readonly label: string;
  readonly theme?: string;
  readonly key?: string;
  readonly bars?: number;
  readonly chords?: string;
  readonly words?: readonly string[];
  /** How hard the band plays, or from where to where. */
  readonly energy?: number | readonly number[];
  readonly parts?: Readonly<Partial<Record<Part, string>>>;
}

export interface Theme {
  readonly chords: string;
  readonly tune?: readonly string[];
  readonly words?: readonly string[];
  readonly choir?: readonly (readonly string[])[];
}

/** A song on its grid of beats, which begins where the recording does. */
export interface Song {
  readonly score: Score;
  readonly beatsPerBar: number;
  /** The beats of one felt pulse. */
  readonly pulse: number;
  /** The bars of Start are counted, not recorded. */
  readonly firstBar: number;
  readonly sections: readonly Section[];
  /** The recording's length: the last chord rings on after the last bar. */
  readonly seconds: number;
  /** The recording's second at a beat. */
  secondOf(beat: number): number;
}

export interface Section extends ScoreSection {
  readonly bar: number;
  readonly bars: number;
  readonly beat: number;
  readonly beats: number;
  readonly chordsPlayed: readonly PlayedChord[];
  readonly lines: readonly Line[];
  /** Semitones above the song's own key. */
  readonly up: number;
  readonly energyFrom: number;
  readonly energyTo: number;
}

export interface PlayedChord extends Chord {
  readonly beat: number;
  readonly length: number;
}

export interface Line {
  readonly text: string;
  readonly start: number;
  readonly end: number;
  readonly notes: readonly SungNote[];
  readonly chords: readonly { readonly beat: number; readonly symbol: string; readonly word: number | null }[];
  /** The lower voices, a pitch for each note of the tune; null rests. */
  readonly choir: readonly (readonly (number | null)[])[];
}

export interface SungNote {
  readonly beat: number;
  readonly length: number;
  readonly pitch: number;
  /** Its place in the written tune. */
  readonly index: number;
}

const TAIL_SEC = 2.5;

export function layOut(score: Score): Song {
  const [beatsPerBar = 4, noteValue = 4] = score.time.split('/').map(Number);
  const firstBar = 1 + (score.sections[0]?.bars ?? 0);
  const secondOf = clockOf(score, { firstBar, beatsPerBar, beatSec: 240 / noteValue / score.bpm });
  let bar = 1;
  const sections = score.sections.map((written) => {
    const section = layOutSection(score, written, { bar, beat: (bar - firstBar) * beatsPerBar, beatsPerBar });
    bar += section.bars;
    return section;
  });
  const seconds = secondOf((bar - firstBar) * beatsPerBar) + TAIL_SEC;
  return { score, beatsPerBar, pulse: score.time === '6/8' ? 3 : 1, firstBar, sections, seconds, secondOf };
}

export const partsOf = ({ sections }: Score): Part[] =>
  PARTS.filter((part) => part === 'lead' || sections.some(({ parts }) => parts?.[part]));

function clockOf(
  { tempoChanges = [] }: Score,
  { firstBar, beatsPerBar, beatSec }: { firstBar: number; beatsPerBar: number; beatSec: number },
): Song['secondOf'] {
  const measured = tempoChanges.flatMap(({ bar, beatMs }) =>
    beatMs.map((ms, at) => ({ beat: (bar - firstBar) * beatsPerBar + at, sec: ms / 1000 })),
  );
  return (beat) => {
    let time = beat * beatSec;
    for (const { beat: at, sec } of measured) time += Math.min(Math.max(beat - at, 0), 1) * (sec - beatSec);
    return time;
  };
}

interface Place {
  readonly bar: number;
  readonly beat: number;
  readonly beatsPerBar: number;
}

function layOutSection(score: Score, written: ScoreSection, place: Place): Section {
  const { bar, beat, beatsPerBar } = place;
  const theme = score.themes[written.theme ?? ''];
  const key = written.key ?? score.key;
  const up = pitchClassOf(readPitchClass(key) - readPitchClass(score.key) + 5) - 5;
  const names = /b|F(?!#)/.test(key) ? FLATS : SHARPS;
  const chordBars = (written.chords ?? theme?.chords ?? '').split('|').filter((text) => text.trim() !== '');
  const bars = written.bars ?? chordBars.length;
  const energy = [written.energy ?? 0.5].flat();
  const lines = (written.words ?? theme?.words ?? []).map((text, at) =>
    layOutLine(text, {
      tune: readNotes(theme?.tune?.[at] ?? '-', up).notes,
      choir: theme?.choir?.[at] ?? [],
      beat,
      up,
      names,
      where: `${score.title}, ${written.id}`,
    }),
  );
  return {
    ...written,
    bar,
    bars,
    beat,
    beats: bars * beatsPerBar,
    chordsPlayed: layOutChords(chordBars, place, up, names),
    lines,
    up,
    energyFrom: energy[0] ?? 0.5,
    energyTo: energy[1] ?? energy[0] ?? 0.5,
  };
}

/** The chords of a bar share it evenly; a "." prolongs the one before it. */
function layOutChords(bars: readonly string[], { beat, beatsPerBar }: Place, up: number, names: readonly string[]) {
  const chords: (Chord & { beat: number; length: number })[] = [];
  for (const [bar, text] of bars.entries()) {
    const slots = text.trim().split(/\s+/);
    const length = beatsPerBar / slots.length;
    for (const [at, symbol] of slots.entries()) {
      const before = chords.at(-1);
      if (symbol === '.' && before) before.length += length;
      else chords.push({ ...readChord(symbol, up, names), beat: beat + bar * beatsPerBar + at * length, length });
    }
  }
  return chords;
}

interface Setting {
  readonly tune: readonly Note[];
  readonly choir: readonly string[];
  readonly beat: number;
  readonly up: number;
  readonly names: readonly string[];
  readonly where: string;
}

function layOutLine(text: string, { tune, choir, beat, up, names, where }: Setting): Line {
  const words = readWords(text);
  const sung: { beat: number; length: number; pitch: number; index: number }[] = [];
  let next = 0;
  for (const { notes } of words.syllables) {
    const under = tune.slice(next, next + notes);
    if (under.length < notes) throw new Error(`${where}: too few notes for "${words.text}"`);
    for (const [at, note] of under.entries()) {
      const pitch = note.pitches[0] ?? 0;
      const last = sung.at(-1);
      // A slur on one pitch is one long note.
      if (at > 0 && last?.pitch === pitch) last.length += note.length;
      else sung.push({ beat: beat + note.beat, length: note.length, pitch, index: next + at });
    }
    next += notes;
  }
  const [first, last] = [sung[0], sung.at(-1)];
  if (next !== tune.length || !first || !last) throw new Error(`${where}: too many notes for "${words.text}"`);

  const end = last.beat + last.length;
  const chords = words.chords.map(({ symbol, word, syllable }) => {
    const notesBefore = words.syllables.slice(0, syllable).reduce((sum, { notes }) => sum + notes, 0);
    const over = word === null ? end - beat : (tune[notesBefore]?.beat ?? 0);
    return { beat: beat + over, symbol: readChord(symbol, up, names).symbol, word };
  });
  const voices = choir.map((voice) => voice.split(/\s+/).map((name) => (name === '-' ? null : readPitch(name) + up)));
  return { text: words.text, start: first.beat, end, notes: sung, chords, choir: voices };
}
