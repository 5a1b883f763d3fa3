import { closeSync, constants, copyFileSync, fsyncSync, openSync, rmSync } from 'node:fs';
import { basename } from 'node:path';
import Database from 'better-sqlite3';
import { codeOf, type Log, reasonOf } from '../../../shared/log';
import { SCHEMA_STEP_BACKUP_INFIX } from '../../../shared/profile-names';
import { attempt } from '../../../shared/values/attempt';
import { migrationStatements } from '../migrations/migration-files';
import { fileExists } from '../on-disk/database-files';
import { writeDurably } from '../on-disk/write-durably';
import { migrationState } from '../schema';
import { insertInto } from '../table';
import { SCHEMA_STEPS, type SchemaStep } from './schema-steps';

export interface StepsInput {
  readonly targetPath: string;
  /** Unix seconds. */
  readonly now: number;
  readonly log: Log;
  readonly steps?: readonly SchemaStep[];
}

export type StepsOutcome =
  { readonly ok: true } | { readonly ok: false; readonly step: string; readonly reason: string; readonly code: string };

const BACKUP_KEPT_SEC = 30 * 24 * 60 * 60;

/**
 * Brings an older database to today's shape. Each step is stored with its record or not at all, and the file is copied
 * once, before the first that changes rows. The first that fails ends the run; the next launch goes on there.
 */
export function runSchemaSteps({ targetPath, now, log, steps = SCHEMA_STEPS }: StepsInput): StepsOutcome {
  let backup = '';
  for (const step of steps) {
    const ownBackup = `${targetPath}${SCHEMA_STEP_BACKUP_INFIX}${step.id}`;
    try {
      const { recordedAt, needed, changesRows } = inspect(targetPath, step);
      if (recordedAt !== null) {
        if (now - recordedAt >= BACKUP_KEPT_SEC) reapBackup(ownBackup, step, log);
        continue;
      }
      if (changesRows && backup === '') {
        copyDurably(targetPath, ownBackup);
        backup = basename(ownBackup);
      }
      const counts = apply(step, { targetPath, now, needed, backup: changesRows ? backup : '' });
      if (needed) log.event('db.schema-step.applied', { step: step.id, counts });
    } catch (failure) {
      const reason = reasonOf(failure);
      log.error('db.schema-step.failed', { step: step.id, reason });
      return { ok: false, step: step.id, reason, code: codeOf(failure) };
    }
  }
  return { ok: true };
}

/** `recordedAt` is null for a step that hasn't run. */
function inspect(targetPath: string, { id, needed, rewrites = [] }: SchemaStep) {
  const sqlite = new Database(targetPath, { readonly: true });
  try {
    const record = sqlite.prepare<[string], unknown>('SELECT completed_at FROM migration_state WHERE id = ?').pluck();
    const completedAt = record.get(id);
    if (completedAt !== undefined) {
      return { recordedAt: typeof completedAt === 'number' ? completedAt : 0, needed: false, changesRows: false };
    }
    const isNeeded = needed(sqlite);
    const changesRows = isNeeded && rewrites.some((table) => countRows(sqlite, table) > 0);
    return { recordedAt: null, needed: isNeeded, changesRows };
  } finally {
    sqlite.close();
  }
}

/** A step that isn't needed only leaves its record. Answers the counts, as JSON. */
function apply(
  { id, file, counts = {} }: SchemaStep,
  { targetPath, now, needed, backup }: { targetPath: string; now: number; needed: boolean; backup: string },
): string {
  const sqlite = new Database(targetPath, { fileMustExist: true });
  const record = (rowCounts: string) => {
    // A database that old lacks the later columns of this table.
    const row = { id, sourceFile: backup, sourceSchemaVersion: -1, completedAt: now, rowCounts, checksums: '{}' };
    sqlite.prepare(insertInto(migrationState, row)).run(row);
    return rowCounts;
  };
  try {
    sqlite.pragma('foreign_keys = ON');
    writeDurably(sqlite);
    return sqlite.transaction(() => {
      if (!needed) return record('{}');
      const orphans = countOrphans(sqlite);
      dropBrokenViews(sqlite);
      for (const statement of migrationStatements(file)) sqlite.exec(statement);
      const added = countOrphans(sqlite) - orphans;
      if (added > 0) throw new Error(`foreign_key_check reported ${added} new row(s)`);
      const rowCounts = Object.entries(counts).map(([name, table]) => [name, countRows(sqlite, table)]);
      return record(JSON.stringify(Object.fromEntries(rowCounts)));
    })();
  } finally {
    sqlite.close();
  }
}

/** SQLite renames no table and drops no column while some view, even one of neither, no longer resolves. */
function dropBrokenViews(sqlite: Database.Database): void {
  const views = sqlite
    .prepare<[], string>(`SELECT printf('"%w"', name) FROM sqlite_master WHERE type = 'view'`)
    .pluck();
  for (const view of views.all()) {
    const resolves = attempt(() => sqlite.prepare(`SELECT * FROM ${view}`).reader, false);
    if (!resolves) sqlite.exec(`DROP VIEW ${view}`);
  }
}

function countOrphans(sqlite: Database.Database): number {
  return sqlite.prepare<[], number>('SELECT count(*) FROM pragma_foreign_key_check').pluck().get() ?? 0;
}

function countRows(sqlite: Database.Database, table: string): number {
  return sqlite.prepare<[], number>(`SELECT count(*) FROM ${table}`).pluck().get() ?? 0;
}

function copyDurably(from: string, to: string): void {
  try {
    copyFileSync(from, to, constants.COPYFILE_FICLONE);
    const copy = openSync(to, 'r+');
    try {
      fsyncSync(copy);
    } finally {
      closeSync(copy);
    }
  } catch (failure) {
    // Half a copy is no backup, and on a full disk it is in the way.
    rmSync(to, { force: true });
    throw failure;
  }
}

function reapBackup(backup: string, { id }: SchemaStep, log: Log): void {
  if (!fileExists(backup)) return;
  attempt(() => {
    rmSync(backup);
    log.event('db.schema-step.backup-reaped', { step: id });
  }, undefined);
}
