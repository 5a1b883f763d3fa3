/*
 * Runs the schema steps on real files, starting from today's baseline or from the earlier schema,
 * with and without faults put in. `change` prepares new.db, `run` gives the outcome with the log
 * cut down to names and steps, and `read` looks at what was stored. The expected ids come from the
 * list of steps itself, so its order is checked too.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { collapseStoredAccess, lapsesUnder } from '../import/rows/access-word';
import { applyBaseline } from '../migrations/migration-files';
import { applyEarlierSchema } from '../testing/earlier-schema';
import { runSchemaSteps } from './run-schema-steps';
import { SCHEMA_STEPS } from './schema-steps';

const IDS = SCHEMA_STEPS.map(({ id }) => id);
const NOW = 1_800_000_000;
const DAY = 86_400;
/**
 * Ends in the id of the first step that changes rows, even where later steps rely on the same
 * copy.
 */
const BACKUP = 'new.db.before-access-kind-collapse';

let folder: string;
let targetPath: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'steps-'));
  targetPath = join(folder, 'new.db');
});
afterEach(() => rmSync(folder, { recursive: true }));

const change = (work: (sqlite: Database.Database) => void) => {
  const sqlite = new Database(targetPath);
  // better-sqlite3 enforces foreign keys by default, which would refuse the orphan and the files
  // whose product isn't there yet.
  sqlite.pragma('foreign_keys = OFF');
  work(sqlite);
  sqlite.close();
};
const read = (sql: string) => {
  const sqlite = new Database(targetPath, { readonly: true });
  const rows = sqlite.prepare(sql).raw().all();
  sqlite.close();
  return rows;
};
const run = (now = NOW) => {
  const log = createRecordingLog();
  const outcome = runSchemaSteps({ targetPath, now, log });
  return { outcome, lines: log.lines.map(({ name, payload }) => [name, payload?.step]) };
};
/**
 * Whatever isn't new.db counts, so a forgotten journal would show up as well.
 */
const backups = () => readdirSync(folder).filter((name) => name !== 'new.db');

describe('the steps of a new database', () => {
  it('leave their records alone', () => {
    // Already has today's shape: no step is needed, yet each leaves a record, without a log line.
    change(applyBaseline);
    expect(run()).toEqual({ outcome: { ok: true }, lines: [] });
    expect(read('SELECT id, source_file, completed_at, row_counts FROM migration_state ORDER BY rowid')).toEqual(
      IDS.map((id) => [id, '', NOW, '{}']),
    );
    expect(backups()).toEqual([]);

    // With all records there, a run only opens the file for reading, and not a byte may differ.
    const written = readFileSync(targetPath);
    expect(run()).toEqual({ outcome: { ok: true }, lines: [] });
    expect(readFileSync(targetPath).equals(written)).toBe(true);
  });
});

