/*
 * Checks slide lengths by holding each slide against four contexts at once, so that a row shows
 * where the clock, the playlist's total and the two slideshow contexts agree and where they part.
 * Smaller tables cover the seconds a slideshow gives its children and the stored policies. A
 * property test then feeds the clock unreadable and extreme values, where a result of 0 would skip
 * the slide.
 */
import fc from 'fast-check';
import { expect, it } from 'vitest';
import { type PolicyTiming, resolve, resolvePolicy, type SlideTimingInput, songInput } from './slide-timing';

const INF = Number.POSITIVE_INFINITY;
const open = 'indeterminate';
const video = (fileDurationSeconds: number | null, more: SlideTimingInput = {}): SlideTimingInput => ({
  mediaType: 'video',
  fileDurationSeconds,
  ...more,
});
const picture = (more: SlideTimingInput = {}): SlideTimingInput => ({ mediaType: 'image', ...more });

// A 40 s video trimmed to 100 plays 100 on the clock but adds only 40 to the total. Trimmed from
// 20 to 80 at rate 1.25, a video lasts 60 / 1.25 = 48 in every context. Before it is probed, the
// clock runs without end while the total counts 0, or the 20 s chosen for it.
it.each<[string, SlideTimingInput | null, number, number | typeof open, number, number]>([
  // slide, playbackClock, playlistTotalStep, groupChild, slideshowChild
  ['nothing', null, 30, 0, 8, 8],
  ['no media, 5 s', { frameDurationSeconds: '5' }, 5, 5, 8, 8],
  ['a held still of unknown kind, 30 s', { holdUntilAdvanced: true, frameDurationSeconds: 30 }, INF, open, 8, 8],
  ['a picture', picture(), 30, 30, 8, 8],
  ['a picture, 12 s', picture({ frameDurationSeconds: 12 }), 12, 12, 8, 8],
  ['a picture, 0 s', picture({ frameDurationSeconds: 0 }), 30, 30, 8, 8],
  ['a held picture', picture({ holdUntilAdvanced: true }), INF, open, 8, 8],
  [
    'a picture held and looping, 12 s',
    picture({ holdUntilAdvanced: true, loopMedia: true, frameDurationSeconds: 12 }),
    INF,
    open,
    8,
    8,
  ],
  ['a background', { isBackground: true }, 30, 30, 8, 8],
  ['a looping background', { isBackground: true, loopMedia: true }, 30, 30, 8, 8],
  ['a held background video', video(60, { isBackground: true, holdUntilAdvanced: true }), 30, 30, 60, 60],
  ['a video trimmed past its file', video(40, { endTimeSeconds: 100 }), 100, 40, 100, 40],
  [
    'a trimmed, faster video',
    video(120, { startTimeSeconds: 20, endTimeSeconds: 80, playbackRate: 1.25 }),
    48,
    48,
    48,
    48,
  ],
  ['a video not probed', video(null), INF, 0, INF, 8],
  ['a video not probed, with a trim end', video(null, { endTimeSeconds: 45 }), 45, 0, 45, 8],
  ['a video not probed, 20 s', video(null, { frameDurationSeconds: 20 }), INF, 20, INF, 8],
  ['a video trimmed to nothing', video(60, { startTimeSeconds: 40, endTimeSeconds: 30 }), INF, 0, INF, 0],
  ['a held video', video(60, { holdUntilAdvanced: true }), 60, 60, 60, 60],
  ['a looping video', video(60, { loopMedia: true }), INF, open, 60, 60],
  ['a looping video, 20 s', video(60, { loopMedia: true, frameDurationSeconds: 20 }), 20, 20, 60, 60],
  ['sound at rate 0', { mediaType: 'audio', fileDurationSeconds: 100, playbackRate: 0 }, 100, 100, 100, 8],
  ['sound at rate 1.25', { mediaType: 'audio', fileDurationSeconds: 100, playbackRate: 1.25 }, 80, 80, 80, 8],
  ['a song', songInput(180, 0.9), 200, 200, 200, 8],
  ['a song not on this computer', songInput(0, 1.1), INF, 0, INF, 8],
])('%s', (_, slide, clock, total, groupChild, slideshowChild) => {
  // An endless length matches only another endless one here, whatever the tolerance.
  expect(resolve(slide, 'playbackClock')).toBeCloseTo(clock, 9);
  const step = resolve(slide, 'playlistTotalStep');
  // An indeterminate step carries 0 seconds, just as an unprobed video does, so the flag is read
  // first to keep the two apart.
  expect(step.indeterminate ? open : step.seconds).toEqual(total);
  expect(resolve(slide, 'groupChild')).toBeCloseTo(groupChild, 9);
  expect(resolve(slide, 'slideshowChild')).toBeCloseTo(slideshowChild, 9);
});

