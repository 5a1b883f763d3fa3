/*
 * Checks on in-memory databases that an earlier schema, taken through the step files and then the
 * column additions, ends up like one made from the baseline. The additions are also run alone,
 * where there is nothing to add and where some fail, and their parser is given statements that it
 * must refuse. Both routes start from `open`, and `add` gathers what the additions return, report
 * and log.
 */
import Database from 'better-sqlite3';
import { describe, expect, it } from 'vitest';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { TABLES_IN_IMPORT_ORDER } from '../schema';
import { applyEarlierSchema } from '../testing/earlier-schema';
import { addedColumns, ensureAddedColumns, type FailedAddition, parseAddition } from './column-additions';
import { applyBaseline, migrationStatements, readMigrationFile } from './migration-files';

/**
 * The files that do more than add plain columns, in the order of their numbers.
 * `ensureAddedColumns` doesn't run them.
 */
const STEP_FILES = [
  '0006_access_kind_collapse.sql',
  '0008_bundle_columns_drop.sql',
  '0010_arrangements_song_shape.sql',
  '0013_song_upgrades_table.sql',
  '0014_slide_file_refs_drop.sql',
  '0020_slide_indexes.sql',
];

/**
 * `apply` runs with foreign keys enforced; one that does nothing leaves a database without tables.
 */
const open = (apply: (sqlite: Database.Database) => void) => {
  const sqlite = new Database(':memory:');
  sqlite.pragma('foreign_keys = ON');
  apply(sqlite);
  return sqlite;
};

const add = (sqlite: Database.Database) => {
  const log = createRecordingLog();
  const failures: FailedAddition[] = [];
  const added = ensureAddedColumns(sqlite, log, (failure) => failures.push(failure));
  return { added, failures, lines: log.lines };
};

/**
 * A table's columns by name, since an added one stands last, with its keys and indexes. SQLite can't change the default
 * of a column that is there, so an earlier `access_type` keeps its own.
 */
const shapeOf = (sqlite: Database.Database, table: string) => ({
  columns: sqlite
    .prepare(
      `SELECT name, type, "notnull", pk, iif(name = 'access_type', NULL, dflt_value) AS "default"
       FROM pragma_table_info('${table}') ORDER BY name`,
    )
    .all(),
  keys: sqlite.pragma(`foreign_key_list(${table})`),
  indexes: sqlite
    .prepare(`SELECT sql FROM sqlite_master WHERE type = 'index' AND tbl_name = ? ORDER BY name`)
    .all(table),
});

it('brings a database of the first release to the shape of a new one', () => {
  const fresh = open(applyBaseline);
  const earlier = open(applyEarlierSchema);
  // The rows go in before the steps, which have to carry them over: "subscription" becomes "store"
  // with `lapses` 1, null becomes "store" with `lapses` null, and "stock" stays.
  earlier.exec(`
    INSERT INTO files (file_id, product_id, access_type) VALUES ('a', 'p', 'subscription'), ('b', 'p', NULL), ('c', 'p', 'stock');
    INSERT INTO library (product_id, source) VALUES ('p', 'web');
  `);

  // The steps come first, because the additions pass over a table that doesn't exist yet and a
  // column that is already there.
  for (const statement of STEP_FILES.flatMap(migrationStatements)) earlier.exec(statement);
  const { added, failures, lines } = add(earlier);

  // The table's name is passed along as the message, to tell which one differs.
  for (const { name } of TABLES_IN_IMPORT_ORDER) expect(shapeOf(earlier, name), name).toEqual(shapeOf(fresh, name));
  const read = (sql: string) => earlier.prepare(sql).raw().all();
  // Indexes are listed in `sqlite_master` too, so none may keep the old name either.
  expect(read("SELECT name FROM sqlite_master WHERE type = 'view' OR name LIKE '%library%'")).toEqual([]);
  expect(read('SELECT access_type, lapses FROM files ORDER BY file_id')).toEqual([
    ['store', 1],
    ['store', null],
    ['stock', null],
  ]);
  expect(read('SELECT product_id, lapses FROM access')).toEqual([['p', null]]);

  // These come with the step that knows what they hold.
  const others = addedColumns().filter(({ column }) => column !== 'lapses');
  // The additions are reported in the order of their files, and each one but `lapses` must still
  // have been missing.
  expect(added).toEqual(others.map(({ table, column }) => `${table}.${column}`));
  expect(failures).toEqual([]);
  expect(lines).toEqual([{ level: 'event', name: 'db.columns-added', payload: { columns: added.join(',') } }]);
  // A second run finds each column in place, so it adds nothing and logs nothing.
  expect(add(earlier)).toEqual({ added: [], failures: [], lines: [] });
});

