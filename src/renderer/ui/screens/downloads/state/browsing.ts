import { createStore, type StoreApi } from 'zustand/vanilla';
import type { CorvaneAPI } from '../../../../../preload/corvane-api';
import { stockFolderTitles } from '../../../../../shared/store/stock-catalogue';
import { stockFeedOf } from '../../../window/network/stock-feed';
import { type SortOrder, titleFromId } from '../facts/list-rows';

export interface BrowsingState {
  /** The open folder; null at the root. */
  readonly folder: string | null;
  readonly search: string;
  readonly order: SortOrder;
  readonly folderTitles: ReadonlyMap<string, string>;
}

/** What of the list is looked at, and in which order. */
export interface Browsing {
  readonly state: StoreApi<BrowsingState>;
  enter(folder: string): void;
  leave(): void;
  setSearch(search: string): void;
  setOrder(order: SortOrder): void;
  /** The order as it was chosen last. */
  readOrder(): Promise<void>;
  /** What the brand's site calls the folders of the stock library; until it has answered, they are named by their ids. */
  readFolderTitles(): Promise<void>;
}

/** On customers' disks. */
const ORDER_KEY = 'downloadsSortOrder';

export function createBrowsing(api: CorvaneAPI): Browsing {
  const { store } = api;
  const state = createStore<BrowsingState>(() => ({
    folder: null,
    search: '',
    order: 'latest',
    folderTitles: new Map(),
  }));
  const { getState: get, setState: set } = state;
  return {
    state,
    enter: (folder) => set({ folder, search: '' }),
    leave: () => set({ folder: null, search: '' }),
    setSearch: (search) => set({ search }),
    setOrder(order) {
      set({ order });
      // Nobody waits for it: the list is in the order that was pressed.
      store.set(ORDER_KEY, order).catch(() => undefined);
    },
    async readOrder() {
      const before = get().order;
      const stored = await store.get(ORDER_KEY).catch(() => null);
      if (stored === 'az' && get().order === before) set({ order: stored });
    },
    async readFolderTitles() {
      const feed = stockFeedOf(api);
      await feed.read();
      set({ folderTitles: stockFolderTitles(feed.held.getState().document) });
    },
  };
}

export const folderTitleOf = ({ folderTitles }: Pick<BrowsingState, 'folderTitles'>, id: string): string =>
  folderTitles.get(id) ?? titleFromId(id);
