/*
 * Lists the tables whose content must be the same before and after an import, each with one reader
 * for the old database and one for the new. `aggregate` derives both readers from a single column
 * list, so that the cells of the two sides line up by place. The slides, the files and the links
 * between variants and files are laid out or worded differently in the two, so their rows pass
 * through `changed` on one side before they can be compared.
 */
import type { Database } from 'better-sqlite3';
import { LEGACY_CONTENT_COLUMNS } from '../../../../shared/slides/legacy/columns';
import { project } from '../../../../shared/slides/legacy/project';
import { collapseStoredAccess } from '../rows/access-word';
import { PREVIOUS, type PreviousTable } from '../rows/previous-tables';
import { readTable } from '../rows/read-table';
import type { Cells, ComparedColumns } from './canonical-rows';

/** A table, or what follows from one, that has to hold the same after an import as before it. Rows are lists of cells. */
export interface Aggregate extends ComparedColumns {
  readonly name: string;
  /** Its rows in the previous release, in the words of today. */
  before(source: Database): Iterable<Cells>;
  after(target: Database): Iterable<Cells>;
}

const LINK = ['product_id', 'variant_id', 'file_id'];

/** In the order in which they are compared and recorded. */
export const AGGREGATES: readonly Aggregate[] = [
  aggregate(PREVIOUS.playlists, {
    key: ['id'],
    except: ['updated_at', 'slide_count', 'total_duration_seconds', 'last_validated_at'],
  }),
  slides(),
  aggregate(PREVIOUS.transitions, {
    key: ['from_slide_id'],
    reals: [
      'overlap_duration_seconds',
      'fade_out_duration_seconds',
      'fade_in_duration_seconds',
      'fade_out_start_seconds',
    ],
  }),
  aggregate(PREVIOUS.stubs, { key: ['server_id'], except: ['stored_at'] }),
  files(),
  {
    name: 'product_variant_files',
    columns: LINK,
    key: LINK,
    // The old side takes its links from the `files` rows themselves. A null variant becomes an
    // empty text there, because the link table holds it so: `['p', null, 'f']` is compared as
    // `['p', '', 'f']`.
    before: (source) =>
      changed(readTable(source, 'files', LINK), ([product, variant, file]) => [product, variant ?? '', file]),
    after: (target) => readTable(target, 'product_variant_files', LINK),
  },
  aggregate(PREVIOUS.access, {
    key: ['product_id', 'variant_id'],
    except: [
      'updated_at',
      'synced_at',
      'has_downloads',
      'has_downloaded_media',
      'download_complete',
      'downloaded_files',
      'total_files',
    ],
  }),
  aggregate(PREVIOUS.items, { key: ['product_id', 'variant_id'], except: ['updated_at', 'file_count'] }),
  aggregate(PREVIOUS.syncState, { key: ['key'], except: ['updated_at'] }),
  aggregate(PREVIOUS.images, { key: ['remote_url'], except: ['updated_at', 'last_accessed_at'] }),
  aggregate(PREVIOUS.events, { key: ['id'], flags: ['rejected'] }),
  aggregate(PREVIOUS.positions, { key: LINK, except: ['updated_at'], reals: ['position', 'duration'] }),
];

function aggregate(
  { name, from, columns: imported, datetimes }: PreviousTable,
  {
    except = [],
    ...compared
  }: Omit<ComparedColumns, 'columns' | 'datetimes'> & { readonly except?: readonly string[] },
): Aggregate {
  // Columns in `except` drop out of both sides at once, so a difference in them goes unnoticed.
  const columns = imported.filter((column) => !except.includes(column));
  return {
    ...compared,
    name,
    columns,
    datetimes,
    before: (source) => readTable(source, from, columns),
    after: (target) => readTable(target, name, columns),
  };
}

function files(): Aggregate {
  const plain = aggregate(PREVIOUS.files, {
    key: ['file_id'],
    except: ['updated_at'],
    reals: ['duration_seconds'],
    flags: ['needs_refresh', 'report_playback'],
  });
  // Looked up in the filtered list, since an excluded column shifts the places after it.
  // `access_type` has to stay in that list: an index of -1 would make `with` replace the last
  // cell.
  const accessAt = plain.columns.indexOf('access_type');
  return {
    ...plain,
    // Only the old side is translated. The import has to have stored today's word by itself, so an
    // old word left in the target shows up as a difference.
    before: (source) =>
      changed(plain.before(source), (cells) => cells.with(accessAt, collapseStoredAccess(cells[accessAt]))),
  };
}

/** A slide's document has to give back every cell that the previous release stored of it. */
function slides(): Aggregate {
  const { name, from, columns: imported } = PREVIOUS.slides;
  const own = imported.filter((column) => column !== 'last_availability_check');
  const columns = [...own, ...LEGACY_CONTENT_COLUMNS];
  return {
    name,
    columns,
    key: ['playlist_id', 'position'],
    reals: [
      'loop_crossfade_seconds',
      'volume',
      'playback_rate',
      'key_offset',
      'split_track_left_volume',
      'split_track_right_volume',
      'start_time_seconds',
      'end_time_seconds',
      'frame_duration_seconds',
    ],
    flags: ['split_track_enabled', 'hold_until_advanced', 'loop_media'],
    before: (source) => readTable(source, from, columns),
    // `layers` is read first so that it can be split off. The cells projected from it then follow
    // the row's own, in the order of `columns`, which is the order that `before` reads.
    after: (target) =>
      changed(readTable(target, name, ['layers', ...own]), ([layers, ...cells]) => {
        const content = project(layers);
        return [...cells, ...LEGACY_CONTENT_COLUMNS.map((column) => content[column])];
      }),
  };
}

/**
 * Changes one row at a time as the caller asks for it; the result can be walked through only once.
 */
function* changed(rows: Iterable<Cells>, change: (cells: Cells) => Cells): Generator<Cells> {
  for (const cells of rows) yield change(cells);
}
