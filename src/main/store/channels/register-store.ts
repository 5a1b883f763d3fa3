/*
 * Connects the channels that windows call to the store's services. Arguments arrive with no known
 * shape, so they are read field by field before a service gets them. Most catalogue reads go
 * through `answered`, which turns a rejection into data with a status; the other handlers pass on
 * the service's own answer. `readQuery` and `readStreamRequest` rebuild the larger requests from
 * the fields they know, so that extra ones go no further.
 */
import { contract } from '../../../shared/ipc';
import type {
  BrowseQuery,
  CatalogueAnswer,
  ItemDetailsAnswer,
  ItemDetailsRequest,
  StreamUrlRequest,
} from '../../../shared/ipc/catalogue';
import type { DownloadedMediaItem } from '../../../shared/ipc/downloads';
import { reasonOf } from '../../../shared/log';
import { statusOfRejection } from '../../../shared/network/problem-detail';
import { numberOrNull, recordOf, textOrNull } from '../../../shared/values/json';
import { idOf, readIds } from '../../utils/read-id';
import { type ChannelRegistry, register } from '../../utils/register';
import type { Catalogue } from '../catalogue/catalogue';
import type { GetStreamUrl } from '../catalogue/stream-grants';
import type { StubRestamp } from '../pull/restamp-stubs';

export interface StoreChannelPorts extends StubRestamp {
  readonly ipc: ChannelRegistry;
  readonly catalogue: Catalogue;
  readonly getStreamUrl: GetStreamUrl;
  loadStock(): Promise<unknown>;
  readonly itemDetails: {
    fetch(itemId: string, options: Omit<ItemDetailsRequest, 'itemId'>): Promise<ItemDetailsAnswer>;
    getCached(itemId: string): ItemDetailsAnswer;
  };
  /**
   * `variantId` is null where the detail isn't filed as a variant of another product.
   */
  readonly library: { cacheItemDetail(productId: string, variantId: string | null, detail: unknown): void };
  /** The held items that a slide can be made from. */
  heldItems(): readonly DownloadedMediaItem[];
}

/** The windows' way to the store. */
export function registerStoreNamespaces(ports: StoreChannelPorts): void {
  const { ipc, catalogue, itemDetails } = ports;
  register(ipc, contract.catalogue, {
    getStore: (storeId) => answered(catalogue.getStore(idOf(storeId))),
    listProducts: (query) => answered(catalogue.listProducts(readQuery(query))),
    getProduct(asked) {
      const { storeId, productId } = recordOf(asked);
      return answered(catalogue.getProduct(idOf(storeId), idOf(productId)));
    },
    getItemAccess: (itemId) => answered(catalogue.getItemAccess(idOf(itemId))),
    songListRows: (storeId) => answered(catalogue.buildSongListRows(idOf(storeId))),
    restampStubs: (fileIds) => ports.restampStubTitles(readIds(fileIds)),
    stockFeed: () => answered(ports.loadStock()),
  });
  register(ipc, contract.librarySync, {
    fetchItemDetails(request) {
      const { itemId, refreshWhenSpecificationsEmpty, refreshWhenSpecificationMissing } = recordOf(request);
      // Without a heading the option is left out altogether, not handed on as null.
      const heading = textOrNull(refreshWhenSpecificationMissing);
      return itemDetails.fetch(idOf(itemId), {
        refreshWhenSpecificationsEmpty: refreshWhenSpecificationsEmpty === true,
        ...(heading === null ? {} : { refreshWhenSpecificationMissing: heading }),
      });
    },
    cacheItemDetails(itemData) {
      const { id, type, product } = recordOf(itemData);
      const itemId = textOrNull(id);
      // Without an id there is no key to keep the detail under.
      if (itemId === null) return { success: false, error: 'Invalid item data' };
      // Variant `v` of product `p` is cached under `p` with `v` as its variant, and product `p`
      // under `p` with null. A variant that doesn't name its product is cached under its own id,
      // also with null: `productId && itemId` gives the variant id only where a product id was
      // found.
      const productId = type === 'variant' ? textOrNull(recordOf(product).id) : null;
      ports.library.cacheItemDetail(productId ?? itemId, productId && itemId, itemData);
      return { success: true };
    },
    getCachedItemDetails: (itemId) => itemDetails.getCached(idOf(itemId)),
  });
  // Not wrapped in `answered`, since `getStreamUrl` never rejects and reports a failure in its own
  // `streamError`.
  register(ipc, contract.media, { getStreamUrl: (request) => ports.getStreamUrl(readStreamRequest(request)) });
  // Only this one channel of the download manager is served here, so it is registered as a
  // contract of its own.
  const { getDownloadedMediaItems } = contract.downloadManager;
  register(ipc, { getDownloadedMediaItems }, { getDownloadedMediaItems: ports.heldItems });
}

/** A failure reaches a window as data, with no words of its own where the service named none. */
async function answered<Data>(read: Promise<Data>): Promise<CatalogueAnswer<Data>> {
  try {
    return { ok: true, data: await read };
  } catch (failure) {
    // A status of 0 tells a window that the failure carried none.
    const status = statusOfRejection(failure) ?? 0;
    const error = reasonOf(failure);
    // A text that only repeats the status is left out: `HTTP 403` with 403 gives the status alone,
    // while `offline` without a status gives 0 and the text.
    return { ok: false, status, ...(error === '' || error === `HTTP ${status}` ? {} : { error }) };
  }
}

function readQuery(query: unknown): BrowseQuery {
  const { storeId, limit, sort, search, categories, cursor } = recordOf(query);
  // Nulls among these three are removed below, because the defaults of `queryOf` apply only to a
  // field that is absent. A null limit would be sent as the text `null`. The cursor may stay null,
  // as `queryOf` skips it.
  const given = { limit: numberOrNull(limit), sort: textOrNull(sort), search: textOrNull(search) };
  return {
    ...Object.fromEntries(Object.entries(given).filter(([, value]) => value !== null)),
    storeId: idOf(storeId),
    categories: readIds(categories),
    cursor: textOrNull(cursor),
  };
}

/**
 * Null is a valid answer for all but the endpoint: without an item or file id there is no renewal,
 * and without an end the endpoint counts as lasting.
 */
function readStreamRequest(request: unknown): StreamUrlRequest {
  const { streamEndpoint, itemId, fileId, endpointsExpire } = recordOf(request);
  return {
    streamEndpoint: idOf(streamEndpoint),
    itemId: textOrNull(itemId),
    fileId: textOrNull(fileId),
    endpointsExpire: numberOrNull(endpointsExpire),
  };
}
