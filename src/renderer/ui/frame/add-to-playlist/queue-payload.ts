/*
 * Turns a request to add a file into the download queue's form: one item, one file, priority 0.
 * Optional fields are spread in only when they apply, so they are absent rather than undefined.
 */
import type { QueueDownload } from '../../../../shared/ipc/downloads';
import type { AddToPlaylistRequest } from '../../window/ports/add-to-playlist-port';

/** What the download queue is asked for when the file isn't here. */
export function queuePayload(request: AddToPlaylistRequest): QueueDownload {
  const { fileId, title, extension, mediaType, item, queueFile, detail } = request;
  // Both a null variant id and one that repeats the product id mean the product itself; type, id
  // and title of the variant all follow from this.
  const isVariant = item.variantId !== null && item.variantId !== item.productId;
  // In the file entry the order matters: `queueFile` may replace the name, extension and media,
  // but `id` comes after it and stays the request's `fileId`.
  return {
    item: {
      productId: item.productId,
      variantId: isVariant ? item.variantId : null,
      type: isVariant ? 'variant' : 'product',
      title: item.productTitle,
      variantTitle: isVariant ? item.variantTitle : null,
      thumbnail: item.thumbnail,
      ...(item.kind === 'store' && 'storeId' in item && { storeId: item.storeId }),
      ...(item.kind === 'store' && 'storeTitle' in item && { storeTitle: item.storeTitle }),
      ...(detail !== undefined && detail !== null && { detail }),
    },
    files: [
      {
        filename: item.kind === 'download' ? item.filename : title,
        extension,
        media: { type: mediaType },
        ...queueFile,
        id: fileId,
        // Null says that there is no grant; a field left out says nothing.
        ...('access' in request && { access: request.access }),
      },
    ],
    priority: 0,
    ...(request.accessInfo && { accessInfo: request.accessInfo }),
  };
}
