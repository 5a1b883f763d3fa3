import type { CloudProgress } from '../../../shared/ipc/cloud-sync';

export type TellProgress = (progress: CloudProgress) => void;

/** Keeps a count of bytes from being told more often than anybody can read it. */
export interface ThrottledProgress {
  /** Told only when nothing was for a while. */
  readonly tick: TellProgress;
  /** Always told: a stage, or a file that begins or ends. */
  readonly flush: TellProgress;
}

const AT_MOST_EVERY_MS = 150;

export function createThrottledProgress(tell: TellProgress, nowMs: () => number): ThrottledProgress {
  let toldMs = 0;
  function flush(progress: CloudProgress): void {
    toldMs = nowMs();
    tell(progress);
  }
  return {
    flush,
    tick(progress) {
      if (nowMs() - toldMs >= AT_MOST_EVERY_MS) flush(progress);
    },
  };
}
