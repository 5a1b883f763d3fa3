import { isObject, nonEmptyString, numberOrNull } from '../../../../shared/values/json';
import type { LibraryMediaItem } from '../../session/ports/start';

/** The item that a window asks to play; null without a file. What is no item's field is dropped. */
export function parseLibraryMediaItem(raw: unknown): LibraryMediaItem | null {
  if (!isObject(raw) || !nonEmptyString(raw.fileId)) return null;
  return {
    fileId: raw.fileId,
    productId: text(raw.productId),
    variantId: text(raw.variantId),
    title: text(raw.title),
    mediaType: text(raw.mediaType),
    mediaUrl: text(raw.mediaUrl),
    accessType: text(raw.accessType),
    thumbnailUrl: text(raw.thumbnailUrl),
    musicKey: text(raw.musicKey),
    serveId: text(raw.serveId),
    reportPlayback: raw.reportPlayback === true,
    fileDurationSeconds: numberOrNull(raw.fileDurationSeconds),
  };
}

function text(value: unknown): string | null {
  return typeof value === 'string' ? value : null;
}
