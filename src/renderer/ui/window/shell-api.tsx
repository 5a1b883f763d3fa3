import { createContext, type ReactNode, useContext } from 'react';
import type { CorvaneAPI } from '../../../preload/corvane-api';

/** The window's bridge, as the frame hands it to every view: a screen can be mounted over any other. */
export type ShellApi = CorvaneAPI;

const ShellApiContext = createContext<ShellApi | null>(null);

export function ShellApiProvider({ api, children }: { readonly api: ShellApi; readonly children?: ReactNode }) {
  return <ShellApiContext value={api}>{children}</ShellApiContext>;
}

export function useShellApi(): ShellApi {
  const api = useContext(ShellApiContext);
  if (!api) throw new Error('useShellApi needs a ShellApiProvider above it');
  return api;
}

export const useOptionalShellApi = (): ShellApi | null => useContext(ShellApiContext);
