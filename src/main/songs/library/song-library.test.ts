/*
 * Adds file rows, item details or cached pictures through a rig, then asks the library what it
 * makes of them. The rig is made anew before each test, so nothing that one test adds reaches the
 * next.
 */
import { beforeEach, expect, it } from 'vitest';
import { createSongRig, type SongRig } from '../testing/song-rig';

let rig: SongRig;
beforeEach(() => {
  rig = createSongRig();
});
/**
 * `given` is spread last, so a case overrides just what it is about.
 */
const pack = (fileId: string, given: object) =>
  rig.addFile(fileId, 'multitrack', { filename: 'Song-Standard.ZIP', localPath: '/songs/harbour', ...given });

// A song needs both a path and a status that is here or in flight: `failed` still has its path,
// and a first fetch has no path yet.
it.each<[string, object, boolean]>([
  ['here', {}, true],
  ['fetched again', { status: 'downloading' }, true],
  ['fetched for the first time', { status: 'downloading', localPath: null }, false],
  ['that failed', { status: 'failed' }, false],
  ['in a folder without a song', { localPath: '/songs/other' }, false],
  ['of stems alone', { filename: 'song-full.zip' }, false],
])('a download %s: %j holds a song: %j', (_, given, holds) =>
  expect(rig.library.landedSong(pack('song', given)) !== null).toBe(holds),
);

// `keepsakeOf` doesn't look at the status, so a removed row still answers. A title that equals the
// row's product id, as `item` does, counts as undescribed.
it('keeps the title and the picture of a song that has gone', () => {
  const described = { productTitle: 'Harbour', previewImagePath: '/pictures/a b.jpg', status: 'removed' };
  const keepsakes = [
    pack('kept', described),
    pack('unpictured', { ...described, previewImagePath: '/gone.jpg' }),
    pack('undescribed', { ...described, productTitle: 'item' }),
    'gone',
  ].map(rig.library.keepsakeOf);
  expect(keepsakes).toEqual([
    { title: 'Harbour', posterUrl: 'file:///pictures/a%20b.jpg' },
    { title: 'Harbour', posterUrl: null },
    null,
    null,
  ]);
});

it("shows the item's picture, from this computer if it is here", () => {
  // Replaces the rows of the same cover, so the second call leaves a path that doesn't exist, and
  // `artworkOf` falls back to the remote address.
  const picture = (path: string) =>
    rig.sqlite.exec(`
      INSERT OR REPLACE INTO access (product_id, variant_id, thumbnail_url) VALUES ('item', '', 'https://shop.example/cover');
      INSERT OR REPLACE INTO image_cache (remote_url, local_path, status) VALUES ('https://shop.example/cover', '${path}', 'cached')`);
  expect(rig.library.artworkOf(rig.packs.harbour)).toBeNull();
  picture('/cache/cover');
  expect(rig.library.artworkOf(rig.packs.harbour)).toBe('file:///cache/cover');
  picture('/gone/cover');
  expect(rig.library.artworkOf(rig.packs.harbour)).toBe('https://shop.example/cover');
});

it('knows what the store sells as a song, and what is on its way', () => {
  rig.details.sold = { files: [{ filename: 'film.mp4' }, { filename: 'song-standard.zip' }] };
  rig.details.film = { files: [{ filename: 'film.mp4' }] };
  expect(['sold', 'film', 'unknown'].map((id) => rig.library.listsSongPackage(id, ''))).toEqual([true, false, false]);
  // `pending` counts as coming without a path; `failed` doesn't, though its row has one.
  pack('coming', { productId: 'new', status: 'pending', localPath: null });
  pack('failed', { productId: 'old', status: 'failed' });
  expect(['new', 'old'].map((id) => rig.library.songPackageComing(id, ''))).toEqual([true, false]);
});
