import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, truncateSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { legacyRows } from '../../../shared/slides/legacy/fixtures/legacy-rows';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { cutPowerDuring } from '../testing/power-cut';
import { createPreviousRelease, PREVIOUS_SCHEMA_VERSION, usualRows } from '../testing/previous-release';
import { migrateLegacy } from './migrate-legacy';

let folder: string;
let legacyPath: string;
let targetPath: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'import-'));
  legacyPath = join(folder, 'old.db');
  targetPath = join(folder, 'new.db');
});
afterEach(() => rmSync(folder, { recursive: true }));

const launch = (appVersion = '3.0.0') => {
  const log = createRecordingLog();
  const outcome = migrateLegacy({ legacyPath, targetPath, appVersion, log });
  return { outcome, lines: log.lines, events: log.lines.map(({ name }) => name) };
};
const change = (sql: string) => {
  const sqlite = new Database(legacyPath).unsafeMode();
  sqlite.pragma('foreign_keys = OFF');
  sqlite.exec(sql);
  sqlite.close();
};
const read = (sql: string) => {
  const sqlite = new Database(targetPath, { readonly: true });
  try {
    return sqlite.prepare(sql).raw().all();
  } finally {
    sqlite.close();
  }
};

describe("with the previous release's database", () => {
  it('takes over every row, and leaves the file as it is', () => {
    createPreviousRelease(legacyPath);
    const before = readFileSync(legacyPath);
    const { outcome, lines } = launch();
    expect(outcome).toEqual({ ok: true, afterAbort: false });
    expect(readFileSync(legacyPath).equals(before)).toBe(true);
    expect(readdirSync(folder).sort()).toEqual(['new.db', 'old.db']);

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

  it('imports once', () => {
    createPreviousRelease(legacyPath);
    launch();
    const imported = readFileSync(targetPath);
    change('DELETE FROM playlists');
    expect(launch()).toEqual({ outcome: { ok: true, afterAbort: false }, lines: [], events: [] });
    expect(readFileSync(targetPath).equals(imported)).toBe(true);
  });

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
    expect(readdirSync(folder).filter((name) => name.startsWith('new.db'))).toEqual(['new.db']);
  });

  it.each([
    ['is cut short', () => truncateSync(legacyPath, 9000), 'legacy database failed integrity_check: '],
    ['is no database', () => writeFileSync(legacyPath, 'x'.repeat(5000)), 'legacy database failed integrity_check: '],
    [
      'can not be opened',
      () => {
        rmSync(legacyPath);
        mkdirSync(legacyPath);
      },
      'legacy database could not be opened: ',
    ],
    [
      'is empty beside its log',
      () => {
        truncateSync(legacyPath);
        writeFileSync(`${legacyPath}-wal`, 'rows');
      },
      'legacy database could not be opened: ',
    ],
  ])('refuses without a strike when it %s', (_, damage, reason) => {
    createPreviousRelease(legacyPath);
    damage();
    const before = readdirSync(folder);
    for (let count = 0; count < 4; count += 1) {
      const { outcome, events } = launch();
      expect(outcome).toMatchObject({ ok: false, aborted: false, strikes: 0, retry: 'will-retry' });
      expect(outcome).toHaveProperty('reason', expect.stringContaining(reason));
      expect(events).toEqual(['db.migration.source-unreadable']);
    }
    expect(readdirSync(folder)).toEqual(before);
  });

  // No row fails an import: this table can't be read at all.
  const BREAK = `
    DROP TABLE sync_state;
    PRAGMA writable_schema = ON;
    INSERT INTO sqlite_master VALUES ('table', 'sync_state', 'sync_state', 0, 'CREATE VIRTUAL TABLE sync_state USING gone');
  `;
  const MEND = "PRAGMA writable_schema = ON; DELETE FROM sqlite_master WHERE name = 'sync_state'";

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
    const refusals = Array.from({ length: 5 }, () => launch());
    expect(refusals.map(({ outcome, events }) => [outcome.ok || [outcome.strikes, outcome.retry], events])).toEqual([
      [[1, 'will-retry'], ['db.migration.aborted']],
      [[2, 'will-retry'], ['db.migration.aborted']],
      [[3, 'stopped'], ['db.migration.aborted']],
      [[3, 'stopped'], ['db.migration.abort-limit']],
      [[3, 'stopped'], []],
    ]);
    expect(refusals.at(-1)?.outcome).toHaveProperty('reason', 'the migration aborted 3 times and will not retry');
    expect(launch('3.0.1').events).toEqual(['db.migration.strikes-reset', 'db.migration.aborted']);

    change(MEND);
    const { outcome, events } = launch('3.0.1');
    expect(outcome).toEqual({ ok: true, afterAbort: true });
    expect(events).toEqual(['db.migration.strikes-reset', 'db.migration.table-skipped', 'db.migration.completed']);
  });

  it('reads a write-ahead log, and leaves that too', () => {
    createPreviousRelease(legacyPath);
    const running = new Database(legacyPath);
    running.pragma('journal_mode = WAL');
    running.exec("UPDATE playlists SET title = 'Latest'");
    const parts = () => ['old.db', 'old.db-wal'].map((name) => readFileSync(join(folder, name), 'latin1'));
    const before = parts();
    expect(launch().outcome.ok).toBe(true);
    expect(parts()).toEqual(before);
    running.close();
    expect(read('SELECT DISTINCT title FROM playlists')).toEqual([['Latest']]);
  });
});

