import { createStore, type StoreApi } from 'zustand/vanilla';
import type { CorvaneAPI } from '../../../../../preload/corvane-api';
import type { SongUpgradeState } from '../../../../../shared/ipc/songs';
import type { Unsubscribe } from '../../../../../shared/ipc/surfaces';
import { extractMusicKey } from '../../../../../shared/music/catalogue-key';
import { type JsonRecord, recordOf } from '../../../../../shared/values/json';
import type { SongLook } from '../../../window/songs/upgrade-song';
import { latest } from '../../../window/tools/latest';
import { type HeldItem, serviceIdOf } from '../facts/held-item';
import { detailsOf, type ItemDetails } from '../facts/item-details';
import type { Library } from './library';

export interface OpenItemState extends ItemDetails {
  /** The item whose panel is open; null while none is. */
  readonly key: string | null;
  /** What the service says of it now, in its own words; empty until it has answered, and without a network. */
  readonly answer: JsonRecord;
  /** Whether a song that is here as its video can be had as a multitrack song; null for any other item. */
  readonly upgrade: SongUpgradeState | null;
  /** The packs of a song whose update was begun in this panel. */
  readonly updating: readonly string[];
}

export interface OpenItem {
  readonly state: StoreApi<OpenItemState>;
  open(key: string): Promise<void>;
  close(): void;
  updateBegun(fileIds: readonly string[]): void;
  readUpgrade(): Promise<void>;
  /** Until what it answers is called. */
  follow(): Unsubscribe;
}

export interface OpenItemPorts {
  readonly api: Pick<CorvaneAPI, 'content' | 'librarySync' | 'songUpgrades' | 'on'>;
  readonly library: Library;
  /** The version of a song that its upgrade is asked for; null for what has none. */
  readonly lookOf: (item: HeldItem) => SongLook | null;
}

const CLOSED: OpenItemState = {
  key: null,
  specifications: [],
  description: null,
  answer: {},
  upgrade: null,
  updating: [],
};

export function createOpenItem({ api, library, lookOf }: OpenItemPorts): OpenItem {
  const state = createStore<OpenItemState>(() => CLOSED);
  const { getState: get, setState: set } = state;
  const ask = latest();
  const askUpgrade = latest();

  const openItem = () => library.state.getState().items.get(get().key ?? '') ?? null;

  function leave(): void {
    ask.close();
    askUpgrade.close();
  }

  async function readUpgrade(): Promise<void> {
    const isOpen = askUpgrade();
    const item = openItem();
    const look = item && lookOf(item);
    const upgrade = look && (await api.songUpgrades.getState(look.productId, look.variantId).catch(() => null));
    if (isOpen()) set({ upgrade });
  }

  /** What is kept of the item shows without waiting for the network. */
  async function readDetails(item: HeldItem, itemId: string): Promise<void> {
    const isOpen = ask();
    let kept: JsonRecord = {};
    const readKept = api.librarySync.getCachedItemDetails(itemId).then((details) => {
      if (details.success) kept = recordOf(details.data);
      if (isOpen()) set(detailsOf(kept, get().answer));
    });
    const [fetched] = await Promise.allSettled([api.content.fetch(itemId), readKept]);
    if (!isOpen() || fetched.status === 'rejected') return;
    const answer = recordOf(fetched.value);
    set({ answer, ...detailsOf(kept, answer) });
    // The answer is kept now, and the list reads the key from there.
    if (item.musicKey === null && extractMusicKey(answer) !== null) await library.load();
  }

  return {
    state,
    async open(key) {
      leave();
      set({ ...CLOSED, key });
      const item = openItem();
      if (!item) return;
      const itemId = serviceIdOf(item);
      await Promise.all([readUpgrade(), itemId && readDetails(item, itemId)]);
    },
    close() {
      leave();
      set(CLOSED);
    },
    updateBegun: (updating) => set({ updating }),
    readUpgrade,
    follow: () => api.on('song-upgrades:changed', () => void readUpgrade()),
  };
}
