/*
 * Keeps the storage page's state: the figures on disk, the clearing of the cache and the progress
 * of downloading everything again. Opening reads the figures and starts a poll loop; a download
 * started from here seeds the sweep and enters the same loop. Each reader takes a check from its
 * own latest() and asks it after waiting, so an answer that comes too late is not written. Failed
 * calls end as state or as a notice, not as a rejected promise.
 */
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { RedownloadStart, RedownloadStatus, StorageStats } from '../../../../../shared/ipc/settings';
import type { ShellApi } from '../../../window/shell-api';
import { showToast } from '../../../window/toasts/toasts';
import { latest } from '../../../window/tools/latest';
import type { Question } from '../../../window/tools/question';
import { CACHE_NOT_CLEARED, REDOWNLOAD_NOT_STARTED } from '../facts/notices';
import { CLEAR_CACHE_QUESTION, redownloadQuestion } from '../facts/questions';

export interface StorageState {
  /** Null until they are read. */
  readonly figures: StorageStats | 'failed' | null;
  readonly isClearing: boolean;
  /** The downloading of everything again: it belongs to the main process, and outlives this screen. */
  readonly sweep: RedownloadStatus | null;
  readonly isStarting: boolean;
  /**
   * Why the last start was turned down. It is emptied on the next try, and a call that fails
   * leaves it null and shows a notice.
   */
  readonly refusal: NonNullable<RedownloadStart['refusal']> | null;
}

export interface StorageStore extends StoreApi<StorageState> {
  /** Reads the figures, and follows a sweep until what it answers is called. */
  open(): () => void;
  clearCache(): Promise<void>;
  downloadAgain(): Promise<void>;
  /** The file in flight still lands. */
  stopDownloading(): Promise<void>;
}

const POLL_MS = 1000;

export function createStorageStore({
  api: { settings },
  question,
}: {
  readonly api: Pick<ShellApi, 'settings'>;
  readonly question: Question;
}): StorageStore {
  const store = createStore<StorageState>(() => ({
    figures: null,
    isClearing: false,
    sweep: null,
    isStarting: false,
    refusal: null,
  }));
  const { getState: get, setState: set } = store;
  const askFigures = latest();
  const askSweep = latest();

  async function readFigures(): Promise<void> {
    const isOpen = askFigures();
    // A failure becomes a value of its own, so that it can be told from figures not yet read.
    const figures = await settings.getStorageStats().catch(() => 'failed' as const);
    if (isOpen()) set({ figures });
  }

  async function followSweep(): Promise<void> {
    const isOpen = askSweep();
    // Asks at least once, since a sweep may be running that this store hasn't heard of.
    do {
      // A poll that fails leaves what the last one told.
      const sweep = await settings.getRedownloadStatus().catch(() => get().sweep);
      // The page may have been left while the request was under way.
      if (!isOpen()) return;
      set({ sweep });
      // Waits only between polls of a running sweep; one that has ended leaves the loop without
      // delay.
      if (sweep?.running) await new Promise((resolve) => setTimeout(resolve, POLL_MS));
    } while (isOpen() && get().sweep?.running);
  }

  return {
    ...store,
    open() {
      void readFigures();
      void followSweep();
      return askSweep.close;
    },

    async clearCache() {
      if (get().isClearing || !(await question.ask(CLEAR_CACHE_QUESTION))) return;
      set({ isClearing: true });
      const answer = await settings.clearDownloadCache().catch(() => null);
      // The new figures are in before isClearing falls.
      if (answer?.success) await readFigures();
      else showToast('error', CACHE_NOT_CLEARED);
      set({ isClearing: false });
    },

    async downloadAgain() {
      if (get().isStarting) return;
      set({ refusal: null });
      // Without a summary the question is still asked, from null.
      const summary = await settings.getStoreDownloadSummary().catch(() => null);
      if (!(await question.ask(redownloadQuestion(summary)))) return;
      set({ isStarting: true });
      const answer = await settings.redownloadAllContent().catch(() => null);
      set({ isStarting: false });
      if (!answer) showToast('error', REDOWNLOAD_NOT_STARTED);
      else if (!answer.started) set({ refusal: answer.refusal ?? 'already-running' });
      else {
        const { total = 0 } = answer;
        // Shows the sweep before the first poll answers. Should that poll fail, it falls back on
        // this running state, and the loop goes on.
        set({
          sweep: { running: true, total, started: 0, refreshed: 0, stoppedAt: null, stopReason: null, finished: false },
        });
        await followSweep();
      }
    },

    async stopDownloading() {
      // The next poll tells whether it has.
      await settings.stopRedownload().catch(() => undefined);
    },
  };
}
