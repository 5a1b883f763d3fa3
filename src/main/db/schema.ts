import type { FileStatus } from '../../shared/files/file-status';
import type { PlaybackFault } from '../../shared/files/playback-fault';
import type { AccessType } from '../../shared/playback/prepared-slide';
import type { SlideAvailability } from '../../shared/playlists/playlist-rows';
import type { ServiceRole } from '../../shared/slides/service-role';
import { column, type RowOf, type Table, table } from './table';

// Every table of the profile's database, as the baseline creates it. A column accepts null unless it is `notNull`, and
// a word from another version reads back as it was stored. A time is in Unix seconds unless its column says otherwise.

const text = column<string | null>('text');
const integer = column<number | null>('integer');
const flag = column<0 | 1 | null>('integer');
const real = column<number | null>('real');
const word = <Word extends string>() => column<Word | null>('text');
const notNull = {
  text: column<string>('text', true),
  integer: column<number>('integer', true),
  real: column<number>('real', true),
};

export type PlaylistRow = RowOf<typeof playlists>;

export const playlists = table('playlists', {
  id: notNull.text,
  server_id: text, // its id in the account, once pushed or pulled
  title: notNull.text,
  description: text,
  thumbnail_file_id: text,
  created_at: notNull.integer,
  updated_at: notNull.integer, // the operator's last change; bookkeeping leaves it
  last_played_at: integer,
  last_validated_at: integer,
  total_duration_seconds: integer,
  slide_count: integer, // without the children of slideshows
  final_action: text,
  first_download_at: text, // ISO 8601 in UTC
  default_id: text, // the included playlist that it was installed from
});

export type SlideRow = RowOf<typeof playlistSlides>;

export const playlistSlides = table('playlist_slides', {
  id: notNull.text,
  server_id: text,
  playlist_id: notNull.text,
  position: notNull.integer, // one sequence a playlist: a slideshow's children follow it
  group_id: text, // the slideshow that a child belongs to; an imported row may hold the empty text for none
  service_role: word<ServiceRole>(),
  custom_title: text,
  presenter_notes: text,
  availability_status: word<SlideAvailability>(),
  last_availability_check: integer,
  created_at: notNull.integer,
  layers: notNull.text, // the slide's document, as JSON
  timing_resolved_seconds: real, // null without a natural end; never synced
  primary_file_id: text, // the document's primary file while `files` has it; deleting that row deletes the slide
  song_reset_at: integer, // the slide asks to be reviewed; never synced
  song_upgrade_requested_at: integer, // becomes its song once that is downloaded; never synced
});

export type TransitionRow = RowOf<typeof playlistTransitions>;

/** The connector by which a slide is left. */
export const playlistTransitions = table('playlist_transitions', {
  id: notNull.text,
  server_id: text,
  playlist_id: notNull.text,
  from_slide_id: notNull.text,
  type: text,
  overlap_duration_seconds: real,
  fade_out_duration_seconds: real, // null is the overlap's length
  fade_in_duration_seconds: real, // null is the overlap's length
  fade_out_start_seconds: real, // carried for older versions, never read
  auto_pad_config: text, // JSON
  presenter_notes: text,
});

export type CloudPlaylistStubRow = RowOf<typeof cloudPlaylistStubs>;

/** A playlist of the account that this version is too old to open. */
export const cloudPlaylistStubs = table('cloud_playlist_stubs', {
  server_id: text,
  title: text,
  min_app_version: notNull.text,
  cloud_updated_at: integer,
  stored_at: notNull.integer,
});

export type FileRow = RowOf<typeof files>;

/** Every file held, on its way, lost or still named by a slide; its pending rows are the download queue. */
export const files = table('files', {
  file_id: notNull.text,
  product_id: notNull.text,
  variant_id: text, // null or empty is the product itself
  store_title: text,
  product_title: text,
  variant_title: text,
  filename: text,
  extension: text, // without the dot
  media_type: text, // "video", "audio", "image", "multitrack", "multitrack-stems", or another of the catalogue's
  file_size: integer,
  duration_seconds: real,
  duration_formatted: text,
  resolution: text,
  local_path: text, // what the application plays
  preview_local_path: text,
  preview_image_path: text,
  serve_endpoint: text,
  preview_endpoint: text,
  r2_key: text, // its object in the operator's cloud storage; kept when the file is removed here
  status: word<FileStatus>(),
  progress: integer, // per cent
  downloaded_bytes: integer,
  total_bytes: integer,
  serve_id: text, // names the download in reports
  error_message: text,
  retry_count: integer,
  network_retry_resets: integer,
  priority: integer, // higher goes first
  access_type: word<AccessType>(),
  content_hash: text, // SHA-256 in lower-case hexadecimal, of the operator's own files
  stock_key: text, // a pad's musical key
  stock_updated_at: integer, // the catalogue's stamp of the file held; null is older than any
  source_playlist_id: text, // the playlist it was fetched for
  content_removed_at: integer,
  needs_refresh: flag, // the seller has a newer file
  report_playback: flag,
  tier: text, // reserved, always null
  created_at: integer,
  started_at: integer,
  completed_at: integer,
  updated_at: integer,
  last_used_at: integer, // never synced
  superseded_at: integer, // its song became a multitrack song; never synced
  original_path: text, // the operator's file, while `local_path` is the application's copy of it
  custom_title: text, // the operator's own words: never logged
  custom_title_set_here: flag, // no pull may overwrite the title
  lapses: flag, // held by a subscription; null is 0
  playback_fault: word<PlaybackFault>(), // of what a window has tried; null plays, or wasn't tried
});

