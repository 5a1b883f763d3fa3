import { type Log, reasonOf } from '../../../shared/log';
import { textOrNull } from '../../../shared/values/json';
import type { DownloadReference } from '../references/download-reference';
import { NOTHING_QUEUED, type QueuedFiles, type QueueOptions, type StoreItem, type StoreQueue } from './ports';

/** The references by the item that they belong to: the store is asked once an item, however many slides use it. */
function planStoreQueue(refs: readonly DownloadReference[]): StoreItem[] {
  const items = new Map<string, StoreItem>();
  for (const ref of refs) {
    const productId = textOrNull(ref.product_id) ?? '';
    const variantId = textOrNull(ref.variant_id);
    const itemId = variantId ?? productId;
    if (itemId === '') continue;
    const item = items.get(itemId) ?? {
      itemId,
      productId,
      variantId,
      accessType: textOrNull(ref.access_type),
      refs: [],
    };
    items.set(itemId, { ...item, refs: [...item.refs, ref] });
  }
  return [...items.values()];
}

/** Queues what references name of the store, one item after the other; one that fails keeps nothing from the next. */
export async function queueStoreDownloads(
  playlistId: string,
  refs: readonly DownloadReference[],
  { store, log }: { readonly store: Pick<StoreQueue, 'queueItem'>; readonly log: Log },
  { hydrateOnly = false }: QueueOptions = {},
): Promise<QueuedFiles> {
  let all = NOTHING_QUEUED;
  for (const item of planStoreQueue(refs)) {
    try {
      const { queued, fileIds } = await store.queueItem({ ...item, playlistId, hydrateOnly });
      all = { queued: all.queued + queued, fileIds: [...new Set([...all.fileIds, ...fileIds])] };
    } catch (failure) {
      log.warn('cloud.pull.store-queue-failed', { itemId: item.itemId, error: reasonOf(failure) });
    }
  }
  return all;
}
