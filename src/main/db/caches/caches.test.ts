/*
 * Runs the sync state, catalogue and picture repositories against a real SQLite database that is
 * opened anew before each test. The repositories share its ports, so raw SQL sent through
 * `database.sqlite` prepares rows that their own methods wouldn't write. Time stands still unless
 * a test moves `database.time.nowSec`, which lets created, updated and shown times be compared
 * exactly. Within a test the steps build on each other: a later expectation counts on the rows
 * that earlier calls left.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { openTestDatabase, type TestDatabase } from '../testing/open-test-database';
import { createCatalogueCacheRepository } from './catalogue-cache-repository';
import { createImageCacheRepository } from './image-cache-repository';
import { createSyncStateRepository } from './sync-state-repository';

let database: TestDatabase;
beforeEach(() => {
  database = openTestDatabase();
});

it('answers the imported values, an empty one as none', () => {
  const state = createSyncStateRepository(database.ports);
  state.set('cursor', '1');
  state.set('cursor', '2');
  state.set('empty', '');
  // The second `set` replaced the first. `get` turns '' into null, so an empty value and a missing
  // key look alike here; `getAll` below still tells them apart.
  expect([state.get('cursor'), state.get('empty'), state.get('gone')]).toEqual(['2', null, null]);
  expect(state.getAll()).toEqual(
    new Map([
      ['cursor', '2'],
      ['empty', ''],
    ]),
  );
  state.delete('cursor');
  expect([...state.getAll().keys()]).toEqual(['empty']);
  state.clear();
  expect(state.getAll().size).toBe(0);
});

describe('the items of the store', () => {
  it('keep what they are not told anew', () => {
    const cache = createCatalogueCacheRepository(database.ports);
    cache.upsertItem({ productId: 'p', description: 'A hymn' });
    expect(cache.getItem('p')).toMatchObject({ variantId: '', fileCount: 0, detailJson: null, detail: null });
    cache.registerItem({ productId: 'p', totalFiles: 7, thumbnailUrl: 'https://cover', detailJson: '{"id":"p"}' });
    // Both writes so far happened at this second. The one after the clock moves must change
    // `updatedAt` alone.
    const createdAt = database.time.nowSec;
    database.time.nowSec += 60;
    // Null keeps the 7 that `registerItem` stored from `totalFiles`; the description from the
    // first call has outlived two writes that left it out.
    cache.upsertItem({ productId: 'p', fileCount: null });
    expect(cache.getItem('p')).toMatchObject({
      description: 'A hymn',
      thumbnailUrl: 'https://cover',
      fileCount: 7,
      detail: { id: 'p' },
      createdAt,
      updatedAt: createdAt + 60,
    });
    // Zero is a value and not a gap, so it replaces the 7.
    cache.upsertItem({ productId: 'p', fileCount: 0 });
    // An empty address is stored, but the list of thumbnails leaves it out.
    cache.upsertItem({ productId: 'bare', thumbnailUrl: '' });
    expect([cache.getItem('p')?.fileCount, cache.getAllItemThumbnailUrls()]).toEqual([0, ['https://cover']]);
  });

  it('hold the details of each look', () => {
    const cache = createCatalogueCacheRepository(database.ports);
    // Written by SQL because `upsertItem` turns a missing variant into '' and so can't make a row
    // with NULL.
    database.sqlite.exec("INSERT INTO items_cache (product_id, variant_id) VALUES ('p', NULL), ('p', 'look')");
    cache.updateItemDetail('p', 'look', { id: 1 });
    expect(cache.getItem('p')).toMatchObject({ variantId: 'look', detail: { id: 1 } });
    // Changes nothing, as this look has details already. The next call reaches the NULL row by '',
    // since both stand for the product itself.
    cache.fillItemDetail('p', 'look', { id: 2 });
    cache.fillItemDetail('p', '', { id: 3 });
    const details = () => [null, 'look'].map((variantId) => cache.getItemByVariant('p', variantId)?.detail);
    expect(details()).toEqual([{ id: 3 }, { id: 1 }]);
    // NULL and '' don't conflict in SQLite, so this adds a second row for the product itself. It
    // has no details, and the read must still find the { id: 3 } of the older row.
    cache.registerItem({ productId: 'p' });
    expect(details()).toEqual([{ id: 3 }, { id: 1 }]);
    cache.clearItemDetail('p', null);
    expect(details()).toEqual([null, { id: 1 }]);
    cache.deleteItem('p', 'look');
    // The last null is the variant of a row that is still there; had no row been left, `?.` would
    // give undefined and the comparison would fail.
    expect([cache.getItemByVariant('p', 'look'), cache.getItem('p')?.variantId]).toEqual([null, null]);

    // Breaks the details of each row left, so whichever row a read picks, `JSON.parse` fails on
    // it.
    database.sqlite.exec("UPDATE items_cache SET detail_json = '{'");
    expect(() => cache.getItem('p')).toThrow(SyntaxError);
    expect(() => cache.getItemByVariant('p', null)).toThrow(SyntaxError);
  });
});

describe('cached pictures', () => {
  it('are found by their address while they are here', () => {
    const images = createImageCacheRepository(database.ports);
    const shownAt = database.time.nowSec;
    images.setCached('https://a', '/a', 5);
    images.setFailed('https://b');
    images.upsert({
      remoteUrl: 'https://c',
      status: 'pending',
      localPath: '/c',
      fileSize: null,
      lastAccessedAt: null,
    });
    // The third has a path but is still pending, and a path counts only together with the status
    // 'cached'.
    expect(images.resolveMany(['https://a', 'https://b', 'https://c', 'https://d'])).toEqual(
      new Map([['https://a', '/a']]),
    );
    expect([images.resolveMany([]).size, images.resolve('https://a'), images.resolve('')]).toEqual([0, '/a', null]);
    // The pending picture is in the total alone, so cached and failed needn't add up to it.
    expect(images.getStats()).toEqual({ total: 3, cached: 1, failed: 1, totalSize: 5 });

    database.time.nowSec += 60;
    // A failure passes null for path, size and time shown, which keeps the old ones. Only the
    // status stops `resolve` from answering '/a'.
    images.setFailed('https://a');
    expect(images.get('https://a')).toMatchObject({
      status: 'failed',
      localPath: '/a',
      fileSize: 5,
      lastAccessedAt: shownAt,
      updatedAt: shownAt + 60,
    });
    expect(images.resolve('https://a')).toBeNull();
    images.touch('https://a');
    expect(images.get('https://a')?.lastAccessedAt).toBe(shownAt + 60);
    images.delete('https://a');
    images.clear();
    expect([images.getAll(), images.getStats()]).toEqual([[], { total: 0, cached: 0, failed: 0, totalSize: 0 }]);
  });

  it('may go when nothing shows them any more', () => {
    const images = createImageCacheRepository(database.ports);
    // One second on: the pictures added now are older than the cutoff, and the one added at the
    // cutoff itself is not, because the comparison is strict.
    const cutoff = database.time.nowSec + 1;
    // Apart from 'old', each is named after the one place that will show it below; 'file' is found
    // by its local path, the others by their address.
    for (const name of ['old', 'item', 'held', 'file', 'slide']) images.setCached(`https://${name}`, `/${name}`);
    images.setFailed('https://failed');
    database.time.nowSec = cutoff;
    images.setCached('https://new', '/new');
    // The rows without a picture matter too: a single NULL in the list of a NOT IN makes the
    // condition true for no row, and `getUnused` would come back empty.
    database.sqlite.exec(`
      INSERT INTO items_cache (product_id, variant_id, thumbnail_url) VALUES ('p', '', 'https://item'), ('q', '', NULL);
      INSERT INTO access (product_id, thumbnail_url) VALUES ('p', 'https://held'), ('q', NULL);
      INSERT INTO files (file_id, product_id, preview_image_path) VALUES ('f', 'p', '/file'), ('g', 'p', NULL);
      INSERT INTO playlists (id, title, created_at, updated_at) VALUES ('list', '', 0, 0);
      INSERT INTO playlist_slides (id, playlist_id, position, created_at, layers) VALUES
        ('a', 'list', 0, 0, '{"v":1,"visual":{"preview_url":"https://slide"}}'), ('b', 'list', 1, 0, '{"v":1}');
    `);
    expect(images.getUnused(cutoff).map(({ remoteUrl }) => remoteUrl)).toEqual(['https://old']);
    expect(images.getAll()[0]?.remoteUrl).toBe('https://new');
  });
});
