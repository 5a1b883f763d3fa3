/*
 * Turns the song's lines into notes for the lead or the choir. The lead sings the tune itself and
 * gets vibrato on long notes, while the choir takes the voices stored with each line. Both shorten
 * and soften a line's last note.
 */
import type { Line, Section, SungNote } from '../score';
import type { Plan } from './plan';
import type { Stage } from './stage';

/** The lead has the tune; the choir the lower voices where it is told to sing, and the answers in brackets. */
export function sing(stage: Stage, section: Section, singing: Plan['singing']): void {
  const { part, play } = stage;
  for (const line of section.lines) {
    const isAnswer = line.text.startsWith('(');
    // The lead leaves an answer in brackets to the choir only if the section has a choir part.
    const isSung = part === 'lead' ? !(isAnswer && section.parts?.choir) : isWithin(singing, line);
    if (!isSung) continue;
    for (const note of line.notes) {
      const isLast = note === line.notes.at(-1);
      const length = note.length * (isLast ? 0.94 : 0.985);
      const weight = (isLast ? 0.95 : 1) * (note.length >= 2 ? 1.03 : 1);
      const pitches = part === 'lead' ? [note.pitch] : choirPitches(line, note, isAnswer);
      for (const pitch of pitches) play(section, note.beat, length, pitch, weight);
      if (part === 'lead') bloom(stage, note.beat, length);
    }
  }
}

function isWithin(singing: Plan['singing'], { start, end }: Line): boolean {
  // The line's middle decides, so one that starts slightly before the range still counts.
  const middle = (start + end) / 2;
  return singing.some(([from, to]) => middle >= from && middle < to);
}

function choirPitches({ choir }: Line, { pitch, index }: SungNote, isAnswer: boolean): readonly number[] {
  // A voice may have no note at this index and is then silent.
  const voices = choir.map((voice) => voice[index] ?? null).filter((voice) => voice !== null);
  return isAnswer ? [...voices, pitch] : voices;
}

const VIBRATO = [0, 0, 12, 26, 34, 30, 18, 0];

/** A long note gets some vibrato, then less. */
function bloom({ secondOf, move }: Stage, beat: number, length: number): void {
  const from = secondOf(beat);
  const to = secondOf(beat + length);
  if (to - from <= 0.7) return;
  // Eight moves at even distances, the last at the note's end with depth 0, so nothing carries
  // over. A note of 1.4 seconds gets one every 0.2.
  for (const [step, depth] of VIBRATO.entries()) move(from + ((to - from) * step) / 7, 1, depth);
}
