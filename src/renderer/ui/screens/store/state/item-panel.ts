import { createStore, type StoreApi } from 'zustand/vanilla';
import type { CorvaneAPI } from '../../../../../preload/corvane-api';
import type { FileDownloadStatus } from '../../../../../shared/ipc/downloads';
import type { Unsubscribe } from '../../../../../shared/ipc/surfaces';
import { type Log, reasonOf } from '../../../../../shared/log';
import { type AccessAnswer, decodeItemAccess, NO_ITEM_ACCESS } from '../../../../../shared/store/item-access';
import { type Specification, toSpecifications } from '../../../../../shared/store/specifications';
import { recordOf } from '../../../../../shared/values/json';
import { collectRuns } from '../../../window/tools/collect-runs';
import { latest } from '../../../window/tools/latest';
import { isHere } from '../facts/file-state';
import { type Selection, selectionOf } from '../facts/selection';
import { answerOf } from './answer-of';

export interface ItemPanelState {
  /** The product whose panel is open; null while none is. */
  readonly productId: string | null;
  readonly hasFailed: boolean;
  /** Null until the product has been read. */
  readonly selection: Selection | null;
  readonly access: AccessAnswer;
  /** Whether the service has told that of the selection; null while it is asked for the first time. */
  readonly isAccessTold: boolean | null;
  /** How the selection's files stand on this computer; null until that has been read. */
  readonly statuses: FileStatuses | null;
  /** The names of the saved arrangements of a song that is here; null until they have been read. */
  readonly arrangements: readonly string[] | null;
  /** The presses of Download that are being answered: a file's id, or `ALL_FILES`. */
  readonly pressed: readonly string[];
}

export type FileStatuses = Readonly<Record<string, FileDownloadStatus>>;

export const ALL_FILES = '*';

/**
 * One stay at a selection. Whatever is asked for it counts only while it lasts: whoever comes back to the same version begins
 * another.
 */
export interface Visit {
  isOpen(): boolean;
  /** Settles once the service has told what the customer may do with the item, or couldn't: then the next call asks again. */
  ready(): Promise<void>;
  /** Reads again what of it is on this computer. */
  refresh(): Promise<void>;
  /** Files that a press of Download has asked for. */
  readonly awaited: Set<string>;
}

/** The panel of one product, and of the version that is chosen in it. */
export interface ItemPanel {
  readonly state: StoreApi<ItemPanelState>;
  readonly visit: Visit | null;
  open(productId: string): Promise<void>;
  close(): void;
  selectVariant(variantId: string): void;
  /** Shows what is known of a file before it has been read again; null is a file that isn't here. */
  changeStatus(fileId: string, change: Partial<FileDownloadStatus> | null): void;
  /** The service has the song's clip no more; answers whether it was this one. */
  dropClip(endpoint: string | null): boolean;
  /** Follows the downloads until what it answers is called. */
  follow(): Unsubscribe;
}

export interface ItemPanelPorts {
  readonly api: Pick<CorvaneAPI, 'catalogue' | 'downloadManager' | 'librarySync' | 'songs' | 'on'>;
  readonly storeId: string | null;
  readonly log: Log;
  /** Another selection is on show, or none. */
  readonly onLeave: () => void;
  /** All that was asked for has landed. */
  readonly onArrived: () => void;
}

const CLOSED: ItemPanelState = {
  productId: null,
  hasFailed: false,
  selection: null,
  access: NO_ITEM_ACCESS,
  isAccessTold: null,
  statuses: null,
  arrangements: null,
  pressed: [],
};

