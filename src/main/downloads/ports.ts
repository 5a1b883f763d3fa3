import type { DownloadedFile } from '../../shared/files/file-row';
import type { Log } from '../../shared/log';
import type { ProblemDetail } from '../../shared/network/problem-detail';
import type { AccessAnswer } from '../../shared/store/item-access';
import type { ItemContent } from '../../shared/store/item-content';
import type { FileRepository } from '../db/files/file-repository';
import type { PlaybackReportRepository } from '../db/playback/playback-report-repository';
import type { FileRow } from '../db/schema';
import type { SlideFiles } from '../db/slides/files/slide-files';
import type { OwnMediaFolders } from '../utils/own-media';
import type { Push } from '../utils/push-service';

/** What the downloads stand on. */
export interface DownloadPorts {
  readonly files: FileRepository;
  readonly reports: Pick<PlaybackReportRepository, 'queue'>;
  readonly slides: Pick<SlideFiles, `markFileSlides${'Available' | 'Missing' | 'ContentRemoved'}`>;
  readonly library: LibraryPort;
  /** The row as it leaves for a window. */
  projectRow(row: FileRow): DownloadedFile;
  /** Runs all of it or nothing: what becomes of one file is stored at once, since each write waits for the disk. */
  readonly transact: <Answer>(run: () => Answer) => Answer;
  readonly access: AccessPort;
  readonly content: { fetchContent(itemId: string): Promise<ItemContent> };
  readonly http: DownloadHttp;
  readonly images: PicturesPort;
  /** Where delivered packs become playable songs. */
  readonly songPackages: SongPackages;
  readonly feeds: StockFeeds;
  /** Brings rows and slides over to the files that stand in for replaced ones, each in its turn; it never fails. */
  moveToNewFiles(aliases: unknown, inItsTurn: MoveInTurn): Promise<MovedFiles>;
  readonly disk: DownloadDisk;
  /** The folder of all downloads. */
  readonly downloadsRoot: string;
  readonly ownMedia: OwnMediaFolders;
  /** Null when the system doesn't tell. */
  freeSpaceBytes(path: string): number | null;
  readonly probe: { duration(path: string): Promise<number | null> };
  nowMs(): number;
  /** Calls back once after that time; answers how to call it off. */
  after(ms: number, run: () => void): () => void;
  isAuthenticated(): boolean;
  isServiceActive(): boolean;
  readonly push: Push;
  readonly log: Log;
}

/** The disk as it is: what can't be done throws the system's error. */
export interface DownloadDisk {
  exists(path: string): boolean;
  size(path: string): number;
  mtimeMs(path: string): number;
  /** The same without holding anybody up, for many files; null where nothing can be read. */
  sizeLater(path: string): Promise<number | null>;
  isDirectory(path: string): boolean;
  readDir(path: string): readonly string[];
  mkdirRecursive(path: string): void;
  rename(from: string, to: string): void;
  removeDir(path: string): void;
  removeTree(path: string): void;
  /** Removes whatever is there, which for large files takes the system a while. */
  erase(path: string): Promise<void>;
  /** Where a path leads once every link on it is followed. */
  realPath(path: string): string;
}

/** The service as the downloads ask it. */
export interface DownloadHttp {
  /** Takes an endpoint as a path or as a whole address. */
  apiRequest(endpoint: string): Promise<unknown>;
  /** The signed address behind a preview's endpoint; null when there is none. */
  fetchPreviewUrl(endpoint: string): Promise<string | null>;
  /** The file stands there only once it is whole. */
  downloadFile(url: string, path: string): Promise<unknown>;
  downloadFileWithCancel(url: string, path: string, options: TransferOptions): Transfer;
}

export interface TransferOptions {
  readonly progressThrottleMs: number;
  readonly onProgress: (progress: TransferProgress) => void;
}

export interface TransferProgress {
  readonly downloadedBytes: number;
  /** As announced; 0 when it wasn't. */
  readonly totalBytes: number;
  readonly percent: number;
}

export interface Transfer {
  /** Rejects once nothing of the file is left on the disk. */
  readonly completion: Promise<TransferResult>;
  cancel(): Promise<void>;
}

