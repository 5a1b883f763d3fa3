import { type Note, readNotes } from '../notes';
import type { PlayedChord, Score, Section } from '../score';
import type { Part } from './band';

/** What a part plays in a section: steps on the grid, notes written out, and where the choir sings the words. */
export interface Plan {
  readonly steps: readonly Step[];
  readonly written: readonly Note[];
  /** From a beat to another. */
  readonly singing: readonly (readonly [number, number])[];
}

export interface Step {
  readonly lane: string;
  readonly mark: string;
  readonly beat: number;
  readonly length: number;
}

/** Reads "groove*7 fill + crash .": the last name goes on to the section's end. */
export function readPlan(score: Score, beatsPerBar: number, part: Part, section: Section): Plan {
  const steps: Step[] = [];
  const written: Note[] = [];
  const singing: [number, number][] = [];
  const layers = (section.parts?.[part] ?? '').split('+').map((text) => text.trim());
  for (const layer of layers.filter(Boolean)) {
    const names = layer.split(/\s+/).flatMap((word) => {
      const [name = '', times = '1'] = word.split('*');
      return Array.from({ length: Number(times) }, () => name);
    });
    const lanes = new Map<string, { lane: string; mark: string; beat: number; length: number }[]>();
    for (let bar = 0, turn = 0; bar < section.bars; turn += 1) {
      const name = names[Math.min(turn, names.length - 1)] ?? '.';
      const beat = section.beat + bar * beatsPerBar;
      const pattern = name === '.' || name === 'sing' ? {} : score.patterns[part]?.[name];
      if (pattern === undefined) throw new Error(`${score.title}: ${part} has no pattern ${name}`);
      if (name === 'sing') singing.push([beat, beat + beatsPerBar]);
      const rows = typeof pattern === 'string' ? { all: pattern } : pattern;
      if (rows.notes !== undefined) {
        const { notes, end } = readNotes(rows.notes, section.up);
        written.push(...notes.map((note) => ({ ...note, beat: beat + note.beat })));
        bar += Math.max(Math.ceil(end / beatsPerBar - 0.01), 1);
        continue;
      }
      for (const [lane, marks] of Object.entries(rows)) {
        const track = lanes.get(lane) ?? [];
        lanes.set(lane, track);
        const length = beatsPerBar / marks.length;
        for (const [at, mark] of [...marks].entries()) {
          const before = track.at(-1);
          if (mark === '_' && before) before.length += length;
          else if (mark !== '.') track.push({ lane, mark, beat: beat + at * length, length });
        }
      }
      bar += 1;
    }
    steps.push(...[...lanes.values()].flat());
  }
  return { steps: steps.sort((a, b) => a.beat - b.beat), written, singing };
}

export interface Stroke {
  readonly chord: PlayedChord;
  readonly beat: number;
  readonly length: number;
  /** The step itself begins here; otherwise the chord has changed under it. */
  readonly isStruck: boolean;
}

/** A step, cut where the chords beneath it change. */
export function follow({ chordsPlayed }: Section, { beat, length }: Step): Stroke[] {
  const end = beat + length;
  return chordsPlayed
    .filter((chord) => chord.beat < end && chord.beat + chord.length > beat)
    .map((chord) => {
      const from = Math.max(chord.beat, beat);
      const to = Math.min(chord.beat + chord.length, end);
      return { chord, beat: from, length: to - from, isStruck: from === beat };
    });
}