// A slideshow may give its slides 0 seconds, unlike a slide's own length, where 0 means none. Null
// and infinity don't count as a number and leave the default of 8.
it.each([
  [0, 0],
  ['12', 12],
  [null, 8],
  ['', 8],
  [INF, 8],
])("takes a slideshow's %j seconds a slide as %d", (eachSeconds, seconds) => {
  expect(resolve(picture(), { name: 'groupChild', eachSeconds })).toBe(seconds);
  expect(resolve(video(null), { name: 'slideshowChild', eachSeconds })).toBe(seconds);
  // The clock takes no notice of `eachSeconds`, so the picture keeps its 30 s.
  expect(resolve(picture(), { name: 'playbackClock', eachSeconds })).toBe(30);
});

/**
 * Doubles include NaN and both infinities, and `fc.option` adds null.
 */
const cell = fc.option(fc.oneof(fc.double(), fc.integer({ min: -5, max: 200 }), fc.string()));
/**
 * No key is required, so fields are also left out altogether, in any combination.
 */
const anySlide = fc.record(
  {
    mediaType: fc.constantFrom('video', 'audio', 'image', 'stems', null),
    isBackground: fc.boolean(),
    holdUntilAdvanced: fc.boolean(),
    loopMedia: fc.boolean(),
    frameDurationSeconds: cell,
    fileDurationSeconds: cell,
    startTimeSeconds: cell,
    endTimeSeconds: cell,
    playbackRate: cell,
  },
  { requiredKeys: [] },
);

it('never skips a slide on the clock, whatever is stored', () => {
  fc.assert(
    fc.property(anySlide, (slide) => {
      // Infinity passes as well: a slide that stays is acceptable, one of no length isn't. The
      // total below may be 0.
      const seconds = resolve(slide, 'playbackClock');
      expect(seconds).toBeGreaterThan(0);
      expect(resolve(slide, 'groupSlide')).toBe(seconds);
      expect(resolve(slide, 'playlistTotalStep').seconds).toBeGreaterThanOrEqual(0);
    }),
  );
});

// The trim is cut to the media's length before the rate divides it: (200 - 10) / 2 = 95, not (250
// - 10) / 2 = 120. A trim end without a length gives null, as does a rotation whatever its
// seconds. A fixed 0 stays 0, while a loop takes 0 for no length and runs on.
it.each<[PolicyTiming, number | null]>([
  [{ policy: 'fixed' }, null],
  [{ policy: 'fixed', seconds: 0 }, 0],
  [{ policy: 'hold', seconds: 30 }, INF],
  [{ policy: 'loop', seconds: 0 }, INF],
  [{ policy: 'loop', seconds: 15 }, 15],
  [{ policy: 'media', length: 200, trim: { start: 10, end: 250 }, rate: 2 }, 95],
  [{ policy: 'media', length: 200, trim: null }, 200],
  [{ policy: 'media', trim: { end: 10 } }, null],
  [{ policy: 'rotation', seconds: 5, length: 5 }, null],
])('gives the stored timing %j %j seconds', (timing, seconds) => expect(resolvePolicy(timing)).toBe(seconds));

// The casts carry wrong names past the type checker to the `default` branches. A null timing ends
// there too, since its policy is undefined; `toThrow` looks for its text within the message, so
// the last one can stop short.
it('refuses a context or policy outside its lists', () => {
  expect(() => resolve({}, 'playbackclock' as 'playbackClock')).toThrow(
    'slide-timing: unknown context "playbackclock"',
  );
  expect(() => resolvePolicy({ policy: 'stay' as 'hold' })).toThrow('slide-timing: unknown policy "stay"');
  expect(() => resolvePolicy(null)).toThrow('slide-timing: unknown policy ');
});
