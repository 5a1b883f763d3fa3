/*
 * Tries the picture cache with a real folder and a test database, while the network is a map from
 * address to bytes. openPictures builds a fresh set before each test; a test puts bytes into
 * served, calls the cache, then looks at the files, the rows in images or the addresses in asked.
 * An address missing from served fails as if offline.
 */
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { extname, join } from 'node:path';
import { beforeEach, expect, it, onTestFinished } from 'vitest';
import { createImageCacheRepository } from '../db/caches/image-cache-repository';
import { openTestDatabase } from '../db/testing/open-test-database';
import { createNodeFsPort } from '../host/disk/node-ports';
import { readHead } from '../host/disk/one-file/file-bytes';
import { createPictureCache } from './picture-cache';

/**
 * Only the first bytes count for pictureTypeOf, so a signature and a little more passes for a
 * picture.
 */
const PNG = Buffer.from('89504e470d0a1a0a00', 'hex');
const JPG = Buffer.from('ffd8ffe000', 'hex');

function openPictures() {
  const { ports, db, log, time } = openTestDatabase();
  const folder = join(mkdtempSync(join(tmpdir(), 'pictures-')), 'cache');
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  const served = new Map<string, Buffer>();
  const asked: string[] = [];
  const images = createImageCacheRepository(ports);
  const cache = createPictureCache({
    images,
    transact: db.transaction,
    async downloadFile(url, path) {
      asked.push(url);
      // Leaves a gap in which a second caller or clearAll can come in before the bytes do.
      await Promise.resolve();
      const bytes = served.get(url);
      if (!bytes) throw new Error('offline');
      mkdirSync(folder, { recursive: true });
      writeFileSync(path, bytes);
      return { totalBytes: bytes.length };
    },
    disk: { ...createNodeFsPort(), readHead },
    folder,
    log,
  });
  return { ...cache, images, served, asked, folder, time };
}
let pictures: ReturnType<typeof openPictures>;
beforeEach(() => {
  pictures = openPictures();
});

it('fetches a picture once for all who want it, and keeps it under its real type', async () => {
  const { served, asked, ensure, resolveMany } = pictures;
  served.set('https://shop/picture.php?v=1', PNG);
  const [path, same] = await Promise.all(Array.from({ length: 2 }, () => ensure('https://shop/picture.php?v=1')));
  expect(await ensure('https://shop/picture.php?v=1')).toBe(path);
  expect([same, extname(path ?? ''), asked.length]).toEqual([path, '.png', 1]);
  expect(resolveMany(['https://shop/picture.php?v=1', 'https://none'])).toEqual({
    'https://shop/picture.php?v=1': path,
  });
});

it('keeps the picture that it has until a new one is here', async () => {
  const { served, ensure, refreshMany, resolve, folder, images } = pictures;
  served.set('a', JPG);
  const path = (await ensure('a')) ?? '';
  for (const answer of [null, Buffer.from('<html>')]) {
    if (answer) served.set('a', answer);
    else served.delete('a');
    // Offline first, then a page instead of a picture: both make fetchNow fail and fall back on
    // the file held. The double and the empty address are dropped beforehand.
    await refreshMany(['a', 'a', '']);
    expect(readFileSync(resolve('a') ?? '')).toEqual(JPG);
  }
  expect(readdirSync(folder)).toHaveLength(1);

  rmSync(path);
  expect(resolve('a')).toBeNull();
  // The page is still what is served, so with the old file gone there is nothing to fall back on.
  expect(await ensure('a')).toBeNull();
  expect(images.get('a')?.status).toBe('failed');
});

it('notes what was shown once there is time for it', async () => {
  const { served, ensure, prune, time, images } = pictures;
  served.set('a', JPG);
  await ensure('a');
  const fetchedSec = time.nowSec;
  time.nowSec += 60;
  await ensure('a');
  expect(images.get('a')?.lastAccessedAt).toBe(fetchedSec);
  // Nothing was fetched before 0, so this pruning removes nothing and only writes down what was
  // shown.
  prune(0);
  expect(images.get('a')?.lastAccessedAt).toBe(fetchedSec + 60);
});

it('loses what nothing shows, and everything with its customer, also what is still on its way', async () => {
  const { served, ensure, prune, clearAll, folder, time, images } = pictures;
  served.set('a', JPG);
  served.set('b', JPG);
  const path = (await ensure('a')) ?? '';
  // The limit is exclusive: a picture fetched in this very second goes only when the limit is one
  // later.
  expect(prune(time.nowSec)).toEqual({ deleted: 0, freedBytes: 0 });
  expect(prune(time.nowSec + 1)).toEqual({ deleted: 1, freedBytes: JPG.length });
  expect(existsSync(path)).toBe(false);

  const late = ensure('b');
  clearAll();
  expect(await late).toBeNull();
  // The late download makes the folder again, then finds its term over and removes its own file.
  expect([images.getAll(), readdirSync(folder)]).toEqual([[], []]);
});
