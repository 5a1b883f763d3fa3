import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import type { Unsubscribe } from '../../../../shared/ipc/surfaces';

/**
 * The modal dialogs that stand open, the topmost last. The browser makes all outside the topmost one inert, so whatever has
 * to stay usable over it (a toast, the window's own buttons, the colour picker) is drawn inside it.
 */
const openDialogs = createStore<readonly HTMLElement[]>(() => []);
const harmless = new WeakMap<HTMLElement, () => void>();

/** `leave` closes one that holds nothing which would be lost, such as a question. */
export function enterDialog(dialog: HTMLElement, leave?: () => void): Unsubscribe {
  if (leave) harmless.set(dialog, leave);
  openDialogs.setState([...openDialogs.getState(), dialog], true);
  return () =>
    openDialogs.setState(
      openDialogs.getState().filter((open) => open !== dialog),
      true,
    );
}

/** Makes way for another screen; answers whether all that stands open does. */
export function leaveDialogs(): boolean {
  const ways = openDialogs.getState().map((dialog) => harmless.get(dialog));
  const mayLeave = ways.every((leave) => leave !== undefined);
  if (mayLeave) for (const leave of ways) leave?.();
  return mayLeave;
}

export const topmostDialog = (): HTMLElement | null => openDialogs.getState().at(-1) ?? null;

export const useTopmostDialog = (): HTMLElement | null => useStore(openDialogs, (open) => open.at(-1) ?? null);
