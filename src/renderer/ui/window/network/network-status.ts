import type { Unsubscribe } from '../../../../shared/ipc/surfaces';

export interface NetworkFacts {
  readonly isOnline: boolean;
  /** Network work is under way; it shows for a while even when it was short. */
  readonly hasActivity: boolean;
}

export interface NetworkStatus {
  /** The same record until one of the facts changes. */
  getStatus(): NetworkFacts;
  subscribe(listener: () => void): Unsubscribe;
  startActivity(): void;
  stopActivity(): void;
  /** The main process's own work. */
  setRemoteActivity(active: boolean): void;
  dispose(): void;
}

/** Whether the window reaches the network, and whether it is being used. */
export function createNetworkStatus({
  minDisplayMs = 500,
  onEdge = () => undefined,
}: {
  readonly minDisplayMs?: number;
  readonly onEdge?: (isOnline: boolean) => void;
} = {}): NetworkStatus {
  const listeners = new Set<() => void>();
  const leave = new AbortController();
  let open = 0;
  let isRemoteActive = false;
  let shownAtMs = 0;
  let hold: ReturnType<typeof setTimeout> | undefined;
  let isOnline = globalThis.navigator?.onLine ?? true;
  let status: NetworkFacts = { isOnline, hasActivity: false };

  const isBusy = () => open > 0 || isRemoteActive;

  function publish(): void {
    const hasActivity = isBusy() || hold !== undefined;
    if (status.isOnline === isOnline && status.hasActivity === hasActivity) return;
    status = { isOnline, hasActivity };
    for (const listener of [...listeners]) listener();
  }

  function change(apply: () => void): void {
    const wasBusy = isBusy();
    apply();
    if (isBusy()) {
      clearTimeout(hold);
      hold = undefined;
      if (!wasBusy) shownAtMs = Date.now();
    } else if (wasBusy) {
      const restMs = shownAtMs + minDisplayMs - Date.now();
      if (restMs > 0) hold = setTimeout(endHold, restMs);
    }
    publish();
  }

  function endHold(): void {
    hold = undefined;
    publish();
  }

  const edge = (online: boolean) => () => {
    isOnline = online;
    publish();
    onEdge(online);
  };
  globalThis.addEventListener?.('online', edge(true), { signal: leave.signal });
  globalThis.addEventListener?.('offline', edge(false), { signal: leave.signal });

  return {
    getStatus: () => status,
    subscribe(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    startActivity: () =>
      change(() => {
        open += 1;
      }),
    stopActivity: () =>
      change(() => {
        open = Math.max(0, open - 1);
      }),
    setRemoteActivity: (active) =>
      change(() => {
        isRemoteActive = active;
      }),
    dispose() {
      clearTimeout(hold);
      leave.abort();
      listeners.clear();
    },
  };
}

/** For what the lost connection has kept away: it comes with the connection. */
export function whenBackOnline(
  { getStatus, subscribe }: Pick<NetworkStatus, 'getStatus' | 'subscribe'>,
  run: () => void,
): Unsubscribe {
  let wasOnline = getStatus().isOnline;
  return subscribe(() => {
    const { isOnline } = getStatus();
    const isBack = isOnline && !wasOnline;
    wasOnline = isOnline;
    if (isBack) run();
  });
}

/** The window's own; the main process hears of each edge, and syncs again after a reconnection. */
export const networkStatus = createNetworkStatus({
  onEdge(isOnline) {
    const network = globalThis.window?.corvaneAPI?.network;
    if (isOnline) network?.online();
    else network?.offline();
  },
});
