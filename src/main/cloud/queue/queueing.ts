import type { AccountVisit } from '../account/account-term';
import type { StoreQueue } from './ports';
import type { ServiceMusicPorts } from './service-music';
import type { StockQueuePorts } from './stock-items';

/** All that a playlist's references become downloads through. */
export interface Queueing extends ServiceMusicPorts, Omit<StockQueuePorts, 'downloads'> {
  readonly store: StoreQueue;
}

/** The same for one visit to the account: no download is queued for a customer who has left. */
export function queueingDuring(visit: AccountVisit, queueing: Queueing): Queueing {
  const { store, downloads } = queueing;
  return {
    ...queueing,
    store: {
      ...store,
      queueItem: (request) => visit.finishing(() => store.queueItem(request)),
      createStockStub: (request) => visit.finishing(() => store.createStockStub(request)),
    },
    downloads: {
      queueStockDownload: (item) => visit.finishing(() => downloads.queueStockDownload(item)),
    },
  };
}
