import { createStore, type StoreApi } from 'zustand/vanilla';
import type { CorvaneAPI } from '../../../../../preload/corvane-api';
import { SONG_LIST_COPY } from '../../../../../shared/customer-copy/songs';
import type { StoreDetail, StoreProduct } from '../../../../../shared/ipc/catalogue';
import type { Unsubscribe } from '../../../../../shared/ipc/surfaces';
import { type Log, reasonOf } from '../../../../../shared/log';
import { FOREIGN_ANSWER, looksOffline, SERVICE_DOWN } from '../../../../../shared/network/failure-codes';
import { FIRST_QUERY, type ListQuery, pageOf } from '../../../../../shared/store/first-page';
import { type NetworkStatus, whenBackOnline } from '../../../window/network/network-status';
import { collectRuns } from '../../../window/tools/collect-runs';
import { latest } from '../../../window/tools/latest';
import { type ProductMark, productMark } from '../facts/product-mark';
import { defaultSortOf } from '../facts/sorting';
import { answerOf } from './answer-of';
import { tell, tellNothing, tellProgress } from './tell';

export interface ProductListState {
  /** Null until it has been read. */
  readonly store: StoreDetail | null;
  readonly products: readonly StoreProduct[];
  /** Where the next page begins; null when there is none. */
  readonly cursor: string | null;
  readonly loading: 'list' | 'more' | null;
  readonly problem: 'no-store' | 'offline' | typeof FOREIGN_ANSWER | typeof SERVICE_DOWN | 'failed' | null;
  readonly query: ListQuery;
  /** By category: what is searched for among its values. */
  readonly categorySearch: Readonly<Record<string, string>>;
  /** The categories whose values are all on show. */
  readonly expandedCategories: readonly string[];
  /** By product, for those of which something is on this computer. */
  readonly marks: Readonly<Record<string, ProductMark | null>>;
  readonly exporting: boolean;
}

/** The list of what the brand's store sells. */
export interface ProductList {
  readonly state: StoreApi<ProductListState>;
  /** Reads the store, and follows the downloads, until what it answers is called. */
  start(): Unsubscribe;
  /** The store and its first page once more. */
  reload(): Promise<void>;
  loadMore(): Promise<void>;
  /** Waits until the typing pauses. */
  setSearch(search: string): void;
  /** Doesn't wait. */
  flushSearch(): void;
  setSort(sort: string): void;
  toggleCategoryValue(valueId: string): void;
  /** Leaves the search and the order. */
  clearAllFilters(): void;
  resetFilters(): void;
  setCategorySearch(categoryId: string, search: string): void;
  toggleCategoryExpanded(categoryId: string): void;
  /** Looks again at what of these products is on this computer. */
  markProducts(productIds: readonly string[]): void;
  /** All that the store sells, whatever the list shows. */
  exportSongList(): Promise<void>;
}

export interface ProductListPorts {
  readonly api: Pick<CorvaneAPI, 'catalogue' | 'download' | 'downloadManager' | 'on'>;
  /** Null for a brand without a store of its own. */
  readonly storeId: string | null;
  readonly network: Pick<NetworkStatus, 'getStatus' | 'subscribe'>;
  readonly log: Log;
}

const TYPING_PAUSE_MS = 300;

