import { copyFileSync, existsSync } from 'node:fs';
import Database from 'better-sqlite3';

/** Leaves the database as a power cut in the middle of `sql` would: half of it written, and the journal to undo it. */
export function cutPowerDuring(file: string, sql: string): void {
  const sqlite = new Database(file);
  // Next to no cache, so that the pages reach the disk before the commit.
  sqlite.pragma('cache_size = 1');
  sqlite.exec(`BEGIN; ${sql}`);
  const parts = ['', '-journal'].filter((suffix) => existsSync(file + suffix));
  for (const suffix of parts) copyFileSync(file + suffix, `${file}.cut${suffix}`);
  sqlite.exec('ROLLBACK');
  sqlite.close();
  for (const suffix of parts) copyFileSync(`${file}.cut${suffix}`, file + suffix);
}
