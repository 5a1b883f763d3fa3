import { selectSongPacks } from '../../../shared/files/song-packs';
import type { StoreFile } from '../../../shared/ipc/catalogue';
import { type Log, reasonOf } from '../../../shared/log';
import { type ItemContent, mergeFilesWithAccess } from '../../../shared/store/item-content';
import { isObject, textOrNull } from '../../../shared/values/json';
import {
  grantOf,
  type ItemGrant,
  type ItemReads,
  type QueueDownloads,
  type StoreItem,
  storeItemOf,
} from '../store-item';

/** A version of a song as the store describes it now. */
export interface SongVariant {
  readonly item: StoreItem;
  /** Each with what the customer may do with it. */
  readonly files: readonly StoreFile[];
  readonly grant: ItemGrant;
}

/**
 * Songs as their packages, asked of the store at the moment. A song that the store can't answer for, or doesn't sell as a
 * package, is left as it is.
 */
export interface SongPackageQueue {
  /** The product itself has the empty text for its variant. */
  fetchVariant(productId: string, variantId: string): Promise<SongVariant | null>;
  /** Answers the package's file id, also when it is here or on its way. */
  queueVariantPackage(variant: SongVariant): Promise<string | null>;
  /** Whether the package is asked for now. Rejects where this computer has no room. */
  queuePackage(productId: string, variantId: string): Promise<boolean>;
  /** Keeps what the store says of the song now; answers whether it did. */
  refreshDetail(productId: string, variantId: string): Promise<boolean>;
}

export interface SongPackageQueuePorts extends ItemReads {
  readonly downloads: QueueDownloads;
  readonly library: { cacheContent(content: ItemContent, itemId: string, grants: null): void };
  /** Whether the file is here. */
  holdsFile(fileId: string): boolean;
  readonly log: Log;
}

export function createSongPackageQueue(ports: SongPackageQueuePorts): SongPackageQueue {
  const { content, access, downloads, library, holdsFile, log } = ports;

  async function fetchVariant(productId: string, variantId: string): Promise<SongVariant | null> {
    const itemId = variantId || productId;
    try {
      const [item, answer] = await Promise.all([
        content.fetchContent(itemId),
        access.checkAccess(itemId, { skipCache: true }),
      ]);
      if (!answer.hasAccess) return null;
      return {
        item: storeItemOf(productId, variantId, item),
        files: mergeFilesWithAccess(item.files, answer.files),
        grant: grantOf(answer),
      };
    } catch (failure) {
      return notReached(productId, variantId, failure);
    }
  }

  function notReached(productId: string, variantId: string | null, failure: unknown): null {
    log.warn('songs.upgrade.package-not-reached', { productId, variantId, reason: reasonOf(failure) });
    return null;
  }

  /** Rejects where this computer has no room. */
  async function queueStandard({ item, files, grant }: SongVariant): Promise<string | null> {
    const { standard } = selectSongPacks(files);
    const fileId = textOrNull(standard?.id);
    if (!standard || fileId === null) return null;
    const { success, error, code } = await downloads.queueDownload(item, [standard], 0, grant);
    if (code !== undefined) throw Object.assign(new Error(error), { code });
    return success ? fileId : null;
  }

  const queueVariantPackage = (variant: SongVariant): Promise<string | null> =>
    queueStandard(variant).catch((failure) => {
      const { productId, variantId } = variant.item;
      log.warn('playlists.video-to-song.package-not-queued', { productId, variantId, reason: reasonOf(failure) });
      return null;
    });

  return {
    fetchVariant,
    queueVariantPackage,
    async queuePackage(productId, variantId) {
      const variant = await fetchVariant(productId, variantId);
      return variant !== null && (await queueStandard(variant)) !== null;
    },
    async refreshDetail(productId, variantId) {
      try {
        const itemId = variantId || productId;
        const item = await content.fetchContent(itemId);
        // The daily check takes over such an answer together with the files that it replaces, never during a service.
        const replaced = isObject(item.file_aliases) ? Object.keys(item.file_aliases) : [];
        if (replaced.some(holdsFile)) return false;
        library.cacheContent(item, itemId, null);
        return true;
      } catch (failure) {
        log.warn('songs.upgrade.check-not-reached', { productId, variantId, reason: reasonOf(failure) });
        return false;
      }
    },
  };
}
