import type { FileRow } from '../../db/schema';
import type { Emit } from '../events';
import { type DownloadTuning, mayStartTransfer } from '../policy/tuning';
import type { DownloadPorts } from '../ports';
import type { Attempts } from './attempt/attempts';
import { tellQueue } from './tell';

/** Chooses what is fetched next. The queue itself is the pending rows. */
export interface QueuePass {
  /** Starts as many files as may run at once; none while the queue is paused. */
  processQueue(): void;
  /** Rows have come into the queue: the windows are told, and it goes on. */
  takeQueued(): void;
  /** The file has failed and waits a while; others go on. */
  retryLater(fileId: string): void;
  /** The file is asked for anew, and waits for no earlier failure. */
  forgetFailure(fileId: string): void;
  /** Something is being fetched, or will be by itself. */
  readonly isProcessing: boolean;
  isPaused: boolean;
}

export interface QueuePassParts {
  readonly emit: Emit;
  readonly attempts: Attempts;
  readonly tuning: DownloadTuning;
  /** Its attempt counts as running when this answers. */
  fetch(row: FileRow): void;
}

export function createQueuePass(
  { files, after }: Pick<DownloadPorts, 'files' | 'after'>,
  { emit, attempts, tuning, fetch }: QueuePassParts,
): QueuePass {
  const failed = new Map<string, () => void>();
  const isBusy = () => attempts.fileIds().length > 0 || failed.size > 0;

  function forgetFailure(fileId: string): void {
    failed.get(fileId)?.();
    failed.delete(fileId);
  }

  const pass: QueuePass = {
    isPaused: false,
    get isProcessing() {
      return !pass.isPaused && isBusy();
    },
    processQueue() {
      while (!pass.isPaused) {
        const next = files.getNextPending([...attempts.fileIds(), ...failed.keys()]);
        if (!next || !mayStartTransfer(attempts.transferring().length, next.fileSize, tuning)) break;
        fetch(next);
      }
      if (!pass.isPaused && !isBusy()) emit('download-manager:processing-complete', { stats: files.getStats() });
    },
    takeQueued() {
      tellQueue(emit, files);
      pass.processQueue();
    },
    retryLater(fileId) {
      forgetFailure(fileId);
      const ready = () => {
        failed.delete(fileId);
        pass.processQueue();
      };
      failed.set(fileId, after(tuning.retryDelayMs, ready));
    },
    forgetFailure,
  };
  return pass;
}
