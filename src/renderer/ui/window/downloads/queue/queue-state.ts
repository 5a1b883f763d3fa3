import type { StockRefreshRun } from '../../../../../shared/ipc/downloads';

export type QueueStatus = 'queued' | 'downloading' | 'paused' | 'failed' | 'completed';

/** One file that is on its way to this computer, has failed to come, or is here. */
export interface QueueEntry {
  readonly fileId: string;
  readonly status: QueueStatus;
  /** 0 to 100. */
  readonly percent: number;
  readonly productId: string | null;
  readonly variantId: string | null;
  /** The file's name. */
  readonly title: string | null;
  readonly productTitle: string | null;
  readonly fileSize: number | null;
  /** The higher, the more recent. */
  readonly seq: number;
}

/** In the order in which the files joined. */
export type QueueEntries = ReadonlyMap<string, QueueEntry>;

/** Why the service refused a download, in its own words. */
export interface DownloadAlert {
  /** The service's name for the problem. */
  readonly type: string | null;
  readonly title: string | null;
  readonly detail: string | null;
  /** What the operator can do about it. */
  readonly action: {
    readonly url: string;
    readonly title: string | null;
    readonly description: string | null;
  } | null;
}

export interface DownloadQueueState {
  readonly entries: QueueEntries;
  /** The whole queue stands still. */
  readonly paused: boolean;
  /** Files of this computer that are being replaced; the old copies play meanwhile. */
  readonly refreshRun: StockRefreshRun | null;
  readonly errorAlert: DownloadAlert | null;
}

/** Files that the operator knows as one thing. Made once: groups are told apart by identity. */
export interface DownloadQueueGroup {
  readonly id: string;
  readonly title: string;
  owns(fileId: string): boolean;
  summarise(
    members: readonly QueueEntry[],
    refreshRun: StockRefreshRun | null,
  ): { readonly size: string; readonly percent: number };
}

/** Whether the file is still on its way. */
export const isOwedStatus = (status: QueueStatus): boolean => status !== 'failed' && status !== 'completed';
