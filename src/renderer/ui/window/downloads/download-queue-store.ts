/*
 * Keeps a window's picture of the download queue by merging two sources: pushes, which change one
 * file at once, and full reads, which replace the whole map. Files pushed while a read is under
 * way are remembered in `told`, so that the older answer can't undo them. Orders such as cancel or
 * pause change nothing here; the state moves when the main process pushes. `start` subscribes
 * before it reads, and `dispose` ends the subscriptions but leaves the state as it is.
 */
import { createStore, type StoreApi } from 'zustand/vanilla';
import { NO_ROOM_COPY } from '../../../../shared/customer-copy/files';
import { networkSentence } from '../../../../shared/customer-copy/network';
import { isDiskFull } from '../../../../shared/files/disk-full';
import type { DmDownloadFailed, DmProgress, DmTransfer } from '../../../../shared/ipc/downloads';
import type { Unsubscribe } from '../../../../shared/ipc/surfaces';
import { type Log, silentLog } from '../../../../shared/log';
import { numberOrNull, textOrNull } from '../../../../shared/values/json';
import { FAILURE_STANDS_MS, showToast } from '../toasts/toasts';
import { collectRuns } from '../tools/collect-runs';
import { latest } from '../tools/latest';
import type { DownloadQueueApi } from './download-queue-api';
import { clampPercent } from './queue/percent';
import { alertOf } from './queue/problem-alert';
import {
  type DownloadQueueState,
  isOwedStatus,
  type QueueEntries,
  type QueueEntry,
  type QueueStatus,
} from './queue/queue-state';
import { readEntries } from './queue/read-entries';
import { queueCount } from './queue/selectors';

/** Each order only asks the main process: its pushes tell what came of it. */
export interface DownloadQueueActions {
  /** Follows the main process until `dispose`. */
  start(): void;
  dispose(): void;
  /** Reads the whole queue. */
  hydrate(): Promise<void>;
  cancelFile(fileId: string): void;
  resumeFile(fileId: string): void;
  pauseAll(): void;
  resumeAll(): void;
  dismissDownloadError(): void;
}

/** The window's one picture of the download queue, which the main process keeps. */
export type DownloadQueueStore = StoreApi<DownloadQueueState & DownloadQueueActions>;

const DOWNLOAD_FAILED = 'The download failed. Please try again. If this issue persists, please contact support.';
/**
 * Every store starts from this one map, so writers copy the entries and never change them in
 * place.
 */
const EMPTY: DownloadQueueState = { entries: new Map(), paused: false, refreshRun: null, errorAlert: null };

