/** Counts the seconds that a slide without media has played; while it is paused, no time passes. */
export interface ElapsedClock {
  readonly running: boolean;
  readonly currentSec: number;
  /** Runs from `atSec`, also when it runs already. */
  start(atSec?: number): void;
  pause(): void;
  resume(): void;
}

/** `now` is in milliseconds, and no change of the system's clock may move it. */
export function createElapsedClock(now: () => number = () => performance.now()): ElapsedClock {
  let anchorSec = 0;
  let startedAtMs: number | null = null;

  const currentSec = () => (startedAtMs === null ? anchorSec : anchorSec + (now() - startedAtMs) / 1000);

  return {
    get running() {
      return startedAtMs !== null;
    },
    get currentSec() {
      return currentSec();
    },
    start(atSec = 0) {
      anchorSec = Math.max(0, atSec);
      startedAtMs = now();
    },
    pause() {
      anchorSec = currentSec();
      startedAtMs = null;
    },
    resume() {
      startedAtMs ??= now();
    },
  };
}
