import type { Timers } from '../session/ports/session-ports';

export interface FakeTime {
  readonly clock: () => number;
  readonly timers: Timers;
  /** Lets time pass, running each timer at its own moment. */
  pass(ms: number): void;
}

interface Due {
  atMs: number;
  readonly everyMs: number | null;
  readonly run: () => void;
}

export function createFakeTime(startMs = 1_000_000): FakeTime {
  let nowMs = startMs;
  const armed = new Set<Due>();

  function arm(due: Due): () => void {
    armed.add(due);
    return () => armed.delete(due);
  }

  function nextUntil(untilMs: number): Due | null {
    let next: Due | null = null;
    for (const due of armed) if (due.atMs <= untilMs && (!next || due.atMs < next.atMs)) next = due;
    return next;
  }

  return {
    clock: () => nowMs,
    timers: {
      after: (ms, run) => arm({ atMs: nowMs + ms, everyMs: null, run }),
      every: (ms, run) => arm({ atMs: nowMs + ms, everyMs: ms, run }),
    },
    pass(ms) {
      const untilMs = nowMs + ms;
      for (let due = nextUntil(untilMs); due; due = nextUntil(untilMs)) {
        nowMs = due.atMs;
        if (due.everyMs === null) armed.delete(due);
        else due.atMs += due.everyMs;
        due.run();
      }
      nowMs = untilMs;
    },
  };
}
