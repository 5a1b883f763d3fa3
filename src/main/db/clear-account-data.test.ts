/*
 * Fills each table with at least one row, then checks `clearAccountData` twice: once where it
 * fails and must change nothing, and once where it succeeds and must leave just the operator's own
 * media and the record of migrations. The filling goes by the schema's list of tables, so a table
 * added there is covered without a change here.
 */
import { expect, it } from 'vitest';
import { clearAccountData } from './clear-account-data';
import { createFileRepository } from './files/file-repository';
import { createUserMediaRepository } from './files/my-media/user-media-repository';
import { createPlaylistRepository } from './playlists/playlist-repository';
import { TABLES_IN_IMPORT_ORDER } from './schema';
import { openTestDatabase } from './testing/open-test-database';

it("forgets an account but for the operator's own media, or nothing at all", () => {
  const { db, sqlite, ports } = openTestDatabase();
  const userMedia = createUserMediaRepository(ports);
  const playlists = createPlaylistRepository(ports);
  const [own, removed] = ['a', 'b'].map(
    (contentHash) => userMedia.add({ contentHash, localPath: `/${contentHash}` }).fileId,
  );
  createFileRepository(ports).add({ fileId: 'film', productId: 'p', accessType: 'store', status: 'completed' });
  const { id: playlistId } = playlists.create({ title: 'Sunday' });
  for (const fileId of [own, removed, 'film']) playlists.addSlide({ playlistId, fileId: fileId ?? '' });
  userMedia.remove(removed ?? '');
  // Every other table has a row as well.
  sqlite.pragma('foreign_keys = OFF');
  // Gives the operator's files traces of an account as well, so that the nulls expected at the end
  // are the work of the clearing.
  sqlite.exec(`UPDATE files SET source_playlist_id = 'cloud', r2_key = 'a'`);
  const counts = () =>
    Object.fromEntries(
      TABLES_IN_IMPORT_ORDER.map(({ name }) => [name, sqlite.prepare(`SELECT count(*) FROM ${name}`).pluck().get()]),
    );
  // Fills the columns that can't be null, with 'x' or 1. Such values may point at rows that don't
  // exist, hence the keys switched off meanwhile. An array in a template string joins itself with
  // commas, which gives the SQL lists.
  for (const { name, columns } of TABLES_IN_IMPORT_ORDER) {
    if (counts()[name] !== 0) continue;
    const needed = Object.entries(columns).filter(([, { notNull }]) => notNull);
    const values = needed.map(([, { type }]) => (type === 'text' ? "'x'" : 1));
    const into = needed.length > 0 ? `(${needed.map(([column]) => column)}) VALUES (${values})` : 'DEFAULT VALUES';
    sqlite.exec(`INSERT INTO ${name} ${into}`);
  }
  sqlite.pragma('foreign_keys = ON');

  const before = counts();
  // `sync_state` is emptied last, so the other deletions have run by the time this fails and must
  // be rolled back. The trigger fires for a row, so the table may not be empty.
  sqlite.exec("CREATE TRIGGER full BEFORE DELETE ON sync_state BEGIN SELECT raise(ABORT, 'disk full'); END");
  expect(() => clearAccountData(db)).toThrow('disk full');
  expect(counts()).toEqual(before);
  sqlite.exec('DROP TRIGGER full');

  clearAccountData(db);
  const left = Object.entries(counts()).filter(([, count]) => count !== 0);
  expect(Object.fromEntries(left)).toEqual({
    files: 1,
    product_variant_files: 1,
    migration_state: before.migration_state,
  });
  // The file itself stays usable by its path, while its ties to the account are gone.
  expect(userMedia.getAll()).toMatchObject([{ fileId: own, localPath: '/a', sourcePlaylistId: null, r2Key: null }]);
});
