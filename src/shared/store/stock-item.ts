import { numberOrNull, recordOf, textOrNull } from '../values/json';

/** What the stock library is called; its files' rows hold it as their store's title. */
export const STOCK_TITLE = 'Stock Media';

/** What the feeds of the stock library say of an item, each null where they don't. */
export interface StockItemFacts {
  readonly categoryId: string | null;
  readonly title: string | null;
  readonly extension: string | null;
  readonly mediaType: string | null;
  readonly bytes: number | null;
  readonly durationSeconds: number | null;
  readonly durationFormatted: string | null;
  readonly resolution: string | null;
  /** By which it is found again when the library numbers its items anew. */
  readonly stockKey: string | null;
  /** The version, as whole Unix seconds. */
  readonly stockUpdatedAt: number | null;
  /** Where its file is served from. */
  readonly serveEndpoint: string | null;
  readonly pictureUrl: string | null;
}

export function stockItemFacts(item: unknown): StockItemFacts {
  const raw = recordOf(item);
  return {
    categoryId: textOrNull(raw.category_id),
    title: textOrNull(raw.title),
    extension: textOrNull(raw.extension),
    mediaType: textOrNull(raw.media_type),
    bytes: numberOrNull(raw.file_size),
    durationSeconds: numberOrNull(raw.duration_seconds),
    durationFormatted: textOrNull(raw.duration_formatted),
    resolution: textOrNull(raw.resolution),
    stockKey: textOrNull(raw.key),
    stockUpdatedAt: Number.isInteger(raw.updated_at) ? numberOrNull(raw.updated_at) : null,
    serveEndpoint: textOrNull(raw.download_url),
    pictureUrl: textOrNull(raw.thumbnail_url),
  };
}