describe('the column additions', () => {
  it('find nothing to do in a new database, nor in one without tables', () => {
    expect(add(open(applyBaseline))).toEqual({ added: [], failures: [], lines: [] });
    // `table_info` gives no rows for a missing table, which is skipped and not counted as a
    // failure.
    expect(add(open(() => undefined))).toEqual({ added: [], failures: [], lines: [] });
  });

  it('add what they can, and report each column that they can not', () => {
    // A view has columns, here `one`, so it passes the check for a missing table and only the
    // ALTER TABLE fails. `files` just lacks a column and can be mended.
    const sqlite = open(applyBaseline);
    sqlite.exec(`
      ALTER TABLE files DROP COLUMN custom_title;
      DROP TABLE arrangements;
      CREATE VIEW arrangements AS SELECT 1 AS one;
      DROP TABLE access;
      CREATE VIEW access AS SELECT 1 AS one;
    `);
    const { added, failures, lines } = add(sqlite);
    // The failure on `arrangements` comes from file 0015, ahead of `custom_title` in 0018, so this
    // also shows that the loop goes on after it.
    expect(added).toEqual(['files.custom_title']);
    // SQLite words the message; only its mention of a view is relied on.
    const reason = expect.stringContaining('view');
    expect(failures).toEqual([
      { table: 'arrangements', column: 'capo_fret', reason },
      { table: 'access', column: 'lapses', reason },
    ]);
    expect(lines).toEqual([
      ...failures.map((payload) => ({ level: 'warn', name: 'db.column-addition-failed', payload })),
      { level: 'event', name: 'db.columns-added', payload: { columns: 'files.custom_title' } },
    ]);
  });

  // In turn: a default, NOT NULL, a type in capitals, a second statement after the semicolon, and
  // no column addition at all. The pattern is anchored at both ends and minds case.
  it.each([
    'ALTER TABLE `files` ADD COLUMN `size` integer DEFAULT 0;',
    'ALTER TABLE `files` ADD COLUMN `size` integer NOT NULL;',
    'ALTER TABLE `files` ADD COLUMN `size` INTEGER;',
    'ALTER TABLE `files` ADD COLUMN `size` integer; DROP TABLE `files`;',
    'UPDATE `files` SET `size` = 0;',
  ])('refuse %s', (statement) => {
    expect(() => parseAddition('new.sql', statement)).toThrow(
      'new.sql holds a statement that is not a nullable column addition',
    );
  });

  it('are read past comments and whatever ends their lines', () => {
    // Splitting at "\n" leaves a "\r" on each line. Those of the comments go with their lines,
    // indented or not, and the last is trimmed, so the statement comes back exactly.
    const statement = 'ALTER TABLE `files` ADD COLUMN `size` integer;';
    expect(parseAddition('new.sql', `-- How big.\r\n  -- In bytes.\r\n${statement}\r\n`)).toEqual({
      table: 'files',
      column: 'size',
      statement,
    });
  });
});

it('fails for a file that never shipped', () => {
  expect(() => readMigrationFile('0001_none.sql')).toThrow('no committed migration 0001_none.sql');
});
