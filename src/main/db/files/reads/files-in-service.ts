import { codeOf, type Log, reasonOf } from '../../../../shared/log';
import type { Connection } from '../../connection';
import type { FileReads, FileState } from './file-reads';

/**
 * The files as a running service asks for them. Another program may hold the database for seconds, and the whole service
 * would wait with it: meanwhile a file is answered as it was last read.
 */
export type FilesInService = Pick<FileReads, 'getByIds'>;

export function createFilesInService(
  files: FilesInService,
  withoutWaiting: Connection['withoutWaiting'],
  log: Log,
): FilesInService {
  /** Null for a file without a row. */
  const known = new Map<string, FileState | null>();

  function read(fileIds: readonly string[]): FileState[] {
    const found = files.getByIds(fileIds);
    for (const fileId of fileIds) known.set(fileId, null);
    for (const file of found) known.set(file.fileId, file);
    return found;
  }

  return {
    getByIds(fileIds) {
      try {
        return withoutWaiting(() => read(fileIds));
      } catch (failure) {
        if (!codeOf(failure).startsWith('SQLITE_')) throw failure;
        if (!fileIds.every((fileId) => known.has(fileId))) return read(fileIds);
        log.warn('playback.files.remembered', { reason: reasonOf(failure) });
        return [...new Set(fileIds)].flatMap((fileId) => known.get(fileId) ?? []);
      }
    },
  };
}
