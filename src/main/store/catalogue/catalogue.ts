/*
 * Asks the store's API for stores, products and pages of products, and lets the `from-wire`
 * readers shape each answer or throw. What a customer may do with an item comes from the `access`
 * port instead. The song list walks the product pages through the same `listProducts` that callers
 * use, one after another, as each page gives the cursor for the next. No failure is caught here.
 */
import { wireAccessType } from '../../../shared/files/access-type';
import type {
  BrowseQuery,
  ItemAccess,
  SongListRow,
  StoreDetail,
  StoreProduct,
  StoreProductDetail,
  StoreProductPage,
} from '../../../shared/ipc/catalogue';
import type { Log } from '../../../shared/log';
import type { ItemReads } from '../store-item';
import { productFromWire, productPageFromWire, storeFromWire } from './from-wire';

/** What the store sells. Every read rejects when the store can't be asked, or answers something else. */
export interface Catalogue {
  getStore(storeId: string): Promise<StoreDetail>;
  listProducts(query: BrowseQuery): Promise<StoreProductPage>;
  getProduct(storeId: string, productId: string): Promise<StoreProductDetail>;
  /** What the customer may do with an item now. */
  getItemAccess(itemId: string): Promise<ItemAccess>;
  /** Every product by its title. */
  buildSongListRows(storeId: string): Promise<readonly SongListRow[]>;
}

export interface CataloguePorts extends Pick<ItemReads, 'access'> {
  readonly api: { request(path: string): Promise<unknown> };
  readonly log: Log;
}

const PAGE = 24;
const SORT = 'latest';
const SONG_LIST_PAGE = 100;
/**
 * Ends the walk for a store that keeps promising more: 500 pages of 100 allow for 50,000 products.
 */
const MOST_PAGES = 500;

export function createCatalogue({ api, access, log }: CataloguePorts): Catalogue {
  const storePath = (storeId: string) => `/v2/stores/${encodeURIComponent(storeId)}`;

  const listProducts: Catalogue['listProducts'] = async ({ storeId, ...query }) =>
    productPageFromWire(await api.request(`${storePath(storeId)}/products?${queryOf(query)}`));

  return {
    getStore: async (storeId) => storeFromWire(await api.request(storePath(storeId)), storeId),
    listProducts,
    getProduct: async (storeId, productId) =>
      productFromWire(await api.request(`${storePath(storeId)}/products/${encodeURIComponent(productId)}`), productId),
    async getItemAccess(itemId) {
      const { hasAccess, accessType, lapses, files, reason } = await access.checkAccess(itemId, { skipCache: true });
      // Without an access type there is nothing to translate, and the empty value passes through
      // as it is.
      const type = accessType && wireAccessType(accessType, lapses);
      return { has_access: hasAccess, access: { type }, files, reason };
    },
    async buildSongListRows(storeId) {
      const products = new Map<string, StoreProduct>();
      let cursor: string | null = null;
      // The cursor is null before the first page as well as after the last, so the first round
      // needs its own condition.
      for (let pages = 1; pages === 1 || cursor !== null; pages += 1) {
        const page: StoreProductPage = await listProducts({ storeId, limit: SONG_LIST_PAGE, cursor });
        // The first one stays, so a product that turns up on two pages gives one row.
        for (const product of page.products) if (!products.has(product.id)) products.set(product.id, product);
        cursor = page.hasMore ? page.cursor : null;
        // Reached with a cursor left at the limit, this keeps the rows so far and logs that the
        // list is cut. A store that ends exactly on page 500 logs nothing.
        if (cursor === null || pages < MOST_PAGES) continue;
        log.warn('catalogue.song-list.truncated', { storeId, pages });
        break;
      }
      // Products without an id all landed under the empty one, and a row couldn't say which
      // product it means.
      products.delete('');
      return [...products.values()]
        .map(({ id, title, datePublished }) => ({ productId: id, title, datePublished }))
        .sort((a, b) => (a.title ?? '').localeCompare(b.title ?? ''));
    },
  };
}

function queryOf({ limit = PAGE, sort = SORT, search, categories = [], cursor }: Omit<BrowseQuery, 'storeId'>): string {
  const asked = { limit: `${limit}`, type: sort, search, category: categories.join(','), starting_after: cursor };
  // Empty values are left out: a null cursor, an empty search, no categories. A limit of 0 stays,
  // since it is already the text `0` here.
  return Object.entries(asked)
    .flatMap(([key, value]) => (value ? [`${key}=${encodeURIComponent(value)}`] : []))
    .join('&');
}
