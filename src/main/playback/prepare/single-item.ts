/*
 * Turns a library item, with its file's facts where there are some, into a slide that needs no
 * playlist. It starts from the blank slide and fills in what the item and the file know; one check
 * of the item's serveId decides where serve id, reporting and length come from together.
 */
import { isStock, isVocalGated } from '../../../shared/files/access-type';
import { editionUrl } from '../../../shared/files/file-url';
import { playLogProductName } from '../../../shared/files/names/product-name';
import { blankSlide } from '../../../shared/playback/blank-slide';
import type { PlayableSlide } from '../../../shared/playback/prepared-slide';
import { choiceOf } from '../../../shared/values/choice';
import { bool } from '../../../shared/values/json';
import type { LibraryMediaItem } from '../session/ports/start';
import type { FileFacts } from './files';

/**
 * Other types become null on the slide, but isStock and isVocalGated are given the raw one.
 */
const readAccessType = choiceOf(['store', 'stock', 'user_media'], null);

/** An item of the library, played on its own. Its plays are reported under the grant it came with, else as its file's. */
export function prepareSingleItemSlide(
  item: LibraryMediaItem,
  file: (FileFacts & { readonly filename: string | null }) | null,
  ccliOverlayText: string | null,
): PlayableSlide {
  // An empty serveId counts as no grant, like null. Under a grant plays are reported whatever the
  // file says.
  const isGranted = Boolean(item.serveId);
  return {
    ...blankSlide,
    slideType: 'media',
    id: `single_${item.fileId}`,
    title: item.title ?? blankSlide.title,
    fileId: item.fileId,
    accessType: readAccessType(item.accessType),
    productId: item.productId,
    stock: isStock(item.accessType, item.productId),
    vocalGated: isVocalGated(item.accessType, item.productId),
    mediaUrl: editionUrl(item.mediaUrl, file?.contentHash) || null,
    thumbnailUrl: item.thumbnailUrl,
    mediaType: item.mediaType,
    musicKey: item.musicKey,
    ccliOverlayText,
    serveId: isGranted ? item.serveId : (file?.serveId ?? null),
    reportPlayback: isGranted || bool(file?.reportPlayback),
    fileDurationSeconds: isGranted ? item.fileDurationSeconds : (file?.durationSeconds ?? null),
    reportTitle: (file && playLogProductName(file)) ?? item.title ?? file?.filename ?? null,
  };
}
