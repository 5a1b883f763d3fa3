/*
 * Runs the song package queue on the shared test store, whose one song has a video, a standard
 * pack and a full pack. Each test opens its own store and then changes `service` or `refusal` in
 * place to steer the next answer. Results are read from the return values, the queued downloads,
 * the kept item ids and the log.
 */
import { expect, it } from 'vitest';
import { failureOf, openStore } from '../testing/open-store';
import { createSongPackageQueue } from './song-packages';

function openSongs() {
  const store = openStore();
  const kept: string[] = [];
  // While `answer` is unset, downloads reach the store's recorder; once set, they are refused and
  // nothing is recorded.
  const refusal: { answer?: { success: false; error: string; code: string } } = {};
  store.service.content = {
    product: { title: 'Harbour' },
    variant: { id: 'var', title: 'Motion' },
    files: ['song.mp4', 'song-standard.zip', 'song-full.zip'].map(store.file),
  };
  const songs = createSongPackageQueue({
    ...store,
    downloads: { queueDownload: async (item, files) => refusal.answer ?? store.queueDownload(item, files) },
    library: { cacheContent: (_, itemId) => void kept.push(itemId) },
    holdsFile: (fileId) => fileId === 'here',
  });
  return { ...store, songs, kept, refusal };
}

it("asks for a song's package by the right that the store grants now", async () => {
  const { songs, queued, service } = openSongs();
  expect(await songs.fetchVariant('prod', 'var')).toMatchObject({
    item: { productId: 'prod', variantId: 'var', title: 'Harbour' },
    grant: { type: 'store', lapses: true },
  });
  expect(await songs.queuePackage('prod', 'var')).toBe(true);
  expect(queued).toEqual([{ title: 'Harbour', files: ['song-standard.zip'] }]);

  // A missing right and a failed access check end alike: `fetchVariant` gives null, so nothing
  // more is queued.
  for (const access of [{ has_access: false }, failureOf(500)]) {
    service.access = access;
    expect(await songs.queuePackage('prod', 'var')).toBe(false);
  }
  expect(queued).toHaveLength(1);
});

it("tells of a package that can't be asked for in place of its song's video", async () => {
  const { songs, refusal, log } = openSongs();
  const song = await songs.fetchVariant('prod', 'var');
  refusal.answer = { success: false, error: 'No room', code: 'disk-full' };
  // A refusal with a code is thrown inside the queue; `queueVariantPackage` logs it and answers
  // null, where `queuePackage` would reject.
  expect(song && (await songs.queueVariantPackage(song))).toBeNull();
  expect(log.lines).toEqual([
    {
      level: 'warn',
      name: 'playlists.video-to-song.package-not-queued',
      payload: { productId: 'prod', variantId: 'var', reason: 'No room' },
    },
  ]);
});

it('keeps what the store says of a song, but for what replaces a file that is here', async () => {
  const { songs, kept, service } = openSongs();
  expect(await songs.refreshDetail('prod', '')).toBe(true);
  // `here` is the one id that `holdsFile` knows, so this answer would replace a held file and
  // isn't kept.
  service.content = { file_aliases: { here: 'new' } };
  expect(await songs.refreshDetail('prod', 'var')).toBe(false);
  service.content = failureOf(500);
  expect(await songs.refreshDetail('prod', 'var')).toBe(false);
  expect(kept).toEqual(['prod']);
});
