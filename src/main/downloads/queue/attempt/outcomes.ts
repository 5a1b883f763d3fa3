/*
 * Settles a row once its attempt has succeeded or failed. Both ways read the row first and leave
 * quietly if it is gone, then store the result in one transact, and after that emit and tell
 * whoever waits, so that listeners find the stored state. A failure is classified by its kind and
 * the retries so far: either the row goes back to pending and waits in the queue pass, or it is
 * given up, where a kept earlier copy may be restored.
 */
import { NO_ROOM_COPY } from '../../../../shared/customer-copy/files';
import { isDiskFull } from '../../../../shared/files/disk-full';
import { reasonOf } from '../../../../shared/log';
import type { FileRow } from '../../../db/schema';
import type { Emit } from '../../events';
import type { HeldDisk } from '../../held/held-disk';
import type { KeptCopies } from '../../held/kept-copies';
import type { KindOf } from '../../held/row-kind';
import { tempPathFor } from '../../policy/disk-names';
import { classifyFailure, downloadErrorOf, failureReasonCode } from '../../policy/failures';
import { loggedAccessType } from '../../policy/row-rules';
import type { DownloadTuning } from '../../policy/tuning';
import type { DownloadPorts, TransferResult } from '../../ports';
import type { ServiceMusicDownloads } from '../../stock/service-music-downloads';
import type { StockMediaRefresh } from '../../stock/stock-refresh';
import type { DurationBackfill } from '../../upkeep/durations';
import type { ReportDownload } from '../download-reports';
import type { Origins } from '../origins';
import type { QueuePass } from '../queue-pass';
import { transferOf } from '../tell';
import type { Waits } from '../waits';

/** What becomes of a row when its attempt ends. */
export interface Outcomes {
  /** Its file, or its song's folder, stands at its path. */
  complete(fileId: string, totalBytes: number, served: TransferResult, replacedHeldCopy: boolean): void;
  fail(fileId: string, failure: unknown): void;
}

export interface OutcomeParts {
  readonly emit: Emit;
  readonly held: HeldDisk;
  readonly kept: KeptCopies;
  readonly kindOf: KindOf;
  readonly durations: DurationBackfill;
  readonly serviceMusic: ServiceMusicDownloads;
  readonly stockRefresh: StockMediaRefresh;
  readonly waits: Waits;
  readonly origins: Origins;
  readonly pass: QueuePass;
  readonly report: ReportDownload;
  readonly tuning: DownloadTuning;
}

