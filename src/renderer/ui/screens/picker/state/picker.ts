import { createStore, type StoreApi } from 'zustand/vanilla';
import type { CorvaneAPI } from '../../../../../preload/corvane-api';
import { storing } from '../../../window/leaving/leaving';
import { stockFeedOf } from '../../../window/network/stock-feed';
import type { PickerSource } from '../../playlists/editor';
import { offeredSources } from '../facts/landing';
import type { Page } from '../facts/pages';
import { readStockFolders, type StockFolder } from '../facts/stock/stock-folders';
import { createHeldProducts, type HeldProducts } from './held-products';
import type { PickerHost } from './host';

export interface PickerState {
  /** From the first that was opened to the one on show; empty on the first page of all. */
  readonly pages: readonly OpenPage[];
  /** Null until the site has told of any. It stays as it is while the picker is open, whatever the site says meanwhile. */
  readonly stock: readonly StockFolder[] | null;
  readonly isReadingStock: boolean;
  /** Why it couldn't be read the last time; null when it could. */
  readonly stockProblem: string | null;
  /** What was chosen is being taken: another choice would come too late. */
  readonly isTaking: boolean;
}

export interface OpenPage {
  /** Each opening of a page is another one. */
  readonly id: number;
  readonly page: Page;
  readonly query: string;
}

/** One opening of the picker: where the operator is in it, and what they choose. */
export interface Picker {
  readonly state: StoreApi<PickerState>;
  readonly host: PickerHost;
  /** Where there is something to choose from. */
  readonly sources: readonly PickerSource[];
  readonly products: HeldProducts;
  open(page: Page): void;
  /** A page back; out of the picker from the first one. */
  back(): void;
  search(query: string): void;
  /** Hands over a choice, once. Whoever takes it tells of its failures, and closes the picker. */
  take(choose: () => Promise<void>): Promise<void>;
  /** How far a page was scrolled when it was left. */
  readonly scrolled: Map<number, number>;
  readStock(): Promise<void>;
}

export function createPicker(api: CorvaneAPI, host: PickerHost): Picker {
  const feed = stockFeedOf(api);
  const heldStock = () => {
    const folders = readStockFolders(feed.takeUp());
    return folders.length > 0 ? folders : null;
  };
  const sources = offeredSources(host.sources, api.tenant.config?.slidePicker?.hiddenSources);
  const state = createStore<PickerState>(() => ({
    pages:
      host.opensDownloads && sources.includes('downloads') ? [{ id: 0, page: { kind: 'downloads' }, query: '' }] : [],
    stock: heldStock(),
    isReadingStock: false,
    stockProblem: null,
    isTaking: false,
  }));
  const { getState, setState } = state;
  let opened = 0;

  return {
    state,
    host,
    sources,
    products: createHeldProducts(api),
    scrolled: new Map(),
    open(page) {
      opened += 1;
      setState({ pages: [...getState().pages, { id: opened, page, query: '' }] });
    },
    back() {
      const { pages } = getState();
      if (pages.length === 0) host.close();
      else setState({ pages: pages.slice(0, -1) });
    },
    search(query) {
      const { pages } = getState();
      const current = pages.at(-1);
      if (current) setState({ pages: [...pages.slice(0, -1), { ...current, query }] });
    },
    async take(choose) {
      if (getState().isTaking) return;
      setState({ isTaking: true });
      try {
        await storing(choose());
      } finally {
        setState({ isTaking: false });
      }
    },
    async readStock() {
      if (!getState().stock) setState({ isReadingStock: true });
      const stockProblem = await feed.read();
      setState({ isReadingStock: false, stockProblem, stock: getState().stock ?? heldStock() });
    },
  };
}
