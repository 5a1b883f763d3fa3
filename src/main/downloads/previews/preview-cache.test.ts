import { existsSync, mkdirSync, utimesSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { beforeEach, expect, it } from 'vitest';
import { itemFilesFromWire } from '../../../shared/store/item-file';
import { createHeldDisk } from '../held/held-disk';
import { openDownloads } from '../testing/open-downloads';
import { createPreviewCache } from './preview-cache';

const ITEM = { productId: 'prod', variantId: 'var', thumbnail: 'thumb', clipPoster: 'clip' };
const DAY_MS = 86_400_000;

function openPreviews() {
  const pictures: string[] = [];
  const pushed: unknown[] = [];
  const updates: [fileId: string, how: string][] = [];
  const state = { kept: [] as string[], detail: null as unknown, clips: 0 };
  const downloads = openDownloads();
  const { ports, files, database } = downloads;
  // The ports are spread and overridden one by one, so whatever isn't named here behaves as
  // openDownloads made it.
  const cache = createPreviewCache(
    {
      ...ports,
      files: {
        ...files,
        // Notes whether a transaction was open at each write, then passes the write on, so that
        // the rows really change.
        update(fileId, patch) {
          updates.push([fileId, database.sqlite.inTransaction ? 'in a transaction' : 'alone']);
          return files.update(fileId, patch);
        },
      },
      library: { ...ports.library, getCachedDetail: () => state.detail, getKeptItemIds: () => state.kept },
      images: {
        ...ports.images,
        refreshMany: async (urls) => void pictures.push(...urls),
        resolve: (url) => `/cache/${url}`,
      },
      http: {
        ...ports.http,
        // The endpoint serves as the address too, which is how a file listed with the endpoint
        // 'broken' makes downloadFile throw.
        fetchPreviewUrl: async (endpoint) => endpoint,
        async downloadFile(url, path) {
          if (url === 'broken') throw new Error('HTTP 500');
          // Counts finished clips only, as the throw above comes first.
          state.clips += 1;
          downloads.write(path, url);
        },
      },
      // The sweep reads the same clock that a test moves through time.nowSec.
      nowMs: () => database.time.nowSec * 1000,
    },
    { emit: (_, ...[payload]) => void pushed.push(payload), held: createHeldDisk(ports) },
  );
  // A lapsing store file by default, which is the kind whose preview may be swept once it is
  // removed.
  const add = (fileId: string, changes = {}) =>
    files.add({ fileId, productId: 'prod', variantId: 'var', accessType: 'store', lapses: true, ...changes });
  const previewsRoot = join(downloads.downloadsRoot, 'previews');
  return { ...cache, files, add, updates, pictures, pushed, state, previewsRoot, time: database.time };
}
let previews: ReturnType<typeof openPreviews>;
beforeEach(() => {
  previews = openPreviews();
});

const listed = (id: string, endpoint: string, type: string, images: unknown[] = []) => ({
  id,
  filename: id,
  media: { type },
  preview: { endpoint, images },
});

it('keeps the pictures and the clip of each file, each clip fetched once', async () => {
  // One file for each case: a video with a poster of its own, a song pack that falls back to the
  // item's clip poster, an audio clip whose download fails, and an image, whose endpoint must not
  // be fetched.
  const files = itemFilesFromWire([
    listed('a', 'clip-a', 'video', [{ url: 'poster' }]),
    listed('song-standard.zip', '', 'multitrack'),
    listed('b', 'broken', 'audio'),
    listed('picture', 'clip', 'image'),
  ]);
  for (const { id } of files) previews.add(String(id));
  await previews.cachePreviewAssets(ITEM, files);
  await previews.cachePreviewAssets(ITEM, files);
  expect(previews.pictures.slice(0, 3)).toEqual(['thumb', 'poster', 'clip']);
  const path = join(previews.previewsRoot, 'var', 'a_preview.mp4');
  expect(previews.files.getById('a')).toMatchObject({ previewImagePath: '/cache/poster', previewLocalPath: path });
  expect(previews.files.getById('song-standard.zip')).toMatchObject({ previewImagePath: '/cache/clip' });
  expect(previews.files.getById('b')?.previewLocalPath).toBeNull();
  // Two passes give one clip: 'a' is skipped the second time because its row and the disk agree,
  // 'b' throws before it is counted, and the image is no clip.
  expect(previews.state.clips).toBe(1);
  // The event names every listed file, the failed 'b' included.
  expect(previews.pushed[0]).toEqual({ itemId: 'var', fileIds: files.map(({ id }) => id) });

  expect(previews.deleteCorruptPreview('a')).toEqual({ success: true, deleted: true });
  // The first call cleared the row's path, so the second finds nothing to delete and still
  // succeeds.
  expect(previews.deleteCorruptPreview('a')).toEqual({ success: true, deleted: false });
  // Without a thumbnail, the one matching file is what makes the item worth caching again.
  previews.state.detail = { files, media: [], thumbnail: null };
  await previews.recachePreviewAssets(new Map([['var', { productId: 'prod', variantId: 'var', fileIds: ['a'] }]]));
  expect(existsSync(path)).toBe(true);

  // Deleted, and downloaded again.
  previews.files.delete('a');
  previews.add('a');
  await previews.cachePreviewAssets(ITEM, files);
  // The new row knows no path although the old clip still lies on the disk, so the clip is fetched
  // again and its path stored.
  expect(previews.files.getById('a')?.previewLocalPath).toBe(path);
});

it('writes the pictures of an item together, and each once', async () => {
  const files = itemFilesFromWire(['a', 'b', 'c'].map((id) => listed(id, '', 'video', [{ url: id }])));
  for (const { id } of files) previews.add(String(id));
  await previews.cachePreviewAssets(ITEM, files);
  await previews.cachePreviewAssets(ITEM, files);
  // Three writes after two passes: the second finds the same picture paths in the rows and writes
  // nothing.
  expect(previews.updates).toEqual([
    ['a', 'in a transaction'],
    ['b', 'in a transaction'],
    ['c', 'in a transaction'],
  ]);
});

it('removes in time the clips of what was removed, but of nothing that is kept or here', async () => {
  const { previewsRoot, add, files, state, time } = previews;
  const clip = (item: string, fileId: string, ageDays: number) => {
    const path = join(previewsRoot, item, `${fileId}_preview.mp4`);
    mkdirSync(dirname(path), { recursive: true });
    writeFileSync(path, 'clip');
    const atSec = time.nowSec - ageDays * 86_400;
    // The sweep judges a stray clip by its modification time, so the age is set on the file
    // itself.
    utimesSync(path, atSec, atSec);
    return path;
  };
  state.kept = ['kept'];
  const [kept, here, recent, old] = [
    clip('kept', 'x', 99),
    clip('var', 'here', 99),
    clip('var', 'y', 1),
    clip('gone', 'z', 99),
  ];
  // Its clip is 99 days old as well, but a row that isn't removed protects it.
  add('here');
  files.updateStatus('here', 'completed', {});
  const removed = clip('var', 'removed', 99);
  const bought = clip('var', 'bought', 0);
  for (const [fileId, path, lapses] of [
    ['removed', removed, true],
    ['bought', bought, false],
  ] as const) {
    add(fileId, { lapses });
    files.updatePreviewPath(fileId, path);
    files.softDelete(fileId);
  }
  // Only 'gone/z' and 'var/removed' go, at four bytes each. The row of 'removed' was deleted just
  // now, so its clip goes by the age of the file, not of the row.
  expect(previews.cleanupOrphanedPreviews(30)).toEqual({ deletedCount: 2, freedBytes: 8 });
  expect([kept, here, recent, bought, old, removed].map((path) => existsSync(path))).toEqual([
    true,
    true,
    true,
    true,
    false,
    false,
  ]);
  expect(existsSync(dirname(old))).toBe(false);

  // After 31 days the removed row itself is past the 30-day limit, so its path is cleared although
  // the clip went in the first sweep.
  time.nowSec += (31 * DAY_MS) / 1000;
  previews.cleanupOrphanedPreviews(30);
  expect(files.getById('removed')?.previewLocalPath).toBeNull();
  expect(files.getById('bought')?.previewLocalPath).toBe(bought);
});
