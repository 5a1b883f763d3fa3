import Database from 'better-sqlite3';
import { codeOf } from '../../../shared/log';
import { attempt } from '../../../shared/values/attempt';

/** How an existing database fails to open. Any other code keeps it just as safe; the log asks for it to be added here. */
const UNOPENABLE_ERROR_CODES = [
  'SQLITE_CANTOPEN',
  'SQLITE_NOTADB',
  'SQLITE_CORRUPT',
  'SQLITE_IOERR_SHORT_READ',
  'SQLITE_BUSY',
  'EACCES',
  'EPERM',
  'EBUSY',
];

export const isKnownUnopenable = (failure: unknown) => UNOPENABLE_ERROR_CODES.includes(codeOf(failure));

/** The database is sound, but a power cut left work that only a connection which may write can finish. */
export const isRecoverable = (failure: unknown) =>
  ['SQLITE_READONLY_ROLLBACK', 'SQLITE_READONLY_RECOVERY'].includes(codeOf(failure));

/** Says nothing against the data: the disk or the memory is full or failing, or another program has the file. */
export const isEnvironmental = (failure: unknown) =>
  /^SQLITE_(FULL|IOERR|NOMEM|CANTOPEN|READONLY|BUSY)/.test(codeOf(failure));

/** By the code of a failure: another program holds the file, such as a backup. */
export const isInUse = (code: string) => /^(SQLITE_BUSY|SQLITE_LOCKED|EBUSY)/.test(code);

/** A page of the database can't be read for what it is. */
export const isDamaged = (failure: unknown) => codeOf(failure).startsWith('SQLITE_CORRUPT');

/** Whether SQLite itself can't be loaded, as when a security policy blocks its library. */
export function isEngineUnloadable(): boolean {
  return attempt(() => {
    new Database(':memory:').close();
    return false;
  }, true);
}
