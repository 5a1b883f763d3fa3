import { reasonOf } from '../../../../shared/log';
import type { FileRow } from '../../../db/schema';
import type { Emit } from '../../events';
import type { HeldDisk } from '../../held/held-disk';
import type { Places } from '../../held/places';
import type { KindOf } from '../../held/row-kind';
import { failureReasonCode } from '../../policy/failures';
import type { DownloadPorts } from '../../ports';
import type { QueuePass } from '../queue-pass';
import { transferOf } from '../tell';
import type { Attempts } from './attempts';
import type { FetchRow } from './fetch-file';
import type { FindAddress } from './find-address';
import type { Outcomes } from './outcomes';

export interface RunParts {
  readonly emit: Emit;
  readonly attempts: Attempts;
  readonly held: HeldDisk;
  readonly places: Places;
  readonly kindOf: KindOf;
  readonly pass: QueuePass;
  readonly findAddress: FindAddress;
  readonly fetchFile: FetchRow;
  readonly fetchPack: FetchRow;
  readonly outcomes: Outcomes;
}

/** One attempt of one row, from the queue to its end. Whoever stops an attempt also says what becomes of its row. */
export function createAttemptRunner({ files, log }: Pick<DownloadPorts, 'files' | 'log'>, parts: RunParts) {
  const { emit, attempts, held, places, kindOf, pass, findAddress, fetchFile, fetchPack, outcomes } = parts;

  /** A pull that was broken off leaves rows in the queue that have no place yet. */
  function placed(row: FileRow): FileRow {
    if (row.localPath) return row;
    const localPath = places.freePath(row.fileId, kindOf(row).retryPath(row, places.folderOfRow(row)));
    files.update(row.fileId, { localPath });
    return { ...row, localPath };
  }

  function fail(fileId: string, failure: unknown): void {
    try {
      outcomes.fail(fileId, failure);
    } catch (unstored) {
      log.error('downloads.transfer.failed', { fileId, reason: failureReasonCode(reasonOf(unstored), null) });
      pass.retryLater(fileId);
    }
  }

  return async (queued: FileRow): Promise<void> => {
    const attempt = attempts.begin(queued.fileId);
    try {
      // The windows read the row when they are told.
      files.updateStatus(queued.fileId, 'downloading');
      emit('download-manager:download-started', { ...transferOf(queued), title: queued.filename });
      const found = await findAddress(attempt, queued);
      if (!found) return;
      const row = placed(found.row);
      await (kindOf(row).isFolder ? fetchPack : fetchFile)(attempt, row, found.url);
      // Deleted while its pack was unpacked, which nothing breaks off.
      if (attempt.signal.aborted) held.deleteIfExists(row.localPath);
    } catch (failure) {
      if (!attempt.signal.aborted) fail(attempt.fileId, failure);
    } finally {
      attempts.leave(attempt);
      pass.processQueue();
    }
  };
}
