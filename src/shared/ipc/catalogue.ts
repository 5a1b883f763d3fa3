import type { Result } from '../values/result';
import { invoke, type Namespaces } from './define';

/** `status` is the failed read's HTTP status, 0 when there is none; without an `error` the window has its own words. */
export type CatalogueAnswer<Data> =
  { readonly ok: true; readonly data: Data } | { readonly ok: false; readonly status: number; readonly error?: string };

export interface StoreDetail {
  readonly id: string;
  readonly title: string | null;
  readonly description: string | null;
  readonly thumbnail: string | null;
  readonly categories: readonly StoreCategory[];
  readonly sortOptions: readonly { readonly value: string; readonly label: string | null }[];
  readonly defaultSort: string | null;
}

export interface StoreCategory {
  readonly id: string;
  readonly title: string | null;
  readonly values: readonly { readonly id: string; readonly title: string | null }[];
}

export interface BrowseQuery {
  readonly storeId: string;
  readonly limit?: number;
  readonly sort?: string;
  readonly search?: string;
  readonly categories?: readonly string[];
  readonly cursor?: string | null;
}

export interface StoreProductPage {
  readonly products: readonly StoreProduct[];
  readonly hasMore: boolean;
  readonly cursor: string | null;
}

export interface StoreProduct {
  readonly id: string;
  readonly title: string | null;
  readonly thumbnail: string | null;
  /** Unix seconds. */
  readonly datePublished: number | null;
}

export interface StoreProductDetail extends StoreVariant {
  readonly thumbnail: string | null;
  readonly variants: readonly StoreVariant[];
}

export interface StoreVariant {
  readonly id: string;
  readonly title: string | null;
  readonly description: string | null;
  readonly files: readonly StoreFile[];
  readonly previewVideos: readonly PreviewVideo[];
  /** As the service sent them. */
  readonly specifications: unknown;
}

/** As the service sent it, but for its size. */
export interface StoreFile {
  readonly filename?: unknown;
  readonly extension?: unknown;
  readonly size: { readonly bytes: number | null; readonly formatted: string | null } | null;
  readonly [field: string]: unknown;
}

export interface PreviewVideo {
  readonly endpoint: string;
  readonly posterUrl: string | null;
}

/** What the customer may fetch of an item. */
export interface ItemAccess {
  readonly has_access: boolean;
  /** "subscription" for an item that goes with one, "free" for any other of the store's; null where none is known. */
  readonly access: { readonly type: string | null };
  /** Each with the addresses it is downloaded and streamed from, as the service sent them. */
  readonly files: readonly unknown[];
  readonly reason: unknown;
}

export interface SongListRow {
  readonly productId: string;
  readonly title: string | null;
  readonly datePublished: number | null;
}

export interface ItemDetailsRequest {
  readonly itemId: string;
  readonly refreshWhenSpecificationsEmpty?: boolean;
  /** The one heading that the caller came for. */
  readonly refreshWhenSpecificationMissing?: string;
}

export type ItemDetailsAnswer =
  | { readonly success: true; readonly data: unknown; readonly fromCache: boolean }
  | { readonly success: false; readonly error: string; readonly status?: number; readonly isOffline?: boolean };

export interface StreamUrlRequest {
  readonly streamEndpoint: string;
  /** With both ids an expired endpoint can be renewed. */
  readonly itemId?: string | null;
  readonly fileId?: string | null;
  /** Unix seconds. */
  readonly endpointsExpire?: number | null;
}

export type StreamUrlAnswer =
  | {
      /** Empty when the service named none. */
      readonly serveId: string;
      readonly streamUrl: string;
      /** Unix seconds. */
      readonly expiresAt: number | null;
      readonly reportPlayback: boolean;
    }
  | { readonly streamError: { readonly message: string; readonly statusCode: number | null } };

export const catalogueNamespaces = {
  catalogue: {
    getStore: invoke<[storeId: string], CatalogueAnswer<StoreDetail>>()('catalogue:get-store'),
    listProducts: invoke<[query: BrowseQuery], CatalogueAnswer<StoreProductPage>>()('catalogue:list-products'),
    getProduct: invoke<[product: { storeId: string; productId: string }], CatalogueAnswer<StoreProductDetail>>()(
      'catalogue:get-product',
    ),
    getItemAccess: invoke<[itemId: string], CatalogueAnswer<ItemAccess>>()('catalogue:get-item-access'),
    songListRows: invoke<[storeId: string], CatalogueAnswer<readonly SongListRow[]>>()('catalogue:song-list-rows'),
    /** Names the cards that a failed read left without a title. */
    restampStubs: invoke<[fileIds: readonly string[]], { items: number; restamped: number }>()(
      'catalogue:restamp-stubs',
    ),
    /** The document of the brand's stock library; null where it has none. */
    stockFeed: invoke<[], CatalogueAnswer<unknown>>()('catalogue:stock-feed'),
  },
  librarySync: {
    fetchItemDetails: invoke<[request: ItemDetailsRequest], ItemDetailsAnswer>()('library:fetch-item-details'),
    cacheItemDetails: invoke<[itemData: unknown, options?: unknown], Result>()('library:cache-item-details'),
    getCachedItemDetails: invoke<[itemId: string], ItemDetailsAnswer>()('library:get-cached-item-details'),
  },
  media: {
    getStreamUrl: invoke<[request: StreamUrlRequest], StreamUrlAnswer>()('media:get-stream-url'),
  },
} as const satisfies Namespaces;
