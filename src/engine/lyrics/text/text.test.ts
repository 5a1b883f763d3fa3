/*
 * Follows sung lines on their way to a set page: chords placed over words, wide rows broken, a row
 * cut to its opening, letter sizes evened out. Rows are compared as plain strings made by `told`,
 * and widths are made up at 0.46 of the letter size for a letter, so no page is laid out and a
 * size can be worked out by hand.
 */
import { describe, expect, it, vi } from 'vitest';
import { fullBandSong } from '../../../shared/songs/package/fixtures/full-band';
import { breakRows, openingOf, type Room } from './break-rows';
import { columns, rowOf, type WordRow } from './columns';
import { setPages } from './set-pages';

const chord = (symbol: string, word: number | null) => ({ beat: 0, symbol, word });
/**
 * Puts a column's chords in brackets before its word, with a space between columns; chords without
 * a word stand alone at the end, as in "three [G][C]".
 */
const told = (rows: readonly WordRow[]) =>
  rows.map((row) =>
    row.columns.map(({ word, chords }) => [...chords.map((symbol) => `[${symbol}]`), word].join('')).join(' '),
  );

// Doubled and trailing spaces make no words, so a chord's number counts real words. In the third
// case there is no word 5, so G joins C in one column at the end, in the order of the list.
it.each<[text: string, chords: ReturnType<typeof chord>[], expected: string]>([
  ['two  words ', [], 'two words'],
  ['one two', [chord('G', 0), chord('C', 0)], '[G][C]one two'],
  ['one two three', [chord('G', 5), chord('D', 1), chord('C', null)], 'one [D]two three [G][C]'],
])('%j has its chords over their words', (text, chords, expected) => {
  expect(told([{ columns: columns({ text, chords }), isResponse: false }])).toEqual([expected]);
});

/** As the open stage has it. */
const room: Room = { width: 1.49, height: 0.7, size: 0.128, rowHeight: 1.22 };

describe('a page', () => {
  const broken = (...texts: string[]) => {
    const rows = texts.map((text) => rowOf({ text, chords: [chord('G', 0), chord('D', null)] }));
    const widths = texts.map((text) => 0.46 * text.length);
    // Taking out the D after the last word leaves the space before it, hence the trim. The pattern
    // matches symbols of one character.
    return told(breakRows(rows, widths, room)).map((row) => row.replaceAll(/\[.\]/g, '').trim());
  };

  it.each<[what: string, lines: string[], rows: string[]]>([
    [
      'breaks two long lines where a singer breathes',
      ['Windows in the harbour, quiet as a prayer,', 'one by one they answer: light is everywhere'],
      ['Windows in the harbour,', 'quiet as a prayer,', 'one by one they answer:', 'light is everywhere'],
    ],
    [
      'keeps lines whole that are large enough',
      ['Come, Thou fount of every blessing,', 'tune my heart to sing Thy grace'],
      ['Come, Thou fount of every blessing,', 'tune my heart to sing Thy grace'],
    ],
    [
      'breaks one line that would make all others small, before an "and"',
      ['Shine on', 'and when the night is over and the wide earth is waking up to sing', 'shine on'],
      ['Shine on', 'and when the night is over', 'and the wide earth is waking up to sing', 'shine on'],
    ],
    ['can’t break one word', ['Hallelujah'.repeat(9)], ['Hallelujah'.repeat(9)]],
  ])('%s', (_, lines, rows) => {
    expect(broken(...lines)).toEqual(rows);
  });

  it('keeps every chord over its word, and what answers in one manner', () => {
    // Word 7, counted from 0, is "night": its chord has to follow it to second place in the second
    // row.
    const row = rowOf({
      text: '(and we will sing it all the night until the morning)',
      chords: [chord('G', 0), chord('C', 7), chord('D', null)],
    });
    const rows = breakRows([row], [25], room);
    expect(told(rows)).toEqual(['[G](and we will sing it all', 'the [C]night until the morning) [D]']);
    // The first part opens the bracket and the second closes it, so both must take the flag from
    // the whole row.
    expect(rows.every(({ isResponse }) => isResponse)).toBe(true);
  });

  it('is known by the beginning of its first line', () => {
    const whole = rowOf({ text: 'one by one they answer: light is everywhere', chords: [] });
    expect(told([openingOf(whole), openingOf(openingOf(whole))])).toEqual(['one by one they answer:…', 'one by one…']);
  });
});

it('sets pages that are much alike in one size, and leaves a larger one large', () => {
  const lines = ['a'.repeat(32), 'a'.repeat(35), 'a'.repeat(20)];
  const section = (text: string, index: number) => ({
    ...(fullBandSong.sections[2] ?? { startBar: 1, startSec: 0, vocalOffsetBeats: 0, type: 'verse', label: '' }),
    id: `${index}`,
    lines: [{ text, tSec: 0, tSecRaw: 0, conf: 1, chords: [] }],
    pages: [],
  });
  const song = { ...fullBandSong, sections: lines.map(section) };
  // Measuring the first column is enough, since these lines are one word each.
  const widthsOf = vi.fn((rows: readonly WordRow[]) => rows.map((row) => 0.46 * (row.columns[0]?.word.length ?? 0)));
  const sizes = [...setPages(song, 4, room, widthsOf).values()].map(({ size }) => Number(size.toFixed(4)));
  // The widths 14.72, 16.1 and 9.2 go into 1.49 at 0.1012, 0.0925 and 0.162, the last held to
  // 0.128. The first page accepts sizes from 0.85 × 0.1012 = 0.086 and so takes 0.0925; the third
  // accepts none below 0.109 and keeps its own.
  expect(sizes).toEqual([0.0925, 0.0925, 0.128]);
  // Once for the rows as sung, once for the broken ones, however many pages there are.
  expect(widthsOf).toHaveBeenCalledTimes(2);
});
