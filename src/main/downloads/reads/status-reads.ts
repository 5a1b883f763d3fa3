/*
 * Answers read-only questions about where downloads stand, joining what the database rows store
 * with what only this run of the application knows. Rows come from the file repository; live
 * progress comes from the attempts, held copies from the kept copies, and the running and paused
 * state from the queue pass. Nothing here writes or starts anything, so each answer is a snapshot
 * of the moment of the call. The reads differ in how strict they are: some look at the disk,
 * others trust the row's status.
 */
import type { DownloadedFile } from '../../../shared/files/file-row';
import { isInFlight } from '../../../shared/files/file-status';
import type {
  AllDownloadedFiles,
  DmQueueStatus,
  FileDownloadStatus,
  ProductDownloadStatus,
} from '../../../shared/ipc/downloads';
import type { FileRow } from '../../db/schema';
import type { KeptCopies } from '../held/kept-copies';
import type { DownloadPorts } from '../ports';
import type { Attempts } from '../queue/attempt/attempts';
import type { QueuePass } from '../queue/queue-pass';
import type { StockMediaRefresh } from '../stock/stock-refresh';

/** Where the downloads stand, for whole pages of files at once. */
export interface StatusReads {
  getStatus(): DmQueueStatus;
  getAllDownloads(): AllDownloadedFiles;
  getFile(fileId: string): DownloadedFile | null;
  /**
   * The answer has an entry for each id asked about, also for one that has no row.
   */
  checkFilesDownloadStatus(fileIds: readonly string[]): Readonly<Record<string, FileDownloadStatus>>;
  getProductsDownloadStatus(productIds: readonly string[]): Readonly<Record<string, ProductDownloadStatus>>;
  isFileDownloaded(fileId: string): boolean;
  /** The path of a file that is here. */
  getLocalPath(fileId: string): string | null;
  /** Whether this run of the application fetches the file by itself: a paused queue doesn't. */
  isQueued(fileId: string): boolean;
}

export interface StatusParts {
  readonly attempts: Attempts;
  readonly kept: KeptCopies;
  readonly pass: QueuePass;
  readonly stockRefresh: StockMediaRefresh;
}

/**
 * The answer for an id without a row. The optional fields, such as `local`, are absent here rather
 * than empty.
 */
const NOT_KNOWN: FileDownloadStatus = {
  status: null,
  isDownloaded: false,
  progress: 0,
  localPath: null,
  previewLocalPath: null,
};

/**
 * Stands in for a product that the repository returns no counts for. Its zero total says only that
 * nothing is recorded here, and so it isn't complete either.
 */
const NO_DOWNLOADS: ProductDownloadStatus = {
  downloadedFiles: 0,
  totalFiles: 0,
  isComplete: false,
  isPartial: false,
  hasDownloads: false,
};

