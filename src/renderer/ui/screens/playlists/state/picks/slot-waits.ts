import { createStore, type StoreApi } from 'zustand/vanilla';
import type { PickedFile } from '../picker-request';

/** A place of a slide that waits for a chosen file to be downloaded. The last choice for it counts, and no earlier one. */
export interface SlotWaits {
  /** By slide. */
  readonly held: StoreApi<Readonly<Record<string, PickedFile | undefined>>>;
  /** Answers what ends the wait, and tells whether it still stood. */
  arm(slideId: string, file: PickedFile): () => boolean;
  supersede(slideId: string): void;
}

function createSlotWaits(): SlotWaits {
  const held = createStore<Readonly<Record<string, PickedFile | undefined>>>(() => ({}));
  const supersede = (slideId: string) => {
    if (held.getState()[slideId]) held.setState({ [slideId]: undefined });
  };
  return {
    held,
    arm(slideId, file) {
      // A record of its own: the same file may be chosen twice.
      const wait = { ...file };
      held.setState({ [slideId]: wait });
      return () => {
        const stands = held.getState()[slideId] === wait;
        if (stands) supersede(slideId);
        return stands;
      };
    },
    supersede,
  };
}

/** The window's own: a download goes on while the operator is on another screen. */
export const mediaWaits = createSlotWaits();
export const bedWaits = createSlotWaits();
/** What lies behind a slide; its panel keeps it. */
export const backdropWaits = createSlotWaits();
/** What is seen while the pad after a slide plays. */
export const padBackdropWaits = createSlotWaits();

/** The slide has gone, and no file may come back to it. */
export function dropPicks(slideId: string): void {
  for (const waits of [mediaWaits, bedWaits, backdropWaits, padBackdropWaits]) waits.supersede(slideId);
}
