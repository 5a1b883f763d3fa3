/*
 * Checks the readers of stored lyric settings, then that choosing a display and showing that
 * choice are inverses over the same display underneath.
 */
import { expect, it } from 'vitest';
import type { LyricDisplay, LyricDisplayChoice } from './lyric-choices';
import {
  lyricDisplayChoosing,
  lyricDisplayOf,
  readCapoFret,
  readChordMode,
  readLinesPerPage,
  readMusiciansView,
} from './lyric-display';

// Each row lists values that come back unchanged, then the fallback for those that don't. Types
// aren't converted, so '2' and '3' are refused, and 'pageturn' fails on its case.
it.each<[what: string, read: (stored: unknown) => unknown, kept: unknown[], otherwise: unknown, refused: unknown[]]>([
  ['lines per page', readLinesPerPage, [4, 2], 4, [undefined, 6, 2.5, '2', true]],
  ['chords', readChordMode, ['off', 'inline', 'corner'], 'off', [undefined, 'above', 1]],
  ["the musicians' view", readMusiciansView, ['pages', 'scrolling', 'pageTurn'], 'pages', [undefined, 'pageturn']],
  ['a capo', readCapoFret, [0, 1, 7], 0, [undefined, 8, -1, 2.5, '3', Number.NaN]],
])('reads %s', (_, read, kept, otherwise, refused) => {
  expect(kept.map(read)).toEqual(kept);
  expect(refused.map(read)).toEqual(refused.map(() => otherwise));
});

/**
 * Its chords differ from the default 'off' on purpose: picking 'off' over 'inline' has to be held
 * as 'off', since null would show 'inline' again.
 */
const underneath: LyricDisplay = { linesPerPage: 4, chords: 'inline', musiciansView: 'pages' };

it.each<[picked: LyricDisplay, choice: LyricDisplayChoice]>([
  [underneath, { linesPerPage: null, chords: null, musiciansView: null }],
  [
    { ...underneath, chords: 'corner' },
    { linesPerPage: null, chords: 'corner', musiciansView: null },
  ],
  [
    { linesPerPage: 2, chords: 'off', musiciansView: 'scrolling' },
    { linesPerPage: 2, chords: 'off', musiciansView: 'scrolling' },
  ],
])('chooses %j as what it changes, and shows it again', (picked, choice) => {
  expect(lyricDisplayChoosing(picked, underneath)).toEqual(choice);
  expect(lyricDisplayOf(choice, underneath)).toEqual(picked);
});
