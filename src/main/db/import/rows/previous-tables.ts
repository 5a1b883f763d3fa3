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
  syncState,
} from '../../schema';
import type { Table } from '../../table';

/** Where the rows of a table come from, and which of its columns they bring along. */
export interface PreviousTable {
  /** Its name now. */
  readonly name: string;
  /** Its name in the previous release. */
  readonly from: string;
  readonly columns: readonly string[];
  /** Columns whose time some versions wrote as text. */
  readonly datetimes: readonly string[];
}

/** The tables that an import copies, as the previous release had them. */
export const PREVIOUS = {
  playlists: previous(playlists),
  files: previous(files, {
    without: [
      'tier',
      'stock_updated_at',
      'last_used_at',
      'superseded_at',
      'original_path',
      'custom_title',
      'custom_title_set_here',
      'lapses',
    ],
    datetimes: ['created_at', 'started_at', 'completed_at', 'updated_at'],
  }),
  /** What a slide shows and plays lay in columns of its own there; here it is in the slide's document. */
  slides: previous(playlistSlides, {
    without: ['layers', 'timing_resolved_seconds', 'primary_file_id', 'song_reset_at', 'song_upgrade_requested_at'],
  }),
  transitions: previous(playlistTransitions, { without: ['presenter_notes'] }),
  stubs: previous(cloudPlaylistStubs),
  access: previous(access, {
    from: 'library',
    without: ['variant_descriptor', 'lapses'],
    datetimes: ['synced_at', 'created_at', 'updated_at'],
  }),
  items: previous(itemsCache, { datetimes: ['created_at', 'updated_at'] }),
  syncState: previous(syncState, { datetimes: ['updated_at'] }),
  images: previous(imageCache),
  positions: previous(playbackPositions),
  events: previous(playbackEvents, { without: ['item_title'] }),
} satisfies Record<string, PreviousTable>;

function previous(
  { name, columns }: Table,
  {
    from = name,
    without = [],
    datetimes = [],
  }: { from?: string; without?: readonly string[]; datetimes?: readonly string[] } = {},
): PreviousTable {
  return { name, from, columns: Object.keys(columns).filter((column) => !without.includes(column)), datetimes };
}