describe('an odd row', () => {
  const slides =
    "SELECT group_concat(id) FROM (SELECT id FROM playlist_slides WHERE playlist_id = 'p0' ORDER BY position)";
  const inOrder = usualRows.map((_, position) => `p0_${position}`);
  const without = (id: string) => inOrder.filter((other) => other !== id).join();

  it.each<[string, string, string, unknown[], Record<string, number>]>([
    [
      'a slide whose playlist is gone, with its connector',
      "UPDATE playlist_slides SET playlist_id = 'gone' WHERE id = 'p0_3'",
      slides,
      [without('p0_3')],
      { playlist_slides: 1, playlist_transitions: 1 },
    ],
    [
      'two slides in one place',
      "UPDATE playlist_slides SET position = 3 WHERE id = 'p0_4'",
      slides,
      [inOrder.join()],
      {},
    ],
    [
      'a slide in the place of a slide of the slideshow before it',
      "UPDATE playlist_slides SET position = 1, group_id = 'p0_0' WHERE id IN ('p0_2', 'p0_3')",
      slides,
      [['p0_0', 'p0_2', 'p0_3', 'p0_1', ...inOrder.slice(4)].join()],
      {},
    ],
    [
      'two connectors of a slide',
      "INSERT INTO playlist_transitions (id, playlist_id, from_slide_id, type) VALUES ('later', 'p0', 'p0_1', 'cut')",
      "SELECT id, type FROM playlist_transitions WHERE from_slide_id = 'p0_1'",
      ['later', 'cut'],
      { playlist_transitions: 1 },
    ],
    [
      'an item that is cached twice',
      "INSERT INTO items_cache (product_id, variant_id, detail_json) VALUES ('song', 'look', '{}')",
      "SELECT count(*), max(detail_json) FROM items_cache WHERE variant_id = 'look'",
      [1, '{}'],
      { items_cache: 1 },
    ],
    [
      'a report without an id',
      'UPDATE playback_events SET serve_id = NULL',
      'SELECT count(*) FROM playback_events',
      [0],
      { playback_events: 1 },
    ],
    [
      'resume points without a variant',
      `UPDATE playback_positions SET variant_id = NULL;
       INSERT INTO playback_positions VALUES ('song', NULL, 'file', 80, 300, 1709284600)`,
      'SELECT variant_id, position FROM playback_positions',
      ['', 80],
      { playback_positions: 1 },
    ],
    [
      'numbers kept as text, and ids as numbers',
      `DROP TABLE playback_positions;
       CREATE TABLE playback_positions (product_id INTEGER, variant_id, file_id, position TEXT, duration TEXT, updated_at TEXT);
       INSERT INTO playback_positions VALUES (12, '', 7, '12.25', '300', '1709284500')`,
      'SELECT product_id, file_id, position, duration, updated_at FROM playback_positions',
      ['12', '7', 12.25, 300, 1_709_284_500],
      {},
    ],
    [
      'a file whose id is a number',
      `DROP VIEW slide_files; CREATE TABLE f AS SELECT * FROM files; DROP TABLE files; CREATE TABLE files (id, file_id);
       INSERT INTO files SELECT id, iif(file_id = 'p0_0_file', 7, file_id) FROM f; DROP TABLE f;
       UPDATE playlist_slides SET file_id = 7 WHERE id = 'p0_0'`,
      "SELECT primary_file_id, layers ->> '$.visual.file_id' FROM playlist_slides WHERE id = 'p0_0'",
      ['7', '7'],
      {},
    ],
    [
      'a playlist without a title or times',
      `ALTER TABLE playlists RENAME TO p; CREATE TABLE playlists AS SELECT * FROM p; DROP TABLE p;
       UPDATE playlists SET title = NULL, created_at = NULL, updated_at = NULL WHERE id = 'p0'`,
      "SELECT title, created_at FROM playlists WHERE id = 'p0'",
      ['', 0],
      {},
    ],
  ])('does not end the import: %s', (_, sql, query, row, leftOut) => {
    createPreviousRelease(legacyPath);
    change(sql);
    const { outcome, lines } = launch();
    expect(outcome).toEqual({ ok: true, afterAbort: false });
    expect(read(query)).toEqual([row]);
    const leftBehind = lines.find(({ name }) => name === 'db.migration.left-behind');
    expect(leftBehind?.payload?.leftOut ?? {}).toEqual(leftOut);
  });

  it('keeps what nothing can read apart from what the slide says', () => {
    const odd = legacyRows.filter(({ apart }) => apart.length > 0);
    createPreviousRelease(legacyPath, { playlists: 1, rows: [...odd, ...usualRows.slice(0, 1)] });
    change(`UPDATE playlist_slides SET text_content = x'00ff' WHERE position = ${odd.length}`);
    const { outcome, lines } = launch();
    expect(outcome.ok).toBe(true);
    const payload = { leftOut: {}, setApart: odd.length + 1, unknown: [], damage: null };
    expect(lines).toContainEqual({ level: 'warn', name: 'db.migration.left-behind', payload });
    const apart = read("SELECT layers ->> '$.set_apart' FROM playlist_slides ORDER BY position").flat();
    expect(apart.map((cells) => Object.keys(JSON.parse(String(cells))))).toEqual([
      ...odd.map((each) => each.apart),
      ['text_content'],
    ]);
  });

  it('is told from tables and columns that no import knows', () => {
    createPreviousRelease(legacyPath);
    change(`
      CREATE TABLE notes (note); INSERT INTO notes VALUES ('Bring the candles'); CREATE TABLE plans (plan);
      ALTER TABLE playlists ADD COLUMN colour TEXT; UPDATE playlists SET colour = 'red';
      ALTER TABLE playlists ADD COLUMN archived INTEGER DEFAULT 0;
    `);
    const payload = { leftOut: {}, setApart: 0, unknown: ['playlists.colour', 'notes'], damage: null };
    expect(launch().lines).toContainEqual({ level: 'warn', name: 'db.migration.left-behind', payload });
  });
});