export interface TransferResult {
  /** As received. */
  readonly totalBytes: number;
  /** As announced; 0 when it wasn't. */
  readonly servedBytes: number;
  readonly contentType: string | null;
}

/** Pictures of the web as files of this computer. */
export interface PicturesPort {
  /** The picture's file, fetched if need be; null when it can't be. */
  ensure(url: string): Promise<string | null>;
  /** Fetches pictures anew; one that can't be fetched stays as it was. */
  refreshMany(urls: readonly string[]): Promise<void>;
  /** The picture's file, without asking the network; null where there is none. */
  resolve(url: string): string | null;
}

export interface SongPackages {
  landStandard(zipPath: string, folder: string): Promise<{ readonly bytes: number }>;
  landFull(zipPath: string, stemsFolder: string): Promise<{ readonly bytes: number }>;
  stemsFolderIn(packageFolder: string): string;
  /** Why the store's pack itself is at fault; null for any other failure. */
  refusalOf(failure: unknown): { readonly kind: string; readonly detail: string } | null;
}

/** What the stock library lists now. */
export interface StockFeeds {
  /** Null where the brand has none. */
  loadStock(): Promise<unknown>;
  readonly serviceMusic: { load(): Promise<unknown>; getItems(): readonly { readonly id: string }[] };
}

/** Does what goes with the move of one file. Null leaves the file where it is. */
export type MoveInTurn = <Moved>(oldId: string, newId: string, move: () => Moved) => Moved | null;

export interface MovedFiles {
  /** How many files changed anything, and of how many both were held. */
  readonly applied: number;
  readonly merged: number;
  readonly slidesTouched: number;
  readonly playlistIds: readonly string[];
  /** What lies there belongs to no file any more. */
  readonly orphanedPaths: readonly string[];
}

/** What the customer may do with an item. */
export interface AccessPort {
  checkAccess(itemId: string, options?: { readonly skipCache?: boolean }): Promise<AccessAnswer>;
  clearAccessCache(): void;
  /** Why the service refused a file of the item; never fails. */
  classifyDenial(itemId: string, fileId: string, refusal: AccessAnswer): Promise<Denial>;
}

export type Denial =
  | { readonly kind: 'item-removed' | 'file-removed'; readonly problemDetail: ProblemDetail }
  /** The download goes on as the new file. */
  | { readonly kind: 'replaced'; readonly aliasMap: unknown; readonly newFileId: string }
  /** Other files of the item may have been replaced. */
  | { readonly kind: 'access-denied'; readonly problemDetail: ProblemDetail | null; readonly aliasMap: unknown };

/** What is known of the items that files belong to. */
export interface LibraryPort {
  registerItem(item: RegisteredItem): void;
  cacheItemDetail(productId: string, variantId: string | null, detail: unknown): void;
  /** Without grants, the item's cached files keep theirs. */
  cacheContent(content: ItemContent, itemId: string, grants: readonly unknown[] | null): void;
  recalculateDownloadStatus(productId: string, variantId: string | null): void;
  /** The items that stay the operator's, subscription or not. */
  getKeptItemIds(): readonly string[];
  getCachedDetail(productId: string, variantId: string | null): unknown;
}

/** What is null or left out stays as it was. */
export interface RegisteredItem {
  readonly productId: string;
  readonly variantId: string | null;
  readonly lapses: boolean;
  readonly storeId?: string | null;
  readonly storeTitle?: string | null;
  readonly productTitle?: string | null;
  readonly variantTitle?: string | null;
  readonly thumbnailUrl?: string | null;
  readonly totalFiles?: number | null;
  readonly description?: string | null;
}

/** An item that is queued, as whoever asks for it knows it. */
export interface QueueItem {
  readonly productId: string;
  readonly variantId: string | null;
  /** "product" or "variant"; it names the item's folder. */
  readonly type: string | undefined;
  readonly title: string | null;
  readonly variantTitle: string | null;
  readonly thumbnail: string | null;
  readonly storeId: string | null;
  readonly storeTitle: string | null;
  /** The item's document, null when none came along. */
  readonly detail: unknown;
}

/** By which right the item is fetched. */
export interface AccessInfo {
  /** The store's when it is left out. */
  readonly type?: string | undefined;
  readonly lapses?: boolean | undefined;
}
