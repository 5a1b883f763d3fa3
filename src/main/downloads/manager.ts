/*
 * Composes the download pieces over the given ports and hands them out as one object. State such
 * as the running attempts, the waits, the origins and the kept copies is made once here and lent
 * to whichever piece needs it, so the pieces see the same state. The calls that queue, stop or
 * remove files are given the queue pass; the pass hands a row to the attempt runner, whose
 * outcomes piece in turn holds the waits and the pass. Order matters: apart from one deferred
 * call, a piece can use only what stands above it.
 */
import { isServiceMusicFile } from '../../shared/files/stock-files';
import type { FileDecoration } from '../../shared/ipc/downloads';
import { createFileAliases, type FileAliasService } from './aliases/file-aliases';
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
import { createPlainFiles } from './held/plain-files';
import type { KindOf } from './held/row-kind';
import { batchAccessType, isSongPackRow } from './policy/row-rules';
import { DOWNLOAD_DEFAULTS, type DownloadTuning } from './policy/tuning';
import type { DownloadPorts } from './ports';
import { createPreviewCache, type PreviewCache } from './previews/preview-cache';
import { createAttempts } from './queue/attempt/attempts';
import { createFileFetch } from './queue/attempt/fetch-file';
import { createAddressFinder } from './queue/attempt/find-address';
import { createReplacementFollower } from './queue/attempt/follow-replacement';
import { createItemFacts } from './queue/attempt/item-facts';
import { createOutcomes } from './queue/attempt/outcomes';
import { createAttemptRunner } from './queue/attempt/run-attempt';
import { createTransfer } from './queue/attempt/transfer';
import { createDownloadReports } from './queue/download-reports';
import { createOrigins } from './queue/origins';
import { createQueuePass } from './queue/queue-pass';
import { createWaits } from './queue/waits';
import { createStatusReads, type StatusReads } from './reads/status-reads';
import { createPackFetch } from './song-packs/fetch-pack';
import { createSongPacks } from './song-packs/song-packs';
import { createServiceMusicDownloads } from './stock/service-music-downloads';
import { createStockRefresh, type StockMediaRefresh } from './stock/stock-refresh';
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

/**
 * Goes into the log event as it stands and has no influence on how the files are queued.
 */
export type QueueDoor = 'store-item' | 're-download' | 'missing-media' | 'cloud-pull';

