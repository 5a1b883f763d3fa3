/*
 * Builds the older schema backwards from today's baseline: it runs the baseline's statements,
 * takes out later tables and columns, then puts back the names, columns, indexes and view that
 * have since changed. The steps depend on their order, and on a database that holds none of these
 * tables yet.
 */
import type { Database } from 'better-sqlite3';
import { addedColumns } from '../migrations/column-additions';
import { BASELINE_FILE, migrationStatements } from '../migrations/migration-files';

/** Gives an empty database the tables of the first release: no later column, and nothing that a step has changed. */
export function applyEarlierSchema(sqlite: Database): void {
  for (const statement of migrationStatements(BASELINE_FILE)) {
    // It found no slide by what its document names.
    if (statement.includes('json_extract')) continue;
    // Statements without this text pass through unchanged.
    sqlite.exec(statement.replace('`access_type` text', "`access_type` text DEFAULT 'library'"));
  }
  // `arrangements` is dropped whole, as it is made again below in its older shape.
  sqlite.exec('DROP TABLE song_upgrades; DROP TABLE arrangements;');
  for (const { table, column } of addedColumns()) {
    // The added columns of `arrangements` went with the table, so altering it here would fail.
    if (table !== 'arrangements') sqlite.exec(`ALTER TABLE ${table} DROP COLUMN ${column}`);
  }
  // SQLite keeps indexes through a rename, so the old ones are dropped by name first.
  sqlite.exec(`
    DROP INDEX idx_access_store;
    DROP INDEX idx_access_downloads;
    DROP INDEX idx_access_downloaded_media;
    ALTER TABLE access RENAME TO library;
    ALTER TABLE library ADD COLUMN source text;
    ALTER TABLE library ADD COLUMN is_bundle integer DEFAULT 0;
    ALTER TABLE library ADD COLUMN bundle_item_count integer DEFAULT 0;
    CREATE INDEX idx_library_source ON library (source);
    CREATE INDEX idx_library_store ON library (store_id);
    CREATE INDEX idx_library_downloads ON library (has_downloads);
    CREATE INDEX idx_library_downloaded_media ON library (has_downloaded_media);
    ALTER TABLE items_cache ADD COLUMN is_bundle integer DEFAULT 0;
    ALTER TABLE items_cache ADD COLUMN bundle_item_count integer DEFAULT 0;
    CREATE TABLE arrangements (
      id text PRIMARY KEY NOT NULL,
      product_id text NOT NULL,
      based_on text REFERENCES arrangements (id) ON DELETE set null
    );
    CREATE INDEX idx_arrangements_product ON arrangements (product_id);
    CREATE INDEX idx_arrangements_based_on ON arrangements (based_on);
    CREATE VIEW slide_file_refs AS
      SELECT id AS slide_id, playlist_id, primary_file_id AS file_id FROM playlist_slides
      UNION ALL
      SELECT id, playlist_id, json_extract(layers, '$.visual.file_id') FROM playlist_slides;
  `);
}
