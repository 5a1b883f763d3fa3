/*
 * Stores texts by key in `sync_state`, one row for each key, with the time of its last write. Each
 * call goes straight to the database, so nothing is held in memory between them.
 */
import { type RepositoryDeps, resolveDeps } from '../repository-ports';
import type { SyncStateRow } from '../schema';

/** What is remembered of the account, by keys; signing out empties it. */
export interface SyncStateRepository {
  /** Null for an empty value too. */
  get(key: string): string | null;
  set(key: string, value: string): void;
  delete(key: string): void;
  /**
   * Unlike `get`, it hands out an empty value as '', so a key that was set can be told from one
   * that wasn't.
   */
  getAll(): Map<string, string | null>;
  clear(): void;
}

export function createSyncStateRepository(deps: RepositoryDeps): SyncStateRepository {
  const { db, clock } = resolveDeps(deps);
  return {
    // `||` and not `??`: a missing row, a NULL and an empty text all come out as null.
    get: (key) =>
      db.statement<[string], Pick<SyncStateRow, 'value'>>('SELECT value FROM sync_state WHERE key = ?').get(key)
        ?.value || null,
    set: (key, value) =>
      void db
        .statement<[string, string, number]>(
          `INSERT INTO sync_state (key, value, updated_at) VALUES (?, ?, ?)
            ON CONFLICT (key) DO UPDATE SET value = excluded.value, updated_at = excluded.updated_at`,
        )
        .run(key, value, clock()),
    delete: (key) => void db.statement<[string]>('DELETE FROM sync_state WHERE key = ?').run(key),
    getAll: () =>
      new Map(
        db
          .statement<[], Pick<SyncStateRow, 'key' | 'value'>>('SELECT key, value FROM sync_state')
          .all()
          .map(({ key, value }) => [key, value]),
      ),
    clear: () => void db.statement<[]>('DELETE FROM sync_state').run(),
  };
}
