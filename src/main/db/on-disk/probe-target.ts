import { basename } from 'node:path';
import Database from 'better-sqlite3';
import { codeOf, type Log, reasonOf } from '../../../shared/log';
import type { JsonRecord } from '../../../shared/values/json';
import { fileExists } from './database-files';
import { isEngineUnloadable, isKnownUnopenable, isRecoverable } from './failures';

/** What stands in the place of the profile's database. */
export type TargetProbe =
  | { readonly state: 'absent' }
  /** `marker` is the record of the import, as an older version may have written it; null before any import. */
  | { readonly state: 'readable'; readonly marker: JsonRecord | null }
  | {
      readonly state: 'unopenable';
      readonly code: string;
      readonly recognised: boolean;
      readonly isEngineUnloadable: boolean;
      readonly detail: string;
    };

/** The row of `migration_state` by which an install is done with the import, for good. */
export const MIGRATION_STATE_ID = 'legacy-import';

/** Looks without writing, but for the repair that SQLite owes a database after a power cut. */
export function probeTarget(file: string, log: Log): TargetProbe {
  if (!fileExists(file)) return { state: 'absent' };
  try {
    return { state: 'readable', marker: readMarker(file) };
  } catch (failure) {
    if (!isRecoverable(failure)) return unopenable(failure);
    recover(file, codeOf(failure), log);
  }
  try {
    return { state: 'readable', marker: readMarker(file) };
  } catch (failure) {
    return unopenable(failure);
  }
}

export function completionMarker(file: string, log: Log): JsonRecord | null {
  const probe = probeTarget(file, log);
  return probe.state === 'readable' ? probe.marker : null;
}

function readMarker(file: string): JsonRecord | null {
  // Whoever opens a database that another program may hold has waited for it.
  const sqlite = new Database(file, { readonly: true, timeout: 0 });
  try {
    const tables = sqlite.prepare("SELECT 1 FROM sqlite_master WHERE type = 'table' AND name = 'migration_state'");
    if (tables.get() === undefined) return null;
    const marker = sqlite.prepare<[string], JsonRecord>('SELECT * FROM migration_state WHERE id = ?');
    return marker.get(MIGRATION_STATE_ID) ?? null;
  } finally {
    sqlite.close();
  }
}

function recover(file: string, code: string, log: Log): void {
  const target = basename(file);
  try {
    const sqlite = new Database(file, { fileMustExist: true });
    try {
      sqlite.pragma('schema_version');
    } finally {
      sqlite.close();
    }
    log.event('db.migration.target-recovered', { target, code });
  } catch (failure) {
    log.warn('db.migration.target-recovery-failed', { target, code, innerCode: codeOf(failure) });
  }
}

function unopenable(failure: unknown): TargetProbe {
  const isBlocked = isEngineUnloadable();
  return {
    state: 'unopenable',
    code: codeOf(failure),
    recognised: isBlocked || isKnownUnopenable(failure),
    isEngineUnloadable: isBlocked,
    detail: reasonOf(failure),
  };
}
