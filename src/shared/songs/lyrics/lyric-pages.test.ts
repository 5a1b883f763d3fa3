/*
 * Checks which lines count as responses, when a page and its cue come up, and whether a package
 * shows chords, using two fixture songs.
 */
import { expect, it } from 'vitest';
import { fullBandSong } from '../package/fixtures/full-band';
import { pianoVersion } from '../package/fixtures/piano-version';
import { chordsEnabled, cueTimeSec, isResponseLine, pageTimeSec } from './lyric-pages';

// One pair of brackets has to enclose the whole text: '(we sing) and (again)' starts and ends with
// a bracket but isn't a response. Outer white space doesn't matter, and empty brackets don't
// count.
it.each([
  ['(Holy)', true],
  [' \t(Holy) ', true],
  ['(a)', true],
  ['()', false],
  ['We sing (we sing)', false],
  ['(we sing) and (again)', false],
  ['(we sing', false],
])('%j is a response: %s', (text, answers) => {
  expect(isResponseLine({ text })).toBe(answers);
});

it('brings a page and its cue up before the first line of the page', () => {
  expect([pageTimeSec(fullBandSong, 'verse-1', 1), cueTimeSec(fullBandSong, 'verse-1', 1)]).toEqual([19, 16]);
});

it('has no time for a page without a line', () => {
  // Every section stays but gets a single empty page, so page 0 exists and only its lines are
  // missing.
  const emptied = {
    ...fullBandSong,
    sections: fullBandSong.sections.map((section) => ({ ...section, pages: [[]] })),
  };
  expect(pageTimeSec(emptied, 'verse-1', 0)).toBeNull();
  for (const [section, page] of [
    ['tag', 0],
    ['verse-1', 2],
    ['bridge', 0],
  ] as const) {
    expect([pageTimeSec(fullBandSong, section, page), cueTimeSec(fullBandSong, section, page)]).toEqual([null, null]);
  }
});

it('shows chords unless the package turns them off', () => {
  expect([chordsEnabled(fullBandSong), chordsEnabled(pianoVersion)]).toEqual([true, false]);
});
