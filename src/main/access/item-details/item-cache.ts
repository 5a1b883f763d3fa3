import { selectSongPacks } from '../../../shared/files/song-packs';
import type { StoreFile } from '../../../shared/ipc/catalogue';
import { type ItemContent, mergeFilesWithAccess } from '../../../shared/store/item-content';
import { itemFileFacts } from '../../../shared/store/item-file';
import { isObject, recordOf } from '../../../shared/values/json';
import type { CatalogueCacheRepository } from '../../db/caches/catalogue-cache-repository';
import { type LibraryItemDTO, normaliseContentResponse, pairOf } from './item-document';

/** Each item's document as it was read last. Only items that have a row are kept. */
export interface ItemCache {
  /** A document of other origin than the item's own content only fills an empty place. */
  fillDetail(productId: string, variantId: string | null, detail: unknown): void;
  /** Answers the document. Without grants, the kept files keep theirs: a file is fetched only with one. */
  cacheContent(content: ItemContent, itemId: string, grants: readonly unknown[] | null): LibraryItemDTO;
  /** Whether the kept document has the song's package. */
  listsSongPackage(productId: string, variantId: string | null): boolean;
}

export function createItemCache(
  cache: Pick<CatalogueCacheRepository, 'getItemByVariant' | 'updateItemDetail' | 'fillItemDetail'>,
): ItemCache {
  function keptFiles(productId: string, variantId: string | null): readonly StoreFile[] {
    const { files } = recordOf(cache.getItemByVariant(productId, variantId)?.detail);
    return Array.isArray(files) ? files.filter(isObject).map((file) => ({ size: null, ...file })) : [];
  }

  return {
    fillDetail(productId, variantId, detail) {
      if (productId !== '' && isObject(detail)) cache.fillItemDetail(productId, variantId || null, detail);
    },
    cacheContent(content, itemId, grants) {
      const { productId, variantId } = pairOf(content, itemId);
      const known =
        grants ?? keptFiles(productId, variantId).filter(({ access }) => access !== undefined && access !== null);
      const files = content.files && mergeFilesWithAccess(content.files, known);
      const detail = normaliseContentResponse({ ...content, files }, itemId);
      const write = detail.has_access === true ? cache.updateItemDetail : cache.fillItemDetail;
      if (productId !== '') write(productId, variantId || null, detail);
      return detail;
    },
    listsSongPackage: (productId, variantId) =>
      selectSongPacks(keptFiles(productId, variantId).map(itemFileFacts)).standard !== null,
  };
}
