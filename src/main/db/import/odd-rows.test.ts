/*
 * Puts a previous release's database through a whole import after spoiling it, to pin down which
 * faults the import lives through and which stop it. A test builds the old database in a profile
 * of its own, changes it by SQL or by overwriting bytes, launches, and compares the outcome, the
 * log and the new database with what it expects. The order counts: the old file must exist before
 * it can be spoiled, and the launch reads it as it then stands. Fixed cases come first, then
 * damaged pages, and last random cells in tables stripped of their constraints.
 */
import { readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import Database from 'better-sqlite3';
import fc from 'fast-check';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { legacyRows } from '../../../shared/slides/legacy/fixtures/legacy-rows';
import { createImportProfile } from '../testing/import-profile';
import { createPreviousRelease, usualRows } from '../testing/previous-release';

/**
 * Made anew for each test, so that no strike, log line or database carries over. Helpers such as
 * `zero` may only read it when they run, since it is still unset while the cases are being listed.
 */
let profile: ReturnType<typeof createImportProfile>;
beforeEach(() => {
  profile = createImportProfile();
});
afterEach(() => profile.remove());

describe('an odd row', () => {
  // The inner query sorts and the outer one joins, so that the order of a whole playlist comes
  // back as one cell, such as 'p0_0,p0_1,p0_2'. `join()` puts the same commas between the expected
  // ids.
  const slides =
    "SELECT group_concat(id) FROM (SELECT id FROM playlist_slides WHERE playlist_id = 'p0' ORDER BY position)";
  const inOrder = usualRows.map((_, position) => `p0_${position}`);
  const without = (id: string) => inOrder.filter((other) => other !== id).join();

  // A case holds its title, the SQL that spoils the old database, a query on the new one, the
  // single row it must answer, and the rows left out by table. Moving p0_3 to a playlist that
  // doesn't exist costs that slide and the connector leaving it, hence one of each.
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
      'slides in one place whose ids are numbers',
      `DROP VIEW slide_files; CREATE TABLE s AS SELECT * FROM playlist_slides; DROP TABLE playlist_slides;
       CREATE TABLE playlist_slides (id, playlist_id, position, group_id);
       INSERT INTO playlist_slides VALUES (1, 'p0', 0, NULL), (2, 'p0', 1, NULL), (3, 'p0', 1, 1); DROP TABLE s;
       DELETE FROM playlist_transitions`,
      slides,
      ['1,3,2'],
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
      "reports without an id, their own or the file's",
      `CREATE TABLE e AS SELECT * FROM playback_events; DROP TABLE playback_events; ALTER TABLE e RENAME TO playback_events;
       INSERT INTO playback_events SELECT * FROM playback_events; INSERT INTO playback_events SELECT * FROM playback_events;
       UPDATE playback_events SET id = nullif(rowid, 3), serve_id = nullif(rowid, 2)`,
      'SELECT group_concat(id) FROM playback_events',
      ['1,4'],
      { playback_events: 2 },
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
      "a slide's length and flags as text",
      `CREATE TABLE s AS SELECT * FROM playlist_slides; DROP VIEW slide_files; DROP TABLE playlist_slides;
       ALTER TABLE s RENAME TO playlist_slides;
       UPDATE playlist_slides SET hold_until_advanced = '0', frame_duration_seconds = '12', loop_media = 'x'
         WHERE id = 'p0_0'`,
      "SELECT timing_resolved_seconds, layers ->> '$.timing.seconds' FROM playlist_slides WHERE id = 'p0_0'",
      [12, 12],
      {},
    ],
    [
      'settings nested beyond all bounds',
      `UPDATE playlist_slides SET slide_type = 'group', group_config =
         '{"text":{"text_content":"Hi","a":' || replace(hex(zeroblob(20000)), '00', '{"a":') || '1'
         || replace(hex(zeroblob(20000)), '00', '}') || '}}' WHERE id = 'p0_0'`,
      "SELECT layers ->> '$.visual.kind', layers ->> '$.text' FROM playlist_slides WHERE id = 'p0_0'",
      ['children', null],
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
    createPreviousRelease(profile.legacyPath);
    profile.change(sql);
    const { outcome, lines } = profile.launch();
    // No earlier import has failed in this new profile, so `afterAbort` must stay false.
    expect(outcome).toEqual({ ok: true, afterAbort: false });
    // The rows are compared as a list of one, so a second row fails the case too, such as a
    // duplicate that should have been left out.
    expect(profile.read(query)).toEqual([row]);
    const leftBehind = lines.find(({ name }) => name === 'db.migration.left-behind');
    // A launch without that log line counts as one that left nothing out, so cases that expect
    // `{}` hold with or without it.
    expect(leftBehind?.payload?.leftOut ?? {}).toEqual(leftOut);
  });

  it('keeps what nothing can read apart from what the slide says', () => {
    const odd = legacyRows.filter(({ apart }) => apart.length > 0);
    // The odd rows take the positions from 0 on and the one usual row comes right after them. A
    // single playlist keeps each position unique, which the update below relies on.
    createPreviousRelease(profile.legacyPath, { playlists: 1, rows: [...odd, ...usualRows.slice(0, 1)] });
    // Bytes instead of text go into the usual row: with two odd rows, at 0 and 1, that is the row
    // at position 2. It is the one added to `odd.length` in the expected `setApart`.
    profile.change(`UPDATE playlist_slides SET text_content = x'00ff' WHERE position = ${odd.length}`);
    const { outcome, lines } = profile.launch();
    expect(outcome.ok).toBe(true);
    const payload = { leftOut: {}, setApart: odd.length + 1, unknown: [], damage: null };
    expect(lines).toContainEqual({ level: 'warn', name: 'db.migration.left-behind', payload });
    const apart = profile.read("SELECT layers ->> '$.set_apart' FROM playlist_slides ORDER BY position").flat();
    // Only the names of the cells set apart are compared, slide by slide in the order of position;
    // the usual row comes last with the one cell that was given bytes.
    expect(apart.map((cells) => Object.keys(JSON.parse(String(cells))))).toEqual([
      ...odd.map((each) => each.apart),
      ['text_content'],
    ]);
  });

  it('is told from tables and columns that no import knows', () => {
    createPreviousRelease(profile.legacyPath);
    // Two of the four additions hold something: the row in `notes` and the red in `colour`.
    // `plans` stays empty and `archived` has nothing but its default.
    profile.change(`
      CREATE TABLE notes (note); INSERT INTO notes VALUES ('Bring the candles'); CREATE TABLE plans (plan);
      ALTER TABLE playlists ADD COLUMN colour TEXT; UPDATE playlists SET colour = 'red';
      ALTER TABLE playlists ADD COLUMN archived INTEGER DEFAULT 0;
    `);
    // `plans` and `archived` must not be named: an empty table or a column that holds only its
    // default is no loss worth a warning. The list is compared in order, the column before the
    // table.
    const payload = { leftOut: {}, setApart: 0, unknown: ['playlists.colour', 'notes'], damage: null };
    expect(profile.launch().lines).toContainEqual({ level: 'warn', name: 'db.migration.left-behind', payload });
  });
});

