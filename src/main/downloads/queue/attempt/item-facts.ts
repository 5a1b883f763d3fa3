/*
 * Writes the service's answers about a file into its row, the library and the preview cache. The
 * row is patched first and then read back, since its product and variant ids are needed for what
 * follows. The library writes share one transact with the patch, and a failure ends in a warning.
 */
import { songFilesToDownload } from '../../../../shared/files/song-packs';
import { reasonOf } from '../../../../shared/log';
import type { AccessAnswer } from '../../../../shared/store/item-access';
import { contentMetadataPatch, type ItemContent } from '../../../../shared/store/item-content';
import { itemFileFacts } from '../../../../shared/store/item-file';
import { clipPosterOf } from '../../../../shared/store/preview-videos';
import { recordOf, textOrNull } from '../../../../shared/values/json';
import type { DownloadPorts } from '../../ports';
import type { PreviewCache } from '../../previews/preview-cache';

/** Stores what the service says of a file and its item as the file is fetched. The download goes on without it. */
export type KeepItemFacts = (fileId: string, itemId: string, access: AccessAnswer, item: ItemContent) => void;

export function createItemFacts(
  { files, library, transact, log }: Pick<DownloadPorts, 'files' | 'library' | 'transact' | 'log'>,
  { previews }: { readonly previews: PreviewCache },
): KeepItemFacts {
  function store(fileId: string, itemId: string, access: AccessAnswer, item: ItemContent): void {
    files.update(fileId, contentMetadataPatch(item, fileId));
    const row = files.getById(fileId);
    if (!row) return;
    const { productId, variantId } = row;
    const [store, product, variant] = [item.store, item.product, item.variant].map(recordOf);
    const thumbnail = textOrNull(item.thumbnail);
    // lapses follows the service when it names an access type; otherwise the row's own flag
    // stands, so a stored 1 gives true. An item without a file list counts as one file.
    library.registerItem({
      productId,
      variantId,
      lapses: access.accessType ? access.lapses : row.lapses === 1,
      storeId: textOrNull(store?.id),
      storeTitle: textOrNull(store?.title),
      productTitle: textOrNull(product?.title),
      variantTitle: textOrNull(variant?.title),
      thumbnailUrl: thumbnail,
      totalFiles: item.files ? songFilesToDownload(item.files.map(itemFileFacts)).length : 1,
      description: textOrNull(product?.description),
    });
    library.cacheContent(item, itemId, access.files.length > 0 ? access.files : null);
    const own = (item.files ?? []).filter(({ id }) => id === fileId);
    // Started but not awaited, so neither the transact nor the download waits for the previews.
    void previews.cachePreviewAssets({ productId, variantId, thumbnail, clipPoster: clipPosterOf(item.media) }, own);
  }

  return (fileId, itemId, access, item) => {
    // The address finder calls this inside its own transact. Caught here, a failure doesn't reach
    // that one, and the status write and report there still go ahead.
    try {
      transact(() => store(fileId, itemId, access, item));
    } catch (failure) {
      log.warn('downloads.metadata.refresh-failed', { fileId, reason: reasonOf(failure) });
    }
  };
}
