import type { SongLiveLock, SongOrder, StripItem } from '../../playback/song-on-air';
import { originalOf } from '../strip/strip-order';

/** Where the engine sounding a song is, in the order it plays. */
export interface LockedEngine {
  /** How many items a new order can't change; one past the order's end once nothing can follow its last item. */
  readonly fixedItemCount: number;
  readonly playingIndex: number;
  readonly holdingPad: boolean;
}

/**
 * What a Save can no longer change, in the terms of the slide's own order: all of it up to the furthest item that the
 * song has reached, also what a skip passed over.
 */
export function liveLockOf(
  base: readonly StripItem[],
  { items, origins }: SongOrder,
  { fixedItemCount, playingIndex, holdingPad }: LockedEngine,
): SongLiveLock {
  const fixed = new Set(items.slice(0, fixedItemCount).map(({ id }) => originalOf(origins, id)));
  const reached = base.findLastIndex(({ id }) => fixed.has(id));
  const playing = items[playingIndex];
  return {
    fixedItemIds: base.slice(0, reached + 1).map(({ id }) => id),
    playingItemId: playing ? originalOf(origins, playing.id) : null,
    holdingPad,
    nextFixed: fixedItemCount > playingIndex + 1,
  };
}

/** The lock before the engine's first report: the first item is about to sound. */
export function openingLock(base: readonly StripItem[]): SongLiveLock {
  const fixedItemIds = base.slice(0, 1).map(({ id }) => id);
  return { fixedItemIds, playingItemId: fixedItemIds[0] ?? null, holdingPad: false, nextFixed: false };
}
