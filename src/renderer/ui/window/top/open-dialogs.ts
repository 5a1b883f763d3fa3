import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import type { Unsubscribe } from '../../../../shared/ipc/surfaces';

/**
 * The modal dialogs that stand open, the topmost last. The browser makes all outside the topmost one inert, so whatever has
 * to stay usable over it (a toast, the window's own buttons, the colour picker) is drawn inside it.
 */
const openDialogs = createStore<readonly HTMLElement[]>(() => []);

export function enterDialog(dialog: HTMLElement): Unsubscribe {
  openDialogs.setState([...openDialogs.getState(), dialog], true);
  return () =>
    openDialogs.setState(
      openDialogs.getState().filter((open) => open !== dialog),
      true,
    );
}

export const topmostDialog = (): HTMLElement | null => openDialogs.getState().at(-1) ?? null;

export const useTopmostDialog = (): HTMLElement | null => useStore(openDialogs, (open) => open.at(-1) ?? null);
