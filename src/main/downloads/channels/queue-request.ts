/*
 * Turns whatever a window sends into a typed request for the queue. A missing product id or a
 * `files` that is no list refuses the whole; other unusable fields fall back to null or a default.
 */
import type { StoreFile } from '../../../shared/ipc/catalogue';
import { isObject, numberOrNull, recordOf, textOrNull } from '../../../shared/values/json';
import type { AccessInfo, QueueItem } from '../ports';

export interface QueueRequest {
  readonly item: QueueItem;
  readonly files: readonly StoreFile[];
  readonly priority: number;
  readonly accessInfo: AccessInfo | null;
}

/** What a window asks to have downloaded; null for what names no item or no files. */
export function readQueueRequest(request: unknown): QueueRequest | null {
  // A request that is no object, such as undefined, reads as one without fields and so ends in
  // null below.
  const { item, files, priority, accessInfo } = recordOf(request);
  const fields = recordOf(item);
  const productId = textOrNull(fields.productId);
  if (productId === null || !Array.isArray(files)) return null;
  const { type, lapses } = recordOf(accessInfo);
  // `size: null` stands before the spread, so a file's own size wins. Entries that are no objects
  // are dropped, and only a literal true counts as `lapses`.
  return {
    item: {
      productId,
      variantId: textOrNull(fields.variantId),
      type: textOrNull(fields.type) ?? undefined,
      title: textOrNull(fields.title),
      variantTitle: textOrNull(fields.variantTitle),
      thumbnail: textOrNull(fields.thumbnail),
      storeId: textOrNull(fields.storeId),
      storeTitle: textOrNull(fields.storeTitle),
      detail: fields.detail ?? null,
    },
    files: files.filter(isObject).map((file) => ({ size: null, ...file })),
    priority: numberOrNull(priority) ?? 0,
    accessInfo: isObject(accessInfo) ? { type: textOrNull(type) ?? undefined, lapses: lapses === true } : null,
  };
}
