/*
 * Checks the functions that give the presenter its words, times and pictures for the slide on air
 * and for what follows it. Each case builds slides with the shared example builders, hands them
 * straight to a function and compares the plain result, so nothing is rendered and elapsed times
 * are simply passed in as numbers. Where a session matters, its facts are literal objects. The
 * cases share only constants, so their order doesn't matter.
 */
import { expect, it } from 'vitest';
import { noGroupVisual } from '../../../../../shared/playback/blank-slide';
import type { PlayableSlide } from '../../../../../shared/playback/prepared-slide';
import { preparedSlide } from '../../../../../shared/testing/prepared-slide';
import { crossfade, playlistOf, slideshow, snapshotOf } from '../testing/example-service';
import { liveSlideState, transportStateCue } from './live-state';
import { presenterNotesOf } from './notes';
import { logicalPositionAt, logicalSlides, needsAutoPadPlaceholder, nextLogicalSlideFrom } from './running-order';
import { displayTitleOf, isNoAudioSlide } from './slide-facts';
import { backgroundRowOf, mediaBadgeOf, slideInfoDurationText } from './slide-info';
import { queueThumbnailSource, slideThumbnailSource, stagePictures } from './thumbnails';
import { clockOf } from './time/clock';
import { resumeKeyOf, resumeMediaEnded, shouldOfferResume, shouldSaveResume } from './time/resume-point';
import { formatTime, remainingSeconds } from './time/times';
import { transitionLabelOf } from './transition-label';

/**
 * The id doubles as the title, so a case can set a title through it; the changes come last and win
 * over both.
 */
const media = (id: string, changes: Partial<PlayableSlide> = {}) =>
  preparedSlide({ id, title: id, slideType: 'media', ...changes });
const bed = { fileId: 'bed', mediaUrl: '', title: 'Morning', volume: 0.8, crossfadeSeconds: 2, key: 'D' };
/**
 * Music with no picture. bedOf finds it only on a slide marked as a group child, which is why the
 * cases spread it into a slideshow.
 */
const overBed = { groupBackground: { visual: noGroupVisual, audio: bed } };
const same = (text: string) => text;

it('counts a slideshow once, however often it repeats its slides', () => {
  // Three slides over seven places: two full rounds and the start of a third.
  const timed = [1, 2, 3, 1, 2, 3, 1].map((number) => ({
    ...media(`s${number}`),
    isGroupChild: true,
    groupId: 'show',
    groupChildCount: 3,
    groupChildNumber: number,
  }));
  const queue = [media('a'), ...timed, media('b')];
  // The row counts places, 7, so the slide after it begins at place 8 and is still number 3.
  expect(logicalSlides(queue).map(({ index, number, childCount }) => [index, number, childCount])).toEqual([
    [0, 1, 0],
    [1, 2, 7],
    [8, 3, 0],
  ]);
  // Place 5 holds slide 2 on its second round. Here childCount is 3, the slideshow's own slides,
  // because groupChildCount and groupChildNumber win over what the span would give.
  expect(logicalPositionAt(queue, 5)).toMatchObject({ number: 2, total: 3, first: 1, childNumber: 2, childCount: 3 });
  // From place 4, Next goes to the row's first place plus its span, 1 + 7 = 8, and so skips the
  // repeats. From place 8 it points past the end.
  expect([0, 4, 8].map((index) => nextLogicalSlideFrom(queue, index)?.id)).toEqual(['s1', 'b', undefined]);
  // For 0.5 a row is found, as one starts before it, but no slide stands at that place, so the
  // answer is still null.
  expect([-1, 0.5, 9, null].map((index) => logicalPositionAt(queue, index))).toEqual([null, null, null, null]);
});

it('keeps a place for the pad after a slideshow until it is in the queue', () => {
  const show = slideshow('show', 2, { groupExitTransition: crossfade({ type: 'auto_pad' }) });
  const [row] = logicalSlides(show);
  if (!row) throw new Error('no row');
  // The row starts at 0 and takes 2 places, so place 2 decides: an ordinary slide there leaves the
  // placeholder standing, a pad replaces it.
  expect(needsAutoPadPlaceholder(row, [...show, media('b')])).toBe(true);
  expect(needsAutoPadPlaceholder(row, [...show, media('pseudo_pad_1')])).toBe(false);
});

