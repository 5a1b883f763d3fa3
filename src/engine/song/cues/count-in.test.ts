/*
 * Checks the count-in against plans made from two song fixtures: which beats are clicked and
 * spoken, how many are left at a given time, where a play starts, and where a resting song stands
 * after a change of order. Times are plan seconds with the downbeat at 0 in these cases, so the
 * count lies below zero.
 */
import { expect, it } from 'vitest';
import { fullBandSong } from '../../../shared/songs/package/fixtures/full-band';
import { sixEightSong } from '../../../shared/songs/package/fixtures/six-eight';
import type { SongPackage } from '../../../shared/songs/package/manifest';
import { plan } from '../../../shared/songs/plan/song-plan';
import { countInBeat, countInPlan, countInPlay, restingPoint } from './count-in';

/**
 * The section's id serves as the item's id too, so an item can be found again in a plan with
 * another order.
 */
const planOf = (song: SongPackage, ...sections: string[]) =>
  plan(
    song,
    sections.map((sectionId) => ({ id: sectionId, sectionId })),
    null,
  );
/**
 * Keeps the tempo of the 4/4 song, so a beat still lasts 0.5 seconds.
 */
const threeFour: SongPackage = { ...fullBandSong, timeSignature: { label: '3/4', gridBeatsPerBar: 3 } };

// In 4/4, the first of two bars is counted on its two pulses, at -4 and -3, and the last on all
// four beats. Three beats do not halve, so in 3/4 both bars are counted in full.
it.each<[what: string, song: SongPackage, section: string, bars: number, counted: string]>([
  [
    'two bars of 4/4',
    fullBandSong,
    'intro',
    2,
    '-4 high 4-4-1, -3 low 4-4-2, -2 high 4-4-1, -1.5 low 4-4-2, -1 low 4-4-3, -0.5 low 4-4-4',
  ],
  [
    'one bar of 6/8',
    sixEightSong,
    'chorus',
    1,
    '-1.5 high 6-8-1, -1.25 low 6-8-2, -1 low 6-8-3, -0.75 low 6-8-4, -0.5 low 6-8-5, -0.25 low 6-8-6',
  ],
  [
    'two bars of 3/4',
    threeFour,
    'intro',
    2,
    '-3 high 4-4-1, -2.5 low 4-4-2, -2 low 4-4-3, -1.5 high 4-4-1, -1 low 4-4-2, -0.5 low 4-4-3',
  ],
  ['no bars', fullBandSong, 'intro', 0, ''],
  ['no tempo', { ...fullBandSong, bpm: 0 }, 'intro', 2, ''],
])('counts %s', (_, song, section, bars, counted) => {
  const { events = [] } = countInPlan(song, planOf(song, section), bars) ?? {};
  // A word follows the click of the same moment, so just the click writes the time. The comma that
  // leads the first click is cut off below.
  const told = events.map(({ planSec, sound }) =>
    'word' in sound ? ` ${sound.word}` : `, ${Number(planSec.toFixed(3))} ${sound.click}`,
  );
  expect(told.join('').slice(2)).toBe(counted);
});

it('tells how far the count is', () => {
  const count = countInPlan(fullBandSong, planOf(fullBandSong, 'intro'), 2);
  const at = (heardPlanSec: number) => {
    const { beatsLeft, cue } = countInBeat(count, fullBandSong, heardPlanSec);
    return [beatsLeft, cue];
  };
  // At -3.4 there are 6.8 beats to go, rounded up to 7, a beat that is not spoken. At -5 the count
  // has not begun, so it stays at its full 8 without a cue.
  expect([-5, -4, -3.4, -1.2, -0.01, 0, 3].map(at)).toEqual([
    [8, null],
    [8, 1],
    [7, null],
    [3, 2],
    [1, 4],
    [0, null],
    [0, null],
  ]);
  expect(countInBeat(null, fullBandSong, -1)).toEqual({ beatsLeft: 0, cue: null });
});

it('counts a play from the top, and one that was paused in its count', () => {
  const song = planOf(fullBandSong, 'intro', 'chorus');
  const count = countInPlan(fullBandSong, song, 1);
  const from = (anchor: number, bars = 1) => countInPlay(anchor, fullBandSong, song, bars, count);
  // One bar is four beats of 0.5 seconds, hence -2. The end of the song counts as the top as well.
  expect(from(0)).toEqual({ anchorPlanSec: -2, count });
  expect(from(song.durationSec)).toEqual({ anchorPlanSec: -2, count });
  // Two bars are asked for, yet the paused one-bar count is carried on.
  expect(from(-1.3, 2)).toEqual({ anchorPlanSec: -1.3, count });
  expect(from(4)).toEqual({ anchorPlanSec: 4, count: null });
  // The chorus is sung from a beat before its downbeat.
  expect(countInPlay(0, fullBandSong, planOf(fullBandSong, 'chorus'), 0, null)).toEqual({
    anchorPlanSec: -0.5,
    count: null,
  });
});

it('rests at the same point of the same item once the order has changed', () => {
  const from = planOf(fullBandSong, 'intro', 'verse-1', 'chorus');
  const shorter = planOf(fullBandSong, 'intro');
  expect(restingPoint(-1.5, from, shorter)).toBe(-1.5);
  // Ten seconds is 2 into the verse, which comes first in the new order.
  expect(restingPoint(10, from, planOf(fullBandSong, 'verse-1', 'intro'))).toBe(2);
  // Thirty lies beyond the intro, all that the shorter order keeps, so the song rests at its end.
  expect(restingPoint(30, from, shorter)).toBe(shorter.durationSec);
});
