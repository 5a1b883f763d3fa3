/*
 * Builds the parts of the Store and joins them, so that each knows the others only through what is
 * passed here. The panel holds the open item; orders and plays work from it, and leaving it stops
 * the preview and answers an open question with no. Nothing is followed until `start` is called,
 * and what that returns ends it.
 */
import type { CorvaneAPI } from '../../../../../preload/corvane-api';
import { PREVIEW_UNAVAILABLE } from '../../../../../shared/customer-copy/playback';
import type { Unsubscribe } from '../../../../../shared/ipc/surfaces';
import type { Log } from '../../../../../shared/log';
import type { NetworkStatus } from '../../../window/network/network-status';
import { type CardPreview, createCardPreview } from '../../../window/previews/card-preview';
import type { PreviewGate } from '../../../window/previews/preview-gate';
import { createQuestion, type Question } from '../../../window/tools/question';
import { ADDED_TO_DOWNLOADS, createItemOrders, type ItemOrders, type ItemOrdersPorts } from './item-orders';
import { createItemPanel, type ItemPanel } from './item-panel';
import { createItemPlays, type ItemPlays, type ItemPlaysPorts } from './item-plays';
import { createProductList, type ProductList } from './product-list';
import { tell } from './tell';

/** All that the Store knows and does, made once each time the screen opens. */
export interface StoreModel {
  readonly list: ProductList;
  readonly panel: ItemPanel;
  readonly orders: ItemOrders;
  readonly plays: ItemPlays;
  readonly cards: CardPreview;
  readonly question: Question;
  /** Works until what it answers is called. */
  start(): Unsubscribe;
}

export interface StoreModelPorts extends Pick<ItemOrdersPorts, 'openChooser'>, Pick<ItemPlaysPorts, 'playSingle'> {
  readonly api: CorvaneAPI;
  readonly network: Pick<NetworkStatus, 'getStatus' | 'subscribe'>;
  readonly gate: PreviewGate;
  readonly log: Log;
}

export function createStoreModel({ api, network, gate, log, playSingle, openChooser }: StoreModelPorts): StoreModel {
  // Null when the tenant's config names no store; an empty id counts as none too.
  const storeId = api.tenant.config?.store?.lockedStoreId || null;
  const list = createProductList({ api, storeId, network, log });
  const question = createQuestion();
  const panel = createItemPanel({
    api,
    storeId,
    log,
    // `cards` is declared further down, so this may run only after the whole model has been built.
    onLeave() {
      cards.stop();
      question.answer(false);
    },
    onArrived: () => tell('success', ADDED_TO_DOWNLOADS),
  });
  const cards = createCardPreview({
    api,
    area: 'store',
    log,
    gate,
    // A clip that is gone is dropped quietly if it is the open item's own. In all other cases the
    // operator is told, and a clip that merely failed stays on offer.
    onUnplayable({ endpoint }, isGone) {
      if (isGone && panel.dropClip(endpoint)) return;
      tell('warning', PREVIEW_UNAVAILABLE);
    },
  });
  const orders = createItemOrders({
    api,
    panel,
    // A function, because the title is known only once the list has loaded the store; until then
    // it is null.
    seller: () => ({ storeId, storeTitle: list.state.getState().store?.title ?? null }),
    question,
    openChooser,
    onDeleted: (productId) => list.markProducts([productId]),
    log,
  });
  const plays = createItemPlays({ media: api.media, panel, cards, playSingle, log });

  return {
    list,
    panel,
    orders,
    plays,
    cards,
    question,
    start() {
      const stops = [list.start(), panel.follow(), cards.follow()];
      return () => {
        // Closed first, while the parts are still following, so that they can react to it.
        panel.close();
        for (const stop of stops) stop();
      };
    },
  };
}
