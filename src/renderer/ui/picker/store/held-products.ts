import { createStore, type StoreApi } from 'zustand/vanilla';
import type { CorvaneAPI } from '../../../../preload/corvane-api';
import type { AllDownloadedFiles, DownloadedMediaItem } from '../../../../shared/ipc/downloads';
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
  load(): Promise<void>;
  sort(order: SortOrder): void;
}

const ORDER_KEY = 'slidePickerDownloadsSortOrder';

export function createHeldProducts({
  downloadManager,
  store: settings,
}: Pick<CorvaneAPI, 'downloadManager' | 'store'>): HeldProducts {
  const state = createStore<HeldProductsState>(() => ({ products: null, hasFailed: false, order: 'latest' }));
  let isSorted = false;

  /** The list stands before its keys are known, and without them. */
  async function tellKeys(items: readonly DownloadedMediaItem[], files: AllDownloadedFiles): Promise<void> {
    const fileIds = Object.values(files).flatMap((rows) => rows.map(({ file_id }) => file_id));
    const told = fileIds.length > 0 ? await downloadManager.getDecorations(fileIds).catch(() => []) : [];
    const keys = new Map(told.map(({ fileId, musicKey }) => [fileId, musicKey]));
    if (keys.size > 0) state.setState({ products: heldProducts(items, files, keys) });
  }

  return {
    state,
    async load() {
      const readOrder = settings.get(ORDER_KEY).catch(() => null);
      try {
        const [items, files] = await Promise.all([
          downloadManager.getDownloadedMediaItems(),
          downloadManager.getAllDownloads(),
        ]);
        state.setState({ products: heldProducts(items, files), hasFailed: false });
        void tellKeys(items, files);
      } catch {
        state.setState({ hasFailed: true });
      }
      const order = readSortOrder(await readOrder);
      // What was pressed meanwhile is newer.
      if (!isSorted) state.setState({ order });
    },
    sort(order) {
      isSorted = true;
      state.setState({ order });
      // It sorts this time all the same.
      settings.set(ORDER_KEY, order).catch(() => undefined);
    },
  };
}
