/*
 * Runs one redownload at a time over the completed files whose access type isn't `user_media`, and
 * keeps its progress in one shared `run` record. A start replaces that record and leaves the sweep
 * going in the background; the sweep's callbacks count into it, while status reads copy it. A stop
 * only sets a flag there, which the sweep reads between files. Once finished, the record stays
 * readable until the next start.
 */
import type { RedownloadStart, RedownloadStatus, StoreDownloadSummary } from '../../../shared/ipc/settings';
import { reasonOf } from '../../../shared/log';
import type { FileRow } from '../../db/schema';
import type { AgainDoors } from '../doors/fetch-again';
import type { KeptCopies } from '../held/kept-copies';
import { loggedAccessType } from '../policy/row-rules';
import type { DownloadTuning } from '../policy/tuning';
import type { DownloadPorts } from '../ports';
import type { Waits } from '../queue/waits';
import { sweepRows } from './sweep-rows';

/** Fetches everything that the store served once more, a file at a time; each plays on until its new copy is here. */
export interface RedownloadAll {
  getStoreDownloadSummary(): StoreDownloadSummary;
  /** Answers before the first file is fetched. */
  redownloadAllContent(): RedownloadStart;
  /** The last run since the application started. */
  getRedownloadStatus(): RedownloadStatus | null;
  /** The file that is being fetched still lands. */
  stopRedownloadAll(): { readonly stopping: boolean };
}

export interface RedownloadParts {
  readonly kept: KeptCopies;
  readonly again: AgainDoors;
  readonly waits: Waits;
  readonly tuning: DownloadTuning;
}

/**
 * `running` is left out because it is derived from `finished` when the status is read.
 */
type Run = { -readonly [Fact in keyof Omit<RedownloadStatus, 'running'>]: RedownloadStatus[Fact] } & {
  stopRequested: boolean;
};

export function createRedownloadAll(
  { files, log }: Pick<DownloadPorts, 'files' | 'log'>,
  { kept, again, waits, tuning }: RedownloadParts,
): RedownloadAll {
  let run: Run | null = null;

  // A row without an access type passes too, and is counted under `store` in the summary.
  const storeDownloads = () => files.getCompleted().filter(({ accessType }) => accessType !== 'user_media');

  async function sweep(current: Run, fileIds: readonly string[]): Promise<void> {
    try {
      const { stoppedAt, stopReason } = await sweepRows(fileIds, {
        shouldStop: () => current.stopRequested,
        refresh: (fileId) => again.refreshDownload(fileId).success,
        // A wait that gives nothing counts as `did-not-finish`, the one failure after which the
        // sweep doesn't roll back, since the fetch may still land.
        settle: async (fileId) =>
          (await waits.next(fileId, tuning.redownloadRowTimeoutMs))?.settlement ?? 'did-not-finish',
        rollBack: (fileId) => void kept.restoreIfIntact(fileId, true),
        onRowStarted() {
          current.started += 1;
        },
        onRowSettled(_, settlement) {
          if (settlement === 'completed') current.refreshed += 1;
        },
      });
      Object.assign(current, { stoppedAt, stopReason });
      const failed = stopReason === 'could-not-fetch' ? 1 : 0;
      log.event('downloads.redownload-all.finished', { refreshed: current.refreshed, failed, stopReason });
    } catch (failure) {
      // When the sweep itself throws, `stoppedAt` stays null, as no outcome was assigned.
      current.stopReason = 'did-not-finish';
      log.error('downloads.redownload-all.crashed', { message: reasonOf(failure) });
    }
    // Set after a crash as well, or each later start would be refused as already running.
    current.finished = true;
  }

  return {
    getStoreDownloadSummary() {
      const rows = storeDownloads();
      return { ...totalOf(rows), byAccessType: countsBy(rows, ({ accessType }) => accessType ?? 'store', totalsOf) };
    },
    redownloadAllContent() {
      if (run && !run.finished) return { started: false, refusal: 'already-running' };
      const rows = storeDownloads();
      const total = rows.length;
      run = {
        total,
        started: 0,
        refreshed: 0,
        stoppedAt: null,
        stopReason: null,
        finished: false,
        stopRequested: false,
      };
      const byAccessType = countsBy(
        rows,
        (row) => loggedAccessType(row) ?? 'free',
        ({ length }) => length,
      );
      log.event('downloads.redownload-all.started', { total, sequential: total, byAccessType });
      // Not awaited, as `sweep` catches what goes wrong with the rows. It runs up to its first
      // wait at once, so the first file has already been asked for when the answer goes out.
      void sweep(
        run,
        rows.map(({ fileId }) => fileId),
      );
      return { started: true, total };
    },
    getRedownloadStatus() {
      if (!run) return null;
      const { stopRequested, ...status } = run;
      return { ...status, running: !status.finished };
    },
    stopRedownloadAll() {
      if (!run || run.finished) return { stopping: false };
      // A request during the last file changes nothing: with no file left to take, the reason
      // stays null if that one completes.
      run.stopRequested = true;
      log.event('downloads.redownload-all.stop-requested', { started: run.started });
      return { stopping: true };
    },
  };
}

/**
 * A row without a size adds 0.
 */
const bytesOf = (rows: readonly FileRow[]): number => rows.reduce((sum, { fileSize }) => sum + (fileSize ?? 0), 0);
const totalOf = (rows: readonly FileRow[]) => ({ total: rows.length, totalBytes: bytesOf(rows) });
const totalsOf = (rows: readonly FileRow[]) => ({ count: rows.length, bytes: bytesOf(rows) });

function countsBy<Counted>(
  rows: readonly FileRow[],
  keyOf: (row: FileRow) => string,
  count: (rows: readonly FileRow[]) => Counted,
): Record<string, Counted> {
  // In the summary, rows with the access types null, `store` and null share the single key
  // `store`; no rows give an empty object.
  const keys = [...new Set(rows.map(keyOf))];
  return Object.fromEntries(keys.map((key) => [key, count(rows.filter((row) => keyOf(row) === key))]));
}
