import { isServiceMusicFile } from '../../../shared/files/stock-files';
import type { StockRefreshRun } from '../../../shared/ipc/downloads';
import { type Log, reasonOf } from '../../../shared/log';
import { buildStockCatalogue } from '../../../shared/store/stock-catalogue';
import type { FileRepository } from '../../db/files/file-repository';
import type { StockMediaRefresh, StockRefreshSteps } from '../parts';
import { stockFileName } from '../policy/disk-names';
import type { DownloadPorts } from '../ports';
import { type ChangedFile, changedFiles } from './changed-files';

export interface StockRefreshPorts extends Pick<DownloadPorts, 'after' | 'isServiceActive'> {
  readonly files: Pick<FileRepository, 'getCompletedStockStamps' | 'update'>;
  /** The feed of the stock library; null where the brand has none. */
  loadStock(): Promise<unknown>;
  readonly serviceMusic: { load(): Promise<unknown>; getItems(): readonly { readonly id: string }[] };
  readonly log: Log;
}

/** How soon a replacement gives way to a service that begins. */
const WATCH_MS = 1000;
/** How often a run that a service holds back looks whether it is over. */
const SERVICE_CHECK_MS = 60_000;

/**
 * Replaces stock files behind the scenes, never during a service. Each plays on until its new version has landed. One that
 * can't be replaced is left as it is until the store has a newer version, or the application starts again.
 */
export function createStockRefresh(ports: StockRefreshPorts, steps: StockRefreshSteps): StockMediaRefresh {
  const { files, loadStock, serviceMusic, isServiceActive, after, log } = ports;
  const failedAt = new Map<string, number>();
  let running: Promise<readonly string[]> | null = null;
  let run: StockRefreshRun | null = null;
  let isCheckArmed = false;

  const mayReplace = () => !isServiceActive() && !steps.isRepairing() && !steps.isQueuePaused();

  function publish(next: StockRefreshRun | null): void {
    run = next;
    steps.onRunChanged(next);
  }

  function noteLanded(fileId: string): void {
    if (!run || !Object.hasOwn(run.sizes, fileId) || run.landed.includes(fileId)) return;
    publish({ ...run, landed: [...run.landed, fileId] });
  }

  function noteFailed({ fileId, stamp }: ChangedFile): void {
    failedAt.set(fileId, stamp);
    if (!run || run.landed.includes(fileId)) return;
    const { [fileId]: _, ...sizes } = run.sizes;
    publish({ ...run, sizes });
  }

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
    const feed = await loadStock().catch((failure) => {
      log.warn('downloads.stock-refresh.catalogue-failed', { occasion, reason: reasonOf(failure) });
      return null;
    });
    const catalogue = new Map<string, unknown>(buildStockCatalogue(feed));
    if (held.some(({ fileId }) => isServiceMusicFile(fileId))) {
      await serviceMusic.load();
      for (const item of serviceMusic.getItems()) if (!catalogue.has(item.id)) catalogue.set(item.id, item);
    }
    return changedFiles(catalogue, held).filter(({ fileId, stamp }) => failedAt.get(fileId) !== stamp);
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
      steps.cancel(fileId);
    }
    const outcome = await steps.settle(fileId).finally(() => callOff());
    if (outcome === 'did-not-finish') steps.cancel(fileId);
    return isStopped && outcome !== 'completed' ? 'stopped' : outcome;
  }

  /** Answers the files replaced. Without a network, no file that follows could be replaced either. */
  async function replaceAll(changed: readonly ChangedFile[], width: number): Promise<readonly string[]> {
    const waiting = [...changed];
    const replaced: string[] = [];
    let isNetworkLost = false;

    async function replaceOne(file: ChangedFile): Promise<void> {
      const { fileId, stamp, serveEndpoint, item } = file;
      const extension = item.extension ?? 'mp4';
      const filename = stockFileName(item.title ?? fileId, extension);
      const outcome = steps.refresh(fileId, { serveEndpoint, filename }) ? await settle(fileId) : 'could-not-fetch';
      if (outcome === 'completed') {
        const fileSize = item.bytes === null ? {} : { fileSize: item.bytes };
        files.update(fileId, { stockUpdatedAt: stamp, extension, ...fileSize });
        noteLanded(fileId);
        replaced.push(fileId);
      } else if (outcome === 'no-network') isNetworkLost = true;
      else if (outcome !== 'stopped') noteFailed(file);
    }

    async function runLane(): Promise<void> {
      for (let next = waiting.shift(); next; next = waiting.shift()) {
        if (isNetworkLost || !mayReplace()) return;
        await replaceOne(next);
      }
    }

    await Promise.all(Array.from({ length: width }, runLane));
    return replaced;
  }

  async function replaceChanged(occasion: string): Promise<readonly string[]> {
    if (!mayReplace()) return [];
    const changed = await findChanged(occasion);
    if (changed.length === 0) return [];
    publish({ sizes: Object.fromEntries(changed.map(({ fileId, item }) => [fileId, item.bytes ?? 0])), landed: [] });
    const isSmall = ({ item }: ChangedFile) => steps.isSmallFile(item.bytes);
    const replaced = [
      ...(await replaceAll(changed.filter(isSmall), steps.width)),
      ...(await replaceAll(
        changed.filter((file) => !isSmall(file)),
        1,
      )),
    ];
    log.event('downloads.stock-refresh.finished', { occasion, changed: changed.length, replaced: replaced.length });
    return replaced;
  }

  function refreshChangedFiles(occasion: 'launch' | 'service-ended'): Promise<readonly string[]> {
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
