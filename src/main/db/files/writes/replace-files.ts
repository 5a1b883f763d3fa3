import type { RepositoryPorts } from '../../repository-ports';
import { DOWNLOADABLE_SQL } from '../my-media/live-user-media';

/**
 * The seller has replaced a file by another, so that its row takes a new id. Links and slides name the old one until
 * they are moved too: do all of it in one transaction that checks foreign keys at its end.
 */
export interface FileReplacements {
  /** A held file goes on playing and asks to be refreshed; a failed one is queued. Answers how many rows it changed. */
  renameForAlias(oldFileId: string, newFileId: string): number;
  /** Moves a row out of the way while two are merged. */
  moveFileId(fromFileId: string, toFileId: string): void;
}

const RENAME = `
  UPDATE files SET file_id = @newFileId,
    status = CASE WHEN status = 'failed' AND ${DOWNLOADABLE_SQL} THEN 'pending' ELSE status END,
    needs_refresh = CASE status WHEN 'completed' THEN 1 ELSE ifnull(needs_refresh, 0) END,
    serve_id = NULL, serve_endpoint = NULL, content_removed_at = NULL, error_message = NULL, retry_count = 0,
    updated_at = @now
  WHERE file_id = @oldFileId`;

export function createFileReplacements({ db, clock }: RepositoryPorts): FileReplacements {
  return {
    renameForAlias: (oldFileId, newFileId) =>
      db.statement<[object]>(RENAME).run({ oldFileId, newFileId, now: clock() }),
    moveFileId: (fromFileId, toFileId) =>
      void db.statement<[string, string]>('UPDATE files SET file_id = ? WHERE file_id = ?').run(toFileId, fromFileId),
  };
}
