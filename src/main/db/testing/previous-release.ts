/*
 * Writes an SQLite file in the older schema, filled with rows that differ on purpose in how they
 * hold the same kind of value: null or empty variants, times as text or as seconds, slides with
 * and without a file. The tables come first, then one transaction adds the fixed rows and fills
 * the playlists one by one. What a slide gets follows from its position, so the same arguments
 * give the same content each time. The two long SQL strings must agree with each other, and with
 * the column names used in `fillPlaylist`.
 */
import Database from 'better-sqlite3';
import { type LegacyRow, legacyRows } from '../../../shared/slides/legacy/fixtures/legacy-rows';
import { createDb, type Db } from '../db';

/**
 * It is also the highest number that the fixed rows put into `schema_version`.
 */
export const PREVIOUS_SCHEMA_VERSION = 41;

/** Slides of every kind whose document says all that their row does. */
export const usualRows = legacyRows.filter(({ apart }) => apart.length === 0);

/**
 * With nothing given there are two playlists, each holding every usual row once.
 */
interface PreviousContent {
  playlists?: number;
  rows?: readonly LegacyRow[];
  /**
   * May exceed the number of rows, which then repeat: 3 rows and 5 slides give rows 0, 1, 2, 0, 1.
   */
  slidesEach?: number;
}

/** Writes a database as the previous release left it: these slides, over and over, with their files, in each playlist. */
export function createPreviousRelease(
  file: string,
  { playlists = 2, rows = usualRows, slidesEach = rows.length }: PreviousContent = {},
): void {
  // The file must not hold these tables yet, since the schema creates them without `IF NOT
  // EXISTS`.
  const sqlite = new Database(file);
  sqlite.exec(SCHEMA);
  // A single transaction spares a commit for each insert, which counts when there are many slides.
  sqlite.transaction(() => {
    sqlite.exec(ROWS);
    const db = createDb(sqlite);
    for (let number = 0; number < playlists; number += 1) fillPlaylist(db, `p${number}`, rows, slidesEach);
  })();
  sqlite.close();
}

function fillPlaylist(db: Db, playlistId: string, rows: readonly LegacyRow[], slides: number): void {
  // The columns are the keys of the row, and columns left out get the default of the schema. Names
  // go into the SQL as they are, so they must come from code; the values are bound.
  const insert = (table: string, row: Readonly<Record<string, unknown>>) => {
    const columns = Object.keys(row);
    const sql = `INSERT INTO ${table} (${columns.join(', ')}) VALUES (${columns.map((column) => `@${column}`).join(', ')})`;
    db.statement(sql).run(row);
  };
  // The dash and the curly quotes put text beyond ASCII into the database.
  const title = `Sunday ${playlistId} — “Gloria”`;
  // The playlist goes in before its slides, which refer to it by a foreign key.
  insert('playlists', { id: playlistId, title, created_at: 1_700_000_000, updated_at: 1_700_000_100 });
  for (let position = 0; position < slides; position += 1) {
    // An empty `rows` makes the remainder NaN and the slide undefined, so the loop then writes
    // nothing.
    const slide = rows[position % rows.length];
    if (!slide) continue;
    // The playlist is part of the id, as in `p1_4`, which keeps slides, files and transitions
    // distinct across playlists.
    const id = `${playlistId}_${position}`;
    const { row, mediaType } = slide;
    // Each slide has a file of its own where it names one that has a type; the others' files are gone.
    const fileId = row.file_id && mediaType ? `${id}_file` : row.file_id;
    // The two differ only where a file was named for this slide above. Otherwise the slide keeps
    // what its row names, and no file is written for it.
    if (fileId !== row.file_id) {
      // The remainders spread the variants of each cell over the slides. Position 4 gives an empty
      // variant (4 % 3 = 1), access type `library` (4 % 6 = 4) and a completion time as text (4 is
      // even). Both forms of that time mean the same moment in UTC. The product id leaves out the
      // playlist, so slides at the same position in two playlists share a product but not a file.
      insert('files', {
        file_id: fileId,
        product_id: `product${position}`,
        variant_id: position % 3 === 0 ? null : position % 3 === 1 ? '' : 'look',
        filename: `${id}.bin`,
        media_type: mediaType,
        duration_seconds: mediaType === 'image' ? null : 61.123_456_789,
        status: 'completed',
        access_type: [null, '', 'subscription', 'free', 'library', 'stock'][position % 6],
        completed_at: position % 2 === 0 ? '2024-03-01 09:15:00' : 1_709_284_500,
      });
    }
    // The row is spread first, so that the fields after it win over its own. Every fourth slide
    // has a title, from position 0 on, and each is made one second after the one before.
    insert('playlist_slides', {
      ...row,
      file_id: fileId,
      id,
      playlist_id: playlistId,
      position,
      custom_title: position % 4 === 0 ? `Title ${position}` : null,
      created_at: 1_700_000_000 + position,
    });
    // Every slide gets a transition, the last of its playlist too.
    insert('playlist_transitions', {
      id: `${id}_t`,
      playlist_id: playlistId,
      from_slide_id: id,
      type: 'crossfade',
      overlap_duration_seconds: 1.5,
    });
  }
}

