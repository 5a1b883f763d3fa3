/// <reference types="vite/types/importMeta.d.ts" />
import type { Database } from 'better-sqlite3';

/** The whole current schema: run once, on an empty file. */
export const BASELINE_FILE = '0000_baseline.sql';

const BREAKPOINT = '--> statement-breakpoint';

// A shipped file never changes and a number is never used again: databases that ran it would differ from later ones.
const MIGRATION_SQL = import.meta.glob<string>('./*.sql', { query: '?raw', import: 'default', eager: true });

export function readMigrationFile(file: string): string {
  const sql = MIGRATION_SQL[`./${file}`];
  if (sql === undefined) throw new Error(`no committed migration ${file}`);
  return sql;
}

/** The statements of a file, in order, with the comments among them. */
export function migrationStatements(file: string): string[] {
  return readMigrationFile(file)
    .split(BREAKPOINT)
    .map((statement) => statement.trim())
    .filter((statement) => statement !== '');
}

/** Gives an empty database its tables. */
export function applyBaseline(sqlite: Database): void {
  for (const statement of migrationStatements(BASELINE_FILE)) sqlite.exec(statement);
}
