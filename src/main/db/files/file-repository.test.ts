/*
 * Runs the assembled file repository against a test database: its reads, counts and decorations
 * first, then edits, removal and the move to a new file id. Rows are mostly inserted by plain SQL,
 * which allows states such as a null variant beside an empty one. The tests of changes go through
 * the repository's own methods, because these also keep the variant links and time stamps that are
 * checked.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { createPlaylistRepository } from '../playlists/playlist-repository';
import { openTestDatabase, type TestDatabase } from '../testing/open-test-database';
import { createFileRepository, type FileRepository } from './file-repository';

let database: TestDatabase;
let files: FileRepository;
beforeEach(() => {
  database = openTestDatabase();
  files = createFileRepository(database.ports);
});

/**
 * Sorted, so the tests that use it say nothing about the order of an answer.
 */
const ids = (rows: readonly { readonly fileId: string }[]) => rows.map(({ fileId }) => fileId).sort();

it('finds the files of an item, whichever way its product is stored', () => {
  // A null and an empty variant are the same item, so its two files count together: 2 in all, 1
  // completed.
  database.sqlite.exec(`INSERT INTO files (file_id, product_id, variant_id, status) VALUES
    ('older', 'p', NULL, 'completed'), ('newer', 'p', '', 'failed'), ('look', 'p', 'x', 'completed'), ('other', 'q', '', NULL)`);
  expect(ids(files.getByVariant('p', null))).toEqual(['newer', 'older']);
  expect(ids(files.getByVariant('p', ''))).toEqual(['newer', 'older']);
  expect(ids(files.getByVariant('p', 'x'))).toEqual(['look']);
  expect(ids(files.getByProduct('p'))).toEqual(['look', 'newer', 'older']);
  expect(files.getCountsForVariant('p', null)).toEqual({ total: 2, completed: 1 });
  // An item without files is answered with zeros, not with null.
  expect(files.getCountsForVariant('gone', null)).toEqual({ total: 0, completed: 0 });
});

it('lists what was downloaded, the last to arrive first', () => {
  // Three of the six stay out: `mine` is the user's own media from no playlist, `unknown` has no
  // access type and `away` failed. `pulled` is user media as well, but it came with a playlist.
  // The file without a time goes last.
  database.sqlite.exec(`INSERT INTO files (file_id, product_id, status, access_type, source_playlist_id, completed_at, local_path) VALUES
    ('untimed', 'p', 'completed', 'store', NULL, NULL, '/a'), ('older', 'p', 'completed', 'stock', NULL, 1, '/b'),
    ('pulled', 'user_media', 'completed', 'user_media', 'playlist', 2, '/c'), ('mine', 'user_media', 'completed', 'user_media', NULL, 3, '/d'),
    ('unknown', 'p', 'completed', NULL, NULL, 4, '/e'), ('away', 'p', 'failed', 'store', NULL, 5, NULL)`);
  expect(files.getCompleted().map(({ fileId }) => fileId)).toEqual(['pulled', 'older', 'untimed']);
  // The lookup by path does find `mine`, which the list above leaves out.
  expect([files.getIdByLocalPath('/d'), files.getIdByLocalPath('/z')]).toEqual(['mine', null]);
  expect(files.getByIds(['older', 'gone'])).toMatchObject([{ fileId: 'older', status: 'completed', localPath: '/b' }]);
  expect(files.getByIds([])).toEqual([]);
});

it('knows the stock library by its categories, and pads by their keys', () => {
  // `nameless` counts by its category though its access type is `store`, and `no pad` has a pad's
  // key but another category.
  database.sqlite.exec(`INSERT INTO files (file_id, product_id, variant_id, status, access_type, stock_key, stock_updated_at, local_path) VALUES
    ('pad c', 's', 'warm_pads', 'completed', 'stock', 'C', 5, '/c'), ('pad d', 's', 'warm_pads', 'pending', 'stock', 'D', NULL, '/d'),
    ('no pad', 's', 'motion', 'completed', 'stock', 'D', NULL, '/m'), ('nameless', 's', 'warm_pads', 'completed', 'store', NULL, NULL, '')`);
  expect(ids(files.getCompletedStockByVariant('warm_pads'))).toEqual(['nameless', 'pad c']);
  expect(ids(files.getActiveStockByVariant('warm_pads'))).toEqual(['pad d']);
  // Here the access type decides instead of the category: `no pad` is in and `nameless` is out. A
  // missing stamp is sent as null.
  expect(files.getCompletedStockStamps()).toEqual([
    { fileId: 'pad c', stockUpdatedAt: 5 },
    { fileId: 'no pad', stockUpdatedAt: null },
  ]);
  // No pad answers to `D`: `pad d` is still pending, and the completed file with that key is no
  // pad.
  expect([files.getPadByKey('C')?.fileId, files.getPadByKey('D')]).toEqual(['pad c', null]);
  expect(files.getAvailablePadKeys()).toEqual(['C']);
});

