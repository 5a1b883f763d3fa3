/*
 * Translates held items, downloaded files and own media into the requests that the play and
 * playlist ports take. Playing goes by a media URL made from the file id, while adding to a
 * playlist passes on the file's facts and, where something must be fetched, the access to it.
 * Nothing is sent from here: the functions return plain objects for the caller to hand on.
 */
import type { DownloadedFile } from '../../../../../shared/files/file-row';
import { toFileUrl } from '../../../../../shared/files/file-url';
import { mediaUrlFor } from '../../../../../shared/files/media-address';
import type { MyMediaHeldItem } from '../../../../../shared/ipc/user-media';
import { extractMusicKey } from '../../../../../shared/music/catalogue-key';
import { type AccessAnswer, fileGrantOf } from '../../../../../shared/store/item-access';
import type { Specification } from '../../../../../shared/store/specifications';
import type { AddToPlaylistRequest } from '../../../window/ports/add-to-playlist-port';
import type { SinglePlayRequest } from '../../../window/ports/single-play-port';
import type { HeldItem } from './held-item';
import { mediaNameOf } from './my-media';

/** A file that is here, on its own in the presenter. */
export const playRequest = (
  item: HeldItem,
  file: DownloadedFile,
  specifications: readonly Specification[],
): SinglePlayRequest => ({
  fileId: file.file_id,
  productId: file.product_id || null,
  variantId: file.variant_id || null,
  // The media of a playlist are no product.
  title: item.origin === 'cloud_playlist' ? file.filename : item.productTitle,
  mediaType: file.media_type,
  mediaUrl: mediaUrlFor(file.file_id),
  accessType: file.access_type,
  thumbnailUrl: toFileUrl(file.preview_image_path) || null,
  musicKey: extractMusicKey(specifications) ?? item.musicKey,
  context: 'downloads_view',
});

/**
 * Own media have no product, variant or musical key, so those fields are left out. The title falls
 * back to the file id, and an empty thumbnail address becomes null.
 */
export const playMediaRequest = (media: MyMediaHeldItem): SinglePlayRequest => ({
  fileId: media.fileId,
  title: mediaNameOf(media),
  mediaType: media.mediaType,
  mediaUrl: mediaUrlFor(media.fileId),
  accessType: 'user_media',
  thumbnailUrl: toFileUrl(media.thumbnailPath) || null,
  context: 'downloads_view',
});

/** `access` is null for a file that is here: nothing has to be fetched. */
export function addToPlaylistRequest(
  item: HeldItem,
  file: DownloadedFile,
  { access, arrangementId }: { readonly access: AccessAnswer | null; readonly arrangementId: string | undefined },
): AddToPlaylistRequest {
  // A null filename is replaced by the item's title for `title` alone; `item` and `queueFile` keep
  // the null. Further down, spreading a null `access` adds no keys at all, so a file that is here
  // carries neither `access` nor `accessInfo`. `arrangementId` is likewise absent, not undefined,
  // when there is none.
  const { filename, extension, media_type: mediaType, file_size: bytes } = file;
  return {
    fileId: file.file_id,
    title: filename ?? item.title,
    mediaType,
    extension,
    item: {
      kind: 'download',
      productId: item.productId ?? file.product_id,
      variantId: item.variantId,
      productTitle: item.productTitle,
      variantTitle: item.variantTitle,
      thumbnail: item.thumbnailUrl,
      filename,
    },
    queueFile: {
      filename,
      extension,
      size: { bytes, formatted: null },
      media: {
        type: mediaType,
        duration: { seconds: file.duration_seconds, formatted: file.duration_formatted },
        resolution: file.resolution,
      },
    },
    ...(access && {
      access: fileGrantOf(access, file.file_id),
      accessInfo: { ...(access.accessType && { type: access.accessType }), lapses: access.lapses },
    }),
    ...(arrangementId !== undefined && { arrangementId }),
  };
}