// Fractions are cut, not rounded up, negative times print as zero, and a missing length reads the
// same as an endless one.
it.each([
  [0, '0:00'],
  [59.99, '0:59'],
  [3599, '59:59'],
  [3661, '1:01:01'],
  [-4, '0:00'],
  [null, '∞'],
  [Number.POSITIVE_INFINITY, '∞'],
])('prints %s seconds as %s', (seconds, text) => expect(formatTime(seconds)).toBe(text));

it('has elapsed and remaining tick together', () => {
  // Remaining drops only when elapsed reaches a whole second: at 9.99 of 10 elapsed prints 0:09
  // and 1 is left. Past the end it stays at 0.
  expect([0.3, 9.99, 12].map((elapsed) => remainingSeconds(10, elapsed))).toEqual([10, 1, 0]);
  expect(formatTime(remainingSeconds(Number.POSITIVE_INFINITY, 3))).toBe('∞');
});

const running = { sessionTag: 'playlist', sessionId: 'session-1', occupancyId: 1 } as const;

it.each([
  ['plays once', {}],
  ['loops', { groupLoop: true }],
])('counts the time within a slideshow that %s on without an end', (_, changes) => {
  const slides = slideshow('show', 3, { frameDuration: 10, ...changes });
  // The elapsed time must be the slideshow's 13.1, not the 3.1 of its second slide. The total is
  // endless even without a loop: neither three slides of 10 seconds nor the 30 seconds of the
  // slide after it may become an end.
  const { elapsedSec, totalSec } = clockOf({
    snapshot: { ...snapshotOf({ currentIndex: 1, slideDurationSec: 10 }), ...running },
    playlist: playlistOf([...slides, media('after', { frameDuration: 30 })]),
    currentSlide: slides[1] ?? null,
    elapsedSec: 3.1,
    slideshowElapsedSec: 13.1,
  });
  expect([elapsedSec, formatTime(remainingSeconds(totalSec, elapsedSec))]).toEqual([13.1, '∞']);
});

it('names a slide by its slideshow, and never by nothing', () => {
  const [child] = slideshow('show', 1, { groupTitle: 'Welcome' });
  // The slideshow's title wins over the child's own. A title of spaces alone counts as none.
  expect([child ?? null, media('  '), media('Notices'), null].map(displayTitleOf)).toEqual([
    'Welcome',
    'Untitled slide',
    'Notices',
    'Untitled slide',
  ]);
});

it('has a level wherever something is heard', () => {
  const picture = media('a', { mediaType: 'image' });
  const [overMusic] = slideshow('show', 1, overBed);
  // Pictures and backgrounds have no level unless music lies under them. No slide at all gives
  // false too, so false alone doesn't prove that there is sound.
  expect(
    [picture, preparedSlide(), overMusic ?? null, media('b', { mediaType: 'video' }), null].map(isNoAudioSlide),
  ).toEqual([true, true, false, false, false]);
});

/**
 * An endless length is what makes a slide held: liveSlideState tests for a finite number, and only
 * then looks at the loop.
 */
const held = { transitionState: 'idle', slideDurationSec: Number.POSITIVE_INFINITY } as const;
const timed = { transitionState: 'idle', slideDurationSec: 10 } as const;

it.each([
  [
    'a slideshow at its end',
    slideshow('s', 1),
    { ...timed, transitionState: 'waiting_advance' },
    'Paused at end — press Advance to leave the slideshow',
  ],
  ['a held film', [media('a', { mediaType: 'video' })], held, 'Plays until advanced'],
  ['a held picture', [media('a', { mediaType: 'image' })], held, 'Holding until advanced'],
  ['held pictures over music', slideshow('s', 2, overBed), held, 'Plays until advanced'],
  ['a looping slideshow', slideshow('s', 2, { groupLoop: true }), timed, 'Looping — press Next to continue'],
  ['a slide that ends', [media('a')], timed, ''],
] as const)('says what to do on %s', (_, [slide = null], facts, cue) => {
  // Only the first slide of each queue is used. Waiting is tested before the length, so the first
  // case gets its cue although its 10 seconds are finite.
  expect(transportStateCue(liveSlideState(slide, facts), slide?.isGroupChild ?? false)).toBe(cue);
});