it('counts files, the stems of a song not with its product', () => {
  const none = { total: 0, completed: 0, downloading: 0, pending: 0, failed: 0, totalSize: 0 };
  // On an empty table the sums must be 0 as well, where SQL's own `SUM` would give null.
  expect(files.getStats()).toEqual(none);
  database.sqlite.exec(`INSERT INTO files (file_id, product_id, media_type, status, access_type, lapses, file_size) VALUES
    ('song', 'p', 'multitrack', 'completed', 'store', 1, 10), ('stems', 'p', 'multitrack-stems', 'completed', 'store', 1, 20),
    ('film', 'p', NULL, 'failed', 'stock', NULL, 40), ('more', 'stems only', 'multitrack-stems', 'pending', 'store', 0, 80),
    ('short', 'q', 'video', 'downloading', NULL, NULL, NULL)`);
  // The size adds up completed files only: 10 + 20, without the 40 that failed and the 80 still
  // pending.
  expect(files.getStats()).toEqual({ total: 5, completed: 2, downloading: 1, pending: 1, failed: 1, totalSize: 30 });
  // `p` has two files here, the song and the film, since its stems are left out. A product with
  // nothing but stems gets no row, just like an unknown one.
  expect(files.getStatusByProductIds(['p', 'stems only', 'q', 'gone'])).toEqual([
    { productId: 'p', totalFiles: 2, completed: 1, accessType: 'store', lapses: 1 },
    { productId: 'q', totalFiles: 1, completed: 0, accessType: null, lapses: 0 },
  ]);
  expect(files.getStatusByProductIds([])).toEqual([]);
  // Bytes on disk do include the stems: 10 + 20.
  expect(files.getCompletedBytes()).toEqual([{ accessType: 'store', lapses: 1, bytes: 30 }]);
});

it('decorates a file once, however its item is stored', () => {
  // `p` has an access row under a null variant and one under an empty variant. A plain join would
  // give the film twice; it must come once, with the cover of the empty variant. The picture's
  // local path is sent although its status is `failed`.
  database.sqlite.exec(`
    INSERT INTO playlists (id, title, created_at, updated_at) VALUES ('sunday', 'Sunday', 1, 1);
    INSERT INTO files (file_id, product_id, variant_id, source_playlist_id) VALUES ('film', 'p', NULL, 'sunday'), ('bare', 'q', '', NULL);
    INSERT INTO access (product_id, variant_id, thumbnail_url) VALUES ('p', NULL, 'https://older'), ('p', '', 'https://cover');
    INSERT INTO items_cache (product_id, variant_id, detail_json) VALUES ('p', '', '{"specifications":[{"heading":"Key","value":"F# minor"}]}'),
      ('q', '', NULL);
    INSERT INTO image_cache (remote_url, local_path, status) VALUES ('https://cover', '/cover', 'failed')`);
  const bare = { fileId: 'bare', playlistTitle: null, thumbnailUrl: null, thumbnailLocal: null, musicKey: null };
  const cover = { thumbnailUrl: 'https://cover', thumbnailLocal: '/cover' };
  const film = { fileId: 'film', playlistTitle: 'Sunday', ...cover, musicKey: 'F#m' };
  // `arrayContaining` would let a duplicate pass, so the next line asks for the film alone and
  // compares the whole list.
  expect(files.getDecorations(['film', 'bare', 'gone'])).toEqual(expect.arrayContaining([film, bare]));
  expect([files.getDecorations(['film']), files.getDecorations([])]).toEqual([[film], []]);
});

