import { invoke, type Namespaces } from './define';

/** Bytes on this computer's disk. */
export interface StorageStats {
  readonly library: number;
  readonly subscription: number;
  readonly stock: number;
  readonly cache: number;
  readonly database: number;
  readonly total: number;
}

export interface ClearedCache {
  readonly success: true;
  readonly deletedPreviews: number;
  readonly deletedImages: number;
  /** The bytes of the previews alone. */
  readonly freedBytes: number;
}

/** What can be downloaded again: everything that the store served. */
export interface StoreDownloadSummary {
  readonly total: number;
  readonly totalBytes: number;
  readonly byAccessType: Readonly<Record<string, { readonly count: number; readonly bytes: number }>>;
}

export interface RedownloadStart {
  readonly started: boolean;
  readonly refusal?: 'playback-active' | 'already-running';
  readonly total?: number;
}

export interface RedownloadStatus {
  readonly running: boolean;
  readonly total: number;
  readonly started: number;
  readonly refreshed: number;
  /** The file at which the sweep stopped. */
  readonly stoppedAt: string | null;
  readonly stopReason: 'could-not-fetch' | 'did-not-finish' | 'cancelled' | 'stopped' | null;
  readonly finished: boolean;
}

export const settingsNamespaces = {
  settings: {
    getStorageStats: invoke<[], StorageStats>()('settings:get-storage-stats'),
    getAppVersion: invoke<[], string>()('settings:get-app-version'),
    clearDownloadCache: invoke<[], ClearedCache>()('settings:clear-download-cache'),
    getStoreDownloadSummary: invoke<[], StoreDownloadSummary>()('settings:store-download-summary'),
    /** Answers once the sweep has begun. */
    redownloadAllContent: invoke<[], RedownloadStart>()('settings:redownload-all-content'),
    /** Null before any sweep. */
    getRedownloadStatus: invoke<[], RedownloadStatus | null>()('settings:redownload-status'),
    /** The download in flight still lands. */
    stopRedownload: invoke<[], { stopping: boolean }>()('settings:stop-redownload'),
  },
} as const satisfies Namespaces;
