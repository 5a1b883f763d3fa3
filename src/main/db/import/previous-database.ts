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

/** "ok", or what is wrong with the database. */
export function integrityOf(sqlite: Database.Database): string {
  try {
    return String(sqlite.pragma('integrity_check(1)', { simple: true }));
  } catch (failure) {
    return reasonOf(failure);
  }
}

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