describe('changing a file', () => {
  it('writes what is named, and stamps only what counts as a change', () => {
    files.add({ fileId: 'film', productId: 'p', accessType: 'store', filename: 'film.mp4' });
    const added = files.getById('film');
    // Moves the clock on, so that a new stamp differs from the one set when the file was added.
    database.time.nowSec += 60;
    // A patch that names nothing answers null, not 0, and clearing a preview that isn't there
    // changes no row.
    expect([files.update('film', {}), files.clearPreviewPaths('film')]).toEqual([null, 0]);
    files.setSuperseded('film', 5);
    files.markUsed('film');
    // Equal to the added row but for these two fields, so `updatedAt` has kept its first value.
    expect(files.getById('film')).toEqual({ ...added, supersededAt: 5, lastUsedAt: database.time.nowSec });

    // A null that is named clears its column, while a column left out of the patch stays.
    expect(files.update('film', { variantId: 'v', filename: null })).toBe(1);
    expect(files.updatePreviewPath('film', '/preview')).toBe(1);
    expect(files.getById('film')).toMatchObject({
      variantId: 'v',
      filename: null,
      previewLocalPath: '/preview',
      updatedAt: database.time.nowSec,
    });
    expect([files.clearPreviewPaths('film'), files.getById('film')?.previewLocalPath]).toEqual([1, null]);
  });

  it('keeps the row of a deleted file for what names it, and no other', () => {
    const playlists = createPlaylistRepository(database.ports);
    for (const fileId of ['played', 'behind a song', 'unused']) {
      files.add({ fileId, productId: 'p', accessType: 'store', localPath: '/x', status: 'completed' });
    }
    const playlistId = playlists.create({ title: 'Sunday' }).id;
    playlists.addSlide({ playlistId, fileId: 'played' });
    // Both arrangements have a background id, but that of type `stock` doesn't name a file of this
    // table, so `unused` stays unreferenced.
    database.sqlite.exec(`
      INSERT INTO arrangements (id, song_id, name, arrangement, background_type, background_id, created_at, updated_at) VALUES
        ('a', 's', 'A', '{}', 'image', 'behind a song', 1, 1), ('b', 's', 'B', '{}', 'stock', 'unused', 1, 1)`);

    // The methods are handed over bare here and below, so they must work without `this` and ignore
    // the index that comes as a second argument.
    expect(['played', 'behind a song', 'unused'].map(files.isReferenced)).toEqual([true, true, false]);
    ['played', 'behind a song', 'unused'].forEach(files.deleteOrSoftDelete);
    // The row stays for the slide's sake, but gives up its path. An unreferenced file loses its
    // row and its variant links.
    expect(files.getById('played')).toMatchObject({ status: 'removed', localPath: null });
    expect(files.getById('behind a song')).toMatchObject({ status: 'removed' });
    expect([files.getById('unused'), files.getVariantsForFile('unused')]).toEqual([null, []]);
    expect(playlists.getSlides(playlistId)).toHaveLength(1);

    // The plain `delete` doesn't ask who names the file: the slide that played it goes too.
    expect(files.delete('played')).toBe(1);
    expect(playlists.getSlides(playlistId)).toEqual([]);
  });
});

describe("taking the id of the seller's replacement", () => {
  // The file's row and its links change one after the other, so in between the links name an id
  // that doesn't exist. The foreign key check has to wait for the commit, and SQLite drops this
  // setting when the transaction ends, so it is set inside.
  const replace = () =>
    database.db.transaction(() => {
      database.sqlite.pragma('defer_foreign_keys = ON');
      const renamed = files.renameForAlias('old', 'new');
      files.relinkVariantsForAlias('old', 'new');
      return renamed;
    });

  // The columns are the status before, the status after and `needsRefresh`. A completed file stays
  // usable but is marked to be fetched again, a failed one returns to the queue, and a paused one
  // stays paused.
  it.each([
    ['completed', 'completed', 1],
    ['failed', 'pending', 0],
    ['paused', 'paused', 0],
  ] as const)('leaves a %s file %s', (before, status, needsRefresh) => {
    files.add({ fileId: 'old', productId: 'p', accessType: 'store', serveId: 's', serveEndpoint: 'https://x' });
    files.linkVariant('p', 'look', 'old');
    files.updateStatus('old', before, { errorMessage: 'No', retryCount: 3 });
    // Starts from null, so that an expected 0 is one that the rename wrote.
    database.sqlite.exec('UPDATE files SET content_removed_at = 1, needs_refresh = NULL');
    expect(replace()).toBe(1);
    expect(files.getById('new')).toMatchObject({
      status,
      needsRefresh,
      serveId: null,
      serveEndpoint: null,
      errorMessage: null,
      contentRemovedAt: null,
      retryCount: 0,
    });
    // The empty variant is the link that `add` made itself, `look` the one made above; both have
    // moved.
    expect(files.getVariantsForFile('new').map(({ variantId }) => variantId)).toEqual(['', 'look']);
    expect([files.getById('old'), files.getVariantsForFile('old')]).toEqual([null, []]);
  });

  it('keeps one link where both had it, and needs its links moved in the same transaction', () => {
    expect(replace()).toBe(0);
    // Both files get a link for the same product and empty variant, so moving the old one's would
    // make a duplicate.
    for (const fileId of ['old', 'new']) files.add({ fileId, productId: 'p', accessType: 'store' });
    // Outside a deferring transaction the check comes at once, and the link of `new` still names
    // the old id.
    expect(() => files.moveFileId('new', 'aside')).toThrow(/FOREIGN KEY/);
    files.relinkVariantsForAlias('old', 'new');
    expect([files.getVariantsForFile('old'), files.getVariantsForFile('new').length]).toEqual([[], 1]);
    // This file has no links left, so it can be renamed without deferring anything.
    files.moveFileId('old', 'aside');
    expect(files.exists('aside')).toBe(true);
  });
});
