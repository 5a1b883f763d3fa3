import { reasonOf } from '../../../shared/log';
import type { FileRow } from '../../db/schema';
import type { KindOf } from '../held/row-kind';
import type { DownloadPorts } from '../ports';

/** Measures how long the downloaded media are. */
export interface DurationBackfill {
  /** Answers whether the length could be told; never fails. It is stored a moment later, with those of other files. */
  extractDuration(fileId: string, path: string): Promise<boolean>;
  /** Measures what earlier releases left unmeasured, some files a launch. */
  backfill(): Promise<{ readonly probed: number; readonly backfilled: number; readonly deferred: number }>;
  /** Has the backfill run once the launch is long over. */
  scheduleAfterLaunch(): void;
}

const START_DELAY_MS = 30_000;
/** Each write holds up the whole process. What a quit loses meanwhile is measured again by the next launch. */
const STORE_DELAY_MS = 1000;
/** Each file costs a program of its own, on a computer that may be about to run a service. */
const MAX_PER_LAUNCH = 25;

export function createDurationBackfill(
  ports: Pick<DownloadPorts, 'files' | 'transact' | 'disk' | 'probe' | 'isServiceActive' | 'after' | 'log'>,
  { kindOf }: { readonly kindOf: KindOf },
): DurationBackfill {
  const { files, transact, disk, probe, isServiceActive, after, log } = ports;
  const measured = new Map<string, number>();

  function storeLater(fileId: string, durationSeconds: number): void {
    if (measured.size === 0) after(STORE_DELAY_MS, storeMeasured);
    measured.set(fileId, durationSeconds);
  }

  function storeMeasured(): void {
    const all = [...measured];
    measured.clear();
    try {
      transact(() => {
        for (const [fileId, durationSeconds] of all) files.update(fileId, { durationSeconds });
      });
    } catch (failure) {
      log.warn('downloads.duration-backfill.failed', { reason: reasonOf(failure) });
    }
  }

  async function extractDuration(fileId: string, path: string): Promise<boolean> {
    try {
      if (files.getById(fileId)?.mediaType === 'image') return false;
      const durationSeconds = await probe.duration(path);
      if (durationSeconds === null) log.warn('downloads.duration.probe-failed', { fileId });
      else storeLater(fileId, durationSeconds);
      return durationSeconds !== null;
    } catch (failure) {
      log.warn('downloads.duration-backfill.probe-failed', { fileId, reason: reasonOf(failure) });
      return false;
    }
  }

  const isUnmeasured = (row: FileRow): row is FileRow & { localPath: string } =>
    !((row.durationSeconds ?? 0) > 0) &&
    row.accessType !== 'user_media' &&
    row.mediaType !== 'image' &&
    !kindOf(row).isFolder &&
    Boolean(row.localPath && disk.exists(row.localPath));

  async function backfill() {
    if (isServiceActive()) {
      log.event('downloads.duration-backfill.deferred-playing', {});
      return { probed: 0, backfilled: 0, deferred: 0 };
    }
    const unmeasured = files
      .getByStatus('completed')
      .filter(isUnmeasured)
      .sort((a, b) => (a.createdAt ?? 0) - (b.createdAt ?? 0));
    let probed = 0;
    let backfilled = 0;
    for (const { fileId, localPath } of unmeasured.slice(0, MAX_PER_LAUNCH)) {
      if (isServiceActive()) break;
      probed += 1;
      if (await extractDuration(fileId, localPath)) backfilled += 1;
    }
    const counts = { probed, backfilled, deferred: unmeasured.length - probed };
    log.event('downloads.duration-backfill.complete', counts);
    return counts;
  }

  return {
    extractDuration,
    backfill,
    scheduleAfterLaunch: () =>
      void after(START_DELAY_MS, () => {
        backfill().catch((failure) => log.warn('downloads.duration-backfill.failed', { reason: reasonOf(failure) }));
      }),
  };
}
