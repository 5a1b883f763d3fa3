/*
 * Decides at launch whether the profile's database is ready, has to be filled from the previous
 * release or has to be created empty. The checks run from the cheapest to the most far-reaching:
 * the target's marker, the strikes counted so far, the state of the old file, then the import
 * itself. Failures part into two kinds. Those that the data caused add a strike, and after
 * `ABORT_LIMIT` of them no launch tries again; all others leave the count alone and are tried
 * again next time.
 */
import { basename } from 'node:path';
import type { Database } from 'better-sqlite3';
import { codeOf, type Log, reasonOf } from '../../../shared/log';
import { attempt } from '../../../shared/values/attempt';
import { type DatabaseFingerprint, databaseFingerprint, fileExists, fingerprintText } from '../on-disk/database-files';
import { isEnvironmental } from '../on-disk/failures';
import { probeTarget } from '../on-disk/probe-target';
import { createDatabase } from './create-database';
import { proveEqual } from './equivalence/prove-equal';
import { ImportAbort, importFailed } from './import-abort';
import { LEFT_BEHIND, type LeftBehind, leftBehindBy } from './left-behind';
import { ABORT_LIMIT, type MigrationOutcome, refuse } from './outcome';
import { damageOf, openPreviousDatabase, type PreviousDatabase } from './previous-database';
import { type ImportCounts, type ImportedRows, importRows } from './rows/import-rows';
import { countRows, readTable } from './rows/read-table';
import { unknownContent } from './rows/unknown-content';
import { clearRecord, recordForBuild, recordOf, type StrikeRecord, saveRecord } from './strike-file';

export interface MigrationInput {
  /** The previous release's database. */
  readonly legacyPath: string;
  /** The profile's database. */
  readonly targetPath: string;
  /**
   * Stored with the import's record, and compared with the strike record: another version gets its
   * tries anew.
   */
  readonly appVersion: string;
  readonly log: Log;
}

/**
 * Sees to it that the profile has a database, once in an install's life: with all that the previous release held, proved
 * equal, or an empty one where there was none. The previous release's file is only ever read.
 */
export function migrateLegacy(input: MigrationInput): MigrationOutcome {
  const { legacyPath, targetPath, appVersion, log } = input;
  const target = probeTarget(targetPath, log);
  if (target.state === 'unopenable') {
    const { code, recognised, detail } = target;
    log.error('db.migration.target-unopenable', { target: basename(targetPath), code, recognised, detail });
    // Read only to report it; this failure says nothing about the old data and adds no strike.
    const { strikes } = recordOf(targetPath, legacyPath);
    return refuse('the database could not be opened; it was left untouched', strikes, { code });
  }
  // The marker is written in the same transaction as the rows, so its presence means that the
  // import was completed. A readable database without it goes on and is replaced.
  if (target.state === 'readable' && target.marker) return { ok: true, afterAbort: false };

  // Before anything opens the file: the next version compares it, to see whether the previous release ran on.
  const fingerprint = attempt(() => databaseFingerprint(legacyPath), null);
  const found = { appVersion, fingerprint: fingerprint && fingerprintText(fingerprint) };
  // Gives back the strikes only if they belong to this version and this state of the old file;
  // otherwise the count starts at zero.
  const record = recordForBuild(targetPath, legacyPath, found, log);
  if (record.strikes >= ABORT_LIMIT) return refuseAtLimit(record, input);
  try {
    return fileExists(legacyPath) ? importPrevious(record, fingerprint, input) : freshInstall(input);
  } catch (failure) {
    // Nothing against the data, such as a full disk: the operator is told, and the next launch tries again.
    const detail = reasonOf(failure);
    log.error('db.migration.target-not-created', { target: basename(targetPath), code: codeOf(failure), detail });
    return refuse(`the database could not be created: ${detail}`, record.strikes, { code: codeOf(failure) });
  }
}

function refuseAtLimit(record: StrikeRecord, { legacyPath, targetPath, log }: MigrationInput): MigrationOutcome {
  const { strikes } = record;
  // The flag is saved, so the limit is logged at one launch and not at each one after it.
  if (!record.limitLogged) {
    log.error('db.migration.abort-limit', { source: basename(legacyPath), strikes });
    saveRecord(targetPath, legacyPath, { ...record, limitLogged: true, everAborted: true });
  }
  return refuse(`the migration aborted ${strikes} times and will not retry`, strikes);
}

function freshInstall({ targetPath, appVersion, log }: MigrationInput): MigrationOutcome {
  // The record is stored even without a source. Without it the next launch would find no marker
  // and replace a database in use.
  createDatabase(targetPath, () => ({
    sourceFile: '',
    sourceSchemaVersion: -1,
    rowCounts: '{}',
    checksums: '{}',
    appVersion,
    sourceFingerprint: null,
  }));
  log.event('db.migration.fresh-install', { target: basename(targetPath) });
  return { ok: true, afterAbort: false };
}

