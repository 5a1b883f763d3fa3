import { createContext, type ReactNode, useContext, useEffect, useMemo, useState } from 'react';
import { useStore } from 'zustand';
import { useRendererLog } from '../renderer-log';
import { useShellApi } from '../shell-api';
import { nullDownloadQueueApi, resolveDownloadQueueApi } from './download-queue-api';
import { createDownloadQueueStore, type DownloadQueueActions, type DownloadQueueStore } from './download-queue-store';
import type { DownloadQueueGroup, DownloadQueueState } from './queue/queue-state';

interface Handed {
  readonly store: DownloadQueueStore;
  readonly groups: readonly DownloadQueueGroup[];
}

const NO_GROUPS: readonly DownloadQueueGroup[] = [];
const DownloadQueueContext = createContext<Handed | null>(null);

/** Hands the download queue down: the given store, or one over the shell's bridge. It follows the queue while mounted. */
export function DownloadQueueProvider({
  groups = NO_GROUPS,
  store: given,
  children,
}: {
  readonly groups?: readonly DownloadQueueGroup[];
  readonly store?: DownloadQueueStore;
  readonly children?: ReactNode;
}) {
  const api = useShellApi();
  const log = useRendererLog();
  const [own] = useState(() => given ?? createDownloadQueueStore({ api: resolveDownloadQueueApi(api), log }));
  const store = given ?? own;
  useEffect(() => {
    store.getState().start();
    return () => store.getState().dispose();
  }, [store]);
  const handed = useMemo(() => ({ store, groups }), [store, groups]);
  return <DownloadQueueContext value={handed}>{children}</DownloadQueueContext>;
}

/** For a view that is drawn outside the shell, too. */
const idle = createDownloadQueueStore({ api: nullDownloadQueueApi() });

/** The selector answers a value that stands in the state, or a plain one: see `queue/selectors`. */
export function useDownloadQueue<Value>(selector: (state: DownloadQueueState & DownloadQueueActions) => Value): Value {
  return useStore(useOptionalDownloadQueueApi() ?? idle, selector);
}

export const useOptionalDownloadQueueApi = (): DownloadQueueStore | null =>
  useContext(DownloadQueueContext)?.store ?? null;

export const useDownloadQueueGroups = (): readonly DownloadQueueGroup[] =>
  useContext(DownloadQueueContext)?.groups ?? NO_GROUPS;
