/*
 * Gives the downloads one narrow interface over the access rows, the catalogue cache and the item
 * cache. Registering writes to two of them in one transaction; the other calls are handed on to
 * the one that holds the answer. Content is kept for items that already have a row, so registering
 * comes first.
 */
import type { ItemContent } from '../../../shared/store/item-content';
import type { AccessItem, AccessRepository } from '../../db/access/access-repository';
import type { CatalogueCacheRepository } from '../../db/caches/catalogue-cache-repository';
import type { ItemCache } from './item-cache';

/** What the downloads write of the items that they fetch, and read of those that stay. */
export interface DownloadsLibrary {
  /** An item never has a row among those held without one among those known. */
  registerItem(item: AccessItem & { readonly description?: string | null }): void;
  cacheItemDetail(productId: string, variantId: string | null, detail: unknown): void;
  cacheContent(content: ItemContent, itemId: string, grants: readonly unknown[] | null): void;
  recalculateDownloadStatus(productId: string, variantId: string | null): void;
  getKeptItemIds(): readonly string[];
  getCachedDetail(productId: string, variantId: string | null): unknown;
}

export interface LibraryPorts {
  readonly transact: <Answer>(run: () => Answer) => Answer;
  readonly access: AccessRepository;
  readonly catalogue: CatalogueCacheRepository;
  readonly items: ItemCache;
}

export function createDownloadsLibrary({ transact, access, catalogue, items }: LibraryPorts): DownloadsLibrary {
  return {
    // The description is split off because it goes to the catalogue alone; access.upsert gets the
    // item without it.
    registerItem({ description = null, ...item }) {
      if (item.productId === '') return;
      const { productId, variantId = null, thumbnailUrl = null, totalFiles = null } = item;
      transact(() => {
        access.upsert(item);
        catalogue.registerItem({ productId, variantId, description, thumbnailUrl, totalFiles });
      });
    },
    cacheItemDetail: items.fillDetail,
    cacheContent: (content, itemId, grants) => void items.cacheContent(content, itemId, grants),
    recalculateDownloadStatus: access.recalculateDownloadStatus,
    getKeptItemIds: access.getKeptItemIds,
    // Null stands both for an unknown item and for a known one with no detail yet.
    getCachedDetail: (productId, variantId) => catalogue.getItemByVariant(productId, variantId)?.detail ?? null,
  };
}
