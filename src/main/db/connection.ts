import { chmodSync } from 'node:fs';
import Database from 'better-sqlite3';
import type { Log } from '../../shared/log';
import { attempt } from '../../shared/values/attempt';
import { createDb, type Db } from './db';
import { ensureAddedColumns, type FailedAddition } from './migrations/column-additions';
import { writeDurably } from './on-disk/write-durably';

export interface Connection {
  readonly db: Db;
  /** The same connection for plain statements and pragmas. */
  readonly sqlite: Database.Database;
  /** What is run here fails at once while another program holds the database; anything else waits, and all with it. */
  withoutWaiting<Answer>(run: () => Answer): Answer;
  close(): void;
}

const WAIT_MS = 5000;

/**
 * Opens the profile's database for the running application, which does so once. Its schema is there already; a column
 * of a later version is added where it is missing, and a failure to add it is reported without stopping the launch.
 */
export function openDatabase(
  file: string,
  log: Log,
  onColumnAdditionFailed: (failure: FailedAddition) => void,
): Connection {
  const sqlite = new Database(file, { timeout: WAIT_MS });
  try {
    // It holds the customer's own titles and texts. A drive without permissions keeps it as it is.
    attempt(() => chmodSync(file, 0o600), undefined);
    sqlite.pragma('foreign_keys = ON');
    writeDurably(sqlite);
    // The first read of the file: one that is no database fails here, not as a column that can't be added.
    sqlite.pragma('schema_version');
    // The journal stays SQLite's own: a write-ahead log would lay files beside the database that older versions don't know.
    // But it isn't made anew for each write: that waits until the disk has taken all else, a whole download perhaps.
    sqlite.pragma('journal_mode = PERSIST');
    ensureAddedColumns(sqlite, log, onColumnAdditionFailed);
  } catch (failure) {
    sqlite.close();
    throw failure;
  }
  return {
    db: createDb(sqlite),
    sqlite,
    withoutWaiting(run) {
      sqlite.pragma('busy_timeout = 0');
      try {
        return run();
      } finally {
        sqlite.pragma(`busy_timeout = ${WAIT_MS}`);
      }
    },
    close() {
      // Takes the journal along.
      attempt(() => sqlite.pragma('journal_mode = DELETE'), undefined);
      sqlite.close();
    },
  };
}
