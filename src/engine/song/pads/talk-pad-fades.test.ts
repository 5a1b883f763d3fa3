/*
 * Checks the timing around a Talk pad on a song of even two-second bars, so that each expected
 * number can be worked out by hand. The bar lengths come first, then the fades into a pad that are
 * built on them, then the way back to the music.
 */
import { describe, expect, it } from 'vitest';
import { plan } from '../../../shared/songs/plan/song-plan';
import { songOf } from '../testing/test-song';
import {
  fadesAfter,
  fadesBefore,
  leadBack,
  leadIn,
  padFadeSec,
  padRiseSec,
  swellStartsInSec,
  trackIntoPad,
} from './talk-pad-fades';

/** Bars of two seconds. Start is the first, and each part lasts so many. */
const part = (bars: number) => ({ bars, pickupBeats: 0, sung: false, lastWordSec: 0, tailSec: 0 });
/**
 * After the two seconds of the start, the parts begin at 2, 10 and 12 seconds of the recording.
 */
const song = songOf([part(4), part(1), part(4)]);
const orderOf = (...parts: (number | 'start')[]) =>
  plan(
    song,
    parts.map((name, index) => ({ id: `${index}`, sectionId: name === 'start' ? name : `part-${name}` })),
    null,
  );

// The bar nearest to 10.5 starts at 10, so the last bar runs from 8 and takes in the extra half
// second.
it.each([
  ['two bars', 10, song, { lastBarSec: 2, barBeforeSec: 2 }],
  ['a last bar of its own length', 10.5, song, { lastBarSec: 2.5, barBeforeSec: 2 }],
  ['what is missing before the first bar', 2, song, { lastBarSec: 2, barBeforeSec: 2 }],
  ['two seconds without a tempo', 10, { ...song, bpm: 0 }, { lastBarSec: 2, barBeforeSec: 2 }],
])('is timed by %s', (_what, barLineSec, recorded, fades) => expect(fadesBefore(recorded, barLineSec)).toEqual(fades));

it('brings the pad in over the bar before the last, the swell three real seconds before the line', () => {
  const fades = fadesAfter(song, orderOf(0), 0);
  expect(trackIntoPad(fades)).toEqual({ kind: 'down', sec: 1.5, db: -19, closeSec: 0.015 });
  // The pad has to be full at 6, a bar before the line at 8, and may begin a bar earlier, at 4.
  expect([3.9, 4, 5, 7].map((heardSec) => padRiseSec(fades, heardSec, 8, 1))).toEqual([null, 2, 1, 0]);
  // Two seconds of music pass in 2 / 1.25 = 1.6 real seconds.
  expect(padRiseSec(fades, 4, 8, 1.25)).toBe(1.6);
  // At 4.7 the swell is still 0.3 seconds away, more than the 0.25 allowed; at the line itself it
  // is too late.
  expect([4.7, 4.75, 6, 8].map((heardSec) => swellStartsInSec(heardSec, 8, 1, 0.25))).toEqual([null, 0.25, -1, null]);
  expect(swellStartsInSec(4.25, 8, 1.25, 0.25)).toBe(0);
  expect([5.9, 6, 7, 9].map((heardSec) => padFadeSec(fades, heardSec, 8, 1))).toEqual([null, 2, 1, 0]);
});

// A recorded run needs as much recording before the next item as the lead back lasts. Part 2 has
// 12 seconds for the 4 needed, but part 0 has only 2.
describe('a lead back', () => {
  it.each([
    ['plays the way into the next item', orderOf(0, 2), { fromSec: 4, sectionSec: 8, recordedRun: true }],
    ['begins with a short item', orderOf(1, 2), { fromSec: 0, sectionSec: 2, recordedRun: true }],
    [
      'plays the end of the held item where the next has too little before it',
      orderOf(0, 0),
      { fromSec: 4, sectionSec: 8, recordedRun: false },
    ],
  ])('%s', (_what, order, expected) => expect(leadBack(song, order, 0)).toMatchObject(expected));

  it('is none after the last item', () => expect(leadBack(song, orderOf(0), 0)).toBeNull());

  it('has the band full for its last bar, from wherever it begins', () => {
    const back = leadBack(song, orderOf(0, 2), 0);
    // The rise ends at 6, a bar before the section at 8; starting at 7 leaves nothing to rise, not
    // a negative length.
    expect([4, 5, 7].map((fromSec) => back && leadIn(back, fromSec).rise.sec)).toEqual([2, 1, 0]);
  });
});
