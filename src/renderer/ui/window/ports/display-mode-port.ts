import type { Unsubscribe } from '../../../../shared/ipc/surfaces';
import { createSlot } from '../tools/slot';

/** Has the running service follow a changed choice of its displays. Without a presenter none runs. */
export interface DisplayModePort {
  apply(): Promise<void>;
  register(handler: () => Promise<void>): Unsubscribe;
}

function createDisplayModePort(): DisplayModePort {
  const handler = createSlot<() => Promise<void>>();
  return {
    apply: async () => handler.value?.().catch(() => undefined),
    register: handler.fill,
  };
}

export const displayModePort = createDisplayModePort();
