import type { Unsubscribe } from '../../../../shared/ipc/surfaces';

/**
 * What keeps previews out of the room's sound: none sounds over a running service without the operator's leave, and never two
 * at once. Every preview asks before it starts; stopping one never does.
 */
export interface PreviewGate {
  /** Whether a preview may sound now. All others have stopped when it answers yes. */
  request(): Promise<boolean>;
  /** Who decides while a service may run; without one, every preview may sound. */
  register(decide: () => Promise<boolean>): Unsubscribe;
  stopAll(): void;
  onStopAll(listener: () => void): Unsubscribe;
}

export function createPreviewGate(): PreviewGate {
  const listeners = new Set<() => void>();
  let decider: (() => Promise<boolean>) | null = null;
  function stopAll(): void {
    for (const listener of [...listeners]) listener();
  }
  return {
    async request() {
      const isAllowed = await (decider?.() ?? Promise.resolve(true)).catch(() => false);
      if (isAllowed) stopAll();
      return isAllowed;
    },
    register(decide) {
      decider = decide;
      return () => {
        if (decider === decide) decider = null;
      };
    },
    stopAll,
    onStopAll(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}

/** The window's own. */
export const previewGate = createPreviewGate();