export function createItemPanel({ api, storeId, log, onLeave, onArrived }: ItemPanelPorts): ItemPanel {
  const { catalogue, downloadManager, librarySync, songs, on } = api;
  const state = createStore<ItemPanelState>(() => CLOSED);
  const { getState: get, setState: set } = state;
  const ask = latest();
  const askStatuses = latest();
  /** What items say of themselves whose products say nothing. Each is asked once, unless that failed. */
  const healed = new Map<string, readonly Specification[]>();
  let visit: Visit | null = null;

  /** Ends the stay at what is on show; answers whether what comes next still is. */
  function leave(): () => boolean {
    const isOpen = ask();
    visit = null;
    onLeave();
    return isOpen;
  }

  function select(selection: Selection): void {
    const isOpen = leave();
    const { access } = get();
    // Whose item it is goes for all its versions; what may be done with a file doesn't.
    set({ ...CLOSED, productId: get().productId, selection, access: { ...access, files: [] } });
    const awaited = new Set<string>();
    const refresh = collectRuns(() => readStatuses(selection, isOpen, awaited));
    let asking: Promise<void> | null = null;
    function ready(): Promise<void> {
      asking ??= readAccess(selection, isOpen).then((isTold) => {
        if (!isTold) asking = null;
        return refresh();
      });
      return asking;
    }
    visit = { isOpen, awaited, refresh, ready };
    void ready();
    if (selection.specifications.length === 0) void heal(selection.itemId, isOpen);
  }

  /** A failed read takes nothing away. */
  async function readAccess({ itemId }: Selection, isOpen: () => boolean): Promise<boolean> {
    const answer = await answerOf(catalogue.getItemAccess(itemId));
    if (isOpen()) set({ isAccessTold: answer.ok, ...(answer.ok && { access: decodeItemAccess(answer.data) }) });
    return answer.ok;
  }

  async function readStatuses({ files, song }: Selection, isOpen: () => boolean, awaited: Set<string>): Promise<void> {
    const isLatest = askStatuses();
    const isWanted = () => isOpen() && isLatest();
    const fileIds = files.map(({ id }) => id);
    const statuses = fileIds.length > 0 ? await downloadManager.checkFilesStatus(fileIds).catch(() => null) : {};
    if (!statuses || !isWanted()) return;
    set({ statuses });
    if (awaited.size > 0 && [...awaited].every((fileId) => isHere(statuses[fileId]))) {
      awaited.clear();
      onArrived();
    }
    const arrangements = song && isHere(statuses[song.id]) ? await readArrangements(song.id) : null;
    if (isWanted()) set({ arrangements });
  }

  async function readArrangements(fileId: string): Promise<readonly string[] | null> {
    try {
      const song = await songs.arrangements(fileId);
      return song?.arrangements.map(({ name }) => name) ?? null;
    } catch (failure) {
      log.warn('store.held-song.read-failed', { fileId, reason: reasonOf(failure) });
      return null;
    }
  }

  async function heal(itemId: string, isOpen: () => boolean): Promise<void> {
    if (!healed.has(itemId)) {
      const answer = await librarySync
        .fetchItemDetails({ itemId, refreshWhenSpecificationsEmpty: true })
        .catch(() => null);
      if (!answer?.success) return;
      healed.set(itemId, toSpecifications(recordOf(answer.data).specifications));
    }
    const { selection } = get();
    if (isOpen() && selection) set({ selection: { ...selection, specifications: healed.get(itemId) ?? [] } });
  }

  return {
    state,
    get visit() {
      return visit;
    },
    async open(productId) {
      if (!storeId) return;
      const isOpen = leave();
      set({ ...CLOSED, productId });
      const answer = await answerOf(catalogue.getProduct({ storeId, productId }));
      if (!isOpen()) return;
      if (answer.ok) select(selectionOf(answer.data, answer.data.variants[0] ?? null));
      else set({ hasFailed: true });
    },
    close() {
      leave();
      set(CLOSED);
    },
    selectVariant(variantId) {
      const { selection } = get();
      const variant = selection?.product.variants.find(({ id }) => id === variantId);
      if (selection && variant && variant.id !== selection.variant?.id) select(selectionOf(selection.product, variant));
    },
    changeStatus(fileId, change) {
      const { [fileId]: before, ...others } = get().statuses ?? {};
      // The operator may have gone on to another item.
      if (!before) return;
      // An answer that is on its way knows nothing of the change.
      askStatuses.close();
      set({ statuses: change ? { ...others, [fileId]: { ...before, ...change } } : others });
    },
    dropClip(endpoint) {
      const { selection } = get();
      if (!selection?.clip || selection.clip.endpoint !== endpoint) return false;
      set({ selection: { ...selection, clip: null } });
      return true;
    },
    follow() {
      const refresh = ({ fileId }: { readonly fileId: string }) => {
        if (get().selection?.files.some(({ id }) => id === fileId)) void visit?.refresh();
      };
      const stops = [on('download-manager:download-complete', refresh), on('download-manager:item-deleted', refresh)];
      return () => {
        for (const stop of stops) stop();
      };
    },
  };
}
