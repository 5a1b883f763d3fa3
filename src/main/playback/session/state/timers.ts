import type { Timers } from '../ports/session-ports';

/** The session's own timers: the only place that arms one, and at most one of a name. */
export interface SessionTimers {
  /** Replaces a timer of the same name. */
  after(name: TimerName, ms: number, run: () => void): void;
  every(name: TimerName, ms: number, run: () => void): void;
  stop(name: TimerName): void;
  isArmed(name: TimerName): boolean;
}

/** The slide's clock, a crossfade's landing, Fade to pause, a state push that waits, and the two waits of stopping. */
export type TimerName = 'tick' | 'landing' | 'fade-to-pause' | 'push' | 'end-fade' | 'stop-settle';

export function createSessionTimers(timers: Timers): SessionTimers {
  const armed = new Map<TimerName, () => void>();

  function stop(name: TimerName): void {
    armed.get(name)?.();
    armed.delete(name);
  }

  return {
    after(name, ms, run) {
      stop(name);
      armed.set(
        name,
        timers.after(ms, () => {
          armed.delete(name);
          run();
        }),
      );
    },
    every(name, ms, run) {
      stop(name);
      armed.set(name, timers.every(ms, run));
    },
    stop,
    isArmed: (name) => armed.has(name),
  };
}
