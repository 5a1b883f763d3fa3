/*
 * Pins the arithmetic of the slide clock: which clock reads a slide, how long the slide lasts, and
 * how media seconds turn into slide seconds. The rows are changes spread over one base video, so
 * each shows just what sets it apart. The later tests cover reports after a seek and the lap of an
 * endless loop, which decides where a plan measures from.
 */
import { expect, it } from 'vitest';
import { preparedSlide } from '../../../shared/testing/prepared-slide';
import { songSlide } from '../testing/slides';
import {
  chooseTimeSource,
  isPreSeekReport,
  mediaElapsedOf,
  planPositionSec,
  slideClockSeconds,
  uncappedLoopLapSec,
} from './time-source';

const video = preparedSlide({ slideType: 'media', mediaType: 'video', frameDuration: null });

it.each([
  ['no slide', null, 'elapsed'],
  ['a video', video, 'media'],
  ['a sound', { ...video, mediaType: 'audio' }, 'media'],
  ['a looping video', { ...video, loop: true }, 'elapsed'],
  ['a song', { ...video, mediaType: 'stems' }, 'media'],
  ['a picture', { ...video, mediaType: 'image' }, 'elapsed'],
  ['a background with a video behind it', { ...video, slideType: 'background' as const }, 'elapsed'],
  ['words', { ...video, mediaType: null }, 'elapsed'],
])('reads %s on its clock', (_, slide, source) => {
  expect(chooseTimeSource(slide)).toBe(source);
});

// For the trimmed video the file's 100 seconds don't count: (55 - 10) / 0.9 = 50. A loop ignores
// the 6 seconds of its file and lasts as long as it is set to, or for ever.
it.each([
  ['a trimmed video at its tempo', { startTime: 10, endTime: 55, playbackRate: 0.9 }, 100, 50],
  ['a video of unknown length', {}, null, Number.POSITIVE_INFINITY],
  ['a loop with a set length', { loop: true, frameDuration: 20 }, 6, 20],
  ['a loop without one', { loop: true }, 6, Number.POSITIVE_INFINITY],
  ['a background with a loop behind it', { slideType: 'background' as const, loop: true }, 6, 30],
  ['a song by its order at its tempo', songSlide({ playbackRate: 0.8 }), 6, 25],
])('times %s', (_, changes, fileSec, lengthSec) => {
  expect(slideClockSeconds({ ...video, ...changes }, fileSec)).toBeCloseTo(lengthSec, 9);
});

// (19 - 10) / 0.9 = 10. Second 4 lies before the trim start, where the quotient is negative, so it
// is held at 0.
it('counts slide seconds from the trim start at the tempo, and never below 0', () => {
  const slowed = { ...video, startTime: 10, playbackRate: 0.9 };
  expect(mediaElapsedOf(slowed, 19)).toBeCloseTo(10, 9);
  expect(mediaElapsedOf(slowed, 4)).toBe(0);
});

// The seek landed on second 30 at time 0. A report of 12 is 18 seconds off and counts as old
// through 1000 ms; at 1001 it is believed.
it.each([
  ['far off, half a second later', 12, 500, true],
  ['far off, after the wait', 12, 1001, false],
  ['within the tolerance', 30.75, 500, false],
])('judges a report %s', (_, mediaSec, afterMs, isOld) => {
  expect(isPreSeekReport({ mediaTimeSec: 30, atMs: 0 }, mediaSec, afterMs)).toBe(isOld);
});

it.each([
  ['trimmed', { startTime: 4, endTime: 10 }, null, 6],
  ['as long as its file', {}, 8, 8],
  ['of unknown length', {}, null, null],
  ['a pad', { isPseudo: true }, 8, null],
  ['no loop', { loop: false }, 8, null],
  ['an empty trim', { startTime: 9, endTime: 9 }, 8, null],
])('gives the lap of a loop that is %s', (_, changes, fileSec, lapSec) => {
  const slide = { ...video, loop: true, ...changes };
  expect(uncappedLoopLapSec(slide, Number.POSITIVE_INFINITY, fileSec)).toBe(lapSec);
  // A slide of 20 seconds has an end already, so no row gives a lap here.
  expect(uncappedLoopLapSec(slide, 20, fileSec)).toBeNull();
});

// Without a lap the elapsed 40 stands. With one, media second 7 is used, or 0 while there is no
// media time.
it('plans from the clock of the lap that ends the slide', () => {
  expect(planPositionSec(video, 40, 7, null)).toBe(40);
  expect(planPositionSec(video, 40, 7, 10)).toBe(7);
  expect(planPositionSec(video, 40, null, 10)).toBe(0);
});
