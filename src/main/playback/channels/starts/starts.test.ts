/*
 * Sends requests through a channel rig and checks the answer that a window gets, the state that
 * the session ends in, and what reached the log or the ports. The tests go from playlists through
 * single items and slides played alone to refusals, pads and previews. Each test builds its own
 * rig, so occupancy ids count from 1 again and nothing carries over. Loaders and ports are swapped
 * in per test, and one that throws plays the part of a failing database or port.
 */
import { expect, it } from 'vitest';
import { createChannelRig } from '../../testing/channel-rig';
import { connector, film, playlistOf, songSlide, still } from '../../testing/slides';

const SERVICE = playlistOf([still('one'), still('two')]);
/**
 * An id other than this one is answered with null, which the handler takes as a playlist that is
 * gone.
 */
const loader = { loadPlaylist: (id: unknown) => (id === 'playlist-1' ? SERVICE : null) };
const DONE = { success: true };
const refused = (error: string) => ({ success: false, error });

/**
 * The return type is never, so this fits in place of a port function whatever that function should
 * return.
 */
function fail(): never {
  throw new Error('disk I/O error');
}

it('starts a playlist, and takes it off the air for another only when the operator agrees', () => {
  const { ask, session } = createChannelRig({ loader });
  const start = { playlistId: 'playlist-1', context: 'presentation_mode' };
  expect(ask('playback:start', start)).toEqual(DONE);
  expect(session.getState()).toMatchObject({ currentSlideId: 'one', isPlaying: false });
  // The number 1 is truthy, but only the boolean true counts as agreement, so the operator is
  // asked and occupancy 1 stays on air.
  expect(ask('playback:start', { ...start, confirmed: 1 })).toEqual({ needsConfirmation: 'playlist-to-playlist' });
  expect(session.getState().currentOccupancyId).toBe('1');
  // This start gets occupancy 2, which shows that the unconfirmed request before it used up none.
  expect(ask('playback:start', { ...start, confirmed: true })).toEqual(DONE);
  expect(session.getState().currentOccupancyId).toBe('2');
});

// The slide id wins over the index: index 0 with the id 'two' resumes on 'two'. An id that the
// playlist lacks falls back on the index, so index 1 with 'gone' lands on 'two' as well. Where the
// index or the seconds are no finite number, the whole resume point is dropped, and the playlist
// starts on its first slide without a start position.
it.each([
  [{ index: 1, seconds: 12 }, 'two', 12],
  [{ index: 0, seconds: 12, slideId: 'two' }, 'two', 12],
  [{ index: 1, seconds: 12, slideId: 'gone' }, 'two', 12],
  [{ index: 1, seconds: Number.POSITIVE_INFINITY }, 'one', undefined],
  [{ index: '1', seconds: 12 }, 'one', undefined],
])('resumes a playlist at %j on slide %s', (resumeAt, slideId, startAtSec) => {
  const { ask, session } = createChannelRig({ loader });
  ask('playback:start', { playlistId: 'playlist-1', resumeAt });
  const { currentSlideId, startAtSec: heldSec } = session.getPublicState() ?? {};
  expect([currentSlideId, heldSec]).toEqual([slideId, startAtSec]);
});

// The three refusals differ in what they log. A missing playlist writes nothing, one without
// slides is refused by the session and writes a warning, and a loader that throws writes an error.
// In the last case the window gets a general sentence, while the cause goes to the log alone.
it.each([
  ['that is gone', { loadPlaylist: () => null }, 'Playlist not found', []],
  [
    'without slides',
    { loadPlaylist: () => playlistOf([]) },
    'Playlist has no slides',
    [{ level: 'warn', name: 'playback.start.refused', payload: { reason: 'Playlist has no slides' } }],
  ],
  [
    'that the database fails to read',
    { loadPlaylist: fail },
    'That item cannot be played right now.',
    [{ level: 'error', name: 'playback.ipc.start-failed', payload: { error: 'disk I/O error' } }],
  ],
])('refuses a playlist %s, and leaves what is on air', (_, loads, error, lines) => {
  const { ask, session, logged } = createChannelRig({ loader: loads });
  // Started directly on the session, this holds occupancy 1; the request below is confirmed, so
  // only the refusal itself can keep it on air.
  session.start(SERVICE);
  expect(ask('playback:start', { playlistId: 'playlist-1', confirmed: true })).toEqual(refused(error));
  expect(session.getState().currentOccupancyId).toBe('1');
  // An array is matched at its full length, so an empty list here means that nothing was logged.
  expect(logged()).toMatchObject(lines);
});

