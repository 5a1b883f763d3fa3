/*
 * Declares how a window asks the main process about downloads, held files, cached pictures and
 * service music, and how the main process reports back. Each call is an `invoke` row and gets one
 * answer, while the course of a transfer reaches the controller window through the push table. The
 * interfaces describe arguments, answers and payloads for the compiler alone, so nothing here
 * checks a value at run time. index.ts spreads both tables into the shared contract and pushes.
 */
import type { DownloadedFile } from '../files/file-row';
import type { FileStatus } from '../files/file-status';
import type { ServiceMusicFeedItem } from '../service-music/package-tracks';
import type { Result } from '../values/result';
import type { SongListRow } from './catalogue';
import { type EmptyPayload, invoke, type Namespaces, push, pushTable } from './define';

/**
 * The type doesn't tie `filePath` to a success, so a reader has to allow for its absence whatever
 * the other fields say.
 */
export interface SongListSaveAnswer extends Result {
  readonly canceled?: boolean;
  /** There was nothing to list, so no dialog opened. */
  readonly empty?: boolean;
  readonly filePath?: string;
}

/** The item and its files as the Store describes them. */
export interface QueueDownload {
  /**
   * As `unknown`, the compiler accepts any value from the window, and the receiving side has to
   * narrow it before it can read a field.
   */
  readonly item: unknown;
  readonly files: readonly unknown[];
  readonly priority?: number;
  readonly accessInfo?: { readonly type?: string; readonly [field: string]: unknown };
}

/**
 * `fileId` is there even when `success` is false. The request passes its stock item as `unknown`,
 * so this answer is where the window gets a typed id to match against later transfer pushes.
 */
export interface QueueStockAnswer {
  readonly success: boolean;
  readonly fileId: string;
  readonly alreadyDownloaded?: boolean;
  readonly alreadyQueued?: boolean;
  /** Its picture on this computer, where it was queued now. */
  readonly previewImagePath?: string | null;
}

/**
 * Travels in the `dm:get-status` answer and in the queue-updated and processing-complete pushes,
 * so a field added here has to be filled for all three.
 */
export interface FileStats {
  readonly total: number;
  readonly completed: number;
  readonly downloading: number;
  readonly pending: number;
  readonly failed: number;
  /** Bytes. */
  readonly totalSize: number;
}

/** The files that a run of replacements fetches, with their sizes, and those that have landed. */
export interface StockRefreshRun {
  /**
   * With sizes { a: 100, b: 300 } and `landed` holding only a, 100 of 400 has arrived.
   */
  readonly sizes: Readonly<Record<string, number>>;
  readonly landed: readonly string[];
}

export interface DmQueueStatus {
  readonly isProcessing: boolean;
  readonly isPaused: boolean;
  readonly activeCount: number;
  readonly queueCount: number;
  readonly stats: FileStats;
  /**
   * Null stands for no run. The stock-refresh-run push carries the same value, wrapped as `run`.
   */
  readonly refreshRun: StockRefreshRun | null;
}

/**
 * All five groups are required keys, so a group without files has to be sent as an empty array,
 * and a window can loop over each without testing for it.
 */
export type AllDownloadedFiles = Readonly<
  Record<'pending' | 'downloading' | 'paused' | 'failed' | 'completed', readonly DownloadedFile[]>
>;

/** The last three are absent where the file has no row. */
export interface FileDownloadStatus {
  readonly status: FileStatus | null;
  readonly isDownloaded: boolean;
  readonly progress: number;
  readonly localPath: string | null;
  readonly previewLocalPath: string | null;
  readonly needsRefresh?: boolean;
  readonly contentRemoved?: boolean;
  /**
   * Needs two tests: the whole object can be absent, and where it is present each field can still
   * be null.
   */
  readonly local?: {
    readonly filename: string | null;
    readonly extension: string | null;
    readonly fileSizeBytes: number | null;
    readonly durationSeconds: number | null;
    readonly durationFormatted: string | null;
    readonly resolution: string | null;
    readonly mediaType: string | null;
    readonly previewImagePath: string | null;
  };
}

/**
 * Comes in a record keyed by plain strings, as does the status of files. Whether the compiler
 * warns that an id may have no entry depends on `noUncheckedIndexedAccess`, so test the entry
 * before reading it.
 */
export interface ProductDownloadStatus {
  readonly downloadedFiles: number;
  readonly totalFiles: number;
  readonly isComplete: boolean;
  readonly isPartial: boolean;
  readonly hasDownloads: boolean;
  readonly accessType?: string | null;
  /** It goes when the customer's subscription ends. */
  readonly lapses?: boolean;
}

