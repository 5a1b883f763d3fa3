import type { Db } from '../../db';
import { files } from '../../schema';
import { narrowed, type RowOf, rowColumns } from '../../table';

/** What tells whether a file can be played, and what it is called. */
export type FileToCheck = RowOf<typeof fileToCheck>;

const fileToCheck = narrowed(files, [
  'file_id',
  'status',
  'error_message',
  'local_path',
  'access_type',
  'content_removed_at',
  'r2_key',
  'custom_title',
  'filename',
]);

export interface FilesToCheck {
  /** By id; a file without a row is left out. */
  getFilesToCheck(fileIds: readonly string[]): ReadonlyMap<string, FileToCheck>;
}

export const createFilesToCheck = (db: Db): FilesToCheck => ({
  getFilesToCheck: (fileIds) =>
    new Map(
      db
        .statement<[string], FileToCheck>(
          `SELECT ${rowColumns(fileToCheck)} FROM files WHERE file_id IN (SELECT value FROM json_each(?))`,
        )
        .all(JSON.stringify(fileIds))
        .map((file) => [file.fileId, file]),
    ),
});
