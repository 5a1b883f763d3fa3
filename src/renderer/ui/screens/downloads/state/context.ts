/*
 * Hands one `Downloads` object down the component tree and lets components read slices of its
 * stores. The selector hooks and `useAction` go through `useDownloads`, so they all throw where no
 * provider stands above them.
 */
import { createContext, useContext } from 'react';
import { useStore } from 'zustand';
import type { BrowsingState } from './browsing';
import type { Downloads } from './downloads';
import type { LibraryState } from './library';
import type { MyMediaState } from './my-media';
import type { OpenItemState } from './open-item';
import type { UpgradesState } from './upgrades';

export const DownloadsContext = createContext<Downloads | null>(null);

export function useDownloads(): Downloads {
  const downloads = useContext(DownloadsContext);
  if (!downloads) throw new Error('useDownloads needs a DownloadsScreen above it');
  return downloads;
}

/**
 * The selected value is compared by identity, so a selector should hand back held values or
 * primitives, not a new object each time.
 */
export const useLibrary = <Value>(selector: (state: LibraryState) => Value): Value =>
  useStore(useDownloads().library.state, selector);

export const useMyMedia = <Value>(selector: (state: MyMediaState) => Value): Value =>
  useStore(useDownloads().media.state, selector);

export const useBrowsing = <Value>(selector: (state: BrowsingState) => Value): Value =>
  useStore(useDownloads().browsing.state, selector);

export const useOpenItem = <Value>(selector: (state: OpenItemState) => Value): Value =>
  useStore(useDownloads().panel.state, selector);

export const useUpgrades = <Value>(selector: (state: UpgradesState) => Value): Value =>
  useStore(useDownloads().upgrades.state, selector);

/** An action that takes a while, with whether it runs now: two controls of one name are one action. */
export function useAction(name: string, work: () => Promise<unknown>): { readonly isRunning: boolean; run(): void } {
  const { running } = useDownloads();
  // Selecting a boolean, not the list of names, spares a new render when some other action starts
  // or ends.
  const isRunning = useStore(running.state, (names) => names.includes(name));
  return {
    isRunning,
    // Answers nothing to wait for, so it can serve directly as a press handler.
    run: () =>
      void running.run(name, async () => {
        await work();
      }),
  };
}
