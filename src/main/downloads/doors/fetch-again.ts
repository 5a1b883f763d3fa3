/*
 * Puts files that already have a row back into the queue: ones found missing, ones to be replaced
 * while their copy is here, and ones the network failed. The first two claim an origin and go
 * through queueAgain, which remembers the previous copy, picks a free path and resets the row.
 * Network failures are reset in place and keep their path. Rows are changed first and the queue
 * pass is started afterwards, once for a whole batch, so it finds them waiting.
 */
import { basename, join } from 'node:path';
import type { Result } from '../../../shared/values/result';
import type { FileRow } from '../../db/schema';
import type { HeldDisk } from '../held/held-disk';
import type { Places } from '../held/places';
import type { KindOf } from '../held/row-kind';
import { tempPathFor } from '../policy/disk-names';
import { isNetworkErrorMessage } from '../policy/failures';
import { isRequeueableExplicitly, itemIdOf } from '../policy/row-rules';
import type { DownloadTuning } from '../policy/tuning';
import type { DownloadPorts } from '../ports';
import type { PreviewCache, RecachedItem } from '../previews/preview-cache';
import type { Origin, Origins } from '../queue/origins';
import type { QueuePass } from '../queue/queue-pass';
import type { QueueAgain } from './queue-again';

/** The doors for files that have a row. */
export interface AgainDoors {
  /** For files that were found missing; what is here or being fetched is left out. */
  requeueFiles(fileIds: readonly string[]): RequeuedFiles;
  /** Fetches a file that is here once more: its copy stays until the new one lands, and comes back when that fails. */
  refreshDownload(fileId: string, target?: RefreshTarget): Result;
  /** The same for many files: whoever calls tells the windows and runs the queue once. */
  startTaggedRefresh(fileId: string, origin: Origin, target?: RefreshTarget): Result;
  /** For a network that is back: fetches what it failed, a few times at most. */
  retryNetworkFailures(): { readonly success: true; readonly retried: number; readonly capped: number };
}

export interface RefreshTarget {
  /** The name that the store gives the file now. */
  readonly filename?: string | null;
  /** A stock file's own address. */
  readonly serveEndpoint?: string;
}

export interface RequeuedFiles {
  readonly success: true;
  readonly queuedCount: number;
  readonly queuedFileIds: readonly string[];
}

export interface AgainDoorParts {
  readonly held: HeldDisk;
  readonly places: Places;
  readonly kindOf: KindOf;
  readonly previews: PreviewCache;
  readonly origins: Origins;
  readonly queueAgain: QueueAgain;
  readonly pass: QueuePass;
  readonly tuning: DownloadTuning;
}

export function createAgainDoors(
  { files, access, transact }: Pick<DownloadPorts, 'files' | 'access' | 'transact'>,
  { held, places, kindOf, previews, origins, queueAgain, pass, tuning }: AgainDoorParts,
): AgainDoors {
  // Resets the row but doesn't start the pass, so nothing is fetched until the caller does that.
  // refreshDownload is the single-file caller that does both.
  const startTaggedRefresh: AgainDoors['startTaggedRefresh'] = (fileId, origin, { filename, serveEndpoint } = {}) => {
    const row = files.getById(fileId);
    if (!row) return { success: false, error: 'File not found' };
    // A refresh needs a finished copy to fall back on. A second refresh of the same file is turned
    // away here too, because the first has set its row to pending.
    if (row.status !== 'completed' || !row.localPath || row.accessType === 'user_media') {
      return { success: false, error: 'File is not a completed download' };
    }
    // Claimed after the refusals, so a file that is turned away leaves no origin behind.
    origins.claim(fileId, origin);
    // Nothing is written beside a file that lies elsewhere.
    const oldPath = held.isOurs(row.localPath) ? row.localPath : join(places.folderOfRow(row), basename(row.localPath));
    // For a file outside our folders the base is the row's own folder with the old name:
    // /elsewhere/a.mp4 is treated as a.mp4 in that folder. Without a new name the old path is all
    // there is to go by.
    const localPath = kindOf(row).refreshedPath(oldPath, filename ?? null);
    // An undefined serveEndpoint leaves the stored address as it is.
    queueAgain(row, { localPath, serveEndpoint, restoreOnFailure: true });
    return { success: true };
  };

  // No restoreOnFailure here: these files were found missing, so there is no good copy to put
  // back.
  function requeue(row: FileRow): void {
    origins.claim(row.fileId, 'loud');
    queueAgain(row, { localPath: kindOf(row).retryPath(row, places.folderOfRow(row)) });
  }

  return {
    requeueFiles(fileIds) {
      const rows = transact(() => {
        // Duplicates must go before the filter, which looks at every row before the first is
        // requeued and so would let the same file through twice. Ids without a row drop out: a, a
        // and an unknown b leave the one row of a.
        const missing = [...new Set(fileIds)]
          .flatMap((fileId) => files.getById(fileId) ?? [])
          .filter(({ status, accessType }) => isRequeueableExplicitly(status) && accessType !== 'user_media');
        missing.forEach(requeue);
        return missing;
      });
      if (rows.length > 0) {
        pass.takeQueued();
        // Not awaited: the answer is about the queue and doesn't depend on the pictures.
        void previews.recachePreviewAssets(byItem(rows));
      }
      return { success: true, queuedCount: rows.length, queuedFileIds: rows.map(({ fileId }) => fileId) };
    },
    refreshDownload(fileId, target) {
      const answer = startTaggedRefresh(fileId, 'loud', target);
      if (answer.success) pass.takeQueued();
      return answer;
    },
    startTaggedRefresh,
    retryNetworkFailures() {
      // Comes before the retries, so that they don't go by access answers remembered from earlier.
      access.clearAccessCache();
      const failed = files.getByStatus('failed').filter(({ errorMessage }) => isNetworkErrorMessage(errorMessage));
      // With a limit of 3, a row that was reset twice goes once more and then stands at 3, where
      // it stays failed. A row that was never reset counts as 0.
      const due = failed.filter(({ networkRetryResets }) => (networkRetryResets ?? 0) < tuning.maxNetworkRetryResets);
      transact(() => {
        for (const { fileId, localPath, networkRetryResets } of due) {
          // The row starts again from zero bytes, so what was partly fetched mustn't remain beside
          // it.
          if (localPath) held.deleteIfExists(tempPathFor(localPath));
          // retryCount returns to 0, which gives the file its ordinary retries again.
          // networkRetryResets only rises here, and that keeps a bad line from resetting a row
          // without end.
          files.updateStatus(fileId, 'pending', {
            errorMessage: null,
            progress: 0,
            downloadedBytes: 0,
            retryCount: 0,
            networkRetryResets: (networkRetryResets ?? 0) + 1,
          });
        }
      });
      if (due.length > 0) pass.processQueue();
      // Of five network failures with two at the limit, retried is 3 and capped is 2.
      return { success: true, retried: due.length, capped: failed.length - due.length };
    },
  };
}

/**
 * Groups the rows by item, so that an item's previews are asked for once: files f1 and f2 of one
 * item and f3 of another give two entries, with f1 and f2 together in the first.
 */
function byItem(rows: readonly FileRow[]): ReadonlyMap<string, RecachedItem> {
  const items = new Map<string, RecachedItem>();
  for (const row of rows) {
    const { productId, variantId, fileId } = row;
    const fileIds = [...(items.get(itemIdOf(row))?.fileIds ?? []), fileId];
    items.set(itemIdOf(row), { productId, variantId, fileIds });
  }
  return items;
}
