/*
 * Deletes downloads, one by one or all together, from the disk, the database and the running
 * queue. A single delete first removes the files that go with it and then its own copy. Only when
 * the disk part has succeeded is the fetch stopped, the row dropped and the queue run, so a file
 * that can't be removed keeps its row and can be deleted again. Deleting everything stops the
 * running attempts first and then clears rows and folders at once.
 */
import { dirname } from 'node:path';
import { reasonOf } from '../../../shared/log';
import { attempt } from '../../../shared/values/attempt';
import type { FileRow } from '../../db/schema';
import { holdingOf } from '../../utils/own-media';
import type { Emit } from '../events';
import type { HeldDisk } from '../held/held-disk';
import type { KeptCopies } from '../held/kept-copies';
import type { KindOf } from '../held/row-kind';
import type { DownloadPorts } from '../ports';
import type { Attempts } from '../queue/attempt/attempts';
import type { Origins } from '../queue/origins';
import type { QueuePass } from '../queue/queue-pass';
import { tellQueue } from '../queue/tell';
import type { Waits } from '../queue/waits';

type Success = { readonly success: boolean };

/** What removes downloads from this computer. */
export interface RemoveDoors {
  /**
   * The row stays for what names it. A file of the operator's own that came with a playlist leaves the downloads: its copy
   * is deleted only where the application made it.
   */
  deleteDownload(fileId: string): Success;
  /** For signing out. */
  deleteAllDownloads(): Success;
}

export interface RemoveDoorParts {
  readonly emit: Emit;
  readonly attempts: Attempts;
  readonly held: HeldDisk;
  readonly kept: KeptCopies;
  readonly kindOf: KindOf;
  readonly origins: Origins;
  readonly waits: Waits;
  readonly pass: QueuePass;
}

export function createRemoveDoors(
  ports: Pick<DownloadPorts, 'files' | 'library' | 'slides' | 'transact' | 'disk' | 'ownMedia' | 'log'>,
  { emit, attempts, held, kept, kindOf, origins, waits, pass }: RemoveDoorParts,
): RemoveDoors {
  const { files, library, slides, transact, disk, log } = ports;

  /** Answers whether nothing of the file is left at its path. */
  function removeFile({ fileId, localPath }: FileRow): boolean {
    // A file that is gone already counts as removed, so its row can still be deleted.
    if (!localPath || !disk.exists(localPath)) return true;
    // Rows of earlier releases may share a file.
    if (files.isPathTaken(localPath, fileId)) return true;
    try {
      held.removePath(localPath);
    } catch (failure) {
      log.warn('downloads.file.unlink-failed', { fileId, reason: reasonOf(failure) });
      return false;
    }
    // Tidying the folder is a bonus: if that fails, the answer stays true, because the file itself
    // is gone.
    attempt(() => disk.removeDir(dirname(localPath)), undefined);
    return true;
  }

  // Whoever waits for the file is told last, when its attempt, remembered failure, kept copy and
  // origin have been dealt with.
  function stopFetching(fileId: string): void {
    attempts.of(fileId)?.stop();
    pass.forgetFailure(fileId);
    kept.discardStranded(fileId);
    origins.release(fileId);
    waits.tell(fileId, { settlement: 'cancelled', fileId });
  }

  // Own media that holdingOf calls pulled isn't counted here, so it is deleted like any other
  // download.
  const isOperators = (row: FileRow) => row.accessType === 'user_media' && holdingOf(row, ports.ownMedia) !== 'pulled';

  function deleteDownload(fileId: string): Success {
    const row = files.getById(fileId);
    // Already deleted is a success, which also lets a list of files name one that went along with
    // another.
    if (!row) return { success: true };
    if (isOperators(row)) {
      files.update(fileId, { sourcePlaylistId: null });
      emit('download-manager:item-deleted', { fileId });
      return { success: true };
    }
    const others = kindOf(row).deletedWith(row);
    // Each companion goes through the whole delete itself. The first failure ends it with this
    // file still in place, though companions deleted before that stay deleted.
    if (others.some((other) => !deleteDownload(other.fileId).success) || !removeFile(row)) return { success: false };
    stopFetching(fileId);
    // The status is recalculated after the row is deleted, so that it no longer counts this file.
    // The ids come from the row as read at the start.
    transact(() => {
      slides.markFileSlidesMissing(fileId);
      files.deleteOrSoftDelete(fileId);
      library.recalculateDownloadStatus(row.productId, row.variantId);
    });
    emit('download-manager:item-deleted', { fileId });
    pass.processQueue();
    return { success: true };
  }

  return {
    deleteDownload,
    deleteAllDownloads() {
      // Stopped before the folders are emptied, since a running attempt could otherwise go on
      // writing there.
      for (const fileId of attempts.fileIds()) stopFetching(fileId);
      kept.forgetAll();
      files.clearAllButMyMedia();
      held.removeAll();
      // One message for the whole queue, sent after the rows are cleared, in place of a deletion
      // event for each file.
      tellQueue(emit, files);
      return { success: true };
    },
  };
}
