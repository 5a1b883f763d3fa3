import type { Db } from '../../db';
import { ITEM_MATCH, type ItemKey, itemKey } from '../../item-match';
import { type FileRow, files } from '../../schema';
import { narrowed, type RowOf, rowColumns } from '../../table';
import { isFileReferenced } from '../file-references';

/** What the Store and the editor show of a file that may be on this computer. */
export type FileState = RowOf<typeof fileState>;

const fileState = narrowed(files, [
  'file_id',
  'status',
  'progress',
  'local_path',
  'preview_local_path',
  'filename',
  'extension',
  'file_size',
  'duration_seconds',
  'duration_formatted',
  'resolution',
  'media_type',
  'preview_image_path',
  'needs_refresh',
  'content_removed_at',
]);

export interface FileReads {
  getById(fileId: string): FileRow | null;
  /** A file without a row is left out. */
  getByIds(fileIds: readonly string[]): FileState[];
  getByProduct(productId: string): FileRow[];
  getByVariant(productId: string, variantId: string | null): FileRow[];
  /** What Downloads lists: of the operator's own files only those that came with a playlist. The last to arrive is first. */
  getCompleted(): FileRow[];
  getIdByLocalPath(path: string): string | null;
  /** Every path that a row names, whatever became of its file. */
  getNamedPaths(): string[];
  /** Whether any file is kept at the path or, in a folder, beneath it. The operator's originals count too. */
  isPathHeld(path: string): boolean;
  /** Whether another file lies there; on many disks a name in capitals is the same name. */
  isPathTaken(path: string, byOtherThan: string): boolean;
  exists(fileId: string): boolean;
  isDownloaded(fileId: string): boolean;
  /** Whether anything that the operator keeps still names the file. */
  isReferenced(fileId: string): boolean;
}

const PATH_HELD = `
  SELECT 1 AS one FROM files
  WHERE @path IN (local_path, original_path, preview_local_path, preview_image_path)
    OR substr(local_path, 1, length(@path) + 1) IN (@path || '/', @path || '\\') LIMIT 1`;

const NAMED_PATHS = ['local_path', 'original_path', 'preview_local_path', 'preview_image_path']
  .map((column) => `SELECT ${column} AS path FROM files WHERE ${column} <> ''`)
  .join(' UNION ');

export function createFileReads(db: Db): FileReads {
  const columns = rowColumns(files);
  const getById = (fileId: string) =>
    db.statement<[string], FileRow>(`SELECT ${columns} FROM files WHERE file_id = ?`).get(fileId);

  return {
    getById,
    getByIds: (fileIds) =>
      fileIds.length === 0
        ? []
        : db
            .statement<[string], FileState>(
              `SELECT ${rowColumns(fileState)} FROM files WHERE file_id IN (SELECT value FROM json_each(?))`,
            )
            .all(JSON.stringify(fileIds)),
    getByProduct: (productId) =>
      db.statement<[string], FileRow>(`SELECT ${columns} FROM files WHERE product_id = ?`).all(productId),
    getByVariant: (productId, variantId) =>
      db
        .statement<ItemKey, FileRow>(`SELECT ${columns} FROM files WHERE ${ITEM_MATCH}`)
        .all(...itemKey(productId, variantId)),
    getCompleted: () =>
      db
        .statement<[], FileRow>(
          `SELECT ${columns} FROM files
            WHERE status = 'completed' AND (access_type <> 'user_media' OR source_playlist_id IS NOT NULL)
            ORDER BY completed_at DESC`,
        )
        .all(),
    getIdByLocalPath: (path) =>
      db.statement<[string], { fileId: string }>('SELECT file_id AS fileId FROM files WHERE local_path = ?').get(path)
        ?.fileId ?? null,
    getNamedPaths: () =>
      db
        .statement<[], { path: string }>(NAMED_PATHS)
        .all()
        .map(({ path }) => path),
    isPathTaken: (path, byOtherThan) =>
      db
        .statement<[string, string], { one: 1 }>(
          'SELECT 1 AS one FROM files WHERE local_path = ? COLLATE NOCASE AND file_id <> ? LIMIT 1',
        )
        .get(path, byOtherThan) !== null,
    isPathHeld: (path) => db.statement<[object], { one: 1 }>(PATH_HELD).get({ path }) !== null,
    exists: (fileId) => getById(fileId) !== null,
    isDownloaded: (fileId) => getById(fileId)?.status === 'completed',
    isReferenced: (fileId) => isFileReferenced(db, fileId),
  };
}
