import { createStore, type StoreApi } from 'zustand/vanilla';
import type { CorvaneAPI } from '../../../../preload/corvane-api';
import type { SiteFeed as SiteFeedName } from '../../../../shared/ipc/catalogue';
import { reasonOf } from '../../../../shared/log';
import { createRendererLog } from '../../log/renderer-log';
import { oncePer } from '../tools/once-per';

/** A document that the brand's site publishes, held while the window is open. */
export interface SiteFeed {
  /** As it was read last; null while it has never been. */
  readonly held: StoreApi<{ readonly document: unknown }>;
  /** Reads it anew; all who ask meanwhile wait for the same answer. What can't be read leaves what is held. */
  read(): Promise<void>;
}

export function createSiteFeed({
  ask,
  names,
  onFailure,
}: {
  readonly ask: CorvaneAPI['catalogue']['siteFile'];
  /** The first one that the site has. */
  readonly names: readonly SiteFeedName[];
  readonly onFailure: (reason: string) => void;
}): SiteFeed {
  const held = createStore<{ readonly document: unknown }>(() => ({ document: null }));
  let reading: Promise<void> | null = null;

  async function read(): Promise<void> {
    let failure: string | null = null;
    for (const name of names) {
      try {
        const { status, body } = await ask(name);
        if (status === 200 && body !== null) return held.setState({ document: body });
        // The brand publishes none, or a web filter keeps it away for now.
        if (status !== 404) failure = `HTTP ${status}`;
      } catch (error) {
        failure = reasonOf(error);
      }
    }
    if (failure !== null) onFailure(failure);
  }

  return {
    held,
    async read() {
      reading ??= read().finally(() => {
        reading = null;
      });
      await reading;
    },
  };
}

export const stockFeedOf = oncePer((api: CorvaneAPI) =>
  createSiteFeed({
    ask: api.catalogue.siteFile,
    names: ['v3/stock-media.json'],
    onFailure: (reason) => createRendererLog(api).warn('playlists.stock-feed.landing-unavailable', { reason }),
  }),
);

export const musicFeedOf = oncePer((api: CorvaneAPI) =>
  createSiteFeed({
    ask: api.catalogue.siteFile,
    names: ['v3/service-music.json', 'v2/service-music.json'],
    onFailure: (reason) => createRendererLog(api).warn('playlists.service-feed.unavailable', { reason }),
  }),
);