it('plays an item at once, and dates only what plays over time from Downloads', () => {
  const { ask, session, done } = createChannelRig();
  const item = { fileId: 'film', mediaUrl: 'qxmedia://play/film', mediaType: 'video' };
  expect(ask('playback:start-single', { item, startAtSec: 95 })).toEqual(DONE);
  expect(session.getPublicState()).toMatchObject({ isPlaying: true, startAtSec: 95 });
  const context = 'downloads_view';
  // An image has no running time, so playing it from Downloads notes no use, though the context is
  // the right one.
  ask('playback:start-single', { item: { ...item, mediaType: 'image' }, context });
  expect(done()).toEqual([]);
  ask('playback:start-single', { item, context });
  expect(done()).toEqual(['used film']);
  // An empty file id fails in the parser, before the session is asked.
  expect(ask('playback:start-single', { item: { ...item, fileId: '' } })).toEqual(refused('No file'));
  // A file id without a media address passes the parser and is refused by the session, and that
  // answer carries a reason code beside the text.
  const unavailable = { ...refused('This file is not available'), reason: 'file_unavailable' };
  expect(ask('playback:start-single', { item: { fileId: 'film' } })).toEqual(unavailable);
});

// The failing port is called when the item already plays, so the answer must still be a success
// and the fault only a warning.
it('plays an item also when its use cannot be noted', () => {
  const { ask, logged } = createChannelRig({ playedFromDownloads: fail });
  const item = { fileId: 'film', mediaUrl: 'qxmedia://play/film', mediaType: 'audio' };
  expect(ask('playback:start-single', { item, context: 'downloads_view' })).toEqual(DONE);
  expect(logged()).toMatchObject([{ level: 'warn', name: 'playback.ipc.date-use-failed' }]);
});

/**
 * Has no items, yet it is complete enough to be read as an edit.
 */
const arrangement = { items: [], groups: {}, stems: {}, master: 1 };

// A song edit takes the first id that it can use, in the order slide, arrangement, then song with
// file; an empty slide id is passed over. Edits play under a preview id, so they don't pass for
// the stored slide. Only the stored arrangement is noted as used, not an edit of it.
it.each([
  ['playback:start-preview', { slideId: 's' }, 's', []],
  ['playback:start-arrangement', { arrangementId: 'a' }, 'arrangement_a', ['used a']],
  ['playback:start-song-edit', { from: { slideId: 's', arrangementId: 'a' } }, 'preview_s', []],
  ['playback:start-song-edit', { from: { slideId: '', arrangementId: 'a' } }, 'preview_arrangement_a', []],
  ['playback:start-song-edit', { from: { songId: 'song', fileId: 'pack' } }, 'preview_new_song', []],
])('plays one slide by %s %j as %s', (channel, asked, singleSlideId, uses) => {
  const { ask, session, done } = createChannelRig({ loader: { prepareOneSlide: (id) => film(String(id)) } });
  expect(ask(channel, { ...asked, content: { arrangement } })).toEqual(DONE);
  expect(session.getState()).toMatchObject({ sessionTag: 'single', singleSlideId, isPlaying: true });
  expect(done()).toEqual(uses);
});

it('ends a slide played alone in sight, also one that holds on black in its playlist', () => {
  // Within a playlist this connector would hold on black until the operator advances. The start
  // drops it, so after 21 of 20 seconds the slide rests at its end, still visible.
  const slide = film('s', { transition: connector({ type: 'pause_until_advanced' }) });
  const { ask, session, time } = createChannelRig({ loader: { prepareOneSlide: () => slide }, fileSeconds: { s: 20 } });
  ask('playback:start-preview', { slideId: 's' });
  time.pass(21_000);
  expect(session.getPublicState()).toMatchObject({ isPlaying: false, transitionState: 'idle', currentTime: 20 });
  expect(session.getPublicState()).not.toHaveProperty('isBlack');
});

it('takes a playlist off the air for one slide only when the operator agrees', () => {
  const { ask, session } = createChannelRig({ loader: { prepareOneSlide: (id) => film(String(id)) } });
  session.start(SERVICE);
  // The question alone changes nothing: the playlist stays on its first slide and is not set
  // playing.
  expect(ask('playback:start-preview', { slideId: 's' })).toEqual({ needsConfirmation: 'playlist-to-single' });
  expect(session.getState()).toMatchObject({ currentSlideId: 'one', isPlaying: false });
  expect(ask('playback:start-preview', { slideId: 's', confirmed: true })).toEqual(DONE);
});

