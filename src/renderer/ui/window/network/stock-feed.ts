import { createStore, type StoreApi } from 'zustand/vanilla';
import type { CorvaneAPI } from '../../../../preload/corvane-api';
import { networkSentence, STOCK_UNREACHABLE } from '../../../../shared/customer-copy/network';
import { reasonOf } from '../../../../shared/log';
import { recordsIn } from '../../../../shared/store/stock-catalogue';
import { sameJson } from '../../../../shared/values/carry-over';
import { recordOf } from '../../../../shared/values/json';
import { createRendererLog } from '../../log/renderer-log';
import { oncePer } from '../tools/once-per';

/** What the brand's site lists of its stock library, held while the window is open. */
export interface StockFeed {
  /** As it was read last; null while it has never been, and for a brand without any. */
  readonly held: StoreApi<{ readonly document: unknown }>;
  /**
   * Reads it anew; all who ask meanwhile wait for the same answer. What can't be read leaves what is held: then the answer
   * says what is wrong.
   */
  read(): Promise<string | null>;
  /** The document that an opening of the slide picker shows from now on. */
  takeUp(): unknown;
}

export const stockFeedOf = oncePer((api: CorvaneAPI): StockFeed => {
  const log = createRendererLog(api);
  const held = createStore<{ readonly document: unknown }>(() => ({ document: null }));
  let reading: Promise<string | null> | null = null;
  /** What is held is news to the slide picker. */
  let isChanged = false;

  function hold(next: unknown): void {
    const { document } = held.getState();
    if (document !== null && !sameJson(document, next)) {
      isChanged = true;
      log.event('playlists.stock-feed.changed', {});
    }
    held.setState({ document: next });
  }

  async function read(): Promise<string | null> {
    try {
      const answer = await api.catalogue.stockFeed();
      if (!answer.ok) throw new Error(answer.error ?? `HTTP ${answer.status}`);
      // The brand publishes none, or a web filter keeps it away for now.
      if (answer.data !== null) hold(answer.data);
      return null;
    } catch (failure) {
      const reason = reasonOf(failure);
      const how = held.getState().document === null ? 'landing-unavailable' : 'revalidation-failed';
      log.warn(`playlists.stock-feed.${how}`, { reason });
      return networkSentence(reason) ?? STOCK_UNREACHABLE;
    }
  }

  return {
    held,
    read() {
      reading ??= read().finally(() => {
        reading = null;
      });
      return reading;
    },
    takeUp() {
      const { document } = held.getState();
      if (isChanged) {
        isChanged = false;
        log.event('playlists.stock-feed.updated', { categories: recordsIn(recordOf(document).categories).length });
      }
      return document;
    },
  };
});
