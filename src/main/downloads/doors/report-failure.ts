/*
 * Marks a file as failed without any transfer having run, and tells the log and the windows that
 * it won't be retried. When the problem says the content was removed, the file and its slides are
 * marked so in the same transaction as the failure.
 */
import type { ProblemDetail } from '../../../shared/network/problem-detail';
import { isContentRemovedProblem } from '../../../shared/store/refusals';
import type { Emit } from '../events';
import { failureReasonCode } from '../policy/failures';
import { itemIdOf, loggedAccessType } from '../policy/row-rules';
import type { DownloadPorts } from '../ports';

/** For a file that is found beyond reach before anything was fetched of it. */
export type ReportPermanentFailure = (file: FailedFile, problemDetail: ProblemDetail | null) => void;

export interface FailedFile {
  readonly fileId: string;
  readonly productId: string;
  readonly variantId: string | null;
}

export function createFailureReport(
  { files, slides, transact, log }: Pick<DownloadPorts, 'files' | 'slides' | 'transact' | 'log'>,
  { emit }: { readonly emit: Emit },
): ReportPermanentFailure {
  return ({ fileId, productId, variantId }, problemDetail) => {
    // What is here plays on, also when its seller no longer offers it.
    if (fileId === '' || files.isDownloaded(fileId)) return;
    // Empty text falls through as well as null: an empty detail with the title Gone gives Gone.
    const error = problemDetail?.detail || problemDetail?.title || 'Download failed';
    const contentRemoved = isContentRemovedProblem(problemDetail);
    transact(() => {
      files.updateStatus(fileId, 'failed', { errorMessage: error });
      if (!contentRemoved) return;
      files.markContentRemoved(fileId);
      slides.markFileSlidesContentRemoved(fileId);
    });
    // Read after the change and possibly absent; the failure is then still logged, just without an
    // access type.
    const row = files.getById(fileId);
    // Shared by the log entry and the event, so the two can't disagree.
    const outcome = { willRetry: false, contentRemoved, silent: false };
    const reason = failureReasonCode(error, problemDetail);
    const accessType = row && loggedAccessType(row);
    // Attempt 0 stands for a failure before the first fetch.
    log.event('downloads.transfer.failed', { fileId, accessType, reason, attempt: 0, ...outcome });
    const itemId = itemIdOf({ productId, variantId });
    emit('download-manager:download-failed', {
      fileId,
      productId,
      variantId,
      itemId,
      error,
      problemDetail,
      ...outcome,
    });
  };
}
