import type { Section } from '../score';
import type { Plan } from './plan';
import type { Stage } from './stage';

/** The lead has the tune; the choir the lower voices where it is told to sing, and the answers in brackets. */
export function sing({ part, play, move, secondOf }: Stage, section: Section, singing: Plan['singing']): void {
  for (const line of section.lines) {
    const isAnswer = line.text.startsWith('(');
    const middle = (line.start + line.end) / 2;
    const isSung = singing.some(([from, to]) => middle >= from && middle < to);
    if (part === 'lead' ? isAnswer && section.parts?.choir : !isSung) continue;
    for (const [at, note] of line.notes.entries()) {
      const isLast = at === line.notes.length - 1;
      const length = note.length * (isLast ? 0.94 : 0.985);
      const pitches = part === 'lead' ? [note.pitch] : line.choir.map((voice) => voice[note.index] ?? null);
      if (part === 'choir' && isAnswer) pitches.push(note.pitch);
      const weight = (isLast ? 0.95 : 1) * (note.length >= 2 ? 1.03 : 1);
      for (const pitch of pitches) if (pitch !== null) play(section, note.beat, length, pitch, weight);
      const from = secondOf(note.beat);
      const to = secondOf(note.beat + length);
      if (part !== 'lead' || to - from <= 0.7) continue;
      // A long note blooms: some vibrato, then less.
      for (const [step, depth] of VIBRATO.entries()) move(from + ((to - from) * step) / 7, 1, depth);
    }
  }
}

const VIBRATO = [0, 0, 12, 26, 34, 30, 18, 0];
