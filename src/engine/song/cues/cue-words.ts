import { ownMember } from '../../../shared/values/json';

/** What is called for a section of each type; any other type is neither called nor counted. */
const SECTION_WORDS: Readonly<Record<string, string>> = {
  intro: 'Intro',
  verse: 'Verse',
  prechorus: 'PreChorus',
  chorus: 'Chorus',
  bridge: 'Bridge',
  tag: 'Tag',
  outro: 'Outro',
  end: 'End',
  ending: 'Ending',
  instrumental: 'Instrumental',
  interlude: 'Interlude',
  link: 'Link',
  solo: 'Solo',
  refrain: 'Refrain',
  turnaround: 'TurnAround',
  repeats: 'Repeat',
  build: 'Build',
  breakdown: 'Breakdown',
};

/** What is called for a section straight after one of its own type. */
const REPEAT_WORDS = ['Intro', 'Verse', 'PreChorus', 'Chorus', 'Bridge', 'Outro', 'Refrain', 'Solo'].map(repeated);

/** Every word that a voice can have. */
export const PACK_WORDS: readonly string[] = [
  ...Object.values(SECTION_WORDS),
  ...REPEAT_WORDS,
  ...[1, 2, 3, 4].map((beat) => countWord(beat, 4)),
  ...[1, 2, 3, 4, 5, 6].map((beat) => countWord(beat, 6)),
];

/** The words for a section, the first that the voice has being the one to say. */
export function sectionWords(type: string, previousType: string): string[] {
  const word = ownMember(SECTION_WORDS, plainType(type));
  if (word === undefined) return [];
  const again = repeated(word);
  return plainType(type) === plainType(previousType) && REPEAT_WORDS.includes(again) ? [again, word] : [word];
}

/** The number of a beat, as it is said in a song of so many grid beats a bar. */
export function countWord(beat: number, perBar: number): string {
  return `${perBar === 6 ? '6-8' : '4-4'}-${beat}`;
}

function repeated(word: string): string {
  return `Repeat${word}`;
}

/** Packages write "pre-chorus". */
function plainType(type: string): string {
  return type.replaceAll('-', '');
}