/**
 * These come as a list, not a record: match them by `fileId`, since the type promises neither the
 * order of the request nor an entry for each id asked about.
 */
export interface FileDecoration {
  readonly fileId: string;
  readonly playlistTitle: string | null;
  readonly thumbnailUrl: string | null;
  readonly thumbnailLocal: string | null;
  /** Of the file's item, as its kept document tells it: "F#m". */
  readonly musicKey: string | null;
}

/** One held item of the library. */
export interface DownloadedMediaItem {
  /**
   * The one field here that can't be null.
   */
  readonly product_id: string;
  readonly variant_id: string | null;
  readonly store_id: string | null;
  readonly store_title: string | null;
  readonly product_title: string | null;
  readonly variant_title: string | null;
  readonly thumbnail_url: string | null;
  /**
   * A number or null, not a boolean: comparing it with `true` never holds, while 0 and null both
   * count as false in a plain test.
   */
  readonly has_downloads: number | null;
  readonly has_downloaded_media: number | null;
  readonly download_complete: number | null;
  readonly downloaded_files: number | null;
  readonly total_files: number | null;
  readonly variant_descriptor: string | null;
  readonly synced_at: number | null;
  readonly created_at: number | null;
  readonly updated_at: number | null;
  readonly thumbnail_path: string | null;
  /** A subscription holds it; null is 0. */
  readonly lapses: number | null;
}

/**
 * Shared by the progress and failure payloads. The cancelled and item-deleted pushes name the file
 * alone.
 */
export interface DmTransfer {
  readonly fileId: string;
  readonly productId: string;
  readonly variantId: string | null;
  readonly itemId: string;
}

/**
 * One payload type serves the started, progress and complete pushes. Its own fields are all
 * optional, so the compiler can't tell which stage a payload belongs to; the channel does.
 */
export interface DmProgress extends DmTransfer {
  /** As it starts. */
  readonly title?: string | null;
  /** As it runs. */
  readonly downloadedBytes?: number;
  /**
   * Can be absent while `downloadedBytes` is present, and dividing by undefined gives NaN, so test
   * it before working out a share.
   */
  readonly totalBytes?: number;
  readonly percent?: number;
  readonly status?: 'unpacking';
  /** As it lands. */
  readonly localPath?: string;
  readonly replacedHeldCopy?: boolean;
}

export interface DmDownloadFailed extends DmTransfer {
  readonly error: string;
  /** As the service sent it. */
  readonly problemDetail: unknown;
  /**
   * A failure isn't final while this is true.
   */
  readonly willRetry: boolean;
  readonly contentRemoved: boolean;
  /** The operator didn't ask for this transfer, so no dialog tells of it. */
  readonly silent: boolean;
}

/**
 * A window holding old ids can translate them with `aliases[id] ?? id`: given { a: 'b' }, a
 * becomes b and c stays c.
 */
export interface FileAliasesApplied {
  /** An old file id to the one in its place. */
  readonly aliases: Readonly<Record<string, string>>;
  readonly playlistIds: readonly string[];
  readonly source: string;
}

/**
 * `success` is a boolean, not the literal `true`, so a caller has to check it; a false one carries
 * no reason.
 */
type Success = { readonly success: boolean };
/**
 * `dm:delete-item` takes a list of ids, but an item-deleted push names a single file.
 */
type OneFile = { readonly fileId: string };

/**
 * The type arguments and the channel go in two separate calls because TypeScript can't infer
 * `Channel` once other type arguments are written out. `satisfies` checks the shape yet keeps each
 * channel as a literal; annotating the table as `Namespaces` would widen channels to `string`, and
 * `ChannelTable` would lose its keys. Namespace names must be unique across the modules that
 * index.ts spreads, since a later one replaces an earlier one of the same name.
 */
