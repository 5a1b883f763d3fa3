/*
 * Checks the figures that `derive` works out from a song's bars, tempo and vocal offsets. One song
 * runs at a steady tempo with round numbers; the other has a tempo, a lead-in and a measured bar
 * that make rounding visible.
 */
import { expect, it } from 'vitest';
import { fullBandSong } from '../package/fixtures/full-band';
import type { SongPackage } from '../package/manifest';
import { derive } from './derivation';

it('places every section of a song at a steady tempo', () => {
  const { sections, ...lengths } = derive(fullBandSong);
  expect(lengths).toEqual({ gridNoteDivisor: 60_000, msPerGridBeatExact: 500, msPerGridBeat: 500 });
  // The chorus is sung one beat of 500 ms before its downbeat, hence 29.5 against 30. The last
  // section has no next one to measure against, so its bars, beats and end are null.
  expect(sections.map((row) => [row.id, row.bars, row.beats, row.startSec, row.pickupSec, row.endSecExact])).toEqual([
    ['start', 1, 4, 0, 0, 2],
    ['intro', 4, 16, 2, 2, 10],
    ['verse-1', 10, 40, 10, 10, 30],
    ['chorus', 5, 20, 30, 29.5, 40],
    ['tag', 2, 8, 40, 40, 44],
    ['end', null, null, 44, 44, null],
  ]);
});

it('rounds each figure once, through the lead-in and a measured bar', () => {
  const bars: [startBar: number, vocalOffsetBeats: number][] = [
    [1, 0],
    [2, 0],
    [6, -1.5],
    [10, 2],
    [11, -1],
  ];
  // Bar 1 lies before the recording and starts at 0, so its two beats are the lead-in. Bar 10
  // starts on beat 34, at 27.945 s; singing two beats into it adds the measured 850 + 900 ms, not
  // two nominal beats.
  const song: SongPackage = {
    ...fullBandSong,
    bpm: 73,
    firstBar: 2,
    preRollBeats: 2,
    tempoChanges: [{ bar: 10, beatMs: [850, 900, 950, 1000] }],
    sections: bars.map(([startBar, vocalOffsetBeats]) => ({
      id: `bar-${startBar}`,
      type: 'verse',
      label: 'Verse',
      startBar,
      // A stored start is never read.
      startSec: 99,
      vocalOffsetBeats,
      lines: [],
      pages: [],
    })),
  };
  const { msPerGridBeat, msPerGridBeatExact, sections } = derive(song);
  expect([msPerGridBeat, msPerGridBeatExact]).toEqual([821.9178082, 60_000 / 73]);
  expect(sections.map((row) => [row.beats, row.startSec, row.pickupSec])).toEqual([
    [2, 0, 0],
    [16, 1.644, 1.644],
    [16, 14.795, 13.562],
    [4, 27.945, 29.695],
    [null, 31.645, 30.645],
  ]);
});
