import { lstatSync, statSync, unlinkSync } from 'node:fs';
import { codeOf } from '../../../shared/log';
import { attempt } from '../../../shared/values/attempt';

/** One state of a database, told without opening it. */
export interface DatabaseFingerprint {
  readonly size: number;
  readonly mtimeMs: number;
  /** Of the write-ahead log; both are 0 without one, or while it is empty. */
  readonly walSize: number;
  readonly walMtimeMs: number;
}

/** What SQLite lays beside a database; a part of it for as long as it is there. */
const COMPANION_SUFFIXES = ['-wal', '-shm', '-journal'];

/** Null when there is no such database. */
export function databaseFingerprint(file: string): DatabaseFingerprint | null {
  const main = statSync(file, { throwIfNoEntry: false });
  if (!main) return null;
  const log = statSync(`${file}-wal`, { throwIfNoEntry: false });
  const [walSize, walMtimeMs] = log && log.size > 0 ? [log.size, log.mtimeMs] : [0, 0];
  return { size: main.size, mtimeMs: main.mtimeMs, walSize, walMtimeMs };
}

/** Equal for equal fingerprints: it is stored, and compared years later. */
export function fingerprintText({ size, mtimeMs, walSize, walMtimeMs }: DatabaseFingerprint): string {
  return JSON.stringify({ size, mtimeMs, walSize, walMtimeMs });
}

/**
 * Only "no such file" makes a file absent: one that can't be looked at, or a link to a drive that is unplugged, may be
 * the customer's live database.
 */
export function fileExists(file: string): boolean {
  try {
    lstatSync(file);
    return true;
  } catch (failure) {
    return codeOf(failure) !== 'ENOENT';
  }
}

export function hasCompanionFiles(file: string): boolean {
  return COMPANION_SUFFIXES.some((suffix) => fileExists(file + suffix));
}

/** Answers whether nothing of the database is left. */
export function removeDatabaseFiles(file: string): boolean {
  unlink(file);
  // Without its log, a database that another process holds open would be a damaged one.
  if (fileExists(file)) return false;
  for (const suffix of COMPANION_SUFFIXES) unlink(file + suffix);
  return !hasCompanionFiles(file);
}

const unlink = (file: string) => attempt(() => unlinkSync(file), undefined);
