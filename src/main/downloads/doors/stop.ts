import type { FileRow } from '../../db/schema';
import type { Emit } from '../events';
import type { KeptCopies } from '../held/kept-copies';
import type { DownloadPorts } from '../ports';
import type { Attempts } from '../queue/attempt/attempts';
import type { Origins } from '../queue/origins';
import type { QueuePass } from '../queue/queue-pass';
import type { Waits } from '../queue/waits';

type Success = { readonly success: boolean };

/** How the operator holds downloads up. */
export interface StopDoors {
  /** A file that is here, or about to be, stays; one that was being replaced goes on with its old copy. */
  cancelDownload(fileId: string): Success;
  /** Without a variant, all of the product. */
  cancelItemDownloads(productId: string, variantId?: string | null): Success;
  /** Holds the whole queue until it is resumed or the application starts again. */
  pause(): Success;
  resume(): Success;
  /** Takes one file up again, and with it the queue; the other paused files stay so. */
  resumeDownload(fileId: string): Success;
}

export interface StopDoorParts {
  readonly emit: Emit;
  readonly attempts: Attempts;
  readonly kept: KeptCopies;
  readonly origins: Origins;
  readonly waits: Waits;
  readonly pass: QueuePass;
}

export function createStopDoors(
  { files, transact }: Pick<DownloadPorts, 'files' | 'transact'>,
  { emit, attempts, kept, origins, waits, pass }: StopDoorParts,
): StopDoors {
  function cancelDownload(fileId: string): Success {
    const isHere = files.getById(fileId)?.status === 'completed' || attempts.of(fileId)?.isUnpacking;
    if (isHere) return { success: true };
    attempts.of(fileId)?.stop();
    pass.forgetFailure(fileId);
    transact(() => {
      files.updateStatus(fileId, 'cancelled');
      kept.restoreIfIntact(fileId);
    });
    origins.release(fileId);
    emit('download-manager:download-cancelled', { fileId });
    waits.tell(fileId, { settlement: 'cancelled', fileId });
    pass.processQueue();
    return { success: true };
  }

  function resumeQueue(): void {
    pass.isPaused = false;
    emit('download-manager:resumed', {});
  }

  const waitAgain = ({ fileId }: Pick<FileRow, 'fileId'>) => files.updateStatus(fileId, 'pending');

  return {
    cancelDownload,
    cancelItemDownloads(productId, variantId = null) {
      const rows = variantId ? files.getByVariant(productId, variantId) : files.getByProduct(productId);
      for (const { fileId } of rows) cancelDownload(fileId);
      return { success: true };
    },
    pause() {
      pass.isPaused = true;
      const stopped = attempts.transferring();
      for (const attempt of stopped) attempt.stop();
      transact(() => {
        for (const { fileId } of stopped) files.updateStatus(fileId, 'paused', { progress: 0, downloadedBytes: 0 });
      });
      emit('download-manager:paused', {});
      return { success: true };
    },
    resume() {
      transact(() => files.getByStatus('paused').forEach(waitAgain));
      resumeQueue();
      pass.processQueue();
      return { success: true };
    },
    resumeDownload(fileId) {
      const row = files.getById(fileId);
      if (row?.status !== 'paused') return { success: false };
      waitAgain(row);
      if (pass.isPaused) resumeQueue();
      pass.processQueue();
      return { success: true };
    },
  };
}
