/*
 * Compares the versions of completed stock files with the catalogue and fetches the changed ones
 * again, small files in parallel and then the others one at a time. A run goes from the catalogue
 * through a list of changes to lanes that each queue a file, wait for its end and write its new
 * version to the row. One run exists at a time; its progress is pushed as it changes and cleared
 * at the end. Failures are remembered by version, and a run that ends during a service arms a
 * check that starts the next one.
 */
import { isServiceMusicFile } from '../../../shared/files/stock-files';
import type { StockRefreshRun } from '../../../shared/ipc/downloads';
import { reasonOf } from '../../../shared/log';
import { buildStockCatalogue } from '../../../shared/store/stock-catalogue';
import type { AgainDoors } from '../doors/fetch-again';
import type { StopDoors } from '../doors/stop';
import type { Emit } from '../events';
import { stockFileName } from '../policy/disk-names';
import { isNetworkErrorMessage } from '../policy/failures';
import { type DownloadTuning, isSmallFile } from '../policy/tuning';
import type { DownloadPorts } from '../ports';
import type { QueuePass } from '../queue/queue-pass';
import type { Settlement, Waits } from '../queue/waits';
import type { RedownloadAll } from '../upkeep/redownload-all';
import type { SweepOutcome } from '../upkeep/sweep-rows';
import { type ChangedFile, changedFiles } from './changed-files';

/**
 * Replaces stock files behind the scenes, never during a service. Each plays on until its new version has landed. One that
 * can't be replaced is left as it is until the store has a newer version, or the application starts again.
 */
export interface StockMediaRefresh {
  /** Answers the files replaced; never fails. */
  refreshChangedFiles(occasion: 'launch' | 'service-ended'): Promise<readonly string[]>;
  currentRun(): StockRefreshRun | null;
  /**
   * Does nothing for a file outside the current run or one already noted, so it may be called
   * twice for the same landing.
   */
  noteLanded(fileId: string): void;
}

export interface StockRefreshParts {
  readonly emit: Emit;
  readonly again: AgainDoors;
  readonly stop: StopDoors;
  readonly redownload: RedownloadAll;
  readonly waits: Waits;
  readonly pass: QueuePass;
  readonly tuning: DownloadTuning;
}

/** How soon a replacement gives way to a service that begins. */
const WATCH_MS = 1000;
/** How often a run that a service holds back looks whether it is over. */
const SERVICE_CHECK_MS = 60_000;

type Stop = Pick<SweepOutcome, 'stoppedAt' | 'stopReason'>;