/** Each piece is made over the ports and those before it. Only the queue begins attempts, which are made last. */
export function createDownloadManager(
  ports: DownloadPorts,
  changedTuning: Partial<DownloadTuning> = {},
): DownloadManager {
  // The spread copies a key even when its value is undefined, so a setting should be left out, not
  // passed as undefined, to keep its default.
  const tuning: DownloadTuning = { ...DOWNLOAD_DEFAULTS, ...changedTuning };
  const { files, log } = ports;
  const { emit, onEvent } = createDownloadEvents(ports);

  const songPacks = createSongPacks(ports);
  const plainFiles = createPlainFiles(ports);
  // Chosen anew for the row on each call, so pieces holding this function need no branch of their
  // own for song packs. Whatever isn't a pack row is treated as a plain file.
  const kindOf: KindOf = (file) => (isSongPackRow(file) ? songPacks.kind : plainFiles);
  const held = createHeldDisk(ports);
  const kept = createKeptCopies(ports, { held, kindOf });
  const places = createPlaces(ports, { kept });

  const attempts = createAttempts();
  const waits = createWaits(ports.after);
  const origins = createOrigins();
  // The arrow puts off reading runAttempt, which is declared further down; naming it directly here
  // would throw, as a const can't be read before its declaration has run. For the same reason the
  // pass must not fetch anything until this function has come that far. The attempt isn't awaited
  // and nothing here catches its rejection.
  const pass = createQueuePass(ports, { emit, attempts, tuning, fetch: (row) => void runAttempt(row) });

  const stop = createStopDoors(ports, { emit, attempts, kept, origins, waits, pass });
  const previews = createPreviewCache(ports, { emit, held });
  const aliases = createFileAliases(ports, { attempts, waits, pass, held, kept, stop });
  const queueAgain = createQueueAgain(ports, { held, kept, places, pass });
  // Handed whole to the pieces below, while the returned object names three of its methods one by
  // one: startTaggedRefresh is left out of the public interface, and a spread would carry it
  // along.
  const again = createAgainDoors(ports, { held, places, kindOf, previews, origins, queueAgain, pass, tuning });
  const redownload = createRedownloadAll(ports, { kept, again, waits, tuning });
  const stockRefresh = createStockRefresh(ports, { emit, again, stop, redownload, waits, pass, tuning });
  const serviceMusic = createServiceMusicDownloads(ports);

  const durations = createDurationBackfill(ports, { kindOf });
  const report = createDownloadReports(ports);
  const findAddress = createAddressFinder(ports, {
    follow: createReplacementFollower(ports, { aliases, attempts, waits, kept, origins }),
    keepFacts: createItemFacts(ports, { previews }),
    report,
  });
  // Takes pieces from every stage above, so it has to come after them. It shares the waits with
  // waitForDownload below, and the pass with the calls that queue files.
  const outcomes = createOutcomes(ports, {
    emit,
    held,
    kept,
    kindOf,
    durations,
    serviceMusic,
    stockRefresh,
    waits,
    origins,
    pass,
    report,
    tuning,
  });
  const transfer = createTransfer(ports, { emit, serviceMusic, tuning });
  // Closes the circle that the pass opened: the pass calls this runner, and the runner holds the
  // same pass. Files and packs are fetched by separate pieces, yet both get the one transfer and
  // the one outcomes piece.
  const runAttempt = createAttemptRunner(ports, {
    emit,
    attempts,
    held,
    places,
    kindOf,
    pass,
    findAddress,
    fetchFile: createFileFetch(ports, { held, kept, transfer, outcomes }),
    fetchPack: createPackFetch(ports, { emit, held, kept, pass, transfer, outcomes }),
    outcomes,
  });

  // Where two spreads share a name, the later one silently wins, so a method added to one piece
  // must not be named like that of another.
  return {
    start: createLaunch(ports, { held, kept, kindOf, again, pass, durations }),
    // The pause comes before the stops: an attempt that ends could otherwise make room for the
    // next row while the program is quitting. No row is written here.
    leave() {
      pass.isPaused = true;
      for (const attempt of attempts.transferring()) attempt.stop();
    },
    ...createItemDoors(ports, { places, kindOf, songPacks, previews, queueAgain, pass }),
    queueStockDownload: createStockDoor(ports, { emit, places, serviceMusic, queueAgain, pass }),
    requeueFiles: again.requeueFiles,
    refreshDownload: again.refreshDownload,
    retryNetworkFailures: again.retryNetworkFailures,
    ...stop,
    ...createRemoveDoors(ports, { emit, attempts, held, kept, kindOf, origins, waits, pass }),
    reportPermanentFailure: createFailureReport(ports, { emit }),
    ...createStatusReads(ports, { attempts, kept, pass, stockRefresh }),
    ...redownload,
    // The status is read first because a file that is already here may have no settlement left to
    // wait for. Nothing is awaited between that reading and the call of waits.next, so no other
    // code can run between the two.
    async waitForDownload(fileId, timeoutMs = tuning.waitTimeoutMs) {
      const status = files.getById(fileId)?.status;
      if (status === 'completed') return { success: true, fileId };
      // An id without a row and a row that has failed end alike, at once and without using the
      // timeout. Any other status goes on to wait.
      if (!status || status === 'failed') throw new Error(`File ${fileId} not found or failed`);
      // A file that is cancelled may be asked for again in time.
      const outcome = await waits.next(fileId, timeoutMs, ({ settlement }) => settlement !== 'cancelled');
      // No outcome means that the time ran out. That includes a file cancelled and not asked for
      // again, since the filter above passes over its cancellation.
      if (!outcome) throw new Error(`Download timeout for ${fileId}`);
      if (outcome.settlement !== 'completed') throw new Error(`Download failed: ${outcome.reason}`);
      // The id comes from the outcome and not from the argument, because a waiter can be moved to
      // the file that replaces its own: whoever asked for "a" may be answered with "b". Callers
      // should go on with the id they get back.
      return { success: true, fileId: outcome.fileId };
    },
    aliases,
    refreshChangedStockMedia: stockRefresh.refreshChangedFiles,
    deleteCorruptPreview: previews.deleteCorruptPreview,
    // Only a missing age takes the default; a 0 is passed on as 0.
    cleanupOrphanedPreviews: (maxAgeDays = tuning.previewGraceDays) => previews.cleanupOrphanedPreviews(maxAgeDays),
    getDecorations: files.getDecorations,
    logQueueRequest(door, fileIds) {
      // Ids without a row drop out here, but fileCount still counts them. With three ids of which
      // one is unknown, the log says 3 while the access type is judged from two rows.
      const rows = fileIds.flatMap((fileId) => files.getById(fileId) ?? []);
      log.event('downloads.queue.requested', { door, fileCount: fileIds.length, accessType: batchAccessType(rows) });
    },
    keptCopy: kept.pathOf,
    onEvent,
    // An event that lacks the flag reads as false, so handlers always get a real boolean.
    onFileComplete: (handler) =>
      onEvent('download-manager:download-complete', ({ fileId, replacedHeldCopy }) =>
        handler(fileId, { replacedHeldCopy: replacedHeldCopy === true }),
      ),
    onServiceFileComplete: (handler) =>
      onEvent('download-manager:download-complete', ({ fileId }) => {
        // Both subscriptions hear the same event; here the id alone decides, and other files are
        // passed over without a word.
        if (isServiceMusicFile(fileId)) handler(fileId);
      }),
  };
}
