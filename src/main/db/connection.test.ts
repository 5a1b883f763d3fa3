/*
 * Opens real files in a temporary folder, since what matters here is on the disk: which files lie
 * beside the database, and whether a refused one keeps its bytes. `openDatabase` expects the
 * schema to be there, so the tests lay it with `applyBaseline`, before or after opening.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { createRecordingLog } from '../../shared/testing/recording-log';
import { openDatabase } from './connection';
import { applyBaseline } from './migrations/migration-files';

let folder: string;
let file: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'database-'));
  file = join(folder, 'profile.db');
});
afterEach(() => rmSync(folder, { recursive: true }));

/**
 * Collects the log lines and the columns that couldn't be added beside the connection, so a test
 * can check both reports.
 */
const open = () => {
  const log = createRecordingLog();
  const failed: string[] = [];
  const connection = openDatabase(file, log, ({ table, column }) => failed.push(`${table}.${column}`));
  return { ...connection, log, failed };
};

it('opens a file with its keys enforced, and lays nothing beside it', () => {
  const { sqlite, db, log, failed, close } = open();
  // The file didn't exist and is made by opening it, but stays without tables. Missing tables
  // aren't reported as failed columns either.
  expect(sqlite.prepare('SELECT name FROM sqlite_master').all()).toEqual([]);
  expect([log.lines, failed]).toEqual([[], []]);

  applyBaseline(sqlite);
  expect(() => sqlite.exec("INSERT INTO product_variant_files VALUES ('p', '', 'nowhere')")).toThrow(/FOREIGN KEY/);
  db.transaction(() => db.statement("INSERT INTO sync_state (key) VALUES ('a')").run());
  // A service that was prepared outlasts a power cut: 3 is EXTRA.
  const settings = ['journal_mode', 'synchronous', 'fullfsync'].map((name) => sqlite.pragma(name, { simple: true }));
  // Asked of the open connection, as `synchronous` and `fullfsync` aren't stored in the file.
  expect(settings).toEqual(['persist', 3, 1]);
  close();
  // The persistent journal lies beside the database after a write; closing switches the mode to
  // DELETE, which removes it.
  expect(readdirSync(folder)).toEqual(['profile.db']);
  expect(sqlite.open).toBe(false);
});

it('opens without a column that it can not add, and says so', () => {
  const before = new Database(file);
  applyBaseline(before);
  // One column that can be added and one that can't: SQLite adds no column to a view. So the log
  // below has both a failure and a success.
  before.exec('ALTER TABLE files DROP COLUMN lapses; DROP TABLE access; CREATE VIEW access AS SELECT 1 AS one');
  before.close();

  const { failed, log, close } = open();
  expect(failed).toEqual(['access.lapses']);
  expect(log.lines.map(({ name }) => name)).toEqual(['db.column-addition-failed', 'db.columns-added']);
  close();
});

it.each([
  ['no database', 'a letter that somebody saved here, longer than the header of a database. '.repeat(20)],
  ['a database cut short', null],
])('refuses %s and leaves it as it is', (_, text) => {
  const made = new Database(file);
  applyBaseline(made);
  made.close();
  // The first 5000 bytes keep the header, so SQLite takes the file for a database and then finds
  // pages missing. The letter fails at the header already.
  const content = text === null ? readFileSync(file).subarray(0, 5000) : Buffer.from(text);
  writeFileSync(file, content);
  expect(open).toThrow(/not a database|malformed/);
  // The failure must come before anything is written, which is why `openDatabase` reads the file
  // before it sets the journal mode or adds columns.
  expect(readFileSync(file).equals(content)).toBe(true);
});
