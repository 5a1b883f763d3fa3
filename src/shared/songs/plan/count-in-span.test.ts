/*
 * Tests where a count-in begins and where its downbeat falls, for songs entered on a bar line or
 * inside a bar, and the cases that have no count. Plans are either made from a section or built by
 * hand to open at a chosen second of the recording. Expected times are plan seconds, so a count
 * that begins before the music is negative.
 */
import { expect, it } from 'vitest';
import { fullBandSong } from '../package/fixtures/full-band';
import { sixEightSong } from '../package/fixtures/six-eight';
import type { SongPackage } from '../package/manifest';
import { countInSpan } from './count-in-span';
import { type Plan, plan } from './song-plan';

function opening(song: SongPackage, sectionId: string) {
  return plan(song, [{ id: 'first', sectionId }], null);
}

/** A plan that opens some seconds into the recording, wherever its sections start. */
function openingAt(recordingStartSec: number): Plan {
  // Only the two start times affect the result.
  const entry = { itemId: 'first', sectionId: 'verse-1', recordingStartSec, planStartSec: 0, durationSec: 20 };
  return { entries: [entry], durationSec: 20, runOutSec: 0 };
}

const withLeadIn = { ...fullBandSong, firstBar: 2, preRollBeats: 4 };
/**
 * Bar 6 alone has three beats. Counted bars copy the bar entered on, so two of them last 2 * 3 *
 * 0.5 = 3 s.
 */
const withShortBar = {
  ...fullBandSong,
  bars: [
    { bar: 6, beats: 3 },
    { bar: 7, beats: 4 },
  ],
};

// At 10.004 s the bar line at 10 s is within the edge tolerance and still counts as the downbeat.
// At 10.25 s it has passed, so the one at 12 s is taken: 12 - 10.25 = 1.75, and one bar of 2 s
// before that is -0.25.
it.each<[what: string, SongPackage, Plan, bars: number, start: number, downbeat: number, perBar: number, grid: number]>(
  [
    ['two bars before a downbeat', fullBandSong, opening(fullBandSong, 'verse-1'), 2, -4, 0, 4, 0.5],
    ['a bar of 6/8', sixEightSong, opening(sixEightSong, 'verse'), 1, -1.5, 0, 6, 0.25],
    ['into a short bar', withShortBar, opening(withShortBar, 'verse-1'), 2, -3, 0, 3, 0.5],
    ['a Start section with a lead-in', withLeadIn, opening(withLeadIn, 'start'), 2, -2, 2, 4, 0.5],
    ['just after a downbeat', fullBandSong, openingAt(10.004), 1, -2.004, -0.004, 4, 0.5],
    ['inside a bar', fullBandSong, openingAt(10.25), 1, -0.25, 1.75, 4, 0.5],
    ['late in a bar', fullBandSong, openingAt(11.5), 1, -1.5, 0.5, 4, 0.5],
  ],
)('%s', (_what, song, opened, bars, start, downbeat, beatsPerBar, gridSec) => {
  const span = countInSpan(song, opened, bars);
  expect(span).toMatchObject({ beatsPerBar, gridSec });
  expect(span?.startPlanSec).toBeCloseTo(start, 9);
  expect(span?.downbeatPlanSec).toBeCloseTo(downbeat, 9);
});

// Zero and NaN both fail the test for a positive number of bars; the other rows leave no beat
// length or no first item.
it.each<[what: string, Partial<SongPackage>, sectionId: string, bars: number]>([
  ['count-in off', {}, 'verse-1', 0],
  ['no number of bars', {}, 'verse-1', Number.NaN],
  ['a song without a tempo', { bpm: 0 }, 'verse-1', 2],
  ['an unreadable signature', { timeSignature: { label: 'free', gridBeatsPerBar: 4 } }, 'verse-1', 2],
  ['an empty plan', {}, 'gone', 2],
])('counts nothing for %s', (_what, changes, sectionId, bars) => {
  const song = { ...fullBandSong, ...changes };
  expect(countInSpan(song, opening(song, sectionId), bars)).toBeNull();
});
