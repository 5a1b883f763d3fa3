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
import { pageOf } from '../../../shared/store/first-page';
import type { ItemReads } from '../store-item';
import { productFromWire, productPageFromWire, storeFromWire } from './from-wire';

/** What the store sells. Every read rejects when the store can't be asked, or answers something else. */
export interface Catalogue {
  /** Asks for what the Store opens with; the answers go to whoever wants the same soon. */
  askAhead(storeId: string): void;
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
const MOST_PAGES = 500;
/** What was asked ahead and is wanted later than this may have changed. */
const FRESH_MS = 5000;

export function createCatalogue({ api, access, log }: CataloguePorts): Catalogue {
  const storePath = (storeId: string) => `/v2/stores/${encodeURIComponent(storeId)}`;
  const productsPath = ({ storeId, ...query }: BrowseQuery) => `${storePath(storeId)}/products?${queryOf(query)}`;
  const ahead = new Map<string, Promise<unknown>>();

  async function read(path: string): Promise<unknown> {
    const answer = ahead.get(path);
    ahead.delete(path);
    // What failed ahead may go well by now.
    return (await answer?.catch(() => undefined)) ?? api.request(path);
  }

  const listProducts: Catalogue['listProducts'] = async (query) => productPageFromWire(await read(productsPath(query)));

  return {
    askAhead(storeId) {
      for (const path of [storePath(storeId), productsPath(pageOf(storeId))]) {
        const answer = api.request(path);
        answer.catch(() => undefined);
        ahead.set(path, answer);
      }
      setTimeout(() => ahead.clear(), FRESH_MS).unref();
    },
    getStore: async (storeId) => storeFromWire(await read(storePath(storeId)), storeId),
    listProducts,
    getProduct: async (storeId, productId) =>
      productFromWire(await api.request(`${storePath(storeId)}/products/${encodeURIComponent(productId)}`), productId),
    async getItemAccess(itemId) {
      const { hasAccess, accessType, lapses, files, reason } = await access.checkAccess(itemId, { skipCache: true });
      const type = accessType && wireAccessType(accessType, lapses);
      return { has_access: hasAccess, access: { type }, files, reason };
    },
    async buildSongListRows(storeId) {
      const products = new Map<string, StoreProduct>();
      let cursor: string | null = null;
      for (let pages = 1; pages === 1 || cursor !== null; pages += 1) {
        const page: StoreProductPage = await listProducts({ storeId, limit: SONG_LIST_PAGE, cursor });
        for (const product of page.products) if (!products.has(product.id)) products.set(product.id, product);
        cursor = page.hasMore ? page.cursor : null;
        if (cursor === null || pages < MOST_PAGES) continue;
        log.warn('catalogue.song-list.truncated', { storeId, pages });
        break;
      }
      products.delete('');
      return [...products.values()]
        .map(({ id, title, datePublished }) => ({ productId: id, title, datePublished }))
        .sort((a, b) => (a.title ?? '').localeCompare(b.title ?? ''));
    },
  };
}

function queryOf({ limit = PAGE, sort = SORT, search, categories = [], cursor }: Omit<BrowseQuery, 'storeId'>): string {
  const asked = { limit: `${limit}`, type: sort, search, category: categories.join(','), starting_after: cursor };
  return Object.entries(asked)
    .flatMap(([key, value]) => (value ? [`${key}=${encodeURIComponent(value)}`] : []))
    .join('&');
}
