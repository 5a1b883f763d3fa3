import type { Database } from 'better-sqlite3';
import { type Log, reasonOf } from '../../../shared/log';
import { attempt } from '../../../shared/values/attempt';
import { migrationStatements } from './migration-files';

/** A nullable column that databases from before it still lack. */
export interface AddedColumn {
  readonly table: string;
  readonly column: string;
  readonly statement: string;
}

export interface FailedAddition {
  readonly table: string;
  readonly column: string;
  readonly reason: string;
}

/** The files that add columns, oldest first. A new column of the schema goes into the baseline and into a new file. */
const ADDITION_RECORDS = [
  '0003_playback_item_title.sql',
  '0004_transition_presenter_notes.sql',
  '0005_stock_updated_at.sql',
  '0007_migration_state_app_version.sql',
  '0009_migration_state_source_fingerprint.sql',
  '0011_files_last_used_at.sql',
  '0012_song_upgrade_columns.sql',
  '0015_arrangement_capo_fret.sql',
  '0016_slide_song_upgrade_requested.sql',
  '0017_files_original_path.sql',
  '0018_files_custom_title.sql',
  '0019_lapses.sql',
  '0021_files_playback_fault.sql',
];

/**
 * Adds every column that the database lacks, each on its own: one that can't be added is reported and left out, to be
 * tried at the next open. Answers what it added, as `table.column`.
 */
export function ensureAddedColumns(sqlite: Database, log: Log, onFailure: (failure: FailedAddition) => void): string[] {
  const added: string[] = [];
  for (const { table, column, statement } of addedColumns()) {
    try {
      const columns = sqlite.prepare<[], { name: string }>(`PRAGMA table_info("${table}")`).all();
      if (columns.length === 0 || columns.some(({ name }) => name === column)) continue;
      sqlite.exec(statement);
      added.push(`${table}.${column}`);
    } catch (failure) {
      const failed = { table, column, reason: reasonOf(failure) };
      log.warn('db.column-addition-failed', failed);
      attempt(() => onFailure(failed), undefined);
    }
  }
  if (added.length > 0) log.event('db.columns-added', { columns: added.join(',') });
  return added;
}

let parsed: readonly AddedColumn[] | undefined;

export function addedColumns(): readonly AddedColumn[] {
  parsed ??= ADDITION_RECORDS.flatMap((file) =>
    migrationStatements(file).map((statement) => parseAddition(file, statement)),
  );
  return parsed;
}

/** Refuses all but one plain nullable column: rows from before it must read null. */
export function parseAddition(file: string, sql: string): AddedColumn {
  const statement = sql
    .split('\n')
    .filter((line) => !line.trimStart().startsWith('--'))
    .join(' ')
    .trim();
  const [, table, column] =
    /^ALTER TABLE `(\w+)` ADD COLUMN `(\w+)` (?:text|integer|real|blob|numeric);?$/.exec(statement) ?? [];
  if (table === undefined || column === undefined) {
    throw new Error(`${file} holds a statement that is not a nullable column addition`);
  }
  return { table, column, statement };
}
