import type { FileStatus } from '../../../../shared/files/file-status';
import type { RepositoryPorts } from '../../repository-ports';
import { type FileRow, files } from '../../schema';
import { assignments } from '../../table';
import { DOWNLOADABLE_SQL } from '../my-media/live-user-media';

type Reported =
  | 'progress'
  | 'downloadedBytes'
  | 'totalBytes'
  | 'errorMessage'
  | 'localPath'
  | 'serveId'
  | 'reportPlayback'
  | 'serveEndpoint'
  | 'retryCount'
  | 'networkRetryResets'
  | 'needsRefresh';

export interface StepFacts extends Partial<Pick<FileRow, Reported>> {
  /** Given whatever its value, the transfer is one that has started before, and keeps its time. */
  readonly startedAt?: number | null;
}

/** What happens to a download. Each answers how many rows it changed. */
export interface DownloadSteps {
  /** Any status may follow any other. A file of the operator's own is never anything but complete. */
  updateStatus(fileId: string, status: FileStatus, facts?: StepFacts): number;
  incrementRetry(fileId: string): number;
  /** The seller has withdrawn the file; left out, the time is now. */
  markContentRemoved(fileId: string, atSec?: number): number;
  clearContentRemoved(fileId: string): number;
}

export function createDownloadSteps({ db, clock }: RepositoryPorts): DownloadSteps {
  return {
    updateStatus(fileId, status, { startedAt, ...facts } = {}) {
      const now = clock();
      const cells: Partial<FileRow> = {
        status,
        updatedAt: now,
        ...(status === 'downloading' && startedAt === undefined && { startedAt: now }),
        ...(status === 'completed' && { completedAt: now, progress: 100 }),
        ...facts,
      };
      const allowed = status === 'completed' ? '' : `AND ${DOWNLOADABLE_SQL}`;
      return db
        .statement<[object]>(`UPDATE files SET ${assignments(files, cells)} WHERE file_id = @fileId ${allowed}`)
        .run({ ...cells, fileId });
    },
    incrementRetry: (fileId) =>
      db
        .statement<[number, string]>(
          'UPDATE files SET retry_count = ifnull(retry_count, 0) + 1, updated_at = ? WHERE file_id = ?',
        )
        .run(clock(), fileId),
    markContentRemoved: (fileId, atSec = clock()) =>
      db
        .statement<[number, number, string]>(
          `UPDATE files SET content_removed_at = ?, local_path = NULL, status = 'failed', updated_at = ?
            WHERE file_id = ? AND ${DOWNLOADABLE_SQL}`,
        )
        .run(atSec, clock(), fileId),
    clearContentRemoved: (fileId) =>
      db
        .statement<[number, string]>('UPDATE files SET content_removed_at = NULL, updated_at = ? WHERE file_id = ?')
        .run(clock(), fileId),
  };
}
