/*
 * Turns references to the stock library into downloads, or into rows without a file where that
 * can't be done. The feed is loaded once and made into a catalogue, in which each reference is
 * looked up by id and then by key. A match is queued and linked to the playlist, or only given a
 * row when just its look is wanted. References are handled one after the other, and one whose
 * download fails falls back to a row.
 */
import { itemIdFor } from '../../../shared/files/stock-files';
import { type Log, reasonOf } from '../../../shared/log';
import type { IncomingReference } from '../../../shared/slides/awaited-files';
import { buildStockCatalogue, type StockCatalogue } from '../../../shared/store/stock-catalogue';
import { type JsonRecord, nonEmptyString, textOrNull } from '../../../shared/values/json';
import type { DownloadReference } from '../references/download-reference';
import { NOTHING_QUEUED, type QueuedFiles, type QueueOptions, type QueueStockDownload, type StoreQueue } from './ports';

export interface StockQueuePorts {
  readonly store: Pick<StoreQueue, 'createStockStub' | 'link'>;
  /** The feed of the stock library; null where the brand has none. */
  readonly stock: { load(): Promise<unknown> };
  readonly downloads: { readonly queueStockDownload: QueueStockDownload };
  readonly log: Log;
}

/** The item that a reference names; by its key where the library has numbered its items anew. */
function matchStockItem(
  catalogue: StockCatalogue,
  { file_id: fileId, stock_key: key }: IncomingReference,
): JsonRecord | null {
  // The key alone is not enough: a reference without an id matches nothing.
  if (!nonEmptyString(fileId)) return null;
  const item = catalogue.get(stockItemIdOf(fileId));
  // Reached only when the id is unknown; the first item with the same key is taken.
  return item ?? (nonEmptyString(key) ? ([...catalogue.values()].find((other) => other.key === key) ?? null) : null);
}

const stockItemIdOf = (fileId: string) => itemIdFor(fileId) ?? fileId;

/** Queues what references name of the stock library. One that can't be queued gets a row, so that its slide shows it. */
export async function queueStockDownloads(
  playlistId: string | null,
  refs: readonly DownloadReference[],
  ports: StockQueuePorts,
  { hydrateOnly = false }: QueueOptions = {},
): Promise<QueuedFiles> {
  const { store, downloads, log } = ports;
  if (refs.length === 0) return NOTHING_QUEUED;
  const stub = (ref: DownloadReference, catalogueItem: JsonRecord | null) =>
    store.createStockStub({ playlistId, ref, catalogueItem });
  const catalogue = await loadCatalogue(ports);
  // Without a catalogue each reference gets a row, even one without an id, and the caller is given
  // nothing to wait for.
  if (!catalogue) {
    for (const ref of refs) await stub(ref, null);
    return NOTHING_QUEUED;
  }

  const fileIds = new Set<string>();
  let queued = 0;
  const queue = async (ref: DownloadReference, wanted: string, item: JsonRecord) => {
    try {
      // The answered id wins over the one asked for: an item found by its key may have a new id,
      // and the playlist has to be linked to the file that really comes.
      const fileId = (await downloads.queueStockDownload(item)).fileId || wanted;
      queued += 1;
      fileIds.add(fileId);
      if (playlistId !== null) store.link({ playlistId, ref, fileId });
    } catch (failure) {
      log.warn('cloud.pull.stock-queue-failed', { itemId: String(item.id), error: reasonOf(failure) });
      await stub(ref, item);
    }
  };
  for (const ref of refs) {
    const wanted = textOrNull(ref.file_id);
    if (wanted === null) continue;
    const item = matchStockItem(catalogue, ref);
    if (!item) {
      log.warn('cloud.pull.stock-not-found', { itemId: stockItemIdOf(wanted), stockKey: textOrNull(ref.stock_key) });
      await stub(ref, null);
    } else if (hydrateOnly) {
      const fileId = await stub(ref, item);
      // No download starts here, so `queued` stays as it is, but the row's id is still handed
      // back.
      if (fileId) fileIds.add(fileId);
    } else await queue(ref, wanted, item);
  }
  return { queued, fileIds: [...fileIds] };
}

async function loadCatalogue({ stock, log }: StockQueuePorts): Promise<StockCatalogue | null> {
  try {
    // Building is inside the `try` as well, so a feed that can't be read counts the same as one
    // that can't be loaded.
    return buildStockCatalogue(await stock.load());
  } catch (failure) {
    log.warn('cloud.pull.stock-catalogue-failed', { error: reasonOf(failure) });
    return null;
  }
}