it('reports a play under where the operator pressed it', () => {
  const labels: unknown[] = [];
  const labelStart = (_: unknown, context: unknown) => void labels.push(context);
  const { ask } = createChannelRig({ loader, features: { reports: { labelStart } } });
  // The second round replaces the playlist of the first, hence the confirmation. A context that is
  // no text is reported as null.
  for (const context of ['presentation_mode', 7]) {
    ask('playback:start', { playlistId: 'playlist-1', confirmed: true, context });
  }
  expect(labels).toEqual(['presentation_mode', null]);
});

// A request without a usable id, or for a slide that is gone, is refused without a log line; only
// a thrown failure is logged. A song id needs a file id beside it, so the song alone counts as no
// song.
it.each([
  ['playback:start-preview', {}, 'No slide', []],
  ['playback:start-preview', { slideId: 'gone' }, 'Slide not found', []],
  ['playback:start-preview', { slideId: 's' }, 'That item cannot be played right now.', ['start-preview-failed']],
  ['playback:start-arrangement', { arrangementId: '' }, 'No arrangement', []],
  ['playback:start-song-edit', { from: { songId: 'song' } }, 'No song', []],
  [
    'playback:start-song-edit',
    { from: { slideId: 's' }, content: {} },
    'That item cannot be played right now.',
    ['start-song-edit-failed'],
  ],
])('refuses %s %j: %s', (channel, asked, error, lines) => {
  const prepareOneSlide = (id: unknown) => (id === 'gone' ? null : fail());
  const { ask, session, logged } = createChannelRig({ loader: { prepareOneSlide } });
  expect(ask(channel, asked)).toEqual(refused(error));
  expect(session.getState().isActive).toBe(false);
  expect(logged().map(({ name }) => name)).toEqual(lines.map((line) => `playback.ipc.${line}`));
});

it('asks for the pad that a song lacks, but not for a song as it is stored', () => {
  const song = songSlide().song;
  // The song may be absent in the type, so it is spread only when there; the key G is the pad it
  // will lack.
  const inG = songSlide({ id: 's', ...(song && { song: { ...song, padKey: 'G' } }) });
  const { ask, done } = createChannelRig({
    loader: { prepareOneSlide: () => inG, prepareSongPreview: () => inG },
    arrangements: { prepareArrangement: () => inG, prepareNewArrangement: () => inG },
  });
  const content = { arrangement };
  const asksForPad = (channel: string, ...args: unknown[]) => {
    expect(ask(channel, ...args)).toBeTruthy();
    // Reading the list also empties it; otherwise the pads of the earlier calls would make the
    // fourth answer true.
    return done().includes('pad in G');
  };
  // Null content previews the arrangement as it is stored, which asks for no pad. The last call
  // does ask, although its slide is stored too, because it starts playback.
  expect([
    asksForPad('playback:song-preview', 's', content),
    asksForPad('playback:new-arrangement-preview', 'song', 'pack', content),
    asksForPad('playback:arrangement-preview', 'a', content),
    asksForPad('playback:arrangement-preview', 'a', null),
    asksForPad('playback:start-preview', { slideId: 's' }),
  ]).toEqual([true, true, true, false, true]);
});

// A preview answers null for a failure, not a refusal with a text. Only the thrown failure and the
// unreadable edit leave a line; ids that are empty or no text are turned away silently.
it('draws nothing where a preview fails', () => {
  const { ask, logged } = createChannelRig({ loader: { prepareOneSlide: fail } });
  const answers = [
    ask('playback:prepare-slide', 's'),
    ask('playback:prepare-slide', ''),
    ask('playback:song-preview', 's', { arrangement: null }),
    ask('playback:arrangement-preview', 7, null),
    ask('playback:new-arrangement-preview', 'song', '', { arrangement }),
  ];
  expect(answers).toEqual([null, null, null, null, null]);
  expect(logged()).toMatchObject([
    { level: 'error', name: 'playback.ipc.prepare-slide-failed', payload: { slideId: 's' } },
    { level: 'warn', name: 'playback.ipc.song-preview-failed', payload: { error: 'unreadable song edit' } },
  ]);
});
