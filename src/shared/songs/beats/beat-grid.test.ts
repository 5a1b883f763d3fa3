/*
 * Checks the conversions between bars, grid beats and seconds, first by worked figures and then by
 * generated songs and positions. Three timings serve throughout: a steady one, one with a lead-in,
 * and one with a short bar and measured bars. Downbeats are found from the bar map, seconds from
 * those downbeats and the tempo changes, and the inverse functions must lead back to where they
 * began.
 */
import fc from 'fast-check';
import { describe, expect, it } from 'vitest';
import {
  barGridBeat,
  barSec,
  beatsInBar,
  gridBeatAtSec,
  gridBeatSec,
  gridNoteDivisor,
  msPerGridBeat,
  nearestBar,
  parseSignature,
  type SongTiming,
} from './beat-grid';

const plain: SongTiming = { bpm: 120, timeSignature: { label: '4/4', gridBeatsPerBar: 4 } };
/**
 * A grid beat here is an eighth note of 30000 / 90 = 333.3 ms, so the 1.5 beats before bar 3 last
 * half a second.
 */
const withLeadIn: SongTiming = {
  bpm: 90,
  timeSignature: { label: '6/8', gridBeatsPerBar: 6 },
  firstBar: 3,
  preRollBeats: 1.5,
};
/**
 * Bars 1, 5, 6, 8, 9 and 11 start on beats 2, 18, 20, 28, 32 and 40. Bar 8 takes 2380 ms where a
 * nominal bar takes 2000, so everything after it sounds 0.38 s later.
 */
const measured: SongTiming = {
  ...plain,
  preRollBeats: 2,
  bars: [
    { bar: 5, beats: 2 },
    { bar: 6, beats: 4 },
  ],
  tempoChanges: [
    { bar: 8, beatMs: [520, 560, 600, 700] },
    { bar: 11, beatMs: [400, 450, 480, 490] },
  ],
};

describe('the grid beat', () => {
  it('is one note of the denominator', () => {
    expect(parseSignature('06/08')).toEqual({ numerator: 6, denominator: 8 });
    expect([gridNoteDivisor('4/4'), gridNoteDivisor('12/8'), gridNoteDivisor('4/3')]).toEqual([60000, 30000, 80000]);
    expect([msPerGridBeat(120, '4/4'), msPerGridBeat(120, '6/8'), msPerGridBeat(72, '4/4')]).toEqual([
      500,
      250,
      60000 / 72,
    ]);
  });

  it('has no length without a readable signature and a tempo', () => {
    // Without the `m` flag, `$` doesn't match before a final line break, so '4/4\n' is refused
    // like the trailing space.
    expect(['4/4 ', '4/4\n', '4-4', '123/4', ''].map(parseSignature)).toEqual([null, null, null, null, null]);
    expect([msPerGridBeat(120, '4/0'), msPerGridBeat(0, '4/4'), msPerGridBeat(Number.NaN, '4/4')]).toEqual([
      null,
      null,
      null,
    ]);
  });
});

