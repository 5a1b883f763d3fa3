/*
 * Gives an import test a temporary folder and the means to run the import in it, alter its source
 * and query its result. Neither database is made here: the test must write `old.db` first, and
 * call `remove` when done.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { migrateLegacy } from '../import/migrate-legacy';

/** A folder for the two databases of an import, `old.db` and `new.db`. */
export function createImportProfile() {
  const folder = mkdtempSync(join(tmpdir(), 'import-'));
  const legacyPath = join(folder, 'old.db');
  const profile = {
    folder,
    legacyPath,
    targetPath: join(folder, 'new.db'),

    launch(appVersion = '3.0.0') {
      // Each launch has a log of its own, so the lines of an earlier launch are not among those
      // returned.
      const log = createRecordingLog();
      const outcome = migrateLegacy({ legacyPath, targetPath: profile.targetPath, appVersion, log });
      return { outcome, lines: log.lines, events: log.lines.map(({ name }) => name) };
    },

    /** Changes the previous release's database, past all its rules. */
    change(sql: string): void {
      const sqlite = new Database(legacyPath).unsafeMode();
      // SQLite keeps this setting per connection and ignores changes to it inside a transaction,
      // so it comes before `sql`.
      sqlite.pragma('foreign_keys = OFF');
      sqlite.exec(sql);
      sqlite.close();
    },

    /** Reads what was imported. */
    read(sql: string): unknown[] {
      const sqlite = new Database(profile.targetPath, { readonly: true });
      try {
        return sqlite.prepare(sql).raw().all();
      } finally {
        sqlite.close();
      }
    },

    remove: () => rmSync(folder, { recursive: true }),
  };
  return profile;
}
