import type { ArmTimer } from './http-client';

export interface IdleWatchdog {
  /** Starts the countdown, anew when it already runs. */
  reset(): void;
  clear(): void;
}

/** Tells once when nothing has happened for too long. */
export function createIdleWatchdog(after: ArmTimer, timeoutMs: number, onIdle: () => void): IdleWatchdog {
  let stop: (() => void) | null = null;
  function clear(): void {
    stop?.();
    stop = null;
  }
  return {
    reset() {
      clear();
      stop = after(timeoutMs, () => {
        stop = null;
        onIdle();
      });
    },
    clear,
  };
}
