import type { FileStatus } from '../../shared/files/file-status';
import type { StoreFile } from '../../shared/ipc/catalogue';
import type { StockRefreshRun } from '../../shared/ipc/downloads';
import type { FileRow } from '../db/schema';
import type { Emit } from './events';
import type { ExpectedSize } from './policy/row-rules';
import type { QueueItem, TransferResult } from './ports';

/**
 * What the download manager is made of beside its queue. Each part is made over the steps that the queue lends it; the
 * composition gives it whatever else it needs.
 */
export interface DownloadParts {
  songPacks(steps: SongPackSteps): SongPackDownloads;
  aliases(steps: AliasSteps): FileAliasService;
  previews(steps: PreviewSteps): PreviewCache;
  serviceMusic(): ServiceMusicDownloads;
  stockRefresh(steps: StockRefreshSteps): StockMediaRefresh;
}

/** How the rows of a kind are fetched and kept: plain files, and the packs of songs. */
export interface RowKind {
  /** The row's path is a folder. */
  readonly isFolder: boolean;
  /** Where a file of the item is kept. */
  pathIn(folder: string, file: NamedRowFile): string;
  /** Where a newer version is kept; without a name of its own it takes that of the old one. */
  refreshedPath(localPath: string, filename: string | null): string;
  /** Where a row is kept that is fetched again. */
  retryPath(row: FileRow, folder: string): string;
  /** What the disk must have room for. */
  bytesNeeded(bytes: number): number;
  /** Null where no size can be compared. */
  bytesExpected(row: FileRow): ExpectedSize | null;
  bytesOnDisk(row: FileRow): number | null;
  /** Fetches the row from the address and completes it; rejects with the reason of a failure. */
  start(row: FileRow, url: string): Promise<void>;
  /** The rows that go with it. */
  deletedWith(row: FileRow): readonly FileRow[];
}

export interface NamedRowFile {
  readonly id: string;
  readonly filename: string | null;
  readonly extension: string | null;
}

export interface SongPackDownloads {
  readonly kind: RowKind;
  /** What a download of the item takes of its files. */
  filesToQueue(item: QueueItem, listed: readonly StoreFile[]): readonly StoreFile[];
  /** Where a song's Full mix goes; null while its package isn't here. */
  extrasTarget(item: QueueItem, extras: StoreFile): ExtrasTarget | null;
}

export interface ExtrasTarget {
  readonly localPath: string;
  /** Whether such a row is fetched though it is here. */
  refetch(row: FileRow): boolean;
}

export interface SongPackSteps {
  /** Fetches a pack to work on it: the network fills the first 90 per cent of the progress. */
  transfer(row: FileRow, url: string, path: string): Promise<TransferResult>;
  verifyOnDiskSize(path: string, bytes: number): void;
  emitProgress(row: FileRow, downloadedBytes: number, totalBytes: number, percent: number, phase?: 'unpacking'): void;
  deleteIfExists(path: string | null): void;
  exists(path: string): boolean;
  /** Answers whether a copy was here before. */
  retireKeptCopy(fileId: string, landedPath: string): boolean;
  complete(fileId: string, totalBytes: number, served: TransferResult, replacedHeldCopy: boolean): void;
}

/** The seller's replacements of files. */
export interface FileAliasService {
  resolveId(aliases: unknown, fileId: string): string;
  /** Moves rows and slides to the new files. Null when the map holds no replacement. */
  apply(aliases: unknown, options: { readonly source: string; readonly skipActive?: string }): AliasSummary | null;
}

export interface AliasSummary {
  readonly applied: number;
}

export interface AliasSteps {
  readonly active: {
    /** Whether the file is being fetched. */
    has(fileId: string): boolean;
    cancel(fileId: string): unknown;
    /** Whoever waits for the old file waits for the new one. */
    moveWaiter(fromFileId: string, toFileId: string): void;
    processQueue(): void;
  };
  /** Whether an old copy plays while a new one is fetched. */
  isKept(fileId: string): boolean;
  deleteIfExists(path: string | null): void;
}

/** Pictures and clips by which items are shown before their files are here. */
export interface PreviewCache {
  /** Never fails. */
  cachePreviewAssets(item: PreviewItem, files: readonly StoreFile[]): Promise<void>;
  /** By item id. */
  recachePreviewAssets(byItem: ReadonlyMap<string, RecachedItem>): Promise<void>;
  deleteCorruptPreview(fileId: string): { success: boolean; deleted: boolean };
  cleanupOrphanedPreviews(maxAgeDays: number): { readonly deletedCount: number; readonly freedBytes: number };
}

export interface PreviewItem {
  readonly productId: string;
  readonly variantId: string | null;
  readonly thumbnail: string | null;
  /** The picture of its first clip. */
  readonly clipPoster: string | null;
}

export interface RecachedItem {
  readonly productId: string;
  readonly variantId: string | null;
  readonly fileIds: readonly string[];
}

export interface PreviewSteps {
  readonly emit: Emit;
  readonly previewsRoot: string;
  /** Throws when it can't be removed, or lies outside the downloads. */
  removePath(path: string): void;
}

/** Tells the field log how the music of a service arrives as a whole. None of it fails. */
export interface ServiceMusicDownloads {
  noteQueued(fileId: string, expectedBytes: number, existingStatus: FileStatus | null): void;
  noteProgress(fileId: string, downloadedBytes: number, totalBytes: number): void;
  noteComplete(fileId: string, totalBytes: number): void;
}

/** Replaces the stock files that the catalogue has changed. */
export interface StockMediaRefresh {
  /** Answers the files replaced; never fails. */
  refreshChangedFiles(occasion: 'launch' | 'service-ended'): Promise<readonly string[]>;
  currentRun(): StockRefreshRun | null;
  noteLanded(fileId: string): void;
}

export interface StockRefreshSteps {
  /** Answers whether the file is being replaced. */
  refresh(fileId: string, target: RefreshTarget): boolean;
  /** "no-network" where it wasn't the file's own fault. */
  settle(fileId: string): Promise<Settlement | 'no-network'>;
  cancel(fileId: string): unknown;
  isRepairing(): boolean;
  isQueuePaused(): boolean;
  readonly width: number;
  isSmallFile(bytes: number | null): boolean;
  onRunChanged(run: StockRefreshRun | null): void;
}

export interface RefreshTarget {
  /** The name that the store gives the file now. */
  readonly filename?: string | null;
  /** A stock file's own address. */
  readonly serveEndpoint?: string;
}

/** What became of a file that somebody waits for. */
export type Settlement = 'completed' | 'could-not-fetch' | 'cancelled' | 'did-not-finish';