/**
 * The song stands twice in `library`, once with a null variant and once with an empty one, and its
 * times come as ISO text, SQLite text and seconds; `last Sunday` is no time at all. The inserts
 * that name no columns rely on the column order in the schema below, so a column added there needs
 * a value here.
 */
const ROWS = `
  INSERT INTO schema_version VALUES (1), (${PREVIOUS_SCHEMA_VERSION});
  INSERT INTO library (product_id, variant_id, store_title, source, is_bundle, has_downloads, synced_at, created_at) VALUES
    ('song', NULL, 'Store', 'subscription', 0, 1, '2024-03-01T09:15:00.250Z', '2024-03-01 09:15:00'),
    ('song', '', 'Store', 'purchase', 0, 1, 1709284500, 1709284500);
  INSERT INTO items_cache (product_id, variant_id, detail_json, updated_at) VALUES
    ('song', NULL, '{"id":1}', '2024-03-01 09:15:00'), ('song', 'look', NULL, 'last Sunday');
  INSERT INTO stores_cache VALUES ('store', 'A store');
  INSERT INTO sync_state (key, value, updated_at) VALUES ('cursor', '12', '2024-03-01 09:15:00');
  INSERT INTO cloud_playlist_stubs VALUES ('s1', 'Newer', '9.0.0', 1709284500, 1709284500);
  INSERT INTO image_cache (remote_url, status, created_at) VALUES ('https://images/1.png', 'cached', 1709284500);
  INSERT INTO playback_positions VALUES ('song', '', 'file', 12.25, 300, 1709284500);
  INSERT INTO playback_events (session_id, serve_id, file_id, event, event_timestamp, created_at, rejected) VALUES
    ('a', 'b', 'file', 'play', '2024-03-01T09:15:00.000Z', 1709284500, NULL);
`;

/**
 * DATETIME columns have numeric affinity in SQLite, so they keep a date written as text beside a
 * time in seconds, which the rows above need. `file_id` in `playlist_slides` has no foreign key,
 * so a slide can name a file that does not exist. `library` has no unique key over product and
 * variant, which leaves room for the song's two rows.
 */
