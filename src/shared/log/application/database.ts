/*
 * Ties each log name about the database to the facts its line carries: columns, arrangements,
 * schema steps, and the move of data from an older file. Closed sets of reasons are spelled out as
 * unions, so a new reason has to be added here before a caller can log it. Free text stays a plain
 * string.
 */
import type { FieldFacts } from '../facts';

/** The database: opened, brought up to date, taken over from the previous release. */
export interface DatabaseEvents {
  'db.arrangement.seeded': FieldFacts;
  'db.arrangement.unreadable': { arrangementId: string; songId: string; reason: 'not-json' | 'unreadable-arrangement' };
  'db.arrangement.unseeded': FieldFacts;
  'db.column-addition-failed': { table: string; column: string; reason: string };
  'db.columns-added': { columns: string };
  'db.legacy-file.kept': {
    file: string;
    reason:
      | 'abort-history-unreadable'
      | 'aborted'
      | 'build-unknown'
      | 'changed-since-import'
      | 'left-behind'
      | 'not-imported'
      | 'not-this-file';
  };
  'db.legacy-file.leftovers-removed': { file: string };
  'db.legacy-file.reap-failed': { file: string; mainFileRemains?: boolean; reason?: string };
  'db.legacy-file.reaped': { file: string; importedBy: string | null; appVersion: string };
  'db.migration.abort-limit': { source: string; strikes: number };
  'db.migration.aborted': {
    /**
     * Every fact of this line is optional, so the compiler accepts even an empty object; a caller
     * gets no reminder of what it left out.
     */
    aborted?: boolean;
    reason?: string | null;
    aggregate?: string;
    /**
     * Both `expected` and `actual` are text, so a count has to be turned into a string first, such
     * as "12" against "11".
     */
    expected?: string;
    actual?: string;
    source?: string;
    sourceSchemaVersion?: number;
  };
  'db.migration.completed': {
    /**
     * A count left out is not the same as 0, which says that there were none; `source` and its
     * schema version must be given.
     */
    slides?: number;
    carriedCells?: number;
    invalidDocuments?: number;
    source: string;
    sourceSchemaVersion: number;
  };
  'db.migration.fresh-install': { target: string };
  'db.migration.left-behind': {
    /**
     * Counts by name. A name that is not in the record reads as undefined, not 0.
     */
    leftOut: Readonly<Record<string, number>>;
    setApart: number;
    unknown: readonly string[];
    damage: string | null;
  };
  'db.migration.source-unreadable': { source: string; detail: string };
  'db.migration.strikes-reset': { source: string; strikes: number; recordedBy: string | null; appVersion: string };
  'db.migration.table-skipped': { table: string; rows: number };
  'db.migration.target-not-created': { target: string; code: string; detail: string };
  'db.migration.target-recovered': { target: string; code: string };
  'db.migration.target-recovery-failed': { target: string; code: string; innerCode: string };
  'db.migration.target-unopenable': { target: string; code: string; recognised: boolean; detail: string };
  'db.schema-step.applied': { step: string; counts: string };
  'db.schema-step.backup-reaped': { step: string };
  'db.schema-step.failed': { step: string; reason: string };
}
