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

/** Plays the steps of a section after those of the one before. */
export type Playing = (section: Section, steps: readonly Step[]) => void;

/** Rows of marks by their lane. */
type Rows = Readonly<Record<string, string>>;

/** Reads "groove*7 fill + crash .": the last name goes on to the section's end. */
export function readPlan(score: Score, beatsPerBar: number, part: Part, section: Section): Plan {
  const steps: Step[] = [];
  const written: Note[] = [];
  const singing: [number, number][] = [];
  for (const names of layersOf(section.parts?.[part] ?? '')) {
    const layer = createLayer(beatsPerBar);
    for (let bar = 0, turn = 0; bar < section.bars; turn += 1) {
      const name = names[Math.min(turn, names.length - 1)] ?? '.';
      const beat = section.beat + bar * beatsPerBar;
      if (name === 'sing') singing.push([beat, beat + beatsPerBar]);
      const rows = rowsOf(score, part, name);
      if (rows.notes === undefined) {
        layer.addBar(rows, beat);
        bar += 1;
      } else {
        const { notes, end } = readNotes(rows.notes, section.up);
        written.push(...notes.map((note) => ({ ...note, beat: beat + note.beat })));
        bar += Math.max(Math.ceil(end / beatsPerBar - 0.01), 1);
      }
    }
    steps.push(...layer.steps());
  }
  return { steps: steps.sort((a, b) => a.beat - b.beat), written, singing };
}

/** The names of the patterns in each layer, each as often as it is played. */
function layersOf(text: string): readonly (readonly string[])[] {
  const layers = text.split('+').map((layer) => layer.trim());
  return layers.filter(Boolean).map((layer) =>
    layer.split(/\s+/).flatMap((word) => {
      const [name = '', times = '1'] = word.split('*');
      return Array.from({ length: Number(times) }, () => name);
    }),
  );
}

function rowsOf({ title, patterns }: Score, part: Part, name: string): Rows {
  if (name === '.' || name === 'sing') return {};
  const pattern = patterns[part]?.[name];
  if (pattern === undefined) throw new Error(`${title}: ${part} has no pattern ${name}`);
  return typeof pattern === 'string' ? { all: pattern } : pattern;
}

/** Lays bars one after the other: a held mark may reach from one into the next. */
function createLayer(beatsPerBar: number) {
  const lanes = new Map<string, { lane: string; mark: string; beat: number; length: number }[]>();
  return {
    steps: (): readonly Step[] => [...lanes.values()].flat(),
    addBar(rows: Rows, beat: number): void {
      for (const [lane, marks] of Object.entries(rows)) {
        const steps = lanes.get(lane) ?? [];
        lanes.set(lane, steps);
        const length = beatsPerBar / marks.length;
        for (const [at, mark] of [...marks].entries()) {
          const before = steps.at(-1);
          if (mark === '_' && before) before.length += length;
          else if (mark !== '.') steps.push({ lane, mark, beat: beat + at * length, length });
        }
      }
    },
  };
}

/** A step, or the part of it over one chord. */
export interface Stroke extends Step {
  readonly chord: PlayedChord;
  /** The step itself begins here; otherwise the chord has changed under it. */
  readonly isStruck: boolean;
}

/** The steps, cut where the chords beneath them change. */
export function follow({ chordsPlayed }: Section, steps: readonly Step[]): readonly Stroke[] {
  return steps.flatMap((step) => {
    const end = step.beat + step.length;
    return chordsPlayed
      .filter((chord) => chord.beat < end && chord.beat + chord.length > step.beat)
      .map((chord) => {
        const beat = Math.max(chord.beat, step.beat);
        const length = Math.min(chord.beat + chord.length, end) - beat;
        return { ...step, chord, beat, length, isStruck: beat === step.beat };
      });
  });
}
