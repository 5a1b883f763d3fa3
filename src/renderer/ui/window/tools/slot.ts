import type { Unsubscribe } from '../../../../shared/ipc/surfaces';

/** One value at a time, put there by whoever is on screen. Who leaves late doesn't remove what a successor has put there. */
export interface Slot<Value> {
  readonly value: Value | null;
  fill(value: Value): Unsubscribe;
}

export function createSlot<Value>(): Slot<Value> {
  let held: Value | null = null;
  return {
    get value() {
      return held;
    },
    fill(value) {
      held = value;
      return () => {
        if (held === value) held = null;
      };
    },
  };
}
