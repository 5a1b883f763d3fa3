import { ownMember } from '../../values/json';
import { capitalised } from '../../values/texts/capitalised';

/** The section types the system names, with their British labels. The set is open: any other type is drawn too. */
const KNOWN_SECTION_TYPES: Readonly<Record<string, string>> = {
  start: 'Start',
  intro: 'Intro',
  verse: 'Verse',
  'pre-chorus': 'Pre-Chorus',
  chorus: 'Chorus',
  bridge: 'Bridge',
  tag: 'Tag',
  instrumental: 'Instrumental',
  interlude: 'Interlude',
  turnaround: 'Turnaround',
  outro: 'Outro',
  ending: 'Ending',
  end: 'End',
  repeats: 'Repeats',
  other: 'Other',
};

/** The label of a section type; an unknown one reads as its words, each with a capital. */
export function sectionTypeLabel(type: string): string {
  const key = type.toLowerCase();
  const label = ownMember(KNOWN_SECTION_TYPES, key);
  if (label !== undefined) return label;
  const words = key.split(/[-_\s]+/).filter((word) => word !== '');
  return words.map(capitalised).join(' ') || 'Other';
}
