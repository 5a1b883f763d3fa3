/*
 * Runs the probe against real files in a temporary folder, each standing for one condition in
 * which the profile's database may be found. The table cases compare the folder's contents before
 * and after, to show that probing leaves them alone and logs nothing. The last test covers the
 * exception: an interrupted write is rolled back, and that is logged.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, truncateSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { attempt } from '../../../shared/values/attempt';
import { applyBaseline } from '../migrations/migration-files';
import { cutPowerDuring } from '../testing/power-cut';
import { probeTarget } from './probe-target';

let folder: string;
let file: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'probe-'));
  file = join(folder, 'profile.db');
});
afterEach(() => rmSync(folder, { recursive: true }));

/**
 * Closes its connection before the probe runs, so the file is complete and held by nobody. Extra
 * SQL runs once the baseline tables exist.
 */
const create = (sql = '') => {
  const sqlite = new Database(file);
  applyBaseline(sqlite);
  sqlite.exec(sql);
  sqlite.close();
};
/**
 * The probe finds this row by its id; the 5 in `completed_at` is what the cases look for to know
 * that it was read.
 */
const MARKER = `INSERT INTO migration_state (id, source_file, source_schema_version, completed_at, row_counts, checksums)
  VALUES ('legacy-import', 'old.db', 3, 5, '{}', '{}')`;

describe('a probe', () => {
  it.each([
    ['no file', () => undefined, { state: 'absent' }],
    ['an empty file', () => writeFileSync(file, ''), { state: 'readable', marker: null }],
    ['a database before its import', () => create(), { state: 'readable', marker: null }],
    ['an imported one', () => create(MARKER), { state: 'readable', marker: { id: 'legacy-import', completed_at: 5 } }],
    ['no database', () => writeFileSync(file, 'text '.repeat(400)), { code: 'SQLITE_NOTADB', recognised: true }],
    [
      'one cut short',
      () => {
        create(MARKER);
        // The first 5000 bytes keep the header, so SQLite still takes the file for a database and
        // fails only on what is missing: SQLITE_CORRUPT, not SQLITE_NOTADB.
        truncateSync(file, 5000);
      },
      { code: 'SQLITE_CORRUPT', recognised: true },
    ],
    ['a folder in its place', () => mkdirSync(file), { state: 'unopenable', isEngineUnloadable: false }],
  ])('of %s changes nothing', (_, make, answer) => {
    make();
    // Taken after the file is made and before the probe, so a companion file left behind would
    // show as well as a changed byte.
    const before = contents();
    const log = createRecordingLog();
    expect(probeTarget(file, log)).toMatchObject(answer);
    expect(contents()).toEqual(before);
    expect(log.lines).toEqual([]);
  });

  it('takes what can not be looked at for a database, never for an absent one', () => {
    // A path that leads through a plain file can't be looked up, which is a different failure from
    // finding nothing there.
    writeFileSync(join(folder, 'drive'), '');
    expect(probeTarget(join(folder, 'drive', 'profile.db'), createRecordingLog())).toMatchObject({
      state: 'unopenable',
    });
  });

  it('finishes what a power cut left', () => {
    create(MARKER);
    // The cut-off change deletes the marker, so reading `completed_at` 5 afterwards proves that
    // the rollback took place and not merely that the file opens.
    cutPowerDuring(file, "DELETE FROM migration_state; INSERT INTO sync_state VALUES ('big', zeroblob(100000), 1)");
    expect(readdirSync(folder)).toContain('profile.db-journal');
    const log = createRecordingLog();
    expect(probeTarget(file, log)).toMatchObject({ state: 'readable', marker: { completed_at: 5 } });
    // The code logged is that of the first, read-only attempt, the one that called for the repair.
    expect(log.lines).toEqual([
      {
        level: 'event',
        name: 'db.migration.target-recovered',
        payload: { target: 'profile.db', code: 'SQLITE_READONLY_ROLLBACK' },
      },
    ]);
    expect(readdirSync(folder)).not.toContain('profile.db-journal');
  });
});

/**
 * Latin-1 maps each byte to one character, so equal text means equal bytes. A folder can't be read
 * as a file and gets a fixed word instead.
 */
const contents = () =>
  readdirSync(folder).map((name) => [name, attempt(() => readFileSync(join(folder, name), 'latin1'), 'a folder')]);
