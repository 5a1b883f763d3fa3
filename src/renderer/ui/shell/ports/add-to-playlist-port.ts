import type { QueueDownload } from '../../../../shared/ipc/downloads';
import type { StoreLook } from '../../../../shared/ipc/playlists';
import type { Unsubscribe } from '../../../../shared/ipc/surfaces';
import type { JsonRecord } from '../../../../shared/values/json';
import { latest } from '../tools/latest';
import { createSlot } from '../tools/slot';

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

/** Shows the chooser; answers whether it has opened. */
export type AddToPlaylistOpener = (request: AddToPlaylistRequest) => Promise<boolean>;

/** The one way to the chooser of playlists. The last request counts, and waits for a chooser when there is none yet. */
export interface AddToPlaylistPort {
  request(request: AddToPlaylistRequest): Promise<boolean | 'superseded'>;
  register(opener: AddToPlaylistOpener): Unsubscribe;
}

export function createAddToPlaylistPort(): AddToPlaylistPort {
  const ask = latest();
  const opener = createSlot<AddToPlaylistOpener>();
  let waiting: ((open: AddToPlaylistOpener | null) => void) | null = null;

  return {
    async request(request) {
      const isOpen = ask();
      waiting?.(null);
      waiting = null;
      const open =
        opener.value ??
        (await new Promise<AddToPlaylistOpener | null>((resolve) => {
          waiting = resolve;
        }));
      const hasOpened = open !== null && (await open(request).catch(() => false));
      return isOpen() ? hasOpened : 'superseded';
    },
    register(open) {
      const leave = opener.fill(open);
      waiting?.(open);
      waiting = null;
      return leave;
    },
  };
}

export const addToPlaylistPort = createAddToPlaylistPort();
