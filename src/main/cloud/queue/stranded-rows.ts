import type { IncomingReference } from '../../../shared/slides/awaited-files';
import { nonEmptyString } from '../../../shared/values/json';
import type { FileRepository } from '../../db/files/file-repository';

export interface StrandedRowPorts {
  readonly files: Pick<FileRepository, 'getByIds'>;
  readonly downloads: {
    requeueFiles(fileIds: readonly string[]): Promise<{ readonly queuedFileIds: readonly string[] }>;
  };
}

/**
 * Queues the files that a playlist found here as rows without their bytes, as the included playlists leave them: nobody
 * else fetches them. Answers those that are on their way now.
 */
export async function requeueStrandedRows(
  resolvedRefs: readonly IncomingReference[],
  { files, downloads }: StrandedRowPorts,
): Promise<readonly string[]> {
  const named = resolvedRefs.map(({ file_id: fileId }) => fileId).filter(nonEmptyString);
  const statuses = new Map(files.getByIds(named).map(({ fileId, status }) => [fileId, status]));
  const stranded = [...new Set(named)].filter((fileId) => {
    const status = statuses.get(fileId);
    return status !== undefined && status !== 'completed' && status !== 'downloading' && status !== 'paused';
  });
  return stranded.length > 0 ? (await downloads.requeueFiles(stranded)).queuedFileIds : [];
}
