import { createStore, type StoreApi } from 'zustand/vanilla';
import type { CorvaneAPI } from '../../../../../preload/corvane-api';
import type { DownloadedFile } from '../../../../../shared/files/file-row';
import type { Unsubscribe } from '../../../../../shared/ipc/surfaces';
import { collectRuns } from '../../../window/tools/collect-runs';
import { type Decorations, type HeldItem, heldFiles, heldItems } from '../facts/held-item';
import { keepSame } from '../facts/keep-same';

export interface LibraryState {
  /** Null until the first read has ended. */
  readonly outcome: 'read' | 'failed' | null;
  /** The items by their keys. */
  readonly items: ReadonlyMap<string, HeldItem>;
  /** Every file that is here, also those that no item lists. */
  readonly files: readonly DownloadedFile[];
}

/** What is on this computer, and on its way, read anew whenever the main process tells of a change. */
export interface Library {
  readonly state: StoreApi<LibraryState>;
  /** For whoever has changed something: what is shown when it ends was read after the call. */
  load(): Promise<void>;
  /** Until what it answers is called. */
  follow(): Unsubscribe;
}

/** A change shows at once, those that follow it together: a hundred files that land are read a few times. */
const REST_MS = 1000;

const CHANGES = [
  'download-manager:download-started',
  'download-manager:download-complete',
  'download-manager:download-failed',
  'download-manager:download-cancelled',
  'download-manager:item-deleted',
  'download-manager:queue-updated',
  'download-manager:paused',
  'download-manager:resumed',
  'files:aliases-applied',
  'files:used',
  'song-upgrades:changed',
] as const;

export function createLibrary({ downloadManager, on }: Pick<CorvaneAPI, 'downloadManager' | 'on'>): Library {
  const state = createStore<LibraryState>(() => ({ outcome: null, items: new Map(), files: [] }));
  let decorations: Decorations = new Map();

  const load = collectRuns(async () => {
    const all = await downloadManager.getAllDownloads().catch(() => null);
    if (!all) {
      // What was read before stays in sight.
      if (state.getState().outcome !== 'read') state.setState({ outcome: 'failed' });
      return;
    }
    const files = heldFiles(all);
    if (files.length > 0) {
      const told = await downloadManager.getDecorations(files.map(({ file_id }) => file_id)).catch(() => null);
      if (told) decorations = new Map(told.map((decoration) => [decoration.fileId, decoration]));
    }
    const items = keepSame(state.getState().items, heldItems(all, decorations));
    state.setState({ outcome: 'read', items, files });
  });

  const loadSoon = collectRuns(async () => {
    await load();
    await new Promise((resolve) => setTimeout(resolve, REST_MS));
  });

  return {
    state,
    load,
    follow() {
      const stops = CHANGES.map((channel) => on(channel, () => void loadSoon()));
      return () => {
        for (const stop of stops) stop();
      };
    },
  };
}
