import type { JsonRecord } from '../../../shared/values/json';
import type { DownloadReference } from '../references/download-reference';

/** What a playlist's references become downloads through. */
export interface StoreQueue {
  /** Fetches what it can of an item, makes rows for the rest, and links every reference. */
  queueItem(request: StoreItemRequest): Promise<QueuedFiles>;
  /** Makes a row without a file, and links it where a playlist is named; answers null for a reference without an id. */
  createStockStub(request: StockStubRequest): Promise<string | null>;
  link(request: { readonly playlistId: string; readonly ref: DownloadReference; readonly fileId: string }): void;
}

export interface StoreItem {
  readonly itemId: string;
  readonly productId: string;
  readonly variantId: string | null;
  readonly accessType: string | null;
  readonly refs: readonly DownloadReference[];
}

export interface StoreItemRequest extends StoreItem {
  readonly playlistId: string;
  /** Only what shows the item is fetched. */
  readonly hydrateOnly: boolean;
}

export interface StockStubRequest {
  readonly playlistId: string | null;
  readonly ref: DownloadReference;
  readonly catalogueItem: JsonRecord | null;
}

/** Queues an item of the stock library, as its feed lists it. */
export type QueueStockDownload = (stockItem: JsonRecord) => Promise<{
  readonly fileId: string;
  readonly alreadyDownloaded?: boolean;
  readonly alreadyQueued?: boolean;
}>;

export interface QueuedFiles {
  /** How many downloads were started for it. */
  readonly queued: number;
  /** What to wait for. */
  readonly fileIds: readonly string[];
}

export const NOTHING_QUEUED: QueuedFiles = { queued: 0, fileIds: [] };

export interface QueueOptions {
  /** Only titles and pictures are fetched. */
  readonly hydrateOnly?: boolean;
}
