import { join } from 'node:path';
import { isServiceMusicFile } from '../../shared/files/stock-files';
import type { FileDecoration } from '../../shared/ipc/downloads';
import { type AgainDoors, createAgainDoors } from './doors/fetch-again';
import { createQueueAgain } from './doors/queue-again';
import { createItemDoors, type ItemDoors } from './doors/queue-item';
import { createStockDoor } from './doors/queue-stock';
import { createRemoveDoors, type RemoveDoors } from './doors/remove';
import { createFailureReport, type ReportPermanentFailure } from './doors/report-failure';
import { createStopDoors, type StopDoors } from './doors/stop';
import { createDownloadEvents, type OnEvent } from './events';
import { createHeldDisk } from './held/held-disk';
import { createKeptCopies } from './held/kept-copies';
import { createPlaces } from './held/places';
import type { DownloadParts, FileAliasService, PreviewCache, RowKind, Settlement, StockMediaRefresh } from './parts';
import { isNetworkErrorMessage } from './policy/failures';
import { batchAccessType, isSongPackRow } from './policy/row-rules';
import { DOWNLOAD_DEFAULTS, type DownloadTuning, isSmallFile } from './policy/tuning';
import type { DownloadPorts } from './ports';
import { createAttempts } from './queue/attempt/attempts';
import { createAddressFinder } from './queue/attempt/find-address';
import { createReplacementFollower } from './queue/attempt/follow-replacement';
import { createItemFacts } from './queue/attempt/item-facts';
import { createOutcomes, type Outcomes } from './queue/attempt/outcomes';
import { createPlainFiles } from './queue/attempt/plain-files';
import { createAttemptRunner } from './queue/attempt/run-attempt';
import { createTransfers } from './queue/attempt/transfers';
import { createDownloadReports } from './queue/download-reports';
import { createOrigins } from './queue/origins';
import { createQueuePass } from './queue/queue-pass';
import { tellQueue } from './queue/tell';
import { createWaits } from './queue/waits';
import { createStatusReads, type StatusReads } from './reads/status-reads';
import { createDurationBackfill } from './upkeep/durations';
import { createLaunch } from './upkeep/launch';
import { createRedownloadAll, type RedownloadAll } from './upkeep/redownload-all';

/** Everything that this computer fetches from the store and holds of it. The `files` rows are the queue and the record. */
export interface DownloadManager
  extends ItemDoors,
    Omit<AgainDoors, 'startTaggedRefresh'>,
    StopDoors,
    RemoveDoors,
    StatusReads,
    RedownloadAll,
    Pick<PreviewCache, 'deleteCorruptPreview'> {
  /** Takes up what the last run left; settles once all that is here has been looked over. */
  start(): Promise<void>;
  /** For a quit: what is being fetched is left as it stands, and taken up at the next launch. */
  leave(): void;
  queueStockDownload: ReturnType<typeof createStockDoor>;
  /** Answers once the file is here; rejects when it can't be fetched, or takes longer than that. */
  waitForDownload(fileId: string, timeoutMs?: number): Promise<{ readonly success: true; readonly fileId: string }>;
  readonly reportPermanentFailure: ReportPermanentFailure;
  readonly aliases: FileAliasService;
  readonly refreshChangedStockMedia: StockMediaRefresh['refreshChangedFiles'];
  cleanupOrphanedPreviews(maxAgeDays?: number): ReturnType<PreviewCache['cleanupOrphanedPreviews']>;
  getDecorations(fileIds: readonly string[]): readonly FileDecoration[];
  /** Notes who asked for files. */
  logQueueRequest(door: QueueDoor, fileIds: readonly string[]): void;
  /** The copy that plays while a file is fetched again. */
  keptCopy(fileId: string): string | null;
  readonly onEvent: OnEvent;
  onFileComplete(handler: (fileId: string, landing: { readonly replacedHeldCopy: boolean }) => void): () => void;
  /** Hears the tracks of service music alone. */
  onServiceFileComplete(handler: (fileId: string) => void): () => void;
}

export type QueueDoor = 'store-item' | 're-download' | 'missing-media' | 'cloud-pull';