describe('downbeats', () => {
  it.each<[string, SongTiming, bar: number, gridBeat: number, sec: number]>([
    ['a plain song', plain, 23, 88, 44],
    ['a bar before the recording', withLeadIn, 2, 0, 0],
    ['the first bar after a lead-in', withLeadIn, 3, 1.5, 0.5],
    ['the bar after it', withLeadIn, 4, 7.5, 2.5],
    ['a short bar', measured, 5, 18, 9],
    ['the bar after a short one', measured, 6, 20, 10],
    ['a measured bar', measured, 8, 28, 14],
    ['the bar after a measured one', measured, 9, 32, 16.38],
  ])('of %s', (_what, song, bar, gridBeat, sec) => {
    expect(barGridBeat(song, bar)).toBe(gridBeat);
    expect(barSec(song, bar)).toBeCloseTo(sec, 9);
  });

  it('follow the length of every bar', () => {
    const song = fc.record({
      firstBar: fc.integer({ min: 1, max: 9 }),
      preRollBeats: fc.constantFrom(0, 0.5, 3),
      runs: fc.uniqueArray(fc.record({ bar: fc.integer({ min: 1, max: 40 }), beats: fc.integer({ min: 1, max: 9 }) }), {
        // One run for each bar number: two runs at the same bar would contradict each other about
        // its length.
        selector: (run) => run.bar,
      }),
    });
    fc.assert(
      fc.property(song, fc.integer({ min: 1, max: 50 }), ({ runs, ...lead }, bar) => {
        // The runs must be in rising order of bars, since the code stops at the first run beyond
        // the bar it is asked for.
        const mapped = { ...plain, ...lead, bars: runs.sort((a, b) => a.bar - b.bar) };
        const isRecorded = bar >= lead.firstBar;
        // Bars before the recording all sit at beat 0, so they are no distance apart, except that
        // the last of them is the lead-in away from the first recorded bar.
        expect(barGridBeat(mapped, bar + 1) - barGridBeat(mapped, bar)).toBe(
          isRecorded ? beatsInBar(mapped, bar) : bar + 1 === lead.firstBar ? lead.preRollBeats : 0,
        );
        if (isRecorded) expect(nearestBar(mapped, barGridBeat(mapped, bar))).toEqual({ bar, onDownbeat: true });
      }),
    );
  });

  it('take no longer for an absurd bar number', () => {
    // Bar 6 starts on beat 20 and the bars from there have 4 beats: 20 + (1e15 - 6) × 4 = 4e15 -
    // 4, still an exact integer in a double.
    expect(barGridBeat(measured, 1e15)).toBe(4e15 - 4);
  });
});

describe('beats against seconds', () => {
  // Beat 42 is two beats into bar 11: 20 s at the nominal tempo, 0.38 s for bar 8, then 400 + 450
  // ms in place of the 1000 already counted, which makes 21.23 s.
  it.each([
    [28.5, 14.26],
    [29, 14.52],
    [30, 15.08],
    [32, 16.38],
    [33, 16.88],
    [42, 21.23],
    [-2, -1],
  ])('grid beat %s of a song with a measured bar sounds at %s s', (gridBeat, sec) => {
    expect(gridBeatSec(measured, gridBeat)).toBeCloseTo(sec, 9);
    expect(gridBeatAtSec(measured, sec)).toBeCloseTo(gridBeat, 9);
  });

  it('turn into each other for every position', () => {
    fc.assert(
      fc.property(fc.double({ min: -20, max: 200, noNaN: true }), (gridBeat) => {
        expect(gridBeatAtSec(measured, gridBeatSec(measured, gridBeat))).toBeCloseTo(gridBeat, 6);
      }),
    );
  });

  it('give a song without a grid only its measured beats', () => {
    // With no tempo an unmeasured beat takes no time. Beat 30 has only the first two beats of bar
    // 8 behind it, 520 + 560 ms. The measured beats end at 4.2 s, so second 5 divides by zero and
    // gives an infinity, which `nearestBar` answers with the first bar.
    const gridless = { ...measured, bpm: 0 };
    expect(gridBeatSec(gridless, 30)).toBeCloseTo(1.08, 9);
    expect(nearestBar(gridless, gridBeatAtSec(gridless, 5))).toEqual({ bar: 1, onDownbeat: false });
  });
});

describe('the nearest bar', () => {
  // Halfway belongs to the later bar: bar 4 starts on 14 and bar 5 on 18, so 16 goes to bar 5. Bar
  // 5 has two beats, so 19 already goes to bar 6. A downbeat is met within less than 0.001 of a
  // beat, and positions that aren't finite or reach 1e9 fall back to the first bar.
  it.each<[SongTiming, gridBeat: number, bar: number, onDownbeat: boolean]>([
    [withLeadIn, 0, 3, false],
    [withLeadIn, 1.5, 3, true],
    [withLeadIn, 4.4, 3, false],
    [withLeadIn, 4.5, 4, false],
    [measured, 0, 1, false],
    [measured, 15.9, 4, false],
    [measured, 16, 5, false],
    [measured, 18, 5, true],
    [measured, 18.0009, 5, true],
    [measured, 18.001, 5, false],
    [measured, 19, 6, false],
    [withLeadIn, Number.NaN, 3, false],
    [withLeadIn, Number.POSITIVE_INFINITY, 3, false],
    [withLeadIn, 1e9, 3, false],
  ])('%#: to grid beat %s', (song, gridBeat, bar, onDownbeat) => {
    expect(nearestBar(song, gridBeat)).toEqual({ bar, onDownbeat });
  });
});