export function createStatusReads(
  { files, disk, projectRow }: Pick<DownloadPorts, 'files' | 'disk' | 'projectRow'>,
  { attempts, kept, pass, stockRefresh }: StatusParts,
): StatusReads {
  /** The row with what isn't stored of a file that is being fetched. */
  function listed(row: FileRow): DownloadedFile {
    // Without a live attempt, or before one has progress, nothing is spread over the row and its
    // stored numbers stand.
    const progress = attempts.of(row.fileId)?.progress;
    return {
      ...projectRow(row),
      ...(progress && {
        progress: progress.percent,
        downloaded_bytes: progress.downloadedBytes,
        total_bytes: progress.totalBytes,
      }),
      ...(isInFlight(row.status) && kept.pathOf(row.fileId) !== null ? { held_copy: true as const } : {}),
    };
  }

  return {
    getStatus: () => ({
      isProcessing: pass.isProcessing,
      isPaused: pass.isPaused,
      activeCount: attempts.transferring().length,
      queueCount: files.getPendingCount(),
      stats: files.getStats(),
      refreshRun: stockRefresh.currentRun(),
    }),
    getAllDownloads() {
      const { pending, downloading, paused, failed } = files.getByStatusesGrouped([
        'pending',
        'downloading',
        'paused',
        'failed',
      ]);
      // Completed rows that a newer one has superseded stay in the database but are left out of
      // the list.
      const completed = files.getCompleted().filter(({ supersededAt }) => supersededAt === null);
      return {
        pending: pending.map(listed),
        downloading: downloading.map(listed),
        paused: paused.map(listed),
        failed: failed.map(listed),
        completed: completed.map(listed),
      };
    },
    getFile(fileId) {
      const row = files.getById(fileId);
      if (!row) return null;
      // The thumbnails aren't on the row, so they are looked up for this one file; either may be
      // missing and then becomes null.
      const [item] = files.getDecorations([fileId]);
      return {
        ...listed(row),
        thumbnail_path: item?.thumbnailLocal ?? null,
        thumbnail_url: item?.thumbnailUrl ?? null,
      };
    },
    checkFilesDownloadStatus(fileIds) {
      // The rows are fetched in one call for the whole page and found by id afterwards, so that a
      // long page doesn't ask once per file.
      const known = new Map(files.getByIds(fileIds).map((row) => [row.fileId, row]));
      const statusOf = (fileId: string): FileDownloadStatus => {
        const row = known.get(fileId);
        if (!row) return NOT_KNOWN;
        const { status, localPath, previewLocalPath, needsRefresh, contentRemovedAt } = row;
        const { filename, extension, fileSize, durationSeconds, durationFormatted, resolution } = row;
        const { mediaType, previewImagePath } = row;
        // A completed row isn't enough for `isDownloaded`: its path must also exist on the disk,
        // so a file removed by hand reads as not downloaded while its status still says completed.
        // Progress prefers the live attempt, then the row, then 0.
        return {
          status,
          isDownloaded: status === 'completed' && Boolean(localPath && disk.exists(localPath)),
          progress: attempts.of(fileId)?.progress?.percent ?? row.progress ?? 0,
          localPath,
          previewLocalPath,
          needsRefresh: needsRefresh === 1,
          contentRemoved: contentRemovedAt !== null,
          local: {
            filename,
            extension,
            fileSizeBytes: fileSize,
            durationSeconds,
            durationFormatted,
            resolution,
            mediaType,
            previewImagePath,
          },
        };
      };
      // An id that is asked for twice gives one entry, since the answer is keyed by id.
      return Object.fromEntries(fileIds.map((fileId) => [fileId, statusOf(fileId)]));
    },
    getProductsDownloadStatus(productIds) {
      const counted = files
        .getStatusByProductIds(productIds)
        .map(({ productId, totalFiles, completed, accessType, lapses }) => {
          // With 2 of 3 files here a product is partial, with 3 of 3 complete. The check for a
          // total above 0 is needed because 0 of 0 would otherwise count as complete.
          const status: ProductDownloadStatus = {
            downloadedFiles: completed,
            totalFiles,
            isComplete: totalFiles > 0 && completed >= totalFiles,
            isPartial: completed > 0 && completed < totalFiles,
            hasDownloads: completed > 0,
            accessType,
            lapses: lapses === 1,
          };
          return [productId, status] as const;
        });
      // The order matters: each product first gets the empty answer, and the counted ones then
      // overwrite theirs.
      return { ...Object.fromEntries(productIds.map((id) => [id, NO_DOWNLOADS])), ...Object.fromEntries(counted) };
    },
    isFileDownloaded: files.isDownloaded,
    getLocalPath(fileId) {
      const row = files.getById(fileId);
      // Goes by the row alone and doesn't look at the disk, unlike `checkFilesDownloadStatus`.
      return row?.status === 'completed' ? row.localPath : null;
    },
    // A running attempt counts even while the queue is paused; a pending row counts only while it
    // isn't.
    isQueued: (fileId) =>
      attempts.of(fileId) !== null || (!pass.isPaused && files.getById(fileId)?.status === 'pending'),
  };
}
