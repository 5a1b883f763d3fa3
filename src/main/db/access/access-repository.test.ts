/*
 * Checks the access repository against a test database. Rows written by `upsert` hold an empty
 * variant for the product itself, while older ones hold NULL, which `upsert` can't write; these
 * are inserted by SQL. Several tests let both stand for one item and check which is answered.
 */
import { beforeEach, expect, it } from 'vitest';
import { openTestDatabase, type TestDatabase } from '../testing/open-test-database';
import { type AccessRepository, createAccessRepository } from './access-repository';

let database: TestDatabase;
let access: AccessRepository;
beforeEach(() => {
  database = openTestDatabase();
  access = createAccessRepository(database.ports);
});

it('keeps what the store no longer says of an item', () => {
  access.upsert({ productId: 'p', productTitle: 'Grace', thumbnailUrl: 'https://cover', totalFiles: 7, lapses: true });
  const addedAt = database.time.nowSec;
  // A minute passes, to tell the time that stays from those that move.
  database.time.nowSec += 60;
  // Null and left out both keep the old value, except for `lapses`: left out, it goes back to 0.
  access.upsert({ productId: 'p', variantId: null, productTitle: null, storeTitle: 'Shop' });
  expect(access.get('p')).toMatchObject({
    variantId: '',
    productTitle: 'Grace',
    storeTitle: 'Shop',
    totalFiles: 7,
    lapses: 0,
    hasDownloads: 0,
    createdAt: addedAt,
    syncedAt: addedAt + 60,
    updatedAt: addedAt + 60,
  });
  // Zero is a count that was given, so it replaces the 7.
  access.upsert({ productId: 'p', totalFiles: 0 });
  expect(access.get('p')?.totalFiles).toBe(0);
  access.upsert({ productId: 'bare' });
  expect(access.get('bare')?.totalFiles).toBe(0);
});

it('finds an item whichever way its product is stored, the newer row first', () => {
  // NULLs don't conflict in a unique key of SQLite, so the later `upsert` adds a second row
  // instead of changing this one.
  database.sqlite.exec("INSERT INTO access (product_id, variant_id, product_title) VALUES ('p', NULL, 'Older')");
  expect([access.getByVariant('p', null)?.productTitle, access.getByVariant('p', 'x')]).toEqual(['Older', null]);
  access.upsert({ productId: 'p', productTitle: 'Newer' });
  expect(access.getByVariant('p', '')?.productTitle).toBe('Newer');
  expect(access.getAll().map(({ productTitle }) => productTitle)).toEqual(['Newer', 'Older']);
});

it('knows the items that outlast a subscription', () => {
  access.upsert({ productId: 'p' });
  access.upsert({ productId: 'p', variantId: 'look' });
  access.upsert({ productId: 'rented', lapses: true });
  // Both rows of the product yield `p`, which is to be listed once. The query sets no order, hence
  // the sort.
  database.sqlite.exec("INSERT INTO access (product_id, variant_id) VALUES ('p', NULL)");
  expect(access.getKeptItemIds().sort()).toEqual(['look', 'p']);
});

// The numbers are files here, any downloads, any media for a slide, and complete. Stems aren't
// counted: a song with its stems has two files here but counts 1 of 1. A file without a media type
// counts, though not as media. With a total of 0 an item isn't complete, whatever is here.
it.each([
  ['pictures only', 3, ['image', 'image', 'image'], [3, 1, 0, 1]],
  ['a song with its stems', 1, ['multitrack', 'multitrack-stems'], [1, 1, 1, 1]],
  ['part of its files', 3, ['video', null], [2, 1, 1, 0]],
  ['stems alone', 1, ['multitrack-stems'], [0, 0, 0, 0]],
  ['files nobody counted', 0, ['audio'], [1, 1, 1, 0]],
])('tells how much of an item is here: %s', (_, totalFiles, mediaTypes, told) => {
  access.upsert({ productId: 'p', totalFiles });
  const add = database.sqlite.prepare(
    'INSERT INTO files (file_id, product_id, variant_id, media_type, status) VALUES (?, ?, NULL, ?, ?)',
  );
  mediaTypes.forEach((mediaType, index) => void add.run(`f${index}`, 'p', mediaType, 'completed'));
  // Only completed files count, so these two must change none of the numbers.
  add.run('lost', 'p', 'video', 'failed');
  add.run('gone', 'p', 'video', 'removed');
  access.recalculateDownloadStatus('p', null);
  const { downloadedFiles, hasDownloads, hasDownloadedMedia, downloadComplete } = access.get('p') ?? {};
  expect([downloadedFiles, hasDownloads, hasDownloadedMedia, downloadComplete]).toEqual(told);
});

it('lists what a slide can be made from, with the pictures that are here', () => {
  const status = { downloadedFiles: 1, hasDownloads: true, hasDownloadedMedia: true, downloadComplete: false };
  for (const title of ['Morning', 'Evening', 'Noon']) {
    access.upsert({ productId: title, productTitle: title, thumbnailUrl: `https://${title}` });
  }
  access.updateDownloadStatus('Morning', null, status);
  access.updateDownloadStatus('Evening', null, status);
  // No such item: the update must not create a row, as the last line checks.
  access.updateDownloadStatus('gone', null, status);
  database.sqlite.exec(`INSERT INTO image_cache (remote_url, local_path, status) VALUES
    ('https://Morning', '/morning', 'cached'), ('https://Evening', '/evening', 'failed')`);
  // Noon has no media here and is left out. Evening's picture has a path, but only a cached one is
  // joined.
  expect(access.getDownloadedWithMedia()).toMatchObject([
    { productTitle: 'Evening', thumbnailPath: null },
    { productTitle: 'Morning', thumbnailPath: '/morning' },
  ]);
  expect(access.getByVariantWithThumbnail('Morning', null)?.thumbnailPath).toBe('/morning');
  expect([access.getByVariantWithThumbnail('gone', null), access.get('gone')]).toEqual([null, null]);
});

it('lists an item once, also where an older row tells of it too', () => {
  database.sqlite.exec(`INSERT INTO access (product_id, variant_id, product_title, has_downloaded_media) VALUES
    ('p', NULL, 'Older', 1), ('p', NULL, 'Older', 1), ('p', 'look', 'Look', 1)`);
  const titles = () => access.getDownloadedWithMedia().map(({ productTitle }) => productTitle);
  access.upsert({ productId: 'p', productTitle: 'Newer' });
  // The newer row isn't marked as having media yet, so an older one stands for the item.
  expect(titles()).toEqual(['Look', 'Older']);
  database.sqlite.exec(
    "INSERT INTO files (file_id, product_id, media_type, status) VALUES ('f', 'p', 'video', 'completed')",
  );
  // Marks the rows of the product itself, old and new, and now the newer one is chosen.
  access.recalculateDownloadStatus('p', null);
  expect(titles()).toEqual(['Look', 'Newer']);
});
