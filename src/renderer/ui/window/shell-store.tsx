import { createContext, type ReactNode, useContext, useState } from 'react';
import { useStore } from 'zustand';
import {
  createShellStore,
  type ShellActions,
  type ShellStart,
  type ShellState,
  type ShellStore,
} from './state/shell-store';

const ShellStoreContext = createContext<ShellStore | null>(null);

/** Hands down the given store, or one of its own, made once from `init`. */
export function ShellStoreProvider({
  store,
  init,
  children,
}: {
  readonly store?: ShellStore | undefined;
  readonly init?: ShellStart;
  readonly children?: ReactNode;
}) {
  const [own] = useState(() => store ?? createShellStore(init));
  return <ShellStoreContext value={store ?? own}>{children}</ShellStoreContext>;
}

export function useShellStoreApi(): ShellStore {
  const store = useContext(ShellStoreContext);
  if (!store) throw new Error('useShellStore needs a ShellStoreProvider above it');
  return store;
}

export const useOptionalShellStoreApi = (): ShellStore | null => useContext(ShellStoreContext);

/** The selector answers a value that stands in the state: one made anew at each call would redraw without end. */
export function useShellStore<Value>(selector: (state: ShellState & ShellActions) => Value): Value {
  return useStore(useShellStoreApi(), selector);
}

/** For calling the actions: they never change, the data beside them does. */
export const useShellActions = (): ShellActions => useShellStoreApi().getState();
