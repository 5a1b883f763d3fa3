import type { RepositoryPorts } from '../../repository-ports';
import { type FileRow, files } from '../../schema';
import { rowColumns } from '../../table';
import { LIVE_USER_MEDIA_SQL } from './live-user-media';

/** What the application holds of an operator's file, and plays in place of the original. */
export interface KeptCopies {
  /** Answers the file as it is stored then; fails for one that isn't live My Media or has a copy. */
  keepCopy(fileId: string, copyPath: string): FileRow;
  /** What the application holds lies elsewhere now. */
  moveCopy(fileId: string, copyPath: string): void;
  /** Plays the original again; nothing changes without a copy. */
  dropCopy(fileId: string): void;
}

/** A picture is its own preview, which then follows it. */
const playing = (path: string) => `local_path = ${path}, updated_at = @now,
  preview_image_path = CASE preview_image_path WHEN local_path THEN ${path} ELSE preview_image_path END`;

export function createKeptCopies({ db, clock }: RepositoryPorts): KeptCopies {
  const refusal = (fileId: string) => {
    const live = db
      .statement<[string], object>(`SELECT 1 FROM files WHERE file_id = ? AND ${LIVE_USER_MEDIA_SQL}`)
      .get(fileId);
    return new Error(`keepCopy: ${fileId} ${live ? 'already has a copy' : 'is not live My Media'}`);
  };

  return {
    keepCopy(fileId, copyPath) {
      const row = db
        .statement<[object], FileRow>(
          `UPDATE files SET original_path = local_path, ${playing('@copyPath')}
            WHERE file_id = @fileId AND original_path IS NULL AND ${LIVE_USER_MEDIA_SQL} RETURNING ${rowColumns(files)}`,
        )
        .get({ fileId, copyPath, now: clock() });
      if (!row) throw refusal(fileId);
      return row;
    },
    moveCopy: (fileId, copyPath) =>
      void db
        .statement<[object]>(
          `UPDATE files SET ${playing('@copyPath')} WHERE file_id = @fileId AND ${LIVE_USER_MEDIA_SQL}`,
        )
        .run({ fileId, copyPath, now: clock() }),
    dropCopy: (fileId) =>
      void db
        .statement<[object]>(
          `UPDATE files SET original_path = NULL, ${playing('original_path')}
            WHERE file_id = @fileId AND original_path IS NOT NULL`,
        )
        .run({ fileId, now: clock() }),
  };
}
