import { type Log, reasonOf } from '../../../../shared/log';
import type { NewPlaybackEvent } from '../../../db/playback/playback-report-repository';
import type { Timers } from '../../session/ports/session-ports';

/**
 * Reports on their way to the database. A disk takes its time and another program may hold the database, while a service
 * has to go on: they are stored together a moment later, and kept here until they are.
 */
export interface ReportQueue {
  add(event: NewPlaybackEvent): void;
  /** Stores now what waits. */
  store(): void;
}

/** All of them or none; it throws at once when the database is held. */
export type StoreReports = (events: readonly NewPlaybackEvent[]) => void;

const STORED_AFTER_MS = 1000;
const TRIED_AGAIN_AFTER_MS = 10_000;

export function createReportQueue({
  store,
  timers,
  log,
}: {
  readonly store: StoreReports;
  readonly timers: Pick<Timers, 'after'>;
  readonly log: Log;
}): ReportQueue {
  let waiting: NewPlaybackEvent[] = [];
  let stopTimer: (() => void) | null = null;

  function storeLater(ms: number): void {
    stopTimer?.();
    stopTimer = timers.after(ms, storeNow);
  }

  function storeNow(): void {
    stopTimer?.();
    stopTimer = null;
    if (waiting.length === 0) return;
    try {
      store(waiting);
      waiting = [];
    } catch (failure) {
      log.warn('playback.reporting.store-failed', { count: waiting.length, reason: reasonOf(failure) });
      storeLater(TRIED_AGAIN_AFTER_MS);
    }
  }

  return {
    add(event) {
      waiting.push(event);
      if (!stopTimer) storeLater(STORED_AFTER_MS);
    },
    store: storeNow,
  };
}