/** Each piece is made over those before it; what they call of a later one runs only once all are made. */
export function createDownloadManager(
  ports: DownloadPorts,
  parts: DownloadParts,
  changedTuning: Partial<DownloadTuning> = {},
): DownloadManager {
  const tuning: DownloadTuning = { ...DOWNLOAD_DEFAULTS, ...changedTuning };
  const { files, log } = ports;
  const stockFolder = join(ports.downloadsRoot, 'stock');
  const { emit, onEvent } = createDownloadEvents(ports);
  const kindOf = (file: { readonly filename: string | null }): RowKind =>
    isSongPackRow(file) ? songPacks.kind : plainFiles;

  const held = createHeldDisk(ports);
  const kept = createKeptCopies({ ...ports, held, kindOf });
  const places = createPlaces({ ...ports, kept });
  const attempts = createAttempts();
  const waits = createWaits(ports.after);
  const origins = createOrigins();
  const report = createDownloadReports(ports);
  const pass = createQueuePass({
    ...ports,
    attempts,
    tuning,
    fetch: (row) => void run(row),
    onIdle: () => emit('download-manager:processing-complete', { stats: files.getStats() }),
  });
  const onQueued = () => {
    tellQueue(emit, files);
    pass.processQueue();
  };
  const queue = { ...ports, emit, held, kept, places, attempts, waits, origins, report, pass, kindOf, onQueued };

  const previews = parts.previews({
    emit,
    previewsRoot: join(ports.downloadsRoot, 'previews'),
    removePath: held.removePath,
  });
  const serviceMusic = parts.serviceMusic();
  const complete: Outcomes['complete'] = (...landed) => outcomes.complete(...landed);
  const transfers = createTransfers({ ...queue, ...tuning, serviceMusic, complete });
  const plainFiles = createPlainFiles({ disk: ports.disk, stockFolder, fetch: transfers.fetchPlain });
  const songPacks = parts.songPacks(transfers.forPacks);
  const stop = createStopDoors(queue);
  const aliases = parts.aliases({
    active: {
      has: (fileId) => attempts.of(fileId) !== null,
      cancel: stop.cancelDownload,
      moveWaiter: waits.move,
      processQueue: pass.processQueue,
    },
    isKept: (fileId) => kept.pathOf(fileId) !== null,
    deleteIfExists: held.deleteIfExists,
  });
  const queueAgain = createQueueAgain(queue);
  const again = createAgainDoors({ ...queue, ...tuning, previews, queueAgain });

  const awaitRowSettled = async (fileId: string): Promise<Settlement> =>
    (await waits.next(fileId, tuning.redownloadRowTimeoutMs))?.settlement ?? 'did-not-finish';
  const redownload = createRedownloadAll({ ...queue, refreshDownload: again.refreshDownload, awaitRowSettled });
  const stockRefresh = parts.stockRefresh({
    refresh(fileId, target) {
      const { success } = again.startTaggedRefresh(fileId, 'silent', target);
      if (success) onQueued();
      return success;
    },
    async settle(fileId) {
      const outcome = await waits.next(fileId, tuning.redownloadRowTimeoutMs);
      const isOffline = outcome?.settlement === 'could-not-fetch' && isNetworkErrorMessage(outcome.reason ?? null);
      return isOffline ? 'no-network' : (outcome?.settlement ?? 'did-not-finish');
    },
    cancel: stop.cancelDownload,
    isRepairing: () => redownload.getRedownloadStatus()?.running === true,
    isQueuePaused: () => pass.isPaused,
    width: tuning.maxConcurrentSmall,
    isSmallFile: (bytes) => isSmallFile(bytes, tuning),
    onRunChanged: (run) => emit('download-manager:stock-refresh-run', { run }),
  });

  const durations = createDurationBackfill(queue);
  const outcomes = createOutcomes({ ...queue, ...tuning, durations, serviceMusic, stockRefresh });
  const follow = createReplacementFollower({ ...queue, aliases });
  const keepFacts = createItemFacts({ ...ports, previews });
  const findAddress = createAddressFinder({ ...queue, aliases, follow, keepFacts });
  const run = createAttemptRunner({ ...queue, findAddress, outcomes });
  const start = createLaunch({
    ...queue,
    refresh: (fileId) => again.startTaggedRefresh(fileId, 'silent').success,
  });

  return {
    start,
    leave() {
      pass.isPaused = true;
      for (const attempt of attempts.transferring()) attempt.stop();
    },
    ...createItemDoors({ ...queue, songPacks, previews, queueAgain }),
    queueStockDownload: createStockDoor({ ...queue, stockFolder, serviceMusic, queueAgain }),
    requeueFiles: again.requeueFiles,
    refreshDownload: again.refreshDownload,
    retryNetworkFailures: again.retryNetworkFailures,
    ...stop,
    ...createRemoveDoors({ ...queue, tellQueue: () => tellQueue(emit, files) }),
    reportPermanentFailure: createFailureReport(queue),
    ...createStatusReads({ ...queue, stockRefresh }),
    ...redownload,
    async waitForDownload(fileId, timeoutMs = tuning.waitTimeoutMs) {
      const status = files.getById(fileId)?.status;
      if (status === 'completed') return { success: true, fileId };
      if (!status || status === 'failed') throw new Error(`File ${fileId} not found or failed`);
      // A file that is cancelled may be asked for again in time.
      const outcome = await waits.next(fileId, timeoutMs, ({ settlement }) => settlement !== 'cancelled');
      if (!outcome) throw new Error(`Download timeout for ${fileId}`);
      if (outcome.settlement !== 'completed') throw new Error(`Download failed: ${outcome.reason}`);
      return { success: true, fileId: outcome.fileId };
    },
    aliases,
    refreshChangedStockMedia: stockRefresh.refreshChangedFiles,
    deleteCorruptPreview: previews.deleteCorruptPreview,
    cleanupOrphanedPreviews: (maxAgeDays = tuning.previewGraceDays) => previews.cleanupOrphanedPreviews(maxAgeDays),
    getDecorations: files.getDecorations,
    logQueueRequest(door, fileIds) {
      const rows = fileIds.flatMap((fileId) => files.getById(fileId) ?? []);
      log.event('downloads.queue.requested', { door, fileCount: fileIds.length, accessType: batchAccessType(rows) });
    },
    keptCopy: kept.pathOf,
    onEvent,
    onFileComplete: (handler) =>
      onEvent('download-manager:download-complete', ({ fileId, replacedHeldCopy }) =>
        handler(fileId, { replacedHeldCopy: replacedHeldCopy === true }),
      ),
    onServiceFileComplete: (handler) =>
      onEvent('download-manager:download-complete', ({ fileId }) => {
        if (isServiceMusicFile(fileId)) handler(fileId);
      }),
  };
}
