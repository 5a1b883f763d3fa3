import { isObject, nonEmptyString, numberOrNull, stringOrNull } from '../../../../shared/values/json';
import type { LibraryMediaItem } from '../../session/ports/start';

/** The item that a window asks to play; null without a file. What is no item's field is dropped. */
export function parseLibraryMediaItem(raw: unknown): LibraryMediaItem | null {
  if (!isObject(raw) || !nonEmptyString(raw.fileId)) return null;
  return {
    fileId: raw.fileId,
    productId: stringOrNull(raw.productId),
    variantId: stringOrNull(raw.variantId),
    title: stringOrNull(raw.title),
    mediaType: stringOrNull(raw.mediaType),
    mediaUrl: stringOrNull(raw.mediaUrl),
    accessType: stringOrNull(raw.accessType),
    thumbnailUrl: stringOrNull(raw.thumbnailUrl),
    musicKey: stringOrNull(raw.musicKey),
    serveId: stringOrNull(raw.serveId),
    reportPlayback: raw.reportPlayback === true,
    fileDurationSeconds: numberOrNull(raw.fileDurationSeconds),
  };
}