// The single streamed item falls back from its endless session length to the file's 125 seconds.
// The loop prints its own 90 seconds, not the session's 10, and the music entry leaves out its
// title.
it.each([
  [
    'a slideshow',
    slideshow('s', 6, { ...overBed, groupEachSeconds: 7.456, groupLoop: true }),
    timed,
    false,
    'Slide 2 of 6 · 7.46s each · looping · Audio: Morning',
  ],
  ['music alone', slideshow('s', 1, { ...overBed, groupIsEntry: true }), held, false, 'Plays until advanced'],
  ['a streamed item', [media('a', { mediaType: 'video', fileDurationSeconds: 125 })], held, true, '2:05'],
  ['a picture on its own', [media('a', { mediaType: 'image' })], timed, true, ''],
  ['a loop with a length', [media('a', { loop: true, frameDuration: 90 })], timed, false, 'Looping (1:30)'],
  ['a slide with a length', [media('a')], timed, false, '0:10'],
  ['a held slide', [media('a')], held, false, ''],
] as const)('tells how long %s lasts', (_, queue, facts, isSingle, text) => {
  // Takes the second slide where there is one, so the counter has to read 2 of 6; a queue of one
  // falls back to place 0.
  const index = Math.min(1, queue.length - 1);
  const position = logicalPositionAt(queue, index);
  const context = { facts: { ...facts, mediaDurationSec: null }, position, isSingle, spell: same };
  expect(slideInfoDurationText(queue[index] ?? null, context)).toBe(text);
});

// A pad setting outranks the crossfade it sits on, and one that can't be parsed still gets a plain
// label instead of throwing.
it.each([
  [null, 'Cut'],
  [crossfade(), 'Crossfade (2s)'],
  [crossfade({ overlapDuration: null, fadeInDuration: 1 }), 'Crossfade (2s out, 1s in)'],
  [crossfade({ type: 'pause_until_advanced' }), 'Wait for advance'],
  [crossfade({ type: 'auto_pad', autoPadConfig: '{"mode":"timed"}' }), 'Link pad (30s)'],
  [crossfade({ entersPadConfig: '{"mode":"hold"}' }), 'Talk pad (hold)'],
  [crossfade({ type: 'auto_pad', autoPadConfig: '{' }), 'Pad'],
])('labels the connector %j "%s"', (transition, label) => {
  expect(transitionLabelOf(media('a', { transition }))).toBe(label);
});

it('shows a slide’s cover while it plays, and what lies behind it while it waits', () => {
  const backdrop = { kind: 'color', colour: '#123456' } as const;
  const music = media('a', { mediaType: 'audio', thumbnailUrl: 'cover', audioBackdrop: backdrop });
  expect([slideThumbnailSource(music), queueThumbnailSource(music)]).toEqual([
    { type: 'image', value: 'cover' },
    { type: 'fill', value: '#123456' },
  ]);
  // The room sees no cover: at most it signs a slide that has nothing else.
  const pad = { ...music, audioBackdrop: null };
  const looks = [
    pad,
    { ...pad, textContent: 'Welcome' },
    { ...pad, textContent: 'Welcome', backgroundColor: '#654321' },
  ];
  // The cover shows only while the slide has neither text nor colour: text alone gives black, and
  // a background colour wins over that.
  expect(looks.map(queueThumbnailSource)).toEqual([
    { type: 'image', value: 'cover' },
    { type: 'fill', value: '#000' },
    { type: 'fill', value: '#654321' },
  ]);
  const film = media('b', { mediaType: 'video', fileId: 'f', mediaUrl: 'qxmedia://f' });
  // The address decides: this film waits as an icon, while the same film under a file address
  // below serves as its own picture.
  expect([slideThumbnailSource(film).type, queueThumbnailSource(film)]).toEqual([
    'fill',
    { type: 'icon', value: 'film' },
  ]);
  const own = { ...film, mediaUrl: 'file:///f.mp4' };
  expect(queueThumbnailSource(own)).toEqual({ type: 'video', value: 'file:///f.mp4', fileId: 'f' });
  // The label is null because this colour has no preset name.
  expect(backgroundRowOf(music)).toEqual({ label: null, fill: '#123456', thumbnailUrl: null });
  expect([film, music, preparedSlide(), null].map((slide) => mediaBadgeOf(slide)?.label)).toEqual([
    'Video',
    'Audio',
    'Background',
    undefined,
  ]);
});

