import { chmodSync, constants, copyFileSync } from 'node:fs';
import Database from 'better-sqlite3';
import { reasonOf } from '../../../shared/log';
import { fileExists, removeDatabaseFiles } from '../on-disk/database-files';
import { isRecoverable } from '../on-disk/failures';

/** The previous release's database, as it stood at one moment. */
export interface PreviousDatabase {
  readonly sqlite: Database.Database;
  close(): void;
}

/**
 * Opens the file without ever writing to it: it is the customer's way back. One that a power cut left in the middle of a
 * write can only be read once SQLite has repaired it, so a copy is repaired and read, which closing deletes.
 */
export function openPreviousDatabase(file: string, copy: string): PreviousDatabase {
  // An import that was cut short may have left one.
  removeDatabaseFiles(copy);
  const sqlite = new Database(file, { readonly: true, fileMustExist: true });
  if (!needsRepair(sqlite)) {
    // The previous release may be running: all reads see the same moment.
    sqlite.exec('BEGIN');
    return { sqlite, close: () => void sqlite.close() };
  }
  sqlite.close();
  return openRepairedCopy(file, copy);
}

/** What is wrong with a database, each null when nothing is. */
export interface Damage {
  /** Its tables can't be read in full. */
  readonly fatal: string | null;
  /** Anything else, such as a damaged index: an import reads none. */
  readonly minor: string | null;
}

export function damageOf(sqlite: Database.Database): Damage {
  try {
    const indexes = sqlite.prepare<[], number>("SELECT rootpage FROM sqlite_master WHERE type = 'index'").pluck().all();
    const ofIndex = new RegExp(`^Tree (${indexes.join('|')}) | index `);
    // An answer may have several lines. There are enough of them, so that an index doesn't hide a table.
    const lines = sqlite.prepare<[], string>('PRAGMA quick_check(100000)').pluck().all().join('\n').split('\n');
    const faults = lines.filter((line) => line !== 'ok' && !line.startsWith('*** in database'));
    const fatal = faults.find((fault) => !ofIndex.test(fault) && !MINOR.test(fault)) ?? null;
    return { fatal, minor: faults[0] ?? null };
  } catch (failure) {
    return { fatal: reasonOf(failure), minor: null };
  }
}

/** A page that nothing refers to, and a row against the rules of its table: it is judged by today's. */
const MINOR = /never used$|^\w+ value in |^CHECK constraint failed/;

function needsRepair(sqlite: Database.Database): boolean {
  try {
    sqlite.pragma('schema_version');
    return false;
  } catch (failure) {
    // What else is wrong, the integrity check tells.
    return isRecoverable(failure);
  }
}

function openRepairedCopy(file: string, copy: string): PreviousDatabase {
  try {
    for (const suffix of ['', '-wal', '-journal']) {
      if (!fileExists(file + suffix)) continue;
      copyFileSync(file + suffix, copy + suffix, constants.COPYFILE_FICLONE);
      // A copy of a file that nobody may write can't be repaired either.
      chmodSync(copy + suffix, 0o600);
    }
    const sqlite = new Database(copy, { fileMustExist: true });
    return {
      sqlite,
      close() {
        sqlite.close();
        removeDatabaseFiles(copy);
      },
    };
  } catch (failure) {
    removeDatabaseFiles(copy);
    throw failure;
  }
}