export function createDownloadQueueStore({
  api: { downloadManager, on },
  log = silentLog,
}: {
  readonly api: DownloadQueueApi;
  readonly log?: Log;
}): DownloadQueueStore {
  const ask = latest();
  // Rises with each push and each row read, and is never reset, so a higher number means later
  // news of a file.
  let seq = 0;
  /** The files that pushes have told of since the queue was asked for. */
  let told = new Set<string>();
  /** One dialog a batch: the others of it would say the same. */
  let hasAlerted = false;
  // Null while the store isn't following; `start` relies on that to subscribe only once.
  let stops: readonly Unsubscribe[] | null = null;

  return createStore((set, get) => {
    // All changes to the entries pass through here, because a queue that owes nothing more ends
    // the batch and lets the next failure raise a dialog.
    function write(entries: QueueEntries): void {
      set({ entries });
      if (queueCount(get()) === 0) hasAlerted = false;
    }

    // Writes one pushed file. A file already in the map keeps its place, since setting an existing
    // key doesn't move it.
    function tell(transfer: Transfer, status: QueueStatus): void {
      if (!transfer.fileId) return;
      seq += 1;
      told.add(transfer.fileId);
      const { entries } = get();
      write(new Map(entries).set(transfer.fileId, movedEntry(entries.get(transfer.fileId), transfer, status, seq)));
    }

    // The file is marked as told even when it has no entry: a read already under way may still
    // list it, and would otherwise bring it back.
    function forget(fileId: string): void {
      told.add(fileId);
      const entries = new Map(get().entries);
      if (entries.delete(fileId)) write(entries);
    }

    function fail(failure: DmDownloadFailed): void {
      // Before the entry is written: the last failure of a batch ends it.
      if (!failure.willRetry && !failure.silent && !failure.contentRemoved) raise(failure);
      // With a retry to come the file counts as owed again, so the batch stays open.
      tell(failure, failure.willRetry ? 'queued' : 'failed');
    }

    // A failure with words of the service gets the dialog, any other a toast. The toast looks for
    // a full disk first, then for a known network failure, then falls back to the general
    // sentence. Toasts leave `hasAlerted` alone.
    function raise({ fileId, error, problemDetail }: DmDownloadFailed): void {
      const errorAlert = alertOf(problemDetail);
      if (!errorAlert) {
        const message = isDiskFull(error) ? NO_ROOM_COPY.file : (networkSentence(error) ?? DOWNLOAD_FAILED);
        showToast('error', message, { id: 'download-failed', duration: FAILURE_STANDS_MS });
        log.event('downloads.failure-toast.shown', { fileId });
      } else if (!hasAlerted) {
        hasAlerted = true;
        set({ errorAlert });
      }
    }

    const hydrate = collectRuns(async () => {
      // Not awaited, so a slow status doesn't hold back the files.
      void readStatus();
      // Emptied before the question goes out: a push that comes during the wait lands in the new
      // set. Emptying it after the answer would lose those pushes.
      told = new Set();
      const files = await downloadManager.getAllDownloads().catch(() => null);
      if (!files) return;
      // The entries are fetched after the wait, so they include what pushes wrote meanwhile.
      const read = readEntries(files, { earlier: get().entries, told, seq });
      // Moves past the numbers given to the rows: from 2, three rows take 3 to 5 and the next push
      // gets 6.
      seq = read.seq;
      write(read.entries);
    });

    /** What its failure leaves open stands as pushes have told it. */
    async function readStatus(): Promise<void> {
      const isOpen = ask();
      const { refreshRun } = get();
      const status = await downloadManager.getStatus?.().catch(() => null);
      if (!status || !isOpen()) return;
      // A push during the wait has replaced the run, and is newer than the status answer, so that
      // answer then sets only `paused`.
      const isTold = get().refreshRun !== refreshRun;
      set({ paused: status.isPaused, ...(!isTold && { refreshRun: status.refreshRun }) });
    }

    // The flag changes at once; the statuses of the single files follow with the read.
    function pause(paused: boolean): void {
      set({ paused });
      void hydrate();
    }

    /** Nothing happened when it is refused, and no push comes. */
    const order = (answer: Promise<unknown> | undefined): void => void answer?.catch(() => undefined);

    return {
      ...EMPTY,
      start() {
        if (stops) return;
        stops = [
          on('download-manager:download-started', (transfer) => tell(transfer, 'downloading')),
          on('download-manager:progress', (transfer) => tell(transfer, 'downloading')),
          on('download-manager:download-complete', (transfer) => tell(transfer, 'completed')),
          on('download-manager:download-failed', fail),
          on('download-manager:download-cancelled', ({ fileId }) => forget(fileId)),
          on('download-manager:queue-updated', hydrate),
          on('download-manager:item-deleted', hydrate),
          on('download-manager:processing-complete', hydrate),
          on('download-manager:paused', () => pause(true)),
          on('download-manager:resumed', () => pause(false)),
          on('download-manager:stock-refresh-run', ({ run }) => set({ refreshRun: run })),
        ];
        // Comes after the subscriptions, so no push can slip between the read and the listening.
        void hydrate();
      },
      dispose() {
        for (const stop of stops ?? []) stop();
        stops = null;
      },
      hydrate,
      cancelFile: (fileId) => order(downloadManager.cancelDownload?.(fileId)),
      resumeFile: (fileId) => order(downloadManager.resumeDownload?.(fileId)),
      pauseAll: () => order(downloadManager.pause?.()),
      resumeAll: () => order(downloadManager.resume?.()),
      // `hasAlerted` stays set, so closing the dialog doesn't let the same batch open another.
      dismissDownloadError: () => get().errorAlert && set({ errorAlert: null }),
    };
  });
}

type Transfer = DmTransfer & Partial<Pick<DmProgress, 'title' | 'percent'>>;

/** An entry after a push: what the push leaves out stands as it was. */
function movedEntry(
  earlier: QueueEntry | undefined,
  { fileId, productId, variantId, title, percent }: Transfer,
  status: QueueStatus,
  seq: number,
): QueueEntry {
  // Progress carries over only while the file is on its way. A push without a percent leaves a
  // download at 60 there, but a file that had failed at 60 starts again from 0.
  const before = earlier && isOwedStatus(earlier.status) ? earlier.percent : 0;
  return {
    fileId,
    status,
    percent: status === 'completed' ? 100 : clampPercent(numberOrNull(percent) ?? before),
    productId: textOrNull(productId) ?? earlier?.productId ?? null,
    variantId: textOrNull(variantId) ?? earlier?.variantId ?? null,
    title: textOrNull(title) ?? earlier?.title ?? null,
    productTitle: earlier?.productTitle ?? null,
    fileSize: earlier?.fileSize ?? null,
    seq,
  };
}
