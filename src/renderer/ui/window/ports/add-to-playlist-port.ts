import type { QueueDownload } from '../../../../shared/ipc/downloads';
import type { StoreLook } from '../../../../shared/ipc/playlists';
import type { JsonRecord } from '../../../../shared/values/json';
import { createRequestPort } from './request-port';

/** A file that the operator wants on a playlist, and what is needed to download it when it isn't here. */
export interface AddToPlaylistRequest {
  readonly fileId: string;
  readonly title: string;
  readonly mediaType: string | null;
  readonly extension: string | null;
  readonly item: StoreItem | DownloadItem;
  /** The file as the caller would queue it. */
  readonly queueFile?: JsonRecord;
  /** How the service grants the file; null is sent on as null. */
  readonly access?: unknown;
  readonly accessInfo?: QueueDownload['accessInfo'];
  /** The item's own document. */
  readonly detail?: unknown;
  /** The saved arrangement of a song that the slide is to play. */
  readonly arrangementId?: string;
  /** The version that a song is added from. */
  readonly look?: StoreLook;
}

interface Item {
  readonly productId: string;
  readonly variantId: string | null;
  readonly variantTitle: string | null;
  readonly productTitle: string | null;
  readonly thumbnail: string | null;
}

export interface StoreItem extends Item {
  readonly kind: 'store';
  readonly storeId?: string | null;
  readonly storeTitle?: string | null;
}

export interface DownloadItem extends Item {
  readonly kind: 'download';
  readonly filename: string | null;
}

/** The way to the chooser of playlists, which answers whether it has opened. */
export const addToPlaylistPort = createRequestPort<AddToPlaylistRequest>();
