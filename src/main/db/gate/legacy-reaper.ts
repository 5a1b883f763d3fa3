import { basename } from 'node:path';
import { reasonOf } from '../../../shared/log';
import { type JsonRecord, textOrNull } from '../../../shared/values/json';
import { hasLeftBehind } from '../import/left-behind';
import type { MigrationInput } from '../import/migrate-legacy';
import { abortHistory } from '../import/strike-file';
import {
  type DatabaseFingerprint,
  databaseFingerprint,
  fileExists,
  fingerprintText,
  hasCompanionFiles,
  removeDatabaseFiles,
} from '../on-disk/database-files';
import { completionMarker } from '../on-disk/probe-target';

/** What decides over the previous release's database. */
export interface ReaperFacts {
  readonly abortHistory: 'none' | 'aborted' | 'unreadable';
  /** The record of the import, as an older version may have written it; null without one. */
  readonly marker: JsonRecord | null;
  readonly legacyName: string;
  readonly legacyFingerprint: DatabaseFingerprint;
  readonly runningVersion: string;
}

export type ReasonToKeep =
  | 'aborted'
  | 'abort-history-unreadable'
  | 'not-imported'
  | 'not-this-file'
  | 'left-behind'
  | 'changed-since-import'
  | 'build-unknown'
  | 'importing-build';

/** Why the file has to stay; null when it may go: the operator has worked with another version on what was imported. */
export function reasonToKeep(facts: ReaperFacts): ReasonToKeep | null {
  const { marker, runningVersion } = facts;
  // It may hold what an import couldn't carry, whatever came later.
  if (facts.abortHistory === 'aborted') return 'aborted';
  if (facts.abortHistory === 'unreadable') return 'abort-history-unreadable';
  if (typeof marker?.completed_at !== 'number') return 'not-imported';
  if (marker.source_file !== facts.legacyName) return 'not-this-file';
  if (hasLeftBehind(marker.row_counts)) return 'left-behind';
  if (hasChanged(facts.legacyFingerprint, marker.source_fingerprint, marker.completed_at))
    return 'changed-since-import';
  if (runningVersion === '') return 'build-unknown';
  return marker.app_version === runningVersion ? 'importing-build' : null;
}

/** The previous release has run on since: its file is the newer one of two that went apart. */
function hasChanged(now: DatabaseFingerprint, imported: unknown, importedAt: number): boolean {
  if (typeof imported === 'string') return imported !== fingerprintText(now);
  return Math.floor(Math.max(now.mtimeMs, now.walMtimeMs) / 1000) > importedAt;
}

/** Deletes the previous release's database once nothing can need it any more. What goes wrong keeps the file. */
export function reapLegacyDatabase({ legacyPath, targetPath, appVersion, log }: MigrationInput): void {
  const file = basename(legacyPath);
  try {
    if (!fileExists(legacyPath)) {
      removeLeftovers({ legacyPath, log });
      return;
    }
    const legacyFingerprint = databaseFingerprint(legacyPath);
    // A link to a drive that is unplugged.
    if (!legacyFingerprint) return;
    const marker = completionMarker(targetPath, log);
    const reason = reasonToKeep({
      abortHistory: abortHistory(targetPath),
      marker,
      legacyName: file,
      legacyFingerprint,
      runningVersion: appVersion,
    });
    if (reason !== null) {
      // That one holds at every launch of the version.
      if (reason !== 'importing-build') log.event('db.legacy-file.kept', { file, reason });
    } else if (removeDatabaseFiles(legacyPath)) {
      log.event('db.legacy-file.reaped', { file, importedBy: textOrNull(marker?.app_version), appVersion });
    } else {
      log.warn('db.legacy-file.reap-failed', { file, mainFileRemains: fileExists(legacyPath) });
    }
  } catch (failure) {
    log.warn('db.legacy-file.reap-failed', { file, reason: reasonOf(failure) });
  }
}

/** Companions of a database that is gone itself. */
function removeLeftovers({ legacyPath, log }: Pick<MigrationInput, 'legacyPath' | 'log'>): void {
  if (!hasCompanionFiles(legacyPath)) return;
  const file = basename(legacyPath);
  if (removeDatabaseFiles(legacyPath)) log.event('db.legacy-file.leftovers-removed', { file });
  else log.warn('db.legacy-file.reap-failed', { file, mainFileRemains: false });
}
