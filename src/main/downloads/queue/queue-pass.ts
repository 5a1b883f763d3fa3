import type { FileRow } from '../../db/schema';
import { type DownloadTuning, mayStartTransfer } from '../policy/tuning';
import type { DownloadPorts } from '../ports';
import type { Attempts } from './attempt/attempts';

/** Chooses what is fetched next. The queue itself is the pending rows. */
export interface QueuePass {
  /** Starts as many files as may run at once; none while the queue is paused. */
  processQueue(): void;
  /** The file has failed and waits a while; others go on. */
  retryLater(fileId: string): void;
  /** The file is asked for anew, and waits for no earlier failure. */
  forgetFailure(fileId: string): void;
  /** Something is being fetched, or will be by itself. */
  readonly isProcessing: boolean;
  isPaused: boolean;
}

export interface QueuePassPorts extends Pick<DownloadPorts, 'files' | 'after'> {
  readonly attempts: Attempts;
  readonly tuning: DownloadTuning;
  /** Its attempt counts as running when this answers. */
  fetch(row: FileRow): void;
  onIdle(): void;
}

export function createQueuePass({ files, after, attempts, tuning, fetch, onIdle }: QueuePassPorts): QueuePass {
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
      if (!pass.isPaused && !isBusy()) onIdle();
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
