import type { Database } from 'better-sqlite3';

/** A change of shape that no column addition can make, made once in a database's life. */
export interface SchemaStep {
  /** Also the id of its row in `migration_state`, and the end of its backup's name. */
  readonly id: string;
  /** Its statements, in a file of the migrations. */
  readonly file: string;
  /** Whether the database still has the old shape. */
  needed(sqlite: Database): boolean;
  /** Tables whose rows it changes or drops. */
  readonly rewrites?: readonly string[];
  /** Tables whose rows are counted for the record, by the name of the count. */
  readonly counts?: Readonly<Record<string, string>>;
}

/** Oldest first. A shipped step never changes: a correction is a new one at the end. */
export const SCHEMA_STEPS: readonly SchemaStep[] = [
  {
    id: 'access-kind-collapse',
    file: '0006_access_kind_collapse.sql',
    needed: (sqlite) => has(sqlite, 'table', 'library'),
    rewrites: ['files', 'library'],
    counts: { access: 'access' },
  },
  {
    id: 'bundle-columns-drop',
    file: '0008_bundle_columns_drop.sql',
    needed: (sqlite) =>
      ['access', 'items_cache'].every((table) =>
        ['is_bundle', 'bundle_item_count'].every((column) => hasColumn(sqlite, table, column)),
      ),
    rewrites: ['access', 'items_cache'],
    counts: { access: 'access', itemsCache: 'items_cache' },
  },
  {
    id: 'arrangements-song-shape',
    file: '0010_arrangements_song_shape.sql',
    needed: (sqlite) => hasColumn(sqlite, 'arrangements', 'product_id'),
    rewrites: ['arrangements'],
  },
  {
    id: 'song-upgrades-table',
    file: '0013_song_upgrades_table.sql',
    needed: (sqlite) => !has(sqlite, 'table', 'song_upgrades'),
  },
  {
    id: 'slide-file-refs-drop',
    file: '0014_slide_file_refs_drop.sql',
    needed: (sqlite) => has(sqlite, 'view', 'slide_file_refs'),
  },
  {
    id: 'slide-indexes',
    file: '0020_slide_indexes.sql',
    needed: (sqlite) => !has(sqlite, 'index', 'idx_playlist_slides_song'),
  },
];

function has(sqlite: Database, type: 'table' | 'view' | 'index', name: string): boolean {
  return sqlite.prepare('SELECT 1 FROM sqlite_master WHERE type = ? AND name = ?').get(type, name) !== undefined;
}

function hasColumn(sqlite: Database, table: string, column: string): boolean {
  return sqlite.prepare('SELECT 1 FROM pragma_table_info(?) WHERE name = ?').get(table, column) !== undefined;
}
