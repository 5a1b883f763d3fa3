import type { Timers } from '../session/ports/session-ports';

export interface FakeTime {
  readonly clock: () => number;
  readonly timers: Timers;
  /** Runs on while the process under test is busy. */
  readonly otherProcess: OtherProcess;
  /** Lets time pass, running each timer at its own moment. */
  pass(ms: number): void;
  /** The process under test does nothing for so long: what is due meanwhile comes late, its timers before its messages. */
  stall(ms: number): void;
  /** The whole computer does nothing for so long. */
  sleep(ms: number): void;
}

export interface OtherProcess {
  readonly timers: Timers;
  /** Hands something to the process under test. */
  send(run: () => void): void;
}

interface Due {
  atMs: number;
  readonly everyMs: number | null;
  readonly run: () => void;
}

export function createFakeTime(startMs = 1_000_000): FakeTime {
  let nowMs = startMs;
  const own = new Set<Due>();
  const messages = new Set<Due>();
  const others = new Set<Due>();

  const timersOf = (armed: Set<Due>): Timers => ({
    after: (ms, run) => arm(armed, { atMs: nowMs + ms, everyMs: null, run }),
    every: (ms, run) => arm(armed, { atMs: nowMs + ms, everyMs: ms, run }),
  });

  function runUntil(untilMs: number, queues: readonly Set<Due>[]): void {
    for (let due = nextOf(queues); due && due.atMs <= untilMs; due = nextOf(queues)) {
      nowMs = Math.max(nowMs, due.atMs);
      if (due.everyMs !== null) due.atMs = nowMs + due.everyMs;
      else for (const queue of queues) queue.delete(due);
      due.run();
    }
    nowMs = untilMs;
  }

  const runsAtMs = ({ atMs }: Due) => Math.max(nowMs, atMs);

  /** Of what is overdue, that of the first queue comes first. */
  function nextOf(queues: readonly Set<Due>[]): Due | null {
    let next: Due | null = null;
    for (const queue of queues) {
      const first = earliestOf(queue);
      if (first && (!next || runsAtMs(first) < runsAtMs(next))) next = first;
    }
    return next;
  }

  return {
    clock: () => nowMs,
    timers: timersOf(own),
    otherProcess: {
      timers: timersOf(others),
      send: (run) => void arm(messages, { atMs: nowMs, everyMs: null, run }),
    },
    pass: (ms) => runUntil(nowMs + ms, [own, messages, others]),
    stall: (ms) => runUntil(nowMs + ms, [others]),
    sleep: (ms) => runUntil(nowMs + ms, []),
  };
}

function arm(queue: Set<Due>, due: Due): () => void {
  queue.add(due);
  return () => queue.delete(due);
}

function earliestOf(queue: Iterable<Due>): Due | null {
  let earliest: Due | null = null;
  for (const due of queue) if (!earliest || due.atMs < earliest.atMs) earliest = due;
  return earliest;
}
