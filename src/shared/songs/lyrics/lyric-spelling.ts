import { type Chorded, transposedWithCapo } from '../../music/song-transposition';
import { respell, type SpellingTable, type SpellLocale } from '../../words/spelling';

/** What spelling changes in a song: the words of its lines. */
export interface Lyrical {
  sections: readonly { lines: readonly { text: string }[] }[];
}

/** The song as every lyric surface draws it: in the key it is played in, under the capo, spelt for the account. */
export function shownSong<Song extends Chorded & Lyrical>(
  song: Song,
  offset: number,
  capoFret: number,
  locale: SpellLocale,
): Song {
  return spelledSong(transposedWithCapo(song, offset, capoFret), locale);
}

/** The song with its lines spelt for the account; the very song where they are drawn as packaged, in British English. */
export function spelledSong<Song extends Lyrical>(song: Song, locale: SpellLocale): Song {
  if (locale !== 'us') return song;
  return {
    ...song,
    sections: song.sections.map((section) => ({
      ...section,
      lines: section.lines.map((line) => ({ ...line, text: spelledLine(line.text, locale) })),
    })),
  };
}

export function spelledLine(text: string, locale: SpellLocale): string {
  return locale === 'us' ? respell(text, LYRIC_UK_TO_US) : text;
}

/**
 * The words of lyrics that are respelt, chosen one by one: a general list would swap storey and story. Each is one word
 * for one word, so that every chord stays above its own.
 */
export const LYRIC_UK_TO_US: SpellingTable = {
  agonise: 'agonize',
  agonised: 'agonized',
  armour: 'armor',
  baptise: 'baptize',
  baptised: 'baptized',
  behaviour: 'behavior',
  cancelled: 'canceled',
  centre: 'center',
  centred: 'centered',
  colour: 'color',
  coloured: 'colored',
  colours: 'colors',
  counsellor: 'counselor',
  counsellors: 'counselors',
  endeavour: 'endeavor',
  favour: 'favor',
  favoured: 'favored',
  favourite: 'favorite',
  favours: 'favors',
  fervour: 'fervor',
  fulfil: 'fulfill',
  fulfilment: 'fulfillment',
  fulfils: 'fulfills',
  glamorise: 'glamorize',
  glamour: 'glamor',
  grey: 'gray',
  harbour: 'harbor',
  honour: 'honor',
  honourable: 'honorable',
  honoured: 'honored',
  honouring: 'honoring',
  honours: 'honors',
  jewelled: 'jeweled',
  jewellery: 'jewelry',
  labelled: 'labeled',
  labour: 'labor',
  labours: 'labors',
  marvellous: 'marvelous',
  mould: 'mold',
  moulded: 'molded',
  moulds: 'molds',
  neighbour: 'neighbor',
  neighbours: 'neighbors',
  odour: 'odor',
  realise: 'realize',
  realised: 'realized',
  realises: 'realizes',
  realising: 'realizing',
  recognise: 'recognize',
  recognised: 'recognized',
  rumour: 'rumor',
  saviour: 'savior',
  saviours: 'saviors',
  sceptre: 'scepter',
  sombre: 'somber',
  splendour: 'splendor',
  sympathise: 'sympathize',
  theatre: 'theater',
  travelled: 'traveled',
  traveller: 'traveler',
  travellers: 'travelers',
  travelling: 'traveling',
  valour: 'valor',
  worshipped: 'worshiped',
  worshipper: 'worshiper',
  worshippers: 'worshipers',
  worshipping: 'worshiping',
};
