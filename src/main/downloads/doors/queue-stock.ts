/*
 * Queues one stock item from an entry of unknown shape. The entry is first reduced to facts, and a
 * file that is here or on its way is answered for without touching its row. Otherwise the row is
 * added or requeued in a transaction, and the queue pass starts after it. A picture that isn't at
 * hand is fetched last, in the background, and told to the windows by an event of its own.
 */
import { join } from 'node:path';
import { fileIdFor } from '../../../shared/files/stock-files';
import type { QueueStockAnswer } from '../../../shared/ipc/downloads';
import { STOCK_TITLE, type StockItemFacts, stockItemFacts } from '../../../shared/store/stock-item';
import { recordOf, textOrNull } from '../../../shared/values/json';
import type { FileRow } from '../../db/schema';
import type { Emit } from '../events';
import type { Places } from '../held/places';
import { stockFileName, stockFolderIn } from '../policy/disk-names';
import type { DownloadPorts } from '../ports';
import type { QueuePass } from '../queue/queue-pass';
import type { ServiceMusicDownloads } from '../stock/service-music-downloads';
import type { QueueAgain } from './queue-again';

export interface StockDoorParts {
  readonly emit: Emit;
  readonly places: Places;
  readonly serviceMusic: ServiceMusicDownloads;
  readonly queueAgain: QueueAgain;
  readonly pass: QueuePass;
}

/** Queues an item of the stock library, as its feed lists it; rejects for one that can't be fetched. */
export function createStockDoor(
  { files, images, transact, downloadsRoot }: Pick<DownloadPorts, 'files' | 'images' | 'transact' | 'downloadsRoot'>,
  { emit, places, serviceMusic, queueAgain, pass }: StockDoorParts,
): (stockItem: unknown) => Promise<QueueStockAnswer> {
  /** What needs nothing more: the file is here or on its way. */
  function settledAnswer(fileId: string): QueueStockAnswer | null {
    // Any other status, such as failed, cancelled or paused, gives null, and so does a file
    // without a row: the item is then queued.
    const status = files.getById(fileId)?.status;
    const alreadyDownloaded = status === 'completed';
    const alreadyQueued = status === 'pending' || status === 'downloading';
    return alreadyDownloaded || alreadyQueued ? { success: true, fileId, alreadyDownloaded, alreadyQueued } : null;
  }

  /** Whoever asks for the item doesn't wait for it: on a bad line that takes as long as the item. */
  async function fetchPicture(fileId: string, url: string): Promise<void> {
    // A failed picture counts as none. Nobody awaits this function, so a rejection here would go
    // unhandled.
    const previewImagePath = await images.ensure(url).catch(() => null);
    // The row is looked up after the wait, because the file may have been deleted meanwhile.
    if (!previewImagePath || !files.getById(fileId)) return;
    files.update(fileId, { previewImagePath });
    emit('download-manager:preview-assets-cached', { itemId: fileId, fileIds: [fileId] });
  }

  return async (stockItem) => {
    const item = stockItemFacts(stockItem);
    const { serveEndpoint, pictureUrl } = item;
    const itemId = textOrNull(recordOf(stockItem).id);
    if (itemId === null || serveEndpoint === null) throw new Error('Invalid stock item or missing download URL');
    const fileId = fileIdFor(itemId);
    const facts = rowFacts(item);
    const before = files.getById(fileId);
    // Comes before the settled answer, so service music hears also of an item that needs no
    // fetching, and gets the status from before any change. A feed size of 0 gives way to the
    // stored one: 0 from the feed and 5000 in the row pass on 5000.
    serviceMusic.noteQueued(fileId, facts.fileSize || (before?.fileSize ?? 0), before?.status ?? null);
    const settled = settledAnswer(fileId);
    if (settled) return settled;

    const previewImagePath = pictureUrl && images.resolve(pictureUrl);
    // rowFacts uses the title as filename; the item's id stands in when there is none.
    const localPath = join(stockFolderIn(downloadsRoot), stockFileName(facts.filename ?? itemId, facts.extension));
    transact(() => {
      // Read again inside the transaction, so that the choice between adding and requeuing rests
      // on the row as it is now.
      const row = files.getById(fileId);
      if (row) {
        queueAgain(row, { localPath, serveEndpoint });
        // The feed's facts replace the stored ones, but a picture that isn't resolved yet leaves
        // the row its earlier one.
        files.update(fileId, { ...facts, previewImagePath: previewImagePath ?? row.previewImagePath });
      } else {
        // A stock item is a single file, so its file id serves as product id too; its category
        // takes the place of the variant.
        files.add({
          ...facts,
          fileId,
          productId: fileId,
          storeTitle: STOCK_TITLE,
          localPath: places.freePath(fileId, localPath),
          previewImagePath,
          serveEndpoint,
          accessType: 'stock',
        });
      }
    });
    pass.takeQueued();
    if (pictureUrl && !previewImagePath) void fetchPicture(fileId, pictureUrl);
    return { success: true, fileId, previewImagePath };
  };
}

/** What the feed says of an item, as its row holds it. */
function rowFacts({ categoryId, title, bytes, pictureUrl, serveEndpoint, ...facts }: StockItemFacts) {
  return {
    ...facts,
    variantId: categoryId ?? '',
    productTitle: title,
    filename: title,
    extension: facts.extension ?? 'mp4',
    mediaType: facts.mediaType ?? 'video',
    fileSize: bytes ?? 0,
  } satisfies Partial<FileRow>;
}