describe('the steps of a database of the first release', () => {
  const words = [null, '', 'subscription', 'free', 'library', 'stock', 'user_media'];
  beforeEach(() =>
    change((sqlite) => {
      applyEarlierSchema(sqlite);
      const file = sqlite.prepare("INSERT INTO files (file_id, product_id, access_type) VALUES (?, 'p', ?)");
      words.forEach((word, index) => void file.run(`f${index}`, word));
      sqlite.exec(`
        INSERT INTO library (product_id, source) VALUES ('p', 'web'), ('q', 'subscription');
        INSERT INTO items_cache (product_id) VALUES ('p');
        -- An orphan from before doesn't count against a step.
        INSERT INTO product_variant_files VALUES ('p', '', 'gone');
      `);
    }),
  );

  it('run in order, after one copy that is kept for thirty days', () => {
    const before = readFileSync(targetPath);
    expect(run()).toEqual({ outcome: { ok: true }, lines: IDS.map((id) => ['db.schema-step.applied', id]) });
    // The expected words come from the import's own functions, so the step's SQL and the import
    // have to agree on every one.
    expect(read('SELECT access_type, lapses FROM files ORDER BY file_id')).toEqual(
      words.map((word) => [collapseStoredAccess(word), lapsesUnder(word)]),
    );
    expect(read('SELECT product_id, lapses FROM access ORDER BY product_id')).toEqual([
      ['p', null],
      ['q', 1],
    ]);
    // The second step names the first one's copy, because a run makes only one. The third rewrites
    // `arrangements`, but that table is empty here, so its record names no backup.
    expect(read('SELECT id, source_file, row_counts FROM migration_state ORDER BY rowid')).toEqual(
      IDS.map((id, index) => [
        id,
        // The others touch no row.
        index < 2 ? BACKUP : '',
        ['{"access":2}', '{"access":2,"itemsCache":1}'][index] ?? '{}',
      ]),
    );
    expect(backups()).toEqual([BACKUP]);
    expect(readFileSync(join(folder, BACKUP)).equals(before)).toBe(true);

    // One second short of 30 × 86,400 = 2,592,000 the copy stays; at exactly that age it goes.
    expect(run(NOW + 30 * DAY - 1)).toEqual({ outcome: { ok: true }, lines: [] });
    expect(backups()).toEqual([BACKUP]);
    expect(run(NOW + 30 * DAY).lines).toEqual([['db.schema-step.backup-reaped', IDS[0]]]);
    expect(backups()).toEqual([]);
  });

  it('run past a view that no longer resolves', () => {
    // Two views that can't resolve, one with quotes in its name to test the escaping, and one that
    // does and has to survive every step.
    change((sqlite) => {
      sqlite.exec(`
        DROP VIEW slide_file_refs;
        CREATE VIEW slide_file_refs AS SELECT old_file_id FROM playlist_slides;
        CREATE VIEW "a ""quoted"" one" AS SELECT * FROM no_such_table;
        CREATE VIEW store_titles AS SELECT store_title FROM library;
      `);
    });
    expect(run().outcome).toEqual({ ok: true });
    expect(read("SELECT name FROM sqlite_master WHERE type = 'view'")).toEqual([['store_titles']]);
  });

  // Each row gives the step, a fault that breaks it, the repair and the expected reason. The
  // second fault is a deferred reference: SQLite would complain only at the commit, so the step's
  // statements get through and the count of orphans has to find the lost parent.
  it.each([
    [
      'access-kind-collapse',
      'CREATE TABLE access (id)',
      'DROP TABLE access',
      'there is already another table or index with this name: access',
    ],
    [
      'arrangements-song-shape',
      `INSERT INTO arrangements (id, product_id) VALUES ('a', 'p');
       CREATE TABLE notes (arrangement REFERENCES arrangements (id) DEFERRABLE INITIALLY DEFERRED);
       INSERT INTO notes VALUES ('a')`,
      'DROP TABLE notes',
      'foreign_key_check reported 1 new row(s)',
    ],
  ])('undo %s when it fails, and go on there at the next launch', (step, fault, repair, reason) => {
    change((sqlite) => sqlite.exec(fault));
    const before = readFileSync(targetPath);
    // Nothing for the first step, the two before it for the third: those stay stored though a
    // later one fails.
    const done = IDS.slice(0, IDS.indexOf(step));
    expect(run()).toEqual({
      outcome: { ok: false, step, reason, code: expect.any(String) },
      lines: [...done.map((id) => ['db.schema-step.applied', id]), ['db.schema-step.failed', step]],
    });
    expect(read('SELECT id FROM migration_state').flat()).toEqual(done);
    // The copy was made before the first step, so it holds the fault too, and a failure doesn't
    // remove it.
    expect(readFileSync(join(folder, BACKUP)).equals(before)).toBe(true);

    change((sqlite) => sqlite.exec(repair));
    expect(run().outcome).toEqual({ ok: true });
    // A failed step left no record, so the second run adds the missing ones in their usual order.
    expect(read('SELECT id FROM migration_state ORDER BY rowid').flat()).toEqual(IDS);
  });
});
