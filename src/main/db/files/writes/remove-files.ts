import type { RepositoryPorts } from '../../repository-ports';
import { isFileReferenced } from '../file-references';
import { LIVE_USER_MEDIA_SQL } from '../my-media/live-user-media';

export interface FileRemovals {
  /** The row stays for what names it, without its file. Answers how many rows it changed. */
  softDelete(fileId: string): number;
  /** Deletes every slide whose main file it is too. Answers how many files it deleted. */
  delete(fileId: string): number;
  /** Keeps the row while anything that the operator keeps names the file. */
  deleteOrSoftDelete(fileId: string): void;
  /** For signing out: the operator's own files stay. */
  clearAllButMyMedia(): void;
}

export function createFileRemovals({ db, clock }: RepositoryPorts): FileRemovals {
  const softDelete = (fileId: string) =>
    db
      .statement<[number, string]>(
        "UPDATE files SET local_path = NULL, status = 'removed', updated_at = ? WHERE file_id = ?",
      )
      .run(clock(), fileId);
  const hardDelete = (fileId: string) => db.statement<[string]>('DELETE FROM files WHERE file_id = ?').run(fileId);

  return {
    softDelete,
    delete: hardDelete,
    deleteOrSoftDelete: (fileId) => void (isFileReferenced(db, fileId) ? softDelete(fileId) : hardDelete(fileId)),
    clearAllButMyMedia: () => void db.statement<[]>(`DELETE FROM files WHERE NOT ${LIVE_USER_MEDIA_SQL}`).run(),
  };
}