function importPrevious(
  record: StrikeRecord,
  fingerprint: DatabaseFingerprint | null,
  input: MigrationInput,
): MigrationOutcome {
  const { legacyPath, targetPath, log } = input;
  const source = basename(legacyPath);
  const refuseUnreadable = (what: string, detail: string, code = '') => {
    log.warn('db.migration.source-unreadable', { source, detail });
    return refuse(`legacy database ${what}: ${detail}`, record.strikes, { code });
  };

  // SQLite would take it for a new database, and delete the log with what is left of the old one.
  if (fingerprint?.size === 0 && fingerprint.walSize > 0) {
    return refuseUnreadable('could not be opened', 'it is empty beside its write-ahead log');
  }
  let previous: PreviousDatabase;
  try {
    // The second path is for the copy that is read in place of the original; it lies beside the
    // target.
    previous = openPreviousDatabase(legacyPath, `${targetPath}.import-source`);
  } catch (failure) {
    return refuseUnreadable('could not be opened', reasonOf(failure), codeOf(failure));
  }
  try {
    // Fatal damage ends the import before anything is written, without a strike. Minor damage lets
    // it go on and is noted in the record as something left behind.
    const { fatal, minor } = damageOf(previous.sqlite);
    if (fatal !== null) return refuseUnreadable('failed integrity_check', fatal);
    return importInto(input, record, previous, minor);
  } finally {
    // Also reached after a successful import, which has closed the database already, so `close` is
    // called twice then.
    previous.close();
  }
}

function importInto(
  { legacyPath, targetPath, appVersion, log }: MigrationInput,
  record: StrikeRecord,
  previous: PreviousDatabase,
  damage: string | null,
): MigrationOutcome {
  const sourceFile = basename(legacyPath);
  // Only the log is told of these, and damage there ends no import.
  const sourceSchemaVersion = attempt(() => schemaVersionOf(previous.sqlite), -1);
  const storesSkipped = attempt(() => countRows(previous.sqlite, 'stores_cache'), 0);
  // Set inside the callback, whose return value is the record alone, and needed for the log once
  // the database is stored.
  let counts: ImportCounts | undefined;
  let leftBehind: LeftBehind | null = null;
  try {
    // The callback runs inside the transaction of `createDatabase`. Whatever it throws, a failed
    // proof included, undoes the rows and removes the new file.
    createDatabase(targetPath, (sqlite) => {
      const imported = importOrAbort(previous.sqlite, sqlite);
      const { rowCounts, checksums } = proveEqual(imported.held, sqlite);
      counts = imported.counts;
      // Has to come before the close below, as it still reads the old database.
      leftBehind = leftBehindBy(imported, { unknown: unknownContent(previous.sqlite), damage });
      // Once the import is done for good, no launch would look for a copy that this one left behind.
      previous.close();
      return {
        sourceFile,
        sourceSchemaVersion,
        rowCounts: JSON.stringify({ ...rowCounts, ...(leftBehind && { [LEFT_BEHIND]: leftBehind }) }),
        checksums: JSON.stringify(checksums),
        appVersion,
        sourceFingerprint: record.fingerprint,
      };
    });
  } catch (failure) {
    // Anything else goes up to `migrateLegacy`, which refuses without a strike.
    if (!(failure instanceof ImportAbort)) throw failure;
    const { message, aggregate, expected, actual } = failure;
    log.error('db.migration.aborted', { aggregate, expected, actual, source: sourceFile, sourceSchemaVersion });
    const strikes = record.strikes + 1;
    // `limitLogged` is set back so that the launch after the last strike reports the limit. With
    // two strikes on record this saves three, and the next launch stops at the limit.
    saveRecord(targetPath, legacyPath, { ...record, strikes, limitLogged: false, everAborted: true });
    return refuse(message, strikes, { aborted: true });
  }
  // Only once the new database is stored: cleared earlier, the strikes would be lost if storing it
  // failed.
  clearRecord(targetPath, legacyPath);
  if (storesSkipped > 0) log.event('db.migration.table-skipped', { table: 'stores_cache', rows: storesSkipped });
  if (leftBehind) log.warn('db.migration.left-behind', leftBehind);
  log.event('db.migration.completed', { source: sourceFile, sourceSchemaVersion, ...counts });
  return { ok: true, afterAbort: record.everAborted };
}

/**
 * Sorts failures by whether they count. An `ImportAbort` keeps the table that it names and an
 * environmental failure stays as it is; the rest become an `ImportAbort` under the name `import`,
 * and so a strike.
 */
function importOrAbort(source: Database, target: Database): ImportedRows {
  try {
    return importRows(source, target);
  } catch (failure) {
    if (failure instanceof ImportAbort || isEnvironmental(failure)) throw failure;
    throw importFailed('import', reasonOf(failure));
  }
}

/**
 * The highest number among the rows, in whatever order they come: 3, 12 and 7 give 12. Without a
 * numeric version it is -1.
 */
function schemaVersionOf(source: Database): number {
  let latest = -1;
  for (const [version] of readTable(source, 'schema_version', ['version'])) {
    if (typeof version === 'number') latest = Math.max(latest, version);
  }
  return latest;
}
