/*
 * Turns an offer into the requests that the download queue, the playlist chooser and the player
 * take. The exported builders share the small helpers below them, so an item, a file and its
 * access are described alike to the queue and to the chooser. Nothing is fetched or stored here:
 * the selection, the access answer and the seller have to be complete before a builder is called.
 */
import type { QueueDownload } from '../../../../../shared/ipc/downloads';
import type { SingleItem } from '../../../../../shared/ipc/playback';
import { extractMusicKey } from '../../../../../shared/music/catalogue-key';
import { type AccessAnswer, fileGrantOf } from '../../../../../shared/store/item-access';
import { usableSpecs } from '../../../../../shared/store/specifications';
import type { JsonRecord } from '../../../../../shared/values/json';
import type { AddToPlaylistRequest } from '../../../window/ports/add-to-playlist-port';
import type { SinglePlayRequest } from '../../../window/ports/single-play-port';
import { fileName, type OfferedFile } from './offered-files';
import type { Selection } from './selection';

/** The store that sells the item. */
export interface Seller {
  readonly storeId: string | null;
  readonly storeTitle: string | null;
}

/** What a press is about: whatever is asked of the main process or another screen names all of it. */
export interface Offer {
  readonly selection: Selection;
  readonly access: AccessAnswer;
  readonly seller: Seller;
}

/**
 * The item goes by its product's title and type even when a version is chosen, which is named by
 * its variant id and title. The files may be a part of the selection, while the detail still lists
 * all of them.
 */
export const queueRequest = (offer: Offer, files: readonly OfferedFile[]): QueueDownload => ({
  item: { ...itemOf(offer), type: 'product', title: offer.selection.product.title, detail: itemDetail(offer) },
  files: files.map((file) => queueFile(file, offer.access)),
  priority: 0,
  accessInfo: queueAccessInfo(offer.access),
});

/**
 * The look is added only for a version that has a name; otherwise the key is absent and not null.
 */
export function addToPlaylistRequest(offer: Offer, file: OfferedFile): AddToPlaylistRequest {
  const { selection, access } = offer;
  const { product, variant, look } = selection;
  return {
    fileId: file.id,
    title: fileName(file),
    mediaType: file.mediaType,
    extension: file.extension,
    item: { kind: 'store', productTitle: product.title, ...itemOf(offer) },
    ...(variant && look && { look: { productId: product.id, variantId: variant.id, title: look } }),
    access: fileGrantOf(access, file.id),
    accessInfo: queueAccessInfo(access),
    detail: itemDetail(offer),
    queueFile: queueFile(file, access),
  };
}

/**
 * Needs no seller, so it can be built from the selection and the access alone. The product's title
 * comes before the file's name, while the file's own poster comes before the product's thumbnail.
 */
export const playRequest = (
  { selection: { product, variant, specifications }, access }: Omit<Offer, 'seller'>,
  file: OfferedFile,
  from: Pick<SingleItem, 'mediaUrl' | 'serveId' | 'reportPlayback' | 'fileDurationSeconds'>,
): SinglePlayRequest => ({
  fileId: file.id,
  productId: product.id,
  variantId: variant?.id ?? null,
  title: product.title || fileName(file),
  mediaType: file.mediaType,
  accessType: access.accessType,
  thumbnailUrl: file.previewPoster ?? product.thumbnail,
  musicKey: extractMusicKey(specifications),
  context: 'store_view',
  ...from,
});

/**
 * Without a version both variant fields are null. The seller is spread in, so its field names are
 * part of the request.
 */
const itemOf = ({ selection: { product, variant }, seller }: Offer) => ({
  productId: product.id,
  variantId: variant?.id ?? null,
  variantTitle: variant?.title ?? null,
  thumbnail: product.thumbnail,
  ...seller,
});

/**
 * The id and access come after the spread on purpose: they replace whatever the service's record
 * holds under those names.
 */
const queueFile = ({ id, source }: OfferedFile, access: AccessAnswer): JsonRecord => ({
  ...source,
  id,
  access: fileGrantOf(access, id),
});

/**
 * The type is left out when there is none, but whether the access lapses is passed on regardless.
 */
const queueAccessInfo = ({ accessType, lapses }: AccessAnswer) => ({ ...(accessType && { type: accessType }), lapses });

/** The item's own document, which is kept beside its downloads: the song's key stands in it alone. */
function itemDetail({ selection, access, seller: { storeId, storeTitle } }: Offer): JsonRecord {
  // With a version called 'Night', the document has the type 'variant' and the title 'Night', and
  // names the product in a block of its own. An empty title or description falls back to the
  // product's.
  const { product, variant, itemId, files, specifications } = selection;
  return {
    id: itemId,
    type: variant ? 'variant' : 'product',
    title: variant?.title || product.title,
    description: variant?.description || product.description,
    thumbnail: product.thumbnail,
    files: files.map((file) => queueFile(file, access)),
    specifications: usableSpecs(specifications),
    access: { type: access.accessType },
    ...(variant && {
      product: { id: product.id, title: product.title },
      variant: { id: variant.id, title: variant.title },
    }),
    store: { id: storeId, title: storeTitle },
  };
}
