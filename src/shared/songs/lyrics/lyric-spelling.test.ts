/*
 * Checks three levels of spelling: which locale an account's country gives, how one line is
 * respelt, and how a whole song comes out. Strings are compared exactly because spacing, capitals
 * and apostrophes have to survive the swap. The song cases rely on the full band fixture and go
 * through transposition before spelling.
 */
import { describe, expect, it } from 'vitest';
import { localeForCountry, respell } from '../../words/spelling';
import { fullBandSong } from '../package/fixtures/full-band';
import { LYRIC_UK_TO_US, shownSong, spelledLine, spelledSong } from './lyric-spelling';

// GB counts in either case but isn't trimmed: ' GB' reads American, as do null and a number.
it.each<[country: unknown, locale: string]>([
  ['GB', 'uk'],
  ['gb', 'uk'],
  ['US', 'us'],
  ['AU', 'us'],
  [' GB', 'us'],
  ['', 'us'],
  [null, 'us'],
  [44, 'us'],
])('an account in %j reads %s English', (country, locale) => {
  expect(localeForCountry(country)).toBe(locale);
});

describe('a sung line', () => {
  it.each([
    ['Beautiful Saviour, wonderful Counsellor', 'Beautiful Savior, wonderful Counselor'],
    ['HONOUR AND GLORY', 'HONOR AND GLORY'],
    ["my Saviour's love, my Saviour’s love", "my Savior's love, my Savior’s love"],
    ['  Marvellous   grace ', '  Marvelous   grace '],
    ['worshippers-all', 'worshipers-all'],
    ['hoNour', 'honor'],
    ['dishonoured and unrealised, authorised', 'dishonoured and unrealised, authorised'],
    ["Thy pow'r o'er thee, constructor", "Thy pow'r o'er thee, constructor"],
    ['', ''],
  ])('%j reads %j in America', (written, american) => {
    // Only whole words match, so 'dishonoured' stays although 'honoured' is in the table.
    expect(spelledLine(written, 'us')).toBe(american);
    expect([spelledLine(written, 'uk'), spelledLine(written, null)]).toEqual([written, written]);
  });

  it('knows 67 words, none of which is an American spelling of another', () => {
    const rows = Object.entries(LYRIC_UK_TO_US);
    expect(rows).toHaveLength(67);
    for (const [british, american] of rows) {
      expect(american).toMatch(/^[a-z]+$/);
      // The second pass would alter a result that was itself a key of the table.
      expect(spelledLine(spelledLine(british, 'us'), 'us')).toBe(american);
    }
  });

  it('keeps a word whose entry is empty', () => {
    expect(respell('Colour', { colour: '' })).toBe('Colour');
  });
});

describe('a shown song', () => {
  it('is moved, written for the capo and spelt', () => {
    const shown = shownSong(fullBandSong, 2, 0, 'us');
    const chorus = shown.sections.find((section) => section.id === 'chorus');
    expect(shown.key).toBe('A');
    expect(chorus?.lines.map((line) => line.text)).toEqual([
      'We will honor you with singing',
      '(honor you with singing)',
    ]);
    expect(chorus?.lines[0]?.chords).toEqual([{ beat: -1, symbol: 'D', word: 0 }]);
    expect(shown.sections[1]?.instrumentalChords?.map((chord) => chord.symbol)).toEqual(['A', 'D']);
    // The title keeps 'Harbour', a word in the table, because only the text of lines is respelt.
    expect(shown.title).toBe('Morning Harbour');
  });

  it('is the very song when nothing changes', () => {
    // Identity, not equality: an unchanged song must not be copied.
    expect(shownSong(fullBandSong, 0, 0, 'uk')).toBe(fullBandSong);
    expect(spelledSong(fullBandSong, null)).toBe(fullBandSong);
  });
});