export const downloadsNamespaces = {
  download: {
    saveSongListCsv: invoke<[rows?: readonly SongListRow[], storeName?: string], SongListSaveAnswer>()(
      'download:save-song-list-csv',
    ),
    saveDownloadedSongListCsv: invoke<[], SongListSaveAnswer>()('download:save-downloaded-song-list-csv'),
  },
  downloadManager: {
    queueDownload: invoke<[download: QueueDownload], Result & { addedCount?: number; code?: string }>()(
      'dm:queue-download',
    ),
    queueStockDownload: invoke<[stockItem: unknown], QueueStockAnswer>()('dm:queue-stock-download'),
    /** Fails when the file does. */
    waitForDownload: invoke<[fileId: string, timeoutMs?: number], { success: true; fileId: string }>()(
      'dm:wait-for-download',
    ),
    getStatus: invoke<[], DmQueueStatus>()('dm:get-status'),
    getAllDownloads: invoke<[], AllDownloadedFiles>()('dm:get-all-downloads'),
    /** Fetches the seller's replacement; the held copy stays until it lands. */
    refreshDownload: invoke<[fileId: string, filename?: string | null], Result>()('dm:refresh-download'),
    getDownloadedMediaItems: invoke<[], readonly DownloadedMediaItem[]>()('dm:get-downloaded-media-items'),
    checkFilesStatus: invoke<[fileIds: readonly string[]], Readonly<Record<string, FileDownloadStatus>>>()(
      'dm:check-files-status',
    ),
    getDecorations: invoke<[fileIds: readonly string[]], readonly FileDecoration[]>()('dm:get-decorations'),
    getProductsStatus: invoke<[productIds: readonly string[]], Readonly<Record<string, ProductDownloadStatus>>>()(
      'dm:get-products-status',
    ),
    cancelDownload: invoke<[fileId: string], Success>()('dm:cancel-download'),
    pause: invoke<[], Success>()('dm:pause'),
    resume: invoke<[], Success>()('dm:resume'),
    resumeDownload: invoke<[fileId: string], Success>()('dm:resume-download'),
    /** Refused while the running service still plays them. */
    deleteDownload: invoke<[fileId: string], Result>()('dm:delete-download'),
    deleteItem: invoke<[fileIds: readonly string[]], Result>()('dm:delete-item'),
  },
  content: {
    /** The service's own document of what the customer holds. */
    fetch: invoke<[itemId: string], unknown>()('content:fetch'),
  },
  imageCache: {
    /** Addresses that are cached, to their files; it never downloads. */
    resolveMany: invoke<[urls: readonly string[]], Readonly<Record<string, string>>>()('image-cache:resolve-many'),
  },
  files: {
    getById: invoke<[fileId: string], DownloadedFile | null>()('files:get-by-id'),
  },
  serviceMusic: {
    /** All that the brand offers, as it was told last: without a network too. */
    getTracks: invoke<[], readonly ServiceMusicFeedItem[]>()('service-music:get-tracks'),
    getDownloadedFileIds: invoke<[], readonly string[]>()('service-music:get-downloaded-file-ids'),
    getActiveFileIds: invoke<[], readonly string[]>()('service-music:get-active-file-ids'),
    clearCache: invoke<[], Success>()('service-music:clear-cache'),
  },
  preview: {
    deleteCorrupt: invoke<[fileId: string], { success: boolean; deleted: boolean }>()('preview:delete-corrupt'),
  },
} as const satisfies Namespaces;

/**
 * Each channel is written as key and as argument, and `pushTable` makes the compiler compare the
 * two. The second argument decides delivery: `pushChannelsOf` leaves 'controller' rows out of the
 * output window's list.
 */
export const downloadsPushes = pushTable({
  'files:aliases-applied': push<FileAliasesApplied>()('files:aliases-applied', 'controller'),
  'files:used': push<OneFile>()('files:used', 'controller'),
  'download-manager:queue-updated': push<{ queueCount: number; stats: FileStats }>()(
    'download-manager:queue-updated',
    'controller',
  ),
  'download-manager:download-started': push<DmProgress>()('download-manager:download-started', 'controller'),
  'download-manager:progress': push<DmProgress>()('download-manager:progress', 'controller'),
  'download-manager:download-complete': push<DmProgress>()('download-manager:download-complete', 'controller'),
  'download-manager:download-failed': push<DmDownloadFailed>()('download-manager:download-failed', 'controller'),
  'download-manager:download-cancelled': push<OneFile>()('download-manager:download-cancelled', 'controller'),
  'download-manager:item-deleted': push<OneFile>()('download-manager:item-deleted', 'controller'),
  'download-manager:processing-complete': push<{ stats: FileStats }>()(
    'download-manager:processing-complete',
    'controller',
  ),
  'download-manager:preview-assets-cached': push<{ itemId: string; fileIds: readonly string[] }>()(
    'download-manager:preview-assets-cached',
    'controller',
  ),
  'download-manager:paused': push<EmptyPayload>()('download-manager:paused', 'controller'),
  'download-manager:resumed': push<EmptyPayload>()('download-manager:resumed', 'controller'),
  'download-manager:stock-refresh-run': push<{ run: StockRefreshRun | null }>()(
    'download-manager:stock-refresh-run',
    'controller',
  ),
});
