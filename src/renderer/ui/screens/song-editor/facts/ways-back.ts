import type { SlotItem } from '../../../../../shared/songs/slide/song-slot';
import { canonicalJson } from '../../../../../shared/values/json';

/** Undo leads to how the editor opened, Reset to how the song comes. */
export interface WaysBack {
  readonly undo: boolean;
  readonly reset: boolean;
}

/** `recorded` is absent where the controls themselves show what is recorded. */
export function waysBack<Value>(now: Value, opened: Value, recorded?: Value): WaysBack {
  const differ = (a: Value, b: Value) => canonicalJson(a) !== canonicalJson(b);
  return {
    // Where it opened as it comes, Reset leads there already.
    undo: differ(now, opened) && (recorded === undefined || differ(opened, recorded)),
    reset: recorded !== undefined && differ(now, recorded),
  };
}

type Order = readonly SlotItem[];

export const orderWaysBack = (now: Order, opened: Order, recorded: Order): WaysBack =>
  waysBack(stepsOf(now), stepsOf(opened), stepsOf(recorded));

/** Whether two orders play the same. */
export const playsAlike = (a: Order, b: Order): boolean => canonicalJson(stepsOf(a)) === canonicalJson(stepsOf(b));

const stepsOf = (order: Order) => order.map(({ sectionId, padAfter }) => [sectionId, padAfter]);