export type ProductVariantFileRow = RowOf<typeof productVariantFiles>;

/** Every product and variant that a file serves. */
export const productVariantFiles = table('product_variant_files', {
  product_id: notNull.text,
  variant_id: notNull.text, // empty is the product itself
  file_id: notNull.text,
});

export type AccessRow = RowOf<typeof access>;

/** What the operator holds in the store. */
export const access = table('access', {
  product_id: notNull.text,
  variant_id: text, // null or empty is the product itself
  store_id: text,
  store_title: text,
  product_title: text,
  variant_title: text,
  thumbnail_url: text,
  has_downloads: flag,
  has_downloaded_media: flag, // some of it can become a slide
  download_complete: flag,
  downloaded_files: integer,
  total_files: integer,
  variant_descriptor: text, // reserved, always null
  synced_at: integer,
  created_at: integer,
  updated_at: integer,
  lapses: flag, // held by a subscription; null is 0
});

export type ArrangementRow = RowOf<typeof arrangements>;

/** A saved way of playing a song. */
export const arrangements = table('arrangements', {
  id: notNull.text,
  song_id: notNull.text, // the song's own id: a package downloaded anew keeps its arrangements
  file_id: text,
  name: notNull.text,
  revision: notNull.integer,
  based_on: text, // the arrangement that this one was saved from
  arrangement: notNull.text, // JSON
  background_type: text,
  background_id: text,
  key_offset: notNull.integer, // semitones
  tempo_percent: notNull.integer,
  capo_fret: integer, // null is none
  lines_per_page: integer, // null follows the settings, as in the next two
  chord_mode: text,
  musicians_view: text,
  created_at: notNull.integer,
  updated_at: notNull.integer,
  last_used_at: integer,
});

export type SongUpgradeRow = RowOf<typeof songUpgrades>;

/** A song on its way from video to multitrack, until that can no longer be undone. */
export const songUpgrades = table('song_upgrades', {
  product_id: notNull.text,
  variant_id: notNull.text,
  video_file_ids: notNull.text, // a JSON list
  requested_at: notNull.integer,
  upgraded_at: integer, // null while the package downloads
  package_file_id: text,
  changed_slides: text, // JSON: the slides as they were
});

export type ItemCacheRow = RowOf<typeof itemsCache>;

/** What the store and the downloads show of an item without a network. */
export const itemsCache = table('items_cache', {
  product_id: notNull.text,
  variant_id: text, // null or empty is the product itself
  description: text,
  thumbnail_url: text,
  file_count: integer,
  detail_json: text,
  created_at: integer,
  updated_at: integer,
});

export type SyncStateRow = RowOf<typeof syncState>;

/** Keys and values of the previous release: imported, never written. */
export const syncState = table('sync_state', {
  key: notNull.text,
  value: text,
  updated_at: integer,
});

export type ImageCacheRow = RowOf<typeof imageCache>;
/** A failed picture isn't fetched again until its row is cleared. */
export type ImageCacheStatus = 'pending' | 'cached' | 'failed';

export const imageCache = table('image_cache', {
  remote_url: notNull.text,
  local_path: text,
  file_size: integer,
  status: word<ImageCacheStatus>(),
  last_accessed_at: integer,
  created_at: integer,
  updated_at: integer,
});

export type PlaybackPositionRow = RowOf<typeof playbackPositions>;

/** Where long content resumes. */
export const playbackPositions = table('playback_positions', {
  product_id: notNull.text,
  variant_id: notNull.text, // empty is the product itself
  file_id: notNull.text,
  position: notNull.real,
  duration: notNull.real,
  updated_at: notNull.integer,
});

export type PlaybackEventRow = RowOf<typeof playbackEvents>;

/** Reports of plays and downloads, kept until the service has them. */
export const playbackEvents = table('playback_events', {
  id: notNull.integer,
  session_id: notNull.text,
  serve_id: notNull.text,
  file_id: notNull.text,
  event: notNull.text,
  context: text,
  milestone: text,
  position: integer,
  duration_played: integer,
  error: text,
  event_timestamp: notNull.text, // ISO 8601 in UTC, with milliseconds
  created_at: notNull.integer,
  sent_at: integer,
  rejected: flag, // refused for good
  item_title: text, // never sent
});

export type MigrationStateRow = RowOf<typeof migrationState>;

/** The import and each schema step, once done. Emptying it would import again. */
export const migrationState = table('migration_state', {
  id: notNull.text,
  source_file: notNull.text,
  source_schema_version: notNull.integer,
  completed_at: notNull.integer,
  row_counts: notNull.text, // JSON
  checksums: notNull.text, // JSON
  app_version: text,
  source_fingerprint: text, // JSON
});

/** Every table, parents before children. */
export const TABLES_IN_IMPORT_ORDER: readonly Table[] = [
  playlists,
  files,
  productVariantFiles,
  playlistSlides,
  playlistTransitions,
  cloudPlaylistStubs,
  access,
  itemsCache,
  syncState,
  imageCache,
  playbackPositions,
  playbackEvents,
  arrangements,
  songUpgrades,
  migrationState,
];