describe('damage', () => {
  // Answers a function instead of doing the damage at once, because the cases are listed before
  // any profile or database exists.
  const zero = (name: string) => () => {
    const sqlite = new Database(profile.legacyPath);
    // Tables and indexes alike have their root page listed here, so one helper can damage either
    // by its name.
    const root = sqlite.prepare('SELECT rootpage FROM sqlite_master WHERE name = ?').pluck().get(name);
    const pageSize = Number(sqlite.pragma('page_size', { simple: true }));
    // Closed before the bytes are changed, so that SQLite holds neither the file nor old pages of
    // it while it is rewritten.
    sqlite.close();
    const content = readFileSync(profile.legacyPath);
    // SQLite counts pages from 1, hence the `- 1`: a root page 5 with pages of 4096 bytes covers
    // the bytes from 16384 up to 20480. Only this page is blanked; other pages of the same table
    // or index keep their content.
    content.fill(0, (Number(root) - 1) * pageSize, Number(root) * pageSize);
    writeFileSync(profile.legacyPath, content);
  };
  const SKIPPED = 'db.migration.table-skipped';
  const LEFT_BEHIND = 'db.migration.left-behind';

  // Each case lists the events expected before the completion, in order. Where the definition of
  // the index is rewritten, its pages stay well formed but hold another column than the schema
  // says. SQLite's quick check doesn't compare an index with its table, and no left-behind line is
  // expected there.
  it.each([
    ['of an index', zero('idx_slides_file'), [SKIPPED, LEFT_BEHIND]],
    [
      'of an index that lacks what its table holds',
      () =>
        profile.change(`PRAGMA writable_schema = ON;
          UPDATE sqlite_master SET sql = replace(sql, 'file_id', 'slide_type') WHERE name = 'idx_slides_file'`),
      [SKIPPED],
    ],
    ['of what the service tells again', zero('items_cache'), [SKIPPED, LEFT_BEHIND]],
    ['of a table that no import takes over', zero('stores_cache'), [SKIPPED, LEFT_BEHIND]],
    ['of its index', zero('sqlite_autoindex_stores_cache_1'), [LEFT_BEHIND]],
    ["of the previous release's own version", zero('schema_version'), [SKIPPED, LEFT_BEHIND]],
  ])('%s does not end the import', (_, damage, told) => {
    createPreviousRelease(profile.legacyPath);
    damage();
    // Read after the damage: the launch has to leave the old file as it found it, damage included,
    // down to the last byte.
    const before = readFileSync(profile.legacyPath);
    const { outcome, events } = profile.launch();
    expect(outcome).toEqual({ ok: true, afterAbort: false });
    expect(events).toEqual([...told, 'db.migration.completed']);
    // Both playlists of the default release must arrive with all their slides, whatever else was
    // damaged.
    expect(profile.read('SELECT count(*) FROM playlist_slides')).toEqual([[2 * usualRows.length]]);
    expect(readFileSync(profile.legacyPath).equals(before)).toBe(true);
    // Nothing else may remain in the folder, such as a repaired copy or a journal.
    expect(readdirSync(profile.folder).sort()).toEqual(['new.db', 'old.db']);
  });

  it.each(['playlists', 'playlist_slides', 'files'])('of %s does, before anything is written', (table) => {
    createPreviousRelease(profile.legacyPath);
    // Called twice over: the first call makes the damage for this table, the second one does it,
    // now that the file exists.
    zero(table)();
    const { outcome, events } = profile.launch();
    // An unreadable source takes no strike, so `strikes` stays 0, below the limit of 3, and a
    // later launch may try again.
    expect(outcome).toMatchObject({ ok: false, aborted: false, strikes: 0, retry: 'will-retry' });
    expect(events).toEqual(['db.migration.source-unreadable']);
    expect(readdirSync(profile.folder)).toEqual(['old.db']);
  });
});

