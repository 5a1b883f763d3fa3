/*
 * Drives a session through its public calls in a test rig, and checks what each way of opening
 * answers, announces and leaves on air. Simulated time moves only with `time.pass`, so a wait of
 * minutes costs nothing. Reading `news()` empties it: a second read shows what came since the
 * first. State is read after the calls, as a refused start must leave the running session as it
 * was.
 */
import { expect, it } from 'vitest';
import { createSessionRig } from '../testing/session-rig';
import { film, playlistOf, songSlide, still } from '../testing/slides';
import type { LibraryMediaItem } from './ports/start';

const SERVICE = playlistOf([film('one'), film('two'), film('three')]);
const ITEM: LibraryMediaItem = {
  fileId: 'item',
  productId: null,
  variantId: null,
  title: 'Item',
  mediaType: 'video',
  mediaUrl: 'https://media.example/item',
  accessType: null,
  thumbnailUrl: null,
  musicKey: null,
  serveId: null,
  reportPlayback: false,
  fileDurationSeconds: 200,
};

it('needs what the running playlist plays, and nothing of an item played on its own', () => {
  const { session, forFeatures } = createSessionRig();
  const audioBackdrop = {
    kind: 'video',
    fileId: 'waves',
    mediaUrl: 'qxmedia://play/waves',
    loopCrossfadeSec: 0,
  } as const;
  // 'wave' is there to catch loose matching: it begins like 'waves', but no slide names it, so it
  // must stay out of every answer.
  const needed = () => ['film', 'waves', 'wave'].filter(session.needsFile);
  expect(needed()).toEqual([]);
  session.start(playlistOf([still('one'), film('film', { audioBackdrop })]));
  expect(needed()).toEqual(['film', 'waves']);
  // The new queue has the film without its backdrop, so 'waves' stops being needed though the
  // session goes on.
  forFeatures()?.changeQueue([still('one'), film('film')]);
  expect(needed()).toEqual(['film']);
  session.startSingle({ ...ITEM, fileId: 'film' }, { confirmed: true });
  expect(needed()).toEqual([]);
});

it('opens a service on its first slide and waits for Play', () => {
  const { session, time, news } = createSessionRig();
  expect(session.start(SERVICE)).toBe('started');
  expect(news()).toEqual(['start', 'loaded', 'preload-slide', 'state-update', 'slide-change', 'playlist-info']);
  time.pass(1000);
  expect(news()).toEqual([]);
  expect(session.getState()).toMatchObject({ isPlaying: false, isPaused: false, currentOccupancyId: '1' });
});

// The answers also pin the order of the checks. An unconfirmed empty playlist still asks for
// confirmation, and is refused once confirmed; a single without an address is refused before
// anyone is asked.
it('takes a running playlist off the air only when that is confirmed, and only for what can play', () => {
  const { session } = createSessionRig();
  session.start(SERVICE);
  const empty = playlistOf([]);
  expect([
    session.start(SERVICE),
    session.startSingle(ITEM),
    session.startPreview(still('one')),
    session.start(empty),
    session.start(empty, { confirmed: true }),
    session.startSingle({ ...ITEM, mediaUrl: '' }),
    session.startPreview(film('one', { mediaUrl: null }), { asSingle: true, confirmed: true }),
  ]).toEqual([
    { needsConfirmation: 'playlist-to-playlist' },
    { needsConfirmation: 'playlist-to-single' },
    { needsConfirmation: 'playlist-to-single' },
    { needsConfirmation: 'playlist-to-playlist' },
    { refused: 'Playlist has no slides' },
    { refused: 'file-unavailable' },
    { refused: 'file-unavailable' },
  ]);
  // Still occupancy 1: none of the seven calls above loaded a slide.
  expect(session.getState()).toMatchObject({ sessionTag: 'playlist', currentOccupancyId: '1' });

  expect(session.startSingle(ITEM, { confirmed: true })).toBe('started');
  // A single is on air by now, so no confirmation is needed. The song passes without an address,
  // and its load is the third: playlist, item, song.
  expect(session.startPreview(songSlide({ mediaUrl: null }), { asSingle: true })).toBe('started');
  expect(session.getState()).toMatchObject({ singleSlideId: 'slide-1', currentOccupancyId: '3' });
});

it('logs the slides whose files were still on their way', () => {
  const { session, log } = createSessionRig({ fileSeconds: { one: 20 } });
  session.start(playlistOf([...SERVICE.slides, still('four')]));
  expect(log.lines.find(({ name }) => name === 'playback.session.slides-withheld')?.payload).toEqual({
    withheld: 2,
    of: 4,
  });
});

// Places count from 0, so 1 is the second slide. Second 0 leaves no start point to tell. Place 3
// is past the last slide and 0.5 is no place at all: both fall back to the first slide, and the 95
// seconds are dropped with the place.
it.each([
  [1, 95, 'two', 95],
  [1, 0, 'two', undefined],
  [3, 95, 'one', undefined],
  [0.5, 95, 'one', undefined],
])('resumes at place %d and second %d', (index, seconds, slideId, startAtSec) => {
  const { session } = createSessionRig();
  session.start(SERVICE, { resumeAt: { index, seconds } });
  const state = session.getPublicState();
  expect([state?.currentSlideId, state?.startAtSec]).toEqual([slideId, startAtSec]);
});

it('shows the length that came with a streamed item, and ends it by its player', () => {
  const { session, time, news } = createSessionRig({ withoutWindow: true });
  session.startSingle(ITEM);
  session.play();
  // 100 seconds past the 200 that the item came with: what remains stops at 0, yet the transport
  // plays on until the player's own report.
  time.pass(300_000);
  expect(session.getPublicState()).toMatchObject({ slideDuration: 200, remaining: 0, isPlaying: true });
  news();
  session.handleOutputMediaEnded({ currentTime: 200, duration: 200, occupancyId: '1' });
  expect(news()).toContain('advance-ended-unclocked');
  expect(session.getState()).toMatchObject({ isPlaying: false, slideDurationSec: Number.POSITIVE_INFINITY });
});
