/*
 * Answers what is known of an item, from the kept document where that will do and from the service
 * otherwise. Both ways begin with the same lookup of the cached row and the access row. A fetch
 * goes on to the service only when the document is missing or lacks wanted specifications and the
 * customer is signed in, and it falls back to the kept document when that fails. The cached read
 * can build a partial document from the access row instead.
 */
import type { ItemDetailsAnswer, ItemDetailsRequest } from '../../../shared/ipc/catalogue';
import { type Log, reasonOf } from '../../../shared/log';
import { looksOffline } from '../../../shared/network/failure-codes';
import { statusOfRejection } from '../../../shared/network/problem-detail';
import type { ItemContent } from '../../../shared/store/item-content';
import type { AccessRepository } from '../../db/access/access-repository';
import type { CatalogueCacheRepository, CatalogueItem } from '../../db/caches/catalogue-cache-repository';
import type { AccessRow } from '../../db/schema';
import type { Replacements } from './apply-content';
import type { ItemCache } from './item-cache';
import { hasSpecificationHeading, hasSpecifications } from './specifications';

/** An item's document for the windows: the kept one where it says enough, else the service's. */
export interface ItemDetailsReader {
  /** A failed read is an answer too. */
  fetch(itemId: string, options?: Omit<ItemDetailsRequest, 'itemId'>): Promise<ItemDetailsAnswer>;
  /** Without the network; an item that is held has at least its title. */
  getCached(itemId: string): ItemDetailsAnswer;
}

export interface ItemDetailsPorts {
  readonly cache: Pick<CatalogueCacheRepository, 'getItem' | 'getItemByVariant'>;
  readonly library: Pick<AccessRepository, 'get' | 'getOfVariant'>;
  readonly items: Pick<ItemCache, 'cacheContent'>;
  readonly content: { fetchContent(itemId: string): Promise<ItemContent> };
  readonly aliases: Replacements;
  isAuthenticated(): boolean;
  readonly log: Log;
}

const VARIANT_PREFIX = 'var_';

export function createItemDetailsReader(ports: ItemDetailsPorts): ItemDetailsReader {
  const { cache, library, items, content, aliases, isAuthenticated, log } = ports;

  function find(itemId: string): { readonly cached: CatalogueItem | null; readonly held: AccessRow | null } {
    if (!itemId.startsWith(VARIANT_PREFIX)) return { cached: cache.getItem(itemId), held: library.get(itemId) };
    // Only an item that is held tells which product a variant is of.
    const held = library.getOfVariant(itemId);
    // A variant that isn't held finds nothing, even where the cache has a row for it.
    return { cached: held && cache.getItemByVariant(held.productId, itemId), held };
  }

  async function readAnew(itemId: string): Promise<ItemDetailsAnswer> {
    const answer = await content.fetchContent(itemId);
    // Replacements go before the document. If applying them rejects, nothing is cached and `fetch`
    // answers as it does for a failed request.
    if (answer.file_aliases) await aliases.apply(answer.file_aliases, { source: 'library-sync' });
    return { success: true, data: items.cacheContent(answer, itemId, null), fromCache: false };
  }

  return {
    async fetch(itemId, { refreshWhenSpecificationsEmpty, refreshWhenSpecificationMissing: heading } = {}) {
      const data = find(itemId).cached?.detail ?? null;
      const kept = data === null ? null : ({ success: true, data, fromCache: true } as const);
      // Both checks are made only on request: without options, any kept document is enough,
      // however little it says.
      const saysTooLittle =
        (refreshWhenSpecificationsEmpty && !hasSpecifications(data)) ||
        (heading && !hasSpecificationHeading(data, heading));
      if (kept && !saysTooLittle) return kept;
      // Signed out, a document that says too little still beats an error. The 401 is made up here,
      // without a request.
      if (!isAuthenticated()) return kept ?? { success: false, error: 'Not authenticated', status: 401 };
      try {
        // The `await` keeps a rejection inside this `try`; returning the bare promise would carry
        // it past the `catch`.
        return await readAnew(itemId);
      } catch (failure) {
        const error = reasonOf(failure);
        const isOffline = looksOffline(error);
        const status = statusOfRejection(failure);
        log.warn('catalogue.item-details.failed', { itemId, message: error, isOffline, status });
        // With a kept document the caller sees a success from the cache, and the failure shows
        // only in the log. Without one, `status` is left out rather than null when the failure
        // carries none.
        return kept ?? { success: false, error, isOffline, ...(status === null ? {} : { status }) };
      }
    },
    getCached(itemId) {
      const { cached, held } = find(itemId);
      // A cached row may have no document yet; then only an access row leads to an answer.
      if (cached && cached.detail !== null) return { success: true, data: cached.detail, fromCache: true };
      if (!held) return { success: false, error: 'Not cached' };
      return { success: true, data: partialDocument(held, cached), fromCache: true };
    },
  };
}

/**
 * Titles come from the access row alone, the variant's before the product's; the cached row only
 * helps out with the thumbnail and gives the description.
 */
const partialDocument = (held: AccessRow, cached: CatalogueItem | null) => ({
  thumbnail: held.thumbnailUrl ?? cached?.thumbnailUrl ?? null,
  product: held.productTitle ? { title: held.productTitle } : null,
  title: held.variantTitle || held.productTitle || null,
  description: cached?.description ?? null,
});