describe('a previous release without any rules', () => {
  const tables = ['playlists', 'playlist_slides', 'playlist_transitions', 'files', 'library', 'items_cache'];
  tables.push('sync_state', 'image_cache', 'playback_positions', 'playback_events', 'cloud_playlist_stubs');
  // These are SQL expressions that go into the statement as they are: '12' with its quotes is
  // text, a bare 1 is a number. Among them are an overflow to infinity, an integer that a
  // JavaScript number can't hold exactly, bytes, text with a zero character and text that isn't
  // valid UTF-8.
  const value = fc.constantFrom(
    ...['NULL', "''", "'x'", "'p0'", "'p0_3'", '0', '1', '-0.0', '2.5', '1e21', '9e999', '9007199254740993'],
    ...["'12'", "' 7 '", "'0x10'", "'1e400'", "'.5'", "'Infinity'", "'2024-13-41 99:15:00'", "'{}'"],
    ...["x'00ff'", "char(0) || 'a'", "CAST(x'ff' AS text)"],
  );
  // `column` is any number up to 40, since the tables differ in width; it is wrapped to the
  // table's own columns later. `every` picks the rows: 1 hits them all, 7 only those whose rowid
  // is a multiple of 7.
  const fault = fc.record({
    table: fc.constantFrom(...tables),
    column: fc.nat(40),
    value,
    every: fc.constantFrom(1, 2, 7),
  });

  it('is imported whatever its cells hold', () => {
    createPreviousRelease(profile.legacyPath, { rows: legacyRows });
    // Has to come before the file is read into `before`, so that each run starts from tables that
    // already take any value.
    const columns = new Map(tables.map((table) => [table, withoutRules(table)]));
    const before = readFileSync(profile.legacyPath);
    // All runs share one test and one profile, so each has to restore the old file and remove the
    // new one itself. Fifty imports also need the longer timeout given below.
    fc.assert(
      fc.property(fc.array(fault, { minLength: 1, maxLength: 6 }), (faults) => {
        writeFileSync(profile.legacyPath, before);
        for (const { table, column, value, every } of faults) {
          const names = columns.get(table) ?? [];
          // With 5 columns, a `column` of 13 gives index 3. The remainder keeps each drawn number
          // usable, whatever the table.
          const name = names[column % names.length];
          profile.change(`UPDATE ${table} SET "${name}" = ${value} WHERE rowid % ${every} = 0`);
        }
        expect(profile.launch().outcome).toEqual({ ok: true, afterAbort: false });
        // Without this the next run would find a database that is already imported, and its faults
        // would go untested.
        rmSync(profile.targetPath);
      }),
      { numRuns: 50 },
    );
  }, 30_000);

  /** Makes a table anew whose columns take anything; answers their names. */
  function withoutRules(table: string): string[] {
    const sqlite = new Database(profile.legacyPath);
    // The names come in the order of the columns, which the `SELECT *` below depends on to fill
    // the new table.
    const names = sqlite.prepare<[string], string>('SELECT name FROM pragma_table_info(?)').pluck().all(table);
    // Columns declared by name alone have no type, key or check, so '12' stays text and a NULL or
    // repeated id is accepted. The view goes first because SQLite goes through the views when it
    // renames a table and fails on one whose table is gone; only the first call still finds it.
    sqlite.exec(`
      DROP VIEW IF EXISTS slide_files;
      CREATE TABLE anew (${names.join(', ')});
      INSERT INTO anew SELECT * FROM ${table};
      DROP TABLE ${table};
      ALTER TABLE anew RENAME TO ${table};
    `);
    sqlite.close();
    return names;
  }
});
