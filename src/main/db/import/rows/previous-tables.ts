import type { LegacyColumn } from '../../../../shared/slides/legacy/columns';
import {
  access,
  cloudPlaylistStubs,
  files,
  imageCache,
  itemsCache,
  playbackEvents,
  playbackPositions,
  playlistSlides,
  playlists,
  playlistTransitions,
  productVariantFiles,
  syncState,
} from '../../schema';
import type { Table } from '../../table';
import type { CellKind, ComparedColumns } from '../equivalence/canonical-rows';

/** Where the rows of a table come from, which of its columns they bring along, and what proves that they have come. */
export interface PreviousTable {
  /** Its name now. */
  readonly name: string;
  /** Its name in the previous release. */
  readonly from: string;
  readonly columns: readonly string[];
  /** What each column stores, whatever the previous release declared it as. */
  readonly kinds: Readonly<Record<string, CellKind>>;
  /** What stands in for a null that is refused now, where the row is worth more than the cell. */
  readonly filled: Readonly<Record<string, string | number>>;
  /** Columns without which a row is left out, where the table itself would make something up. */
  readonly required: readonly string[];
  /** Columns of the previous release that mean nothing any more. */
  readonly dropped: readonly string[];
  readonly compared: ComparedColumns;
}

/** What the previous release's columns for a slide's content hold. */
export const SLIDE_CONTENT = {
  slide_type: 'text',
  file_id: 'text',
  image_fit: 'text',
  background_color: 'text',
  loop_crossfade_seconds: 'real',
  group_config: 'text',
  volume: 'real',
  playback_rate: 'real',
  key_offset: 'real',
  music_key: 'text',
  split_track_enabled: 'flag',
  split_track_left_volume: 'real',
  split_track_right_volume: 'real',
  audio_background_type: 'text',
  audio_background_id: 'text',
  audio_background_image_fit: 'text',
  text_content: 'text',
  text_font_size: 'real',
  text_font_color: 'text',
  text_font_family: 'text',
  text_alignment: 'text',
  text_vertical_alignment: 'text',
  start_time_seconds: 'real',
  end_time_seconds: 'real',
  frame_duration_seconds: 'real',
  hold_until_advanced: 'flag',
  loop_media: 'flag',
} satisfies Record<LegacyColumn, CellKind>;

/** The tables that an import copies, as the previous release had them, in the order in which they are proved equal. */
export const PREVIOUS = {
  playlists: previous(playlists, {
    uncompared: ['updated_at', 'slide_count', 'total_duration_seconds', 'last_validated_at'],
    filled: { title: '', created_at: 0, updated_at: 0 },
  }),
  /** What a slide shows and plays lay in columns of its own there; here it is in the slide's document. */
  slides: previous(playlistSlides, {
    added: ['layers', 'timing_resolved_seconds', 'primary_file_id', 'song_reset_at', 'song_upgrade_requested_at'],
    uncompared: ['last_availability_check'],
    filled: { created_at: 0 },
    dropped: Object.keys(SLIDE_CONTENT),
    content: SLIDE_CONTENT,
  }),
  transitions: previous(playlistTransitions, { added: ['presenter_notes'] }),
  stubs: previous(cloudPlaylistStubs, { uncompared: ['stored_at'] }),
  files: previous(files, {
    added: [
      'tier',
      'stock_updated_at',
      'last_used_at',
      'superseded_at',
      'original_path',
      'custom_title',
      'custom_title_set_here',
      'lapses',
      'playback_fault',
    ],
    uncompared: ['updated_at'],
    datetimes: ['created_at', 'started_at', 'completed_at', 'updated_at'],
    flags: ['needs_refresh', 'report_playback'],
    filled: { product_id: '' },
    dropped: ['id', 'tier'],
  }),
  /** Each file as one of its product's. */
  links: previous(productVariantFiles, { from: 'files' }),
  access: previous(access, {
    from: 'library',
    added: ['variant_descriptor', 'lapses'],
    uncompared: [
      'updated_at',
      'synced_at',
      'has_downloads',
      'has_downloaded_media',
      'download_complete',
      'downloaded_files',
      'total_files',
    ],
    datetimes: ['synced_at', 'created_at', 'updated_at'],
    dropped: ['id', 'source', 'is_bundle', 'bundle_item_count'],
  }),
  items: previous(itemsCache, {
    uncompared: ['updated_at', 'file_count'],
    datetimes: ['created_at', 'updated_at'],
    dropped: ['id', 'is_bundle', 'bundle_item_count'],
  }),
  syncState: previous(syncState, {
    uncompared: ['updated_at'],
    datetimes: ['updated_at'],
    dropped: ['id'],
  }),
  images: previous(imageCache, {
    uncompared: ['updated_at', 'last_accessed_at'],
    dropped: ['id'],
  }),
  events: previous(playbackEvents, { added: ['item_title'], flags: ['rejected'], required: ['id'] }),
  positions: previous(playbackPositions, {
    uncompared: ['updated_at'],
    filled: { variant_id: '' },
  }),
} satisfies Record<string, PreviousTable>;

/** What a customer can do without: the service tells most of it again. What can be read of these is taken over. */
export const SPARABLE: readonly PreviousTable[] = [
  PREVIOUS.items,
  PREVIOUS.syncState,
  PREVIOUS.images,
  PREVIOUS.positions,
  PREVIOUS.events,
];

interface Differences {
  /** Its name in the previous release, where that was another. */
  readonly from?: string;
  /** Columns that are new since. */
  readonly added?: readonly string[];
  /** Bookkeeping, which the proof leaves out. */
  readonly uncompared?: readonly string[];
  readonly datetimes?: readonly string[];
  readonly flags?: readonly string[];
  readonly filled?: PreviousTable['filled'];
  readonly required?: readonly string[];
  readonly dropped?: readonly string[];
  /** Columns that are compared and have no counterpart of their own. */
  readonly content?: PreviousTable['kinds'];
}

function previous({ name, columns }: Table, differences: Differences = {}): PreviousTable {
  const { from = name, added = [], uncompared = [], datetimes = [], flags = [] } = differences;
  const { filled = {}, required = [], dropped = [], content = {} } = differences;
  const kinds = Object.fromEntries(
    Object.entries(columns).map(([column, { type }]): [string, CellKind] => {
      if (datetimes.includes(column)) return [column, 'datetime'];
      return [column, flags.includes(column) ? 'flag' : type];
    }),
  );
  const brought = Object.keys(columns).filter((column) => !added.includes(column));
  const own = Object.entries(kinds).filter(([column]) => brought.includes(column) && !uncompared.includes(column));
  const compared = { ...Object.fromEntries(own), ...content };
  return { name, from, columns: brought, kinds, filled, required, dropped, compared };
}