export function createStockRefresh(
  {
    files,
    feeds,
    isServiceActive,
    after,
    log,
  }: Pick<DownloadPorts, 'files' | 'feeds' | 'isServiceActive' | 'after' | 'log'>,
  { emit, again, stop, redownload, waits, pass, tuning }: StockRefreshParts,
): StockMediaRefresh {
  const { loadStock, serviceMusic } = feeds;
  const failedAt = new Map<string, number>();
  let running: Promise<readonly string[]> | null = null;
  let run: StockRefreshRun | null = null;
  let isCheckArmed = false;

  const isRepairing = () => redownload.getRedownloadStatus()?.running === true;
  // Asked before a run, before each file and at each look during a transfer, because the answer
  // can change while a run waits.
  const mayReplace = () => !isServiceActive() && !isRepairing() && !pass.isPaused;

  function publish(next: StockRefreshRun | null): void {
    run = next;
    emit('download-manager:stock-refresh-run', { run });
  }

  function noteLanded(fileId: string): void {
    if (!run || !Object.hasOwn(run.sizes, fileId) || run.landed.includes(fileId)) return;
    publish({ ...run, landed: [...run.landed, fileId] });
  }

  function noteFailed({ fileId, stamp }: ChangedFile): void {
    failedAt.set(fileId, stamp);
    if (!run || run.landed.includes(fileId)) return;
    // Without its size the file no longer counts towards what the run has to land.
    const { [fileId]: _, ...sizes } = run.sizes;
    publish({ ...run, sizes });
  }

  // At most one timer is armed, and it arms itself again while the service lasts. This is called
  // after each run, so a launch in the middle of a service, which answers an empty list, is made
  // up for later.
  function waitForService(): void {
    if (isCheckArmed || !isServiceActive()) return;
    isCheckArmed = true;
    after(SERVICE_CHECK_MS, () => {
      isCheckArmed = false;
      if (isServiceActive()) waitForService();
      else void refreshChangedFiles('service-ended');
    });
  }

  async function findChanged(occasion: string): Promise<readonly ChangedFile[]> {
    const held = files.getCompletedStockStamps();
    if (held.length === 0) return [];
    // Without a catalogue the search goes on with null, so that service music can still be
    // compared.
    const feed = await loadStock().catch((failure) => {
      log.warn('downloads.stock-refresh.catalogue-failed', { occasion, reason: reasonOf(failure) });
      return null;
    });
    const catalogue = new Map<string, unknown>(buildStockCatalogue(feed));
    if (held.some(({ fileId }) => isServiceMusicFile(fileId))) {
      await serviceMusic.load();
      // Where both sources list an id, the stock catalogue wins.
      for (const item of serviceMusic.getItems()) if (!catalogue.has(item.id)) catalogue.set(item.id, item);
    }
    // A file that failed at version 2 is passed over while the catalogue lists 2, and comes back
    // with 3.
    return changedFiles(catalogue, held).filter(({ fileId, stamp }) => failedAt.get(fileId) !== stamp);
  }

  /** "no-network" where it wasn't the file's own fault. */
  async function awaitEnd(fileId: string): Promise<Settlement | 'no-network'> {
    const outcome = await waits.next(fileId, tuning.redownloadRowTimeoutMs);
    const isOffline = outcome?.settlement === 'could-not-fetch' && isNetworkErrorMessage(outcome.reason ?? null);
    return isOffline ? 'no-network' : (outcome?.settlement ?? 'did-not-finish');
  }

  /** Puts the old copy back at once when a service begins: a transfer that hangs would take its time. */
  async function settle(fileId: string) {
    let isStopped = false;
    let callOff = after(WATCH_MS, look);
    function look(): void {
      if (mayReplace()) {
        callOff = after(WATCH_MS, look);
        return;
      }
      isStopped = true;
      stop.cancelDownload(fileId);
    }
    // `callOff` is read when the wait ends, since each look replaces it. Passing its first value
    // would leave the latest look armed after the file is done.
    const outcome = await awaitEnd(fileId).finally(() => callOff());
    // A wait that ran out can leave the transfer going, so it is called off before the file counts
    // as failed.
    if (outcome === 'did-not-finish') stop.cancelDownload(fileId);
    // A file that completed just before the cancel took hold still counts as replaced.
    return isStopped && outcome !== 'completed' ? 'stopped' : outcome;
  }

  /**
   * Answers the files replaced, and adds to `stops` why others weren't. Without a network, no file that follows could be
   * replaced either.
   */
  async function replaceAll(changed: readonly ChangedFile[], width: number, stops: Stop[]): Promise<readonly string[]> {
    const waiting = [...changed];
    const replaced: string[] = [];
    let isNetworkLost = false;

    async function replaceOne(file: ChangedFile): Promise<void> {
      const { fileId, stamp, serveEndpoint, item } = file;
      const extension = item.extension ?? 'mp4';
      const filename = stockFileName(item.title ?? fileId, extension);
      const { success } = again.startTaggedRefresh(fileId, 'silent', { serveEndpoint, filename });
      // `settle` registers its wait in this same turn, before anything asynchronous can report the
      // end.
      if (success) pass.takeQueued();
      const outcome = success ? await settle(fileId) : 'could-not-fetch';
      if (outcome !== 'completed') {
        stops.push({ stoppedAt: fileId, stopReason: outcome === 'no-network' ? 'could-not-fetch' : outcome });
      }
      if (outcome === 'completed') {
        const fileSize = item.bytes === null ? {} : { fileSize: item.bytes };
        // The version is written after the file has landed. A run cut short before this leaves the
        // old version in the row, and the next search finds the file changed again.
        files.update(fileId, { stockUpdatedAt: stamp, extension, ...fileSize });
        noteLanded(fileId);
        replaced.push(fileId);
      } else if (outcome === 'no-network') isNetworkLost = true;
      else if (outcome !== 'stopped') noteFailed(file);
    }

    async function runLane(): Promise<void> {
      for (let next = waiting.shift(); next; next = waiting.shift()) {
        // The file just taken isn't started. Nothing is noted against it, so a later run can pick
        // it up.
        if (isNetworkLost || !mayReplace()) {
          stops.push({ stoppedAt: null, stopReason: 'stopped' });
          return;
        }
        await replaceOne(next);
      }
    }

    // With a width of 4 and three files, the fourth lane finds the list empty and ends at once.
    await Promise.all(Array.from({ length: width }, runLane));
    return replaced;
  }

  async function replaceChanged(occasion: string): Promise<readonly string[]> {
    if (!mayReplace()) return [];
    const changed = await findChanged(occasion);
    if (changed.length === 0) return [];
    publish({ sizes: Object.fromEntries(changed.map(({ fileId, item }) => [fileId, item.bytes ?? 0])), landed: [] });
    const isSmall = ({ item }: ChangedFile) => isSmallFile(item.bytes, tuning);
    const stops: Stop[] = [];
    // The spreads are evaluated in order, so the larger files start after the last small one has
    // ended.
    const replaced = [
      ...(await replaceAll(changed.filter(isSmall), tuning.maxConcurrentSmall, stops)),
      ...(await replaceAll(
        changed.filter((file) => !isSmall(file)),
        1,
        stops,
      )),
    ];
    log.event('downloads.stock-refresh.finished', {
      occasion,
      changed: changed.length,
      replaced: replaced.length,
      ...(stops[0] ?? { stoppedAt: null, stopReason: null }),
    });
    return replaced;
  }

  function refreshChangedFiles(occasion: 'launch' | 'service-ended'): Promise<readonly string[]> {
    // A call during a run joins it, and its own occasion is dropped.
    running ??= replaceChanged(occasion)
      .catch((failure) => {
        log.warn('downloads.stock-refresh.failed', { occasion, reason: reasonOf(failure) });
        return [];
      })
      .finally(() => {
        running = null;
        if (run) publish(null);
        waitForService();
      });
    return running;
  }

  return { refreshChangedFiles, currentRun: () => run, noteLanded };
}
