import type { Database } from 'better-sqlite3';

/** What this connection has committed outlasts a power cut: the folder is written through too, and on a Mac the disk's cache. */
export function writeDurably(sqlite: Database): void {
  sqlite.pragma('synchronous = EXTRA');
  sqlite.pragma('fullfsync = ON');
}
