/*
 * Plays whole launches against a temporary profile and checks the outcome, the log, the files left
 * in the folder and the rows stored. The first group starts from a previous release's database,
 * sound, damaged or interrupted, and checks that its file is never altered; the second has none.
 * Tests that launch repeatedly show what is remembered between launches: the marker of a finished
 * import, or the strikes of a failed one.
 */
import { mkdirSync, readdirSync, readFileSync, rmSync, truncateSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { createImportProfile } from '../testing/import-profile';
import { cutPowerDuring } from '../testing/power-cut';
import { createPreviousRelease, PREVIOUS_SCHEMA_VERSION, usualRows } from '../testing/previous-release';

let profile: ReturnType<typeof createImportProfile>;
let folder: string;
let legacyPath: string;
beforeEach(() => {
  profile = createImportProfile();
  ({ folder, legacyPath } = profile);
});
afterEach(() => profile.remove());

/**
 * These look up `profile` at each call, because every test gets a new one.
 */
const launch = (appVersion?: string) => profile.launch(appVersion);
const change = (sql: string) => profile.change(sql);
const read = (sql: string) => profile.read(sql);

describe("with the previous release's database", () => {
  it('takes over every row, and leaves the file as it is', () => {
    createPreviousRelease(legacyPath);
    // The bytes are compared, not the rows: even a change that SQLite makes for its own
    // housekeeping would count.
    const before = readFileSync(legacyPath);
    const { outcome, lines } = launch();
    expect(outcome).toEqual({ ok: true, afterAbort: false });
    expect(readFileSync(legacyPath).equals(before)).toBe(true);
    // Neither a journal, a strike file nor the copy that the import reads from may remain.
    expect(readdirSync(folder).sort()).toEqual(['new.db', 'old.db']);

    // Each of the two playlists holds one slide for every usual row, and there are as many
    // transitions as slides.
    const slides = 2 * usualRows.length;
    expect(read('SELECT count(*), count(DISTINCT playlist_id) FROM playlist_slides')).toEqual([[slides, 2]]);
    expect(read('SELECT count(*) FROM playlist_transitions')).toEqual([[slides]]);
    const carriedCells = 2 * usualRows.reduce((sum, { carried }) => sum + carried.length, 0);
    expect(lines.map(({ name, payload }) => [name, payload])).toEqual([
      ['db.migration.table-skipped', { table: 'stores_cache', rows: 1 }],
      [
        'db.migration.completed',
        { source: 'old.db', sourceSchemaVersion: PREVIOUS_SCHEMA_VERSION, slides, carriedCells, invalidDocuments: 0 },
      ],
    ]);
  });

  it('says things in the words of today', () => {
    createPreviousRelease(legacyPath);
    launch();
    expect(read('SELECT DISTINCT access_type, lapses FROM files ORDER BY 1, 2')).toEqual([
      ['stock', null],
      ['store', null],
      ['store', 1],
    ]);
    expect(read('SELECT DISTINCT completed_at, tier FROM files ORDER BY 1')).toEqual([[1_709_284_500, null]]);
    expect(read('SELECT variant_id, lapses, synced_at, created_at FROM access ORDER BY variant_id')).toEqual([
      [null, 1, 1_709_284_500, 1_709_284_500],
      ['', null, 1_709_284_500, 1_709_284_500],
    ]);
    expect(read('SELECT variant_id, updated_at FROM items_cache ORDER BY variant_id')).toEqual([
      [null, 1_709_284_500],
      ['look', 'last Sunday'],
    ]);
    expect(read('SELECT count(*) FROM product_variant_files JOIN files USING (file_id, product_id)')).toEqual(
      read('SELECT count(*) FROM files'),
    );
    // A picture whose file is gone keeps its name in the document alone.
    expect(
      read(
        "SELECT DISTINCT primary_file_id, layers ->> '$.visual.file_id' FROM playlist_slides WHERE layers LIKE '%mystery%'",
      ),
    ).toEqual([[null, 'mystery']]);
  });

  // The deletion changes the old file after the import. The second launch finds the marker in the
  // new database and returns before it looks at the old one, hence no log lines and not a byte
  // changed.
  it('imports once', () => {
    createPreviousRelease(legacyPath);
    launch();
    const imported = readFileSync(profile.targetPath);
    change('DELETE FROM playlists');
    expect(launch()).toEqual({ outcome: { ok: true, afterAbort: false }, lines: [], events: [] });
    expect(readFileSync(profile.targetPath).equals(imported)).toBe(true);
  });

  // The journal left by the cut still has to be rolled back before the rows are right. That must
  // not happen to the original, so both the database and its journal are compared byte for byte.
  it('reads what a power cut interrupted as it was before', () => {
    createPreviousRelease(legacyPath);
    cutPowerDuring(
      legacyPath,
      "DELETE FROM playlists; UPDATE files SET filename = 'half'; DELETE FROM playlist_slides",
    );
    const parts = () => ['old.db', 'old.db-journal'].map((name) => readFileSync(join(folder, name), 'latin1'));
    const before = parts();
    expect(launch().outcome).toEqual({ ok: true, afterAbort: false });
    expect(parts()).toEqual(before);
    expect(read('SELECT count(*) FROM playlist_slides')).toEqual([[2 * usualRows.length]]);
    expect(read("SELECT count(*) FROM files WHERE filename = 'half'")).toEqual([[0]]);
    // A name such as `new.db.import-source` would be caught by this filter too.
    expect(readdirSync(folder).filter((name) => name.startsWith('new.db'))).toEqual(['new.db']);
  });

  it.each([
    ['is cut short', () => truncateSync(legacyPath, 9000), 'legacy database failed integrity_check: '],
    ['is no database', () => writeFileSync(legacyPath, 'x'.repeat(5000)), 'legacy database failed integrity_check: '],
    [
      'can not be opened',
      () => {
        // A folder under the database's name exists but can't be opened as a file.
        rmSync(legacyPath);
        mkdirSync(legacyPath);
      },
      'legacy database could not be opened: ',
    ],
    [
      'is empty beside its log',
      () => {
        // Opened as it is, this would pass for a new database without rows, and the import would
        // succeed with nothing in it.
        truncateSync(legacyPath);
        writeFileSync(`${legacyPath}-wal`, 'rows');
      },
      'legacy database could not be opened: ',
    ],
  ])('refuses without a strike when it %s', (_, damage, reason) => {
    createPreviousRelease(legacyPath);
    damage();
    const before = readdirSync(folder);
    // Four launches are one more than the limit of three strikes, so a refusal that counted as a
    // strike would change the outcome by the last round.
    for (let count = 0; count < 4; count += 1) {
      const { outcome, events } = launch();
      expect(outcome).toMatchObject({ ok: false, aborted: false, strikes: 0, retry: 'will-retry' });
      expect(outcome).toHaveProperty('reason', expect.stringContaining(reason));
      expect(events).toEqual(['db.migration.source-unreadable']);
    }
    // No strike file, no half-made database and no copy has been added.
    expect(readdirSync(folder)).toEqual(before);
  });

  // No row fails an import: this table can't be read at all.
  const BREAK = `
    DROP TABLE sync_state;
    PRAGMA writable_schema = ON;
    INSERT INTO sqlite_master VALUES ('table', 'sync_state', 'sync_state', 0, 'CREATE VIRTUAL TABLE sync_state USING gone');
  `;
  // Takes the broken entry out of the schema, which leaves a database without that table; the
  // import then goes through.
  const MEND = "PRAGMA writable_schema = ON; DELETE FROM sqlite_master WHERE name = 'sync_state'";

  // The failure is no `ImportAbort` when it arises, so it is reported under the general name
  // `import` instead of a table's. The new database is removed again and only the strike file
  // stays beside the old one.
  it('takes a strike for data that it can not carry, and nothing of it', () => {
    createPreviousRelease(legacyPath);
    change(BREAK);
    const before = readFileSync(legacyPath);
    const { outcome, lines } = launch();
    expect(outcome).toEqual({
      ok: false,
      reason: 'import failed on import',
      aborted: true,
      strikes: 1,
      retry: 'will-retry',
      abortLimit: 3,
    });
    const payload = expect.objectContaining({ aggregate: 'import', expected: 'import', source: 'old.db' });
    expect(lines).toEqual([{ level: 'error', name: 'db.migration.aborted', payload }]);
    expect(readFileSync(legacyPath).equals(before)).toBe(true);
    expect(readdirSync(folder).sort()).toEqual(['new.db.migration-strikes.json', 'old.db']);
  });

  it('leaves it at three strikes, until the data is mended or another version comes', () => {
    createPreviousRelease(legacyPath);
    change(BREAK);
    // The first three launches try and fail. The fourth doesn't try and logs the limit once; the
    // fifth refuses without a word.
    const refusals = Array.from({ length: 5 }, () => launch());
    expect(refusals.map(({ outcome, events }) => [outcome.ok || [outcome.strikes, outcome.retry], events])).toEqual([
      [[1, 'will-retry'], ['db.migration.aborted']],
      [[2, 'will-retry'], ['db.migration.aborted']],
      [[3, 'stopped'], ['db.migration.aborted']],
      [[3, 'stopped'], ['db.migration.abort-limit']],
      [[3, 'stopped'], []],
    ]);
    expect(refusals.at(-1)?.outcome).toHaveProperty('reason', 'the migration aborted 3 times and will not retry');
    // Another version starts again from no strikes, tries once and fails on the same data.
    expect(launch('3.0.1').events).toEqual(['db.migration.strikes-reset', 'db.migration.aborted']);

    // The version is now the same as at the last strike, so it is the changed file that resets the
    // count. `afterAbort` is still true, because the reset keeps the memory of earlier aborts.
    change(MEND);
    const { outcome, events } = launch('3.0.1');
    expect(outcome).toEqual({ ok: true, afterAbort: true });
    expect(events).toEqual(['db.migration.strikes-reset', 'db.migration.table-skipped', 'db.migration.completed']);
  });

  it('reads a write-ahead log, and leaves that too', () => {
    createPreviousRelease(legacyPath);
    // The connection stays open during the launch. Closing the last one would move the log's rows
    // into the database and delete the log, and there would be nothing left to test.
    const running = new Database(legacyPath);
    running.pragma('journal_mode = WAL');
    running.exec("UPDATE playlists SET title = 'Latest'");
    const parts = () => ['old.db', 'old.db-wal'].map((name) => readFileSync(join(folder, name), 'latin1'));
    const before = parts();
    expect(launch().outcome.ok).toBe(true);
    expect(parts()).toEqual(before);
    // Closed only after the comparison, since this may change both files.
    running.close();
    expect(read('SELECT DISTINCT title FROM playlists')).toEqual([['Latest']]);
  });
});

describe('without it', () => {
  // A previous release's tables at the new path carry no marker of a finished import, so they
  // count as leftovers and are replaced.
  it.each([
    ['nothing', () => undefined],
    ['an empty file', () => writeFileSync(profile.targetPath, '')],
    ['what an import left behind', () => createPreviousRelease(profile.targetPath)],
  ])('puts a new database in place of %s', (_, make) => {
    make();
    expect(launch()).toMatchObject({
      outcome: { ok: true, afterAbort: false },
      events: ['db.migration.fresh-install'],
    });
    // An empty source name and a schema version of -1 stand for an import without a source. This
    // record is also the marker that keeps the next launch silent.
    expect(read('SELECT id, source_file, source_schema_version, row_counts, app_version FROM migration_state')).toEqual(
      [['legacy-import', '', -1, '{}', '3.0.0']],
    );
    expect(read('SELECT * FROM playlists')).toEqual([]);
    expect(launch().events).toEqual([]);
  });

  it.each([
    [
      'that can not be read',
      () => writeFileSync(profile.targetPath, 'x'.repeat(5000)),
      'db.migration.target-unopenable',
    ],
    [
      'whose folder can not be made',
      () => {
        // A plain file stands where the folder should be, so no folder can be made on that path.
        writeFileSync(join(folder, 'file'), '');
        profile.targetPath = join(folder, 'file', 'new.db');
      },
      'db.migration.target-unopenable',
    ],
  ])('refuses a database %s, and leaves it as it is', (_, make, event) => {
    make();
    // Contents are compared instead of names, as a file could be overwritten under its old name.
    const before = readdirSync(folder).map((name) => readFileSync(join(folder, name), 'latin1'));
    const { outcome, events } = launch();
    expect(outcome).toMatchObject({
      ok: false,
      reason: 'the database could not be opened; it was left untouched',
      strikes: 0,
      retry: 'will-retry',
    });
    expect(events).toEqual([event]);
    expect(readdirSync(folder).map((name) => readFileSync(join(folder, name), 'latin1'))).toEqual(before);
  });
});
