import type { Section, Song } from './score';

/** One click of the recording's cue track. */
export interface Click {
  readonly beat: number;
  readonly tone: keyof typeof CLICK_HERTZ;
}

/** A section's name, spoken in the bar before it. */
export interface Call {
  readonly word: string;
  readonly beat: number;
  readonly section: Section;
}

export const CLICK_HERTZ = { low: 1000, high: 1500 };
/** The longest that a call takes. */
export const CALL_SEC = 1;

/** A click on every beat, high on each downbeat. */
export function clicksOf({ sections, beatsPerBar }: Song): Click[] {
  const beats = sections.at(-1)?.beat ?? 0;
  return Array.from({ length: beats }, (_, beat) => ({ beat, tone: beat % beatsPerBar === 0 ? 'high' : 'low' }));
}

/** The recording begins with its first section, so nothing comes before that one to be spoken in. */
export function callsOf({ sections, beatsPerBar }: Song): Call[] {
  return sections
    .filter(({ type, beat }) => type !== 'end' && beat >= beatsPerBar)
    .map((section) => ({ word: section.type, beat: section.beat - beatsPerBar, section }));
}
