import { type Log, reasonOf } from '../../../../../shared/log';
import type { PlaybackReportRepository, UnsentEvent } from '../../../../db/playback/playback-report-repository';
import type { Timers } from '../../../session/ports/session-ports';
import type { SendOutcome, SendReports } from './report-sender';

/** Brings the stored reports to the service, from the start on and every ten minutes. */
export interface ReportPosting {
  /**
   * Posts what is stored by now; done once that was tried. A post that runs already takes it along: no report is sent
   * twice.
   */
  post(): Promise<void>;
  /** No more by itself. */
  stop(): void;
}

export type PostedReports = Pick<PlaybackReportRepository, 'getUnsent' | 'markSent' | 'markRejected'>;

export interface PostingPorts {
  readonly stored: PostedReports;
  readonly send: SendReports;
  readonly timers: Timers;
  /** The time of day, in milliseconds since 1970. */
  readonly now: () => number;
  readonly log: Log;
}

const POSTED_EVERY_MS = 600_000;
/** Against a database that takes no mark. */
const MOST_BATCHES = 50;

export function createReportPosting({ stored, send, timers, now, log }: PostingPorts): ReportPosting {
  let running: Promise<void> | null = null;
  const stopTimer = timers.every(POSTED_EVERY_MS, post);
  // The sign-in is read back only after all modules are made.
  timers.after(0, post);

  function post(): Promise<void> {
    running ??= postAll();
    return running;
  }

  async function postAll(): Promise<void> {
    // What ends it below must come after `running` is set.
    await Promise.resolve();
    try {
      for (let batches = 0; ; batches += 1) {
        const rows = stored.getUnsent();
        if (rows.length === 0) return;
        if (batches === MOST_BATCHES) return log.warn('playback.reporting.drain-capped', { passes: batches });
        const outcome = await postBatch(rows);
        if (outcome.kind !== 'sent') return tellFailure(outcome, rows.length);
      }
    } catch (failure) {
      tellFailure({ kind: 'failed', reason: reasonOf(failure) }, 0);
    } finally {
      running = null;
    }
  }

  async function postBatch(rows: readonly UnsentEvent[]): Promise<SendOutcome> {
    const refused: UnsentEvent[] = [];
    try {
      return await postParts(rows, refused);
    } finally {
      if (refused.length > 0) {
        stored.markRejected(refused.map(({ id }) => id));
        log.warn('playback.reporting.batch-rejected', { count: refused.length });
      }
    }
  }

  /** One unknown serve id has its whole batch refused: that goes out again in halves, until only its own reports are left. */
  async function postParts(rows: readonly UnsentEvent[], refused: UnsentEvent[]): Promise<SendOutcome> {
    const outcome = await send(rows);
    if (outcome.kind === 'sent') {
      stored.markSent(
        rows.map(({ id }) => id),
        Math.floor(now() / 1000),
      );
    }
    if (outcome.kind !== 'refused') return outcome;
    if (rows.every(({ serveId }) => serveId === rows[0]?.serveId)) {
      refused.push(...rows);
      return { kind: 'sent' };
    }
    const half = Math.ceil(rows.length / 2);
    const first = await postParts(rows.slice(0, half), refused);
    return first.kind === 'sent' ? postParts(rows.slice(half), refused) : first;
  }

  function tellFailure(outcome: SendOutcome, count: number): void {
    if (outcome.kind === 'session-expired') {
      stopTimer();
      log.warn('playback.reporting.batch-halted', { reason: outcome.kind, count });
    } else if (outcome.kind === 'failed') {
      log.warn('playback.reporting.batch-failed', { count, reason: outcome.reason });
    }
  }

  return { post, stop: stopTimer };
}