it('places what comes next as the stage will', () => {
  const photo = media('a', { mediaType: 'image', mediaUrl: 'photo', imageFit: 'fill' });
  const visual = { ...noGroupVisual, type: 'image', thumbnailUrl: 'sea', fit: 'contain' } as const;
  const shared = { groupBackground: { visual, audio: null } };
  const backdrop = { kind: 'image', fileId: 'f', mediaUrl: 'field', fit: 'contain' } as const;
  const sea = ['sea', 'contain'];
  // Reduces each layer to its value and fit, in the order stagePictures returns them: the shared
  // background first, then the slide.
  const placed = (slide: PlayableSlide | undefined) =>
    stagePictures(slide ?? null).map(
      (picture) => picture && 'value' in picture.source && [picture.source.value, picture.fit],
    );
  expect(placed(photo)).toEqual([['photo', 'fill']]);
  // The slide still carries the fit "fill", but a video's still is placed with "contain": imageFit
  // counts for the picture only.
  expect(placed({ ...photo, mediaType: 'video', thumbnailUrl: 'still' })).toEqual([['still', 'contain']]);
  expect(placed(media('a', { mediaType: 'audio', audioBackdrop: backdrop }))).toEqual([['field', 'contain']]);
  const [child] = slideshow('s', 1, { ...shared, mediaUrl: 'photo', imageFit: 'cover' });
  expect(placed(child)).toEqual([sea, ['photo', 'cover']]);
  // The slide's layer stays in the list as transparent instead of dropping out, and loses its own
  // fit.
  expect(placed(child && { ...child, transparentBackground: true })).toEqual([sea, ['transparent', 'contain']]);
  expect(placed(child && { ...child, groupIsEntry: true })).toEqual([sea, ['transparent', 'contain']]);
});

it('joins the notes of a slideshow and of its slide, each once', () => {
  const notes = (groupNotes: string | null, presenterNotes: string | null) =>
    presenterNotesOf(media('a', { groupNotes, presenterNotes }));
  // Notes are trimmed before they are compared, so a stray space can't make the same note appear
  // twice.
  expect([notes('A ', 'B'), notes('A', 'A'), notes(' ', null)]).toEqual(['A\n\nB', 'A', '']);
});

it('keeps the place of long items alone, and not near their ends', () => {
  const saves = (positionSec: number, durationSec: number) => shouldSaveResume({ positionSec, durationSec });
  // Both lower limits are inclusive, 5 seconds in and 600 long; of 1000 seconds, 970 is already
  // too near the end.
  expect([saves(5, 600), saves(4.9, 600), saves(5, 599), saves(969.9, 1000), saves(970, 1000)]).toEqual([
    true,
    false,
    false,
    true,
    false,
  ]);
  expect(resumeMediaEnded({ positionSec: 999, durationSec: 1000 })).toBe(true);
  // Offering is laxer than saving at the end: a stored 995 of 1000 is still offered, though it
  // would not be saved.
  expect([{ position: 995, duration: 1000 }, { position: 3, duration: 1000 }, null].map(shouldOfferResume)).toEqual([
    true,
    false,
    false,
  ]);
  // Without a product there is no key at all, not a key with a gap.
  expect([resumeKeyOf({ fileId: 'f', productId: 'p' }), resumeKeyOf({ fileId: 'f' })]).toEqual([
    ['p', null, 'f'],
    null,
  ]);
});
