import { fileIdFor } from '../../../shared/files/stock-files';
import { type Log, reasonOf } from '../../../shared/log';
import { recordsIn } from '../../../shared/store/stock-catalogue';
import { type JsonRecord, nonEmptyString, recordOf, textOrNull } from '../../../shared/values/json';

/** The pads that the stock library offers, by their keys. Its feed is read once, when the first question comes. */
export interface StockPads {
  /** The item as the feed lists it; null while the feed is unread, as every other answer is empty then. */
  itemIn(key: string): JsonRecord | null;
  pictureOf(key: string): string | null;
  keys(): readonly string[];
  /** Settles once the feed has been read, or can't be. One that failed is read anew after a while, or `now`. */
  ready(options?: { readonly now?: boolean }): Promise<void>;
}

export interface StockPadsPorts {
  /** The stock library's feed; null where the brand has none. Rejects when it can't be read. */
  readonly loadStock: () => Promise<unknown>;
  readonly nowMs: () => number;
  readonly log: Log;
}

/** What the library's pad in a key is downloaded as; null where it has none, or can't tell. */
export function padFileId(stock: Pick<StockPads, 'itemIn'>, key: string): string | null {
  const itemId = textOrNull(stock.itemIn(key)?.id);
  return itemId && fileIdFor(itemId);
}

const PADS_CATEGORY = 'pads';
const RETRY_AFTER_MS = 60_000;

export function createStockPads({ loadStock, nowMs, log }: StockPadsPorts): StockPads {
  let items: ReadonlyMap<string, JsonRecord> | null = null;
  let loading: Promise<void> | null = null;
  let failedAtMs: number | null = null;

  async function load(): Promise<void> {
    try {
      items = padsByKey(await loadStock());
      failedAtMs = null;
    } catch (failure) {
      // Without a network every question would ask again.
      items = new Map();
      if (failedAtMs === null) log.warn('auto-pad.stock-feed.unavailable', { error: reasonOf(failure) });
      failedAtMs = nowMs();
    } finally {
      loading = null;
    }
  }

  function mayRetry(now: boolean): boolean {
    if (failedAtMs === null) return false;
    const sinceMs = nowMs() - failedAtMs;
    return now || sinceMs < 0 || sinceMs >= RETRY_AFTER_MS;
  }

  function held(): ReadonlyMap<string, JsonRecord> {
    if (!items) loading ??= load();
    return items ?? new Map();
  }

  return {
    itemIn: (key) => held().get(key) ?? null,
    pictureOf: (key) => textOrNull(held().get(key)?.thumbnail_url),
    keys: () => [...held().keys()],
    async ready({ now = false } = {}) {
      if (!items || mayRetry(now)) loading ??= load();
      await loading;
    },
  };
}

/** Of two pads in one key the later one counts. */
function padsByKey(feed: unknown): ReadonlyMap<string, JsonRecord> {
  const pads = recordsIn(recordOf(feed).categories).find(({ id }) => id === PADS_CATEGORY);
  return new Map(recordsIn(pads?.items).flatMap((item) => (nonEmptyString(item.key) ? [[item.key, item]] : [])));
}
