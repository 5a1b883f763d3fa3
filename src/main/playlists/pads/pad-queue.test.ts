/*
 * Drives the pad queue over a rig's playlists, with the library, the download and the scheduling
 * replaced by fakes that the cases steer through shared variables. A change goes into the queue,
 * its background pass waits in `turns`, `settled` lets it run, and `reasons` reads from the log
 * why pads were queued. The fakes read `missing` and `library` when they are called, so a case may
 * change them halfway.
 */
import { beforeEach, expect, it } from 'vitest';
import type { JsonRecord } from '../../../shared/values/json';
import { createPlaylistRig, type PlaylistRig } from '../testing/playlist-rig';
import { createPadQueue, type PadQueue } from './pad-queue';

let rig: PlaylistRig;
let queue: PadQueue;
/** What is to be done once the door has answered. */
let turns: (() => void)[];
let missing: JsonRecord[];
let asked: unknown[];
let library: 'unread' | JsonRecord | null;
let readyAsks: unknown[];
beforeEach(() => {
  rig = createPlaylistRig();
  turns = [];
  missing = [{ id: 'C' }];
  asked = [];
  library = 'unread';
  readyAsks = [];
  queue = createPadQueue({
    ...rig,
    keys: { ensureKeysForPlaylist: async (playlistId) => void asked.push(playlistId) },
    missingItems: () => missing,
    missingPadItem: () => library,
    stock: { ready: async (options) => void readyAsks.push(options) },
    async queueStockDownload({ id }) {
      if (id === 'addressless') throw new Error('no address');
      return { fileId: `stock_${id}`, alreadyDownloaded: id === 'here' };
    },
    later: (run) => turns.push(run),
  });
});

/**
 * Emptying the list first leaves a pass that is scheduled meanwhile to the next call. The fakes'
 * promises settle without timers, so a started pass has run to its end when `setImmediate` fires.
 */
const settled = async () => {
  for (const turn of turns.splice(0)) turn();
  await new Promise(setImmediate);
};
/**
 * Empties the whole log, so a second call tells what was queued since the first.
 */
const reasons = () =>
  rig.log.lines.splice(0).flatMap(({ name, payload }) => (name === 'playlists.pads.queued' ? [payload?.reason] : []));

it('looks through a playlist once more, however much is changed meanwhile', async () => {
  const { playlistId } = rig;
  for (const _ of [1, 2, 3]) queue.onSlidesChanged({ kind: 'slide-added', playlistId });
  expect([turns.length, asked]).toEqual([1, []]);
  // The pass starts here and clears its dirty mark before its first wait, so the two changes below
  // mark it again. They share one more pass, which logs `slide-add` too: the reason is that of the
  // change which opened the pass.
  turns.splice(0)[0]?.();
  queue.onSlidesChanged({ kind: 'media-replaced', playlistId });
  queue.onSlidesChanged({ kind: 'key-offset-saved', playlistId });
  await settled();
  expect([asked, reasons()]).toEqual([
    [playlistId, playlistId],
    ['slide-add', 'slide-add'],
  ]);
  queue.onSlidesChanged({ kind: 'connector-set', playlistId, type: 'crossfade' });
  queue.onSlidesChanged({ kind: 'connector-set', playlistId, type: 'auto_pad' });
  await settled();
  expect(reasons()).toEqual(['transition-set']);
});

it('hears a bed that plays something else, where a pad is heard beside it', async () => {
  const { playlists, playlistId } = rig;
  const before = playlists.addBackgroundSlide({ playlistId }).id;
  const show = playlists.addGroupSlide({ playlistId }).id;
  const setBed = async (background: object | null) => {
    const was = playlists.getSlide(show);
    const is = playlists.patchSlideLayers(show, { audio: { background } });
    if (was && is) queue.onSlidesChanged({ kind: 'slide-rewritten', before: was, after: is });
    await settled();
    return reasons();
  };
  const piece = { source: 'file', file_id: 'one', volume: 1 };
  const music = (theme: string) => ({ source: 'pool', pool: { theme, piano: false } });
  expect(await setBed(piece)).toEqual([]);
  playlists.setTransition({ playlistId, fromSlideId: before, type: 'auto_pad' });
  // A new volume leaves the bed's identity as it was, so nothing is fetched. The file `two` counts
  // because the slide before leads in with a pad. A pool doesn't count for that, but does once the
  // slideshow's own connector is a pad.
  expect(await setBed({ ...piece, volume: 0.5 })).toEqual([]);
  expect(await setBed({ source: 'file', file_id: 'two' })).toEqual(['bed-changed']);
  expect(await setBed(music('upbeat'))).toEqual([]);
  playlists.setTransition({ playlistId, fromSlideId: show, type: 'auto_pad' });
  expect(await setBed(music('reflective'))).toEqual(['bed-changed']);
  expect(await setBed(null)).toEqual([]);
});

it('fetches the pads of every playlist that a song lands for', async () => {
  const { playlists, playlistId } = rig;
  const other = playlists.create({ title: 'Evening' }).id;
  // Two slides with one song in the same playlist still give one pass.
  for (const id of [playlistId, playlistId])
    playlists.addSlide({ playlistId: id, layers: { song: { songId: 'grace' } } });
  playlists.addSlide({ playlistId: other, layers: { song: { songId: 'harbour' } } });
  queue.onSongLanded('grace');
  await settled();
  expect([asked, reasons()]).toEqual([[playlistId], ['song-landed']]);
});

it('answers what to wait for, past an item that can not be fetched', async () => {
  missing = [{ id: 'addressless' }, { id: 'here' }, { id: 'C' }];
  // `addressless` is logged and skipped, and `here` is listed but not counted as queued, which
  // leaves 1 for `C`.
  expect(await queue.ensureKeysThenQueuePads(rig.playlistId)).toEqual({
    queued: 1,
    fileIds: ['stock_here', 'stock_C'],
  });
});

it("owes a song's pad until the library could be asked", async () => {
  await queue.askOwedSongPads();
  // The library answers `unread`, so G is owed. The call before had nothing owed and returned
  // without asking for the feed, hence the single entry in `readyAsks`.
  await queue.queueSongPad('G');
  expect(readyAsks).toEqual([undefined]);
  library = { id: 'G' };
  await queue.askOwedSongPads();
  await queue.askOwedSongPads();
  expect(readyAsks).toEqual([undefined, { now: true }]);
  expect(rig.log.lines.map(({ name, payload }) => [name, payload])).toEqual([
    ['playback.song-pad.queued', { key: 'G' }],
  ]);
});