const SCHEMA = `
  CREATE TABLE schema_version (version INTEGER PRIMARY KEY);
  CREATE TABLE playlists (
    id TEXT PRIMARY KEY, server_id TEXT, title TEXT NOT NULL, description TEXT, thumbnail_file_id TEXT,
    created_at INTEGER, updated_at INTEGER, last_played_at INTEGER, last_validated_at INTEGER,
    total_duration_seconds INTEGER, slide_count INTEGER DEFAULT 0, final_action TEXT DEFAULT 'pause',
    first_download_at TEXT, default_id TEXT
  );
  CREATE TABLE files (
    id INTEGER PRIMARY KEY AUTOINCREMENT, file_id TEXT UNIQUE NOT NULL, product_id TEXT NOT NULL, variant_id TEXT,
    store_title TEXT, product_title TEXT, variant_title TEXT, filename TEXT, extension TEXT, media_type TEXT,
    file_size INTEGER, duration_seconds REAL, duration_formatted TEXT, resolution TEXT, local_path TEXT,
    preview_local_path TEXT, preview_image_path TEXT, serve_endpoint TEXT, preview_endpoint TEXT, r2_key TEXT,
    status TEXT DEFAULT 'pending', progress INTEGER DEFAULT 0, downloaded_bytes INTEGER DEFAULT 0,
    total_bytes INTEGER DEFAULT 0, serve_id TEXT, error_message TEXT, retry_count INTEGER DEFAULT 0,
    network_retry_resets INTEGER DEFAULT 0, priority INTEGER DEFAULT 0, access_type TEXT, content_hash TEXT,
    stock_key TEXT, tier TEXT DEFAULT 'basic', source_playlist_id TEXT, content_removed_at INTEGER,
    needs_refresh INTEGER DEFAULT 0, report_playback INTEGER DEFAULT 0, created_at DATETIME DEFAULT CURRENT_TIMESTAMP,
    started_at DATETIME, completed_at DATETIME, updated_at DATETIME DEFAULT CURRENT_TIMESTAMP
  );
  CREATE TABLE playlist_slides (
    id TEXT PRIMARY KEY, server_id TEXT, playlist_id TEXT NOT NULL REFERENCES playlists (id) ON DELETE CASCADE,
    position INTEGER NOT NULL, group_id TEXT, service_role TEXT, custom_title TEXT, presenter_notes TEXT,
    availability_status TEXT DEFAULT 'available', last_availability_check INTEGER, created_at INTEGER,
    slide_type TEXT DEFAULT 'media', file_id TEXT, image_fit TEXT DEFAULT 'contain', background_color TEXT,
    loop_crossfade_seconds REAL DEFAULT 0, group_config TEXT, volume REAL DEFAULT 1, playback_rate REAL DEFAULT 1,
    key_offset INTEGER DEFAULT 0, music_key TEXT, split_track_enabled INTEGER DEFAULT 0,
    split_track_left_volume REAL DEFAULT 1, split_track_right_volume REAL DEFAULT 1, audio_background_type TEXT,
    audio_background_id TEXT, audio_background_image_fit TEXT DEFAULT 'cover', text_content TEXT,
    text_font_size INTEGER DEFAULT 64, text_font_color TEXT DEFAULT '#FFFFFF', text_font_family TEXT DEFAULT 'Inter',
    text_alignment TEXT DEFAULT 'center', text_vertical_alignment TEXT DEFAULT 'middle',
    start_time_seconds REAL DEFAULT 0, end_time_seconds REAL, frame_duration_seconds REAL,
    hold_until_advanced INTEGER DEFAULT 0, loop_media INTEGER DEFAULT 0
  );
  CREATE INDEX idx_slides_playlist ON playlist_slides (playlist_id, position);
  CREATE INDEX idx_slides_file ON playlist_slides (file_id);
  CREATE TABLE playlist_transitions (
    id TEXT PRIMARY KEY, server_id TEXT, playlist_id TEXT NOT NULL, from_slide_id TEXT NOT NULL, type TEXT,
    overlap_duration_seconds REAL, fade_out_duration_seconds REAL, fade_in_duration_seconds REAL,
    fade_out_start_seconds REAL, auto_pad_config TEXT
  );
  CREATE TABLE cloud_playlist_stubs (
    server_id TEXT PRIMARY KEY, title TEXT, min_app_version TEXT, cloud_updated_at INTEGER, stored_at INTEGER
  );
  CREATE TABLE library (
    id INTEGER PRIMARY KEY AUTOINCREMENT, product_id TEXT NOT NULL, variant_id TEXT, store_id TEXT, store_title TEXT,
    product_title TEXT, variant_title TEXT, thumbnail_url TEXT, source TEXT, is_bundle INTEGER,
    bundle_item_count INTEGER, has_downloads INTEGER, has_downloaded_media INTEGER, download_complete INTEGER,
    downloaded_files INTEGER, total_files INTEGER, synced_at DATETIME, created_at DATETIME, updated_at DATETIME
  );
  CREATE INDEX idx_library_source ON library (source);
  CREATE TABLE items_cache (
    id INTEGER PRIMARY KEY AUTOINCREMENT, product_id TEXT NOT NULL, variant_id TEXT, description TEXT,
    thumbnail_url TEXT, is_bundle INTEGER, bundle_item_count INTEGER, file_count INTEGER, detail_json TEXT,
    created_at DATETIME, updated_at DATETIME
  );
  CREATE TABLE stores_cache (id TEXT PRIMARY KEY, title TEXT);
  CREATE TABLE sync_state (id INTEGER PRIMARY KEY, key TEXT UNIQUE, value TEXT, updated_at DATETIME);
  CREATE TABLE image_cache (
    id INTEGER PRIMARY KEY, remote_url TEXT UNIQUE, local_path TEXT, file_size INTEGER, status TEXT,
    last_accessed_at INTEGER, created_at INTEGER, updated_at INTEGER
  );
  CREATE TABLE playback_positions (
    product_id TEXT, variant_id TEXT, file_id TEXT, position REAL, duration REAL, updated_at INTEGER
  );
  CREATE TABLE playback_events (
    id INTEGER PRIMARY KEY AUTOINCREMENT, session_id TEXT, serve_id TEXT, file_id TEXT, event TEXT, context TEXT,
    milestone TEXT, position INTEGER, duration_played INTEGER, error TEXT, event_timestamp TEXT, created_at INTEGER,
    sent_at INTEGER, rejected INTEGER DEFAULT 0
  );
  CREATE VIEW slide_files AS SELECT s.id, f.local_path FROM playlist_slides s JOIN files f ON f.file_id = s.file_id;
`;
