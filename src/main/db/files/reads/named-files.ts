import type { Db } from '../../db';
import { files } from '../../schema';
import { narrowed, type RowOf, rowColumns } from '../../table';
import { THUMBNAIL_JOIN, THUMBNAIL_PATH } from '../thumbnail-join';

/** What a service needs of the files that its slides name beside their own: backdrops, beds, songs. */
export interface NamedFiles {
  /** By id; a file without a row is left out. */
  getNamedFiles(fileIds: readonly string[]): ReadonlyMap<string, NamedFile>;
  /** The packages of songs on this computer, the last to arrive first. One that is fetched again is here all the while. */
  getLandedSongs(): HeldFile[];
}

export type HeldFile = RowOf<typeof heldFile>;

export type NamedFile = HeldFile & {
  /** The picture of the file's item on this computer, once it is cached. */
  readonly thumbnailPath: string | null;
};

const heldFile = narrowed(files, [
  'file_id',
  'product_id',
  'product_title',
  'variant_title',
  'filename',
  'custom_title',
  'duration_seconds',
  'local_path',
  'preview_image_path',
  'status',
  'serve_id',
  'access_type',
  'content_hash',
  'stock_key',
  'report_playback',
]);

const COLUMNS = rowColumns(heldFile, 'file');
const NAMED = `SELECT ${COLUMNS}, ${THUMBNAIL_PATH} AS thumbnailPath FROM files AS file ${THUMBNAIL_JOIN}
  WHERE file.file_id IN (SELECT value FROM json_each(?))`;
// A pack is told by its name: rows of earlier versions carry other media types.
const LANDED_SONGS = `SELECT ${COLUMNS} FROM files AS file
  WHERE (file.status = 'completed' OR (file.completed_at IS NOT NULL AND file.status IN ('pending', 'downloading', 'paused')))
    AND file.filename LIKE '%-standard.zip' ORDER BY file.completed_at DESC, file.file_id`;

export function createNamedFiles(db: Db): NamedFiles {
  return {
    getNamedFiles(fileIds) {
      if (fileIds.length === 0) return new Map();
      const rows = db.statement<[string], NamedFile>(NAMED).all(JSON.stringify(fileIds));
      return new Map(rows.map((row) => [row.fileId, row]));
    },
    getLandedSongs: () => db.statement<[], HeldFile>(LANDED_SONGS).all(),
  };
}