export function createOutcomes(
  ports: Pick<DownloadPorts, 'files' | 'library' | 'slides' | 'transact' | 'log'>,
  parts: OutcomeParts,
): Outcomes {
  const { files, library, slides, transact, log } = ports;
  const { emit, held, kept, waits, origins, report } = parts;

  function complete(fileId: string, totalBytes: number, served: TransferResult, replacedHeldCopy: boolean): void {
    const row = files.getById(fileId);
    if (!row) return;
    // row is a snapshot from before these writes, so the tests on fileSize and contentRemovedAt
    // see the old values.
    transact(() => {
      files.updateStatus(fileId, 'completed', {
        progress: 100,
        downloadedBytes: totalBytes,
        totalBytes,
        needsRefresh: 0,
        errorMessage: null,
      });
      // Where the store told no size, what came is the size.
      if (!row.fileSize) files.update(fileId, { fileSize: totalBytes });
      if (row.contentRemovedAt !== null) files.clearContentRemoved(fileId);
      library.recalculateDownloadStatus(row.productId, row.variantId);
      slides.markFileSlidesAvailable(fileId);
      report(row, 'download_completed');
    });
    origins.release(fileId);
    parts.serviceMusic.noteComplete(fileId, totalBytes);
    const kind = parts.kindOf(row);
    // Not awaited, so the windows hear of the landed file without waiting for its duration.
    // Folders are passed over.
    if (!kind.isFolder && row.localPath && row.mediaType) void parts.durations.extractDuration(fileId, row.localPath);
    log.event('downloads.complete', landedFacts(row, totalBytes, served, kind.bytesOnDisk(row)));
    parts.stockRefresh.noteLanded(fileId);
    emit('download-manager:download-complete', {
      ...transferOf(row),
      replacedHeldCopy,
      ...(row.localPath === null ? {} : { localPath: row.localPath }),
    });
    waits.tell(fileId, { settlement: 'completed', fileId });
  }

  function fail(fileId: string, failure: unknown): void {
    const row = files.getById(fileId);
    if (!row) return;
    const error = reasonOf(failure);
    const { problemDetail } = downloadErrorOf(failure);
    // Counts the retries before this failure: with 0 stored, the log says attempt 1, and
    // incrementRetry comes later, if there is to be another try.
    const retries = row.retryCount ?? 0;
    const { willRetry, contentRemoved } = classifyFailure(failure, retries, parts.tuning.maxRetries);
    // Read before release, which drops the claim: asked afterwards, isSilent would answer false
    // even for a silent transfer.
    const silent = origins.isSilent(fileId);
    const diskFull = isDiskFull(failure);
    // The row's own path may hold the copy that the operator has.
    if (row.localPath) held.deleteIfExists(tempPathFor(row.localPath));

    // The customer wording goes into the stored message alone; the report, the event and the
    // waiting callers get the raw reason.
    const errorMessage = diskFull ? NO_ROOM_COPY.file : error;
    transact(() => {
      report(row, 'download_failed', error);
      if (willRetry) files.incrementRetry(fileId);
      // A retry counts from zero again, since the temp file is deleted above. A final failure
      // leaves the stored progress as it is.
      const progress = willRetry ? { progress: 0, downloadedBytes: 0 } : {};
      files.updateStatus(fileId, willRetry ? 'pending' : 'failed', { errorMessage, ...progress });
      // Runs after the 'failed' status is set and in the same transact, so what it changes on the
      // row comes last.
      if (!willRetry) giveUp(fileId, contentRemoved);
    });

    if (diskFull) log.warn('downloads.transfer.disk-full', { fileId });
    const reason = failureReasonCode(error, problemDetail);
    const facts = {
      fileId,
      accessType: loggedAccessType(row),
      reason,
      attempt: retries + 1,
      willRetry,
      contentRemoved,
    };
    log[willRetry ? 'warn' : 'event']('downloads.transfer.failed', { ...facts, silent });
    // The claim outlives a retry, so that a later failure still knows who asked. Waiting callers,
    // too, hear nothing until no retry follows.
    if (willRetry) parts.pass.retryLater(fileId);
    else origins.release(fileId);
    emit('download-manager:download-failed', {
      ...transferOf(row),
      error,
      problemDetail,
      willRetry,
      contentRemoved,
      silent,
    });
    if (!willRetry) waits.tell(fileId, { settlement: 'could-not-fetch', fileId, reason: error });
  }

  /** The copy from before is as good as it was; without one the file is lost. */
  function giveUp(fileId: string, contentRemoved: boolean): void {
    // With the earlier copy back in place the file isn't marked as removed, even when the failure
    // says that its content is gone.
    if (kept.restoreIfIntact(fileId, true)) {
      log.event('downloads.refresh.replacement-failed-rolled-back', { fileId });
      return;
    }
    kept.discardStranded(fileId);
    if (!contentRemoved) return;
    files.markContentRemoved(fileId);
    slides.markFileSlidesContentRemoved(fileId);
  }

  return { complete, fail };
}

function landedFacts(row: FileRow, bytesWritten: number, served: TransferResult, bytesOnDisk: number | null) {
  // A served size of 0 counts as unknown, and the row's size is used instead: served 0, row 500
  // and 480 on disk give expectedBytes 500 and a mismatch. While either side is null, sizeMismatch
  // stays false.
  const servedBytes = served.servedBytes > 0 ? served.servedBytes : null;
  const expectedBytes = servedBytes ?? row.fileSize;
  return {
    fileId: row.fileId,
    bytesWritten,
    bytesOnDisk,
    expectedBytes,
    servedBytes,
    sizeMismatch: bytesOnDisk !== null && expectedBytes !== null && bytesOnDisk !== expectedBytes,
    contentType: served.contentType,
    extension: row.extension,
  };
}
