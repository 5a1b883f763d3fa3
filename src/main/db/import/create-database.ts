import { mkdirSync } from 'node:fs';
import { dirname } from 'node:path';
import Database from 'better-sqlite3';
import { applyBaseline } from '../migrations/migration-files';
import { removeDatabaseFiles } from '../on-disk/database-files';
import { MIGRATION_STATE_ID } from '../on-disk/probe-target';
import { writeDurably } from '../on-disk/write-durably';
import { systemClock } from '../repository-ports';
import { type MigrationStateRow, migrationState } from '../schema';
import { insertInto } from '../table';

/** What the record of an import says of it; the rest is the same for all. */
export type ImportRecord = Omit<MigrationStateRow, 'id' | 'completedAt'>;

/**
 * Puts a new database in place of what stands there. Its tables, the rows that `fill` writes and the record that it
 * answers are stored together or not at all, so that whatever happens meanwhile, the next launch starts anew.
 */
export function createDatabase(file: string, fill: (sqlite: Database.Database) => ImportRecord): void {
  removeDatabaseFiles(file);
  mkdirSync(dirname(file), { recursive: true });
  const sqlite = new Database(file);
  try {
    sqlite.pragma('foreign_keys = ON');
    writeDurably(sqlite);
    sqlite.transaction(() => {
      applyBaseline(sqlite);
      const record = { id: MIGRATION_STATE_ID, completedAt: systemClock(), ...fill(sqlite) };
      sqlite.prepare(insertInto(migrationState, record)).run(record);
    })();
  } catch (failure) {
    // Windows deletes no file that is open.
    sqlite.close();
    removeDatabaseFiles(file);
    throw failure;
  }
  sqlite.close();
}