export function createProductList({ api, storeId, network, log }: ProductListPorts): ProductList {
  const { catalogue, download, downloadManager, on } = api;
  const state = createStore<ProductListState>(() => ({
    store: null,
    products: [],
    cursor: null,
    loading: storeId ? 'list' : null,
    problem: storeId ? null : 'no-store',
    query: FIRST_QUERY,
    categorySearch: {},
    expandedCategories: [],
    marks: {},
    exporting: false,
  }));
  const { getState: get, setState: set } = state;
  const askStore = latest();
  const askPage = latest();
  const unmarked = new Set<string>();
  /** The search has changed, and waits for the typing to pause. */
  let typing: ReturnType<typeof setTimeout> | null = null;

  function stopTyping(): void {
    if (typing !== null) clearTimeout(typing);
    typing = null;
  }

  function fail(reason: string): void {
    set({ loading: null, problem: problemOf(reason) });
  }

  function problemOf(reason: string): ProductListState['problem'] {
    if (reason === FOREIGN_ANSWER || reason === SERVICE_DOWN) return reason;
    const isOffline = !network.getStatus().isOnline || looksOffline(reason) || /failed to fetch|network/i.test(reason);
    return isOffline ? 'offline' : 'failed';
  }

  async function reload(): Promise<void> {
    if (!storeId) return;
    const isOpen = askStore();
    askPage.close();
    set({ loading: 'list', problem: null });
    const answer = await answerOf(catalogue.getStore(storeId));
    if (!isOpen()) return;
    if (!answer.ok) {
      fail(answer.reason);
      return;
    }
    set({ store: answer.data, query: { ...get().query, sort: defaultSortOf(answer.data) } });
    await loadPage(null);
  }

  /** From the beginning, or from a cursor on. */
  async function loadPage(cursor: string | null): Promise<void> {
    if (!storeId) return;
    stopTyping();
    const isOpen = askPage();
    set(cursor === null ? { loading: 'list', problem: null } : { loading: 'more' });
    const answer = await answerOf(catalogue.listProducts(pageOf(storeId, get().query, cursor)));
    if (!isOpen()) return;
    if (!answer.ok) {
      fail(answer.reason);
      return;
    }
    const { products, hasMore, cursor: next } = answer.data;
    const before = cursor === null ? [] : get().products;
    // What has come into the store since the last page pushes its end into this one.
    const known = new Set(before.map(({ id }) => id));
    set({
      products: [...before, ...products.filter(({ id }) => !known.has(id))],
      cursor: hasMore ? next : null,
      loading: null,
      problem: null,
    });
    markProducts(products.map(({ id }) => id));
  }

  function ask(query: Partial<ListQuery>): void {
    set({ query: { ...get().query, ...query } });
    void loadPage(null);
  }

  /** One read at a time, so that none can bring back what an earlier one found. */
  const readMarks = collectRuns(async () => {
    const asked = [...unmarked];
    unmarked.clear();
    if (asked.length === 0) return;
    try {
      const answer = await downloadManager.getProductsStatus(asked);
      const marks = Object.entries(answer).map(([id, status]) => [id, productMark(status)] as const);
      set({ marks: { ...get().marks, ...Object.fromEntries(marks) } });
    } catch (failure) {
      // A list without its marks is still a list.
      log.warn('store.list-status.failed', { reason: reasonOf(failure) });
    }
  });

  function markProducts(productIds: readonly string[]): void {
    for (const id of productIds) unmarked.add(id);
    void readMarks();
  }

  /** Answers the outcome's words; null when the operator has called it off. */
  async function saveSongList(id: string): Promise<Parameters<typeof tell> | null> {
    const answer = await answerOf(catalogue.songListRows(id));
    if (!answer.ok) throw new Error(answer.reason);
    if (answer.data.length === 0) return ['info', SONG_LIST_COPY.storeEmpty];
    const { canceled, success } = await download.saveSongListCsv(answer.data, get().store?.title || 'store');
    if (canceled) return null;
    return success ? ['success', SONG_LIST_COPY.saved] : ['warning', SONG_LIST_COPY.saveFailed];
  }

  return {
    state,
    start() {
      if (!storeId) log.event('store.view.no-store', {});
      void reload();
      const stops = [
        on('download-manager:download-complete', ({ productId }) => markProducts([productId])),
        whenBackOnline(network, () => get().problem === 'offline' && void reload()),
      ];
      return () => {
        for (const stop of stops) stop();
        stopTyping();
        askStore.close();
        askPage.close();
      };
    },
    reload,
    async loadMore() {
      const { cursor, loading } = get();
      // With a new search, the next page would be one of another list.
      if (cursor !== null && loading === null && typing === null) await loadPage(cursor);
    },
    setSearch(search) {
      set({ query: { ...get().query, search } });
      stopTyping();
      typing = setTimeout(loadPage, TYPING_PAUSE_MS, null);
    },
    flushSearch: () => void loadPage(null),
    setSort(sort) {
      if (sort !== get().query.sort) ask({ sort });
    },
    toggleCategoryValue(valueId) {
      const { categories } = get().query;
      const others = categories.filter((id) => id !== valueId);
      ask({ categories: others.length < categories.length ? others : [...categories, valueId] });
    },
    clearAllFilters() {
      set({ categorySearch: {} });
      ask({ categories: [] });
    },
    resetFilters() {
      set({ categorySearch: {} });
      ask(FIRST_QUERY);
    },
    setCategorySearch: (categoryId, search) =>
      set({ categorySearch: { ...get().categorySearch, [categoryId]: search } }),
    toggleCategoryExpanded(categoryId) {
      const { expandedCategories: open } = get();
      const others = open.filter((id) => id !== categoryId);
      set({ expandedCategories: others.length < open.length ? others : [...open, categoryId] });
    },
    markProducts,
    async exportSongList() {
      if (!storeId || get().exporting) return;
      set({ exporting: true });
      tellProgress(SONG_LIST_COPY.building);
      try {
        const outcome = await saveSongList(storeId);
        if (outcome) tell(...outcome);
        else tellNothing();
      } catch (failure) {
        log.warn('store.song-list.failed', { reason: reasonOf(failure) });
        tell('warning', SONG_LIST_COPY.buildFailed);
      }
      set({ exporting: false });
    },
  };
}
