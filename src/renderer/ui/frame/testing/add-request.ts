import type { AddToPlaylistRequest } from '../../window/ports/add-to-playlist-port';

/** A film that the operator has downloaded, or means to. */
export const addRequest = (more: Partial<AddToPlaylistRequest> = {}): AddToPlaylistRequest => ({
  fileId: 'film',
  title: 'Harvest film',
  mediaType: 'video',
  extension: 'mp4',
  item: {
    kind: 'download',
    productId: 'product',
    variantId: null,
    variantTitle: null,
    productTitle: 'Harvest',
    thumbnail: null,
    filename: 'harvest.mp4',
  },
  ...more,
});