describe('a damaged index', () => {
  it.each([
    ['can not be read', () => zeroIndex('idx_slides_file'), ['db.migration.left-behind']],
    [
      'lacks what its table holds',
      () =>
        change(`PRAGMA writable_schema = ON;
          UPDATE sqlite_master SET sql = replace(sql, 'file_id', 'slide_type') WHERE name = 'idx_slides_file'`),
      [],
    ],
  ])('that %s does not end the import', (_, damage, told) => {
    createPreviousRelease(legacyPath);
    damage();
    const before = readFileSync(legacyPath);
    const { outcome, events } = launch();
    expect(outcome).toEqual({ ok: true, afterAbort: false });
    expect(events).toEqual(['db.migration.table-skipped', ...told, 'db.migration.completed']);
    expect(read('SELECT count(*) FROM playlist_slides')).toEqual([[2 * usualRows.length]]);
    expect(readFileSync(legacyPath).equals(before)).toBe(true);
    expect(readdirSync(folder).sort()).toEqual(['new.db', 'old.db']);
  });

  function zeroIndex(name: string): void {
    const sqlite = new Database(legacyPath);
    const root = sqlite.prepare('SELECT rootpage FROM sqlite_master WHERE name = ?').pluck().get(name);
    const pageSize = Number(sqlite.pragma('page_size', { simple: true }));
    sqlite.close();
    const content = readFileSync(legacyPath);
    content.fill(0, (Number(root) - 1) * pageSize, Number(root) * pageSize);
    writeFileSync(legacyPath, content);
  }
});

describe('without it', () => {
  it.each([
    ['nothing', () => undefined],
    ['an empty file', () => writeFileSync(targetPath, '')],
    ['what an import left behind', () => createPreviousRelease(targetPath)],
  ])('puts a new database in place of %s', (_, make) => {
    make();
    expect(launch()).toMatchObject({
      outcome: { ok: true, afterAbort: false },
      events: ['db.migration.fresh-install'],
    });
    expect(read('SELECT id, source_file, source_schema_version, row_counts, app_version FROM migration_state')).toEqual(
      [['legacy-import', '', -1, '{}', '3.0.0']],
    );
    expect(read('SELECT * FROM playlists')).toEqual([]);
    expect(launch().events).toEqual([]);
  });

  it.each([
    ['that can not be read', () => writeFileSync(targetPath, 'x'.repeat(5000)), 'db.migration.target-unopenable'],
    [
      'whose folder can not be made',
      () => {
        writeFileSync(join(folder, 'file'), '');
        targetPath = join(folder, 'file', 'new.db');
      },
      'db.migration.target-unopenable',
    ],
  ])('refuses a database %s, and leaves it as it is', (_, make, event) => {
    make();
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
