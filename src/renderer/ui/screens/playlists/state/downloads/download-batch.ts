/*
 * Follows a set of files until each has come, failed or been cancelled. The batch lives in the
 * store; pushes from the main process and the answers of a status check both reach it through one
 * function, which ignores files that aren't open and then looks whether the batch has ended. A
 * clean end stays on show briefly, while one with failures is told in a toast and goes at once. A
 * single timer serves the whole factory, so whatever replaces or removes a batch has to clear it.
 */
import { filesNoLongerAvailable, someFailedFilesNoLongerAvailable } from '../../../../../../shared/customer-copy/files';
import { isInFlight } from '../../../../../../shared/files/file-status';
import { reasonOf } from '../../../../../../shared/log';
import { showToast } from '../../../../window/toasts/toasts';
import { downloadedFiles, NOTICES } from '../../copy';
import { unsettledOf } from '../../facts/batch-progress';
import type { StoreContext } from '../context';
import { tryPictures } from '../open/after-reading';
import type { DownloadBatch, PlaylistsActions } from '../state';

export interface Downloads extends Pick<PlaylistsActions, 'downloadMissing' | 'startDownloadBatch' | 'cancelBatch'> {
  fileProgress(fileId: string, percent: number): void;
  fileCompleted(fileId: string): void;
  fileFailed(fileId: string, isWithdrawn: boolean): void;
  fileCancelled(fileId: string): void;
  /** The queue has run dry: whatever is still open was missed. */
  queueEmptied(): Promise<void>;
  dispose(): void;
}

const SUCCESS_MS = 3000;

/** The files that a playlist lacks, fetched as one: how far they are, and what has become of them. */
export function createDownloadBatch(
  { api, data: { getState, setState } }: StoreContext,
  { refreshEditor }: Pick<PlaylistsActions, 'refreshEditor'>,
): Downloads {
  // Runs only between a clean end and dismiss. Left running, it would take down a batch begun in
  // the meantime.
  let timer: ReturnType<typeof setTimeout> | undefined;

  function dismiss(): void {
    clearTimeout(timer);
    setState({ batch: null });
    void refreshEditor();
  }

  // With files a and b, both done starts the timer; a done and b failed warns and dismisses now; b
  // still open does nothing.
  function settle(): void {
    const { batch } = getState();
    if (!batch || unsettledOf(batch).length > 0) return;
    clearTimeout(timer);
    if (batch.failed.length === 0) {
      timer = setTimeout(dismiss, SUCCESS_MS);
      return;
    }
    showToast('warning', failureOf(batch));
    dismiss();
  }

  // Guards against events told twice: a file that a push has already completed is no longer open,
  // so a later check can't add it again or turn it into a failure.
  function change(fileId: string, changed: (batch: DownloadBatch) => Partial<DownloadBatch>): void {
    const { batch } = getState();
    if (!batch || !unsettledOf(batch).includes(fileId)) return;
    setState({ batch: { ...batch, ...changed(batch) } });
    settle();
  }

  /** Takes what the main process says of the files that are still open, where its pushes have been missed. */
  async function check(): Promise<void> {
    const { batch } = getState();
    const open = batch ? unsettledOf(batch) : [];
    if (open.length === 0) return;
    // When the question itself fails, nothing is known of the files, so they stay open.
    const statuses = await api.downloadManager.checkFilesStatus(open).catch(() => null);
    if (!statuses) return;
    for (const fileId of open) {
      // The list was taken before the await, so a file may have settled since; change then ignores
      // it.
      const status = statuses[fileId]?.status;
      if (status === 'completed') completed(fileId);
      else if (status === 'cancelled') cancelled(fileId);
      else if (!isInFlight(status)) failed(fileId, false);
    }
  }

  // Doubles are dropped, so ['x', 'x', 'y'] counts as two files. An empty list leaves a standing
  // batch as it is.
  async function startDownloadBatch(playlistId: string, files: readonly string[]): Promise<void> {
    const fileIds = [...new Set(files)];
    if (fileIds.length === 0) return;
    clearTimeout(timer);
    // It stands before anything is asked: no push that comes meanwhile is missed.
    setState({ batch: { playlistId, fileIds, done: [], failed: [], withdrawn: [], progress: {} } });
    await check();
  }

  const completed = (fileId: string) => change(fileId, ({ done }) => ({ done: [...done, fileId] }));
  const failed = (fileId: string, isWithdrawn: boolean) =>
    change(fileId, (batch) => ({
      failed: [...batch.failed, fileId],
      ...(isWithdrawn && { withdrawn: [...batch.withdrawn, fileId] }),
    }));

  // A cancelled file leaves the batch and counts neither as done nor as failed. If it was the only
  // one, settle has just started the success timer for an empty batch; dismiss clears that and
  // closes at once.
  function cancelled(fileId: string): void {
    change(fileId, ({ fileIds }) => ({ fileIds: fileIds.filter((id) => id !== fileId) }));
    if (getState().batch?.fileIds.length === 0) dismiss();
  }

  return {
    startDownloadBatch,
    async downloadMissing() {
      const { playlist, gatheringFor, batch } = getState();
      // One press at a time: gatheringFor is set below before the first await, so a second press
      // returns here.
      if (!playlist || gatheringFor !== null) return;
      // A finished batch may still be waiting to go; it makes way now, while one with open files
      // stays until new ids arrive.
      if (batch && unsettledOf(batch).length === 0) clearTimeout(timer);
      setState({
        gatheringFor: playlist.id,
        ...(batch && unsettledOf(batch).length === 0 && { batch: null }),
        playlist: { ...playlist, first_download_at: playlist.first_download_at ?? new Date().toISOString() },
      });
      try {
        const { fileIds, queuedCount } = await api.playlists.downloadMissing(playlist.id);
        // Ids give a batch to follow. Without them, a queued count above zero is told as already
        // downloaded, and zero as nothing to download.
        if (fileIds.length > 0) await startDownloadBatch(playlist.id, fileIds);
        else if (queuedCount > 0) {
          showToast('success', downloadedFiles(queuedCount));
          await refreshEditor();
          tryPictures(getState().slides);
        } else showToast('info', NOTICES.nothingToDownload);
      } catch (failure) {
        showToast('error', `${NOTICES.downloadMissingFailed}${reasonOf(failure)}`, { raw: true });
      } finally {
        setState({ gatheringFor: null });
      }
    },
    async cancelBatch() {
      const { batch } = getState();
      if (!batch) return;
      clearTimeout(timer);
      // Removed before the cancelling, so the pushes that it causes find no batch to change.
      setState({ batch: null });
      for (const fileId of unsettledOf(batch)) {
        // One refusal must not keep the remaining files from being cancelled.
        await api.downloadManager.cancelDownload(fileId).catch(() => undefined);
      }
      await refreshEditor();
    },
    fileProgress: (fileId, percent) =>
      change(fileId, ({ progress }) => ({ progress: { ...progress, [fileId]: percent } })),
    fileCompleted: completed,
    fileFailed: failed,
    fileCancelled: cancelled,
    queueEmptied: check,
    dispose: () => clearTimeout(timer),
  };
}

function failureOf({ failed, withdrawn }: DownloadBatch): string {
  if (withdrawn.length === 0) return NOTICES.someDownloadsFailed;
  // Each withdrawn file is also in failed, so equal lengths mean that all were withdrawn: 2 of 2
  // gets the plain sentence, 1 of 2 the mixed one.
  return withdrawn.length === failed.length
    ? filesNoLongerAvailable(withdrawn.length)
    : someFailedFilesNoLongerAvailable(withdrawn.length);
}
