import { createStore, type StoreApi } from 'zustand/vanilla';
import type { CorvaneAPI } from '../../../../../preload/corvane-api';
import type { Unsubscribe } from '../../../../../shared/ipc/surfaces';
import { collectRuns } from '../../../window/tools/collect-runs';
import { type HeldProduct, heldProducts, readSortOrder, type SortOrder } from '../facts/held-products';

export interface HeldProductsState {
  /** Null until they have been read. */
  readonly products: readonly HeldProduct[] | null;
  readonly hasFailed: boolean;
  readonly order: SortOrder;
}

/** What of the store is on this computer, and in which order the operator likes to see it. */
export interface HeldProducts {
  readonly state: StoreApi<HeldProductsState>;
  /** Until what it answers is called. */
  follow(): Unsubscribe;
  sort(order: SortOrder): void;
}

const ORDER_KEY = 'slidePickerDownloadsSortOrder';

/** The products that are here, their files, or the songs among them. */
const CHANGES = [
  'download-manager:download-complete',
  'download-manager:item-deleted',
  'songs:arrangements-changed',
] as const;

export function createHeldProducts({
  downloadManager,
  store: settings,
  on,
}: Pick<CorvaneAPI, 'downloadManager' | 'store' | 'on'>): HeldProducts {
  const state = createStore<HeldProductsState>(() => ({ products: null, hasFailed: false, order: 'latest' }));
  let isSorted = false;
  let keys: ReadonlyMap<string, string | null> = new Map();

  async function readOrder(): Promise<void> {
    const order = readSortOrder(await settings.get(ORDER_KEY).catch(() => null));
    // What was pressed meanwhile is newer.
    if (!isSorted) state.setState({ order });
  }

  const read = collectRuns(async () => {
    try {
      const [items, files] = await Promise.all([
        downloadManager.getDownloadedMediaItems(),
        downloadManager.getAllDownloads(),
      ]);
      const show = () => state.setState({ products: heldProducts(items, files, keys), hasFailed: false });
      show();
      // The list stands before its keys are known, and without them.
      const fileIds = Object.values(files).flatMap((rows) => rows.map(({ file_id }) => file_id));
      const told = fileIds.length > 0 ? await downloadManager.getDecorations(fileIds).catch(() => []) : [];
      if (told.length === 0) return;
      keys = new Map(told.map(({ fileId, musicKey }) => [fileId, musicKey]));
      show();
    } catch {
      state.setState({ hasFailed: true });
    }
  });

  return {
    state,
    follow() {
      const stops = CHANGES.map((channel) => on(channel, () => void read()));
      void readOrder();
      void read();
      return () => {
        for (const stop of stops) stop();
      };
    },
    sort(order) {
      isSorted = true;
      state.setState({ order });
      // It sorts this time all the same.
      settings.set(ORDER_KEY, order).catch(() => undefined);
    },
  };
}
