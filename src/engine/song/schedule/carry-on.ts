import type { Tail } from '../pieces/vocal-edits';
import type { Item } from './passages/passage';
import { tailsFrom } from './passages/tails';
import type { RecordedSong } from './recorded-song';
import { hushEnd, pickupWindow, tailReach, vocalLeave } from './vocal-leave';

/** What plays before and after an item now, and what did when the deck was given its sound. */
export interface Neighbours {
  readonly previous: Item | null;
  readonly next: Item | null;
  readonly queuedAfter: string | null;
  readonly queuedBefore: string | null;
}

/**
 * The notes that still sound in an item, which the deck's sound ends within. Null when the vocals it holds were cut for
 * other neighbours: for a pickup into another section, or with another section's note over them.
 */
export function tailsCarriedOn(
  song: RecordedSong,
  { section, start, end }: Item,
  cursor: number,
  { previous, next, queuedAfter, queuedBefore }: Neighbours,
): Tail[] | null {
  if ((next?.section ?? null) !== queuedBefore) {
    const windows = [queuedBefore, next?.section ?? null].map((id) => pickupWindow(song, section, end, id).window);
    if (cursor > end - Math.max(...windows)) return null;
  }
  if ((previous?.section ?? null) !== queuedAfter) {
    const reaches = [queuedAfter, previous?.section ?? null].flatMap((id) => [
      tailReach(song, id, section),
      (hushEnd(song, id, section) ?? start) - start,
    ]);
    if (cursor < start + Math.max(0, ...reaches)) return null;
  }
  if (!previous) return [];
  const left = vocalLeave(song, previous.section, previous.end, previous.end - song.half, section);
  return left.ownRun ? tailsFrom(0, previous.end + (cursor - start), left) : [];
}
