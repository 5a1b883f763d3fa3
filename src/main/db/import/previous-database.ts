import { chmodSync, constants, copyFileSync } from 'node:fs';
import Database from 'better-sqlite3';
import { codeOf, reasonOf } from '../../../shared/log';
import { fileExists, removeDatabaseFiles } from '../on-disk/database-files';
import { isInUse, isRecoverable } from '../on-disk/failures';
import { PREVIOUS, SPARABLE } from './rows/previous-tables';
import { columnsOf } from './rows/read-table';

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
  const fault = firstFault(sqlite);
  if (!isRecoverable(fault) && !isInUse(codeOf(fault))) {
    // The previous release may be running: all reads see the same moment.
    sqlite.exec('BEGIN');
    return { sqlite, close: () => void sqlite.close() };
  }
  sqlite.close();
  if (!isRecoverable(fault)) throw fault;
  return openRepairedCopy(file, copy);
}

/** What is wrong with a database, each null when nothing is. */
export interface Damage {
  /** A table that an import can't do without can't be read in full. */
  readonly fatal: string | null;
  /** Anything else, such as a damaged index: an import reads none. */
  readonly minor: string | null;
}

export function damageOf(sqlite: Database.Database): Damage {
  // There are enough of them, so that an index doesn't hide a table.
  const faults = faultsBy(sqlite, 'PRAGMA quick_check(100000)');
  const [minor = null] = faults;
  return { fatal: minor === null ? null : fatalAmong(faults, sqlite), minor };
}

/** One damaged page can end the check of the whole file, whatever it belongs to, so that each table is looked at alone. */
function fatalAmong(faults: readonly string[], sqlite: Database.Database): string | null {
  try {
    const indexes = sqlite.prepare<[], number>("SELECT rootpage FROM sqlite_master WHERE type = 'index'").pluck().all();
    const ofIndex = new RegExp(`^Tree (${indexes.join('|')}) | index `);
    // A page that two tables share holds the rows of one of them.
    const shared = faults.filter((fault) => fault.includes('2nd reference to page'));
    const tables = Object.values(PREVIOUS).filter((table) => !SPARABLE.includes(table));
    const held = tables.filter(({ from }) => columnsOf(sqlite, from).length > 0);
    const own = held.flatMap(({ from }) => faultsBy(sqlite, `PRAGMA quick_check("${from}")`));
    return [...shared, ...own].find((fault) => !ofIndex.test(fault) && !MINOR.test(fault)) ?? null;
  } catch (failure) {
    return reasonOf(failure);
  }
}

function faultsBy(sqlite: Database.Database, check: string): string[] {
  try {
    // An answer may have several lines.
    const lines = sqlite.prepare<[], string>(check).pluck().all().join('\n').split('\n');
    return lines.filter((line) => line !== 'ok' && !line.startsWith('*** in database'));
  } catch (failure) {
    return [reasonOf(failure)];
  }
}

/** A page that nothing refers to, and a row against the rules of its table: it is judged by today's. */
const MINOR = /never used$|^\w+ value in |^CHECK constraint failed/;

/** Why the file can't be read at all; null when it can. What else is wrong with it, the integrity check tells. */
function firstFault(sqlite: Database.Database): unknown {
  try {
    sqlite.pragma('schema_version');
    return null;
  } catch (failure) {
    return failure;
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
