import type { SongLiveLock } from '../../../../../shared/playback/song-on-air';
import { keeping } from '../../../../../shared/songs/arrangement/arrangement-edits';
import type { SongOnAir } from '../../../../../shared/songs/on-air/slide-on-air';
import type { ArrangementContent, SlotItem } from '../../../../../shared/songs/slide/song-slot';

/** The song that is edited plays: on its own, or in a service, which holds its key and tempo, too. */
export type OnAir = Pick<SongOnAir, 'lock' | 'inService'>;

export type RowLock = 'editable' | 'playing' | 'played';

/** How the room holds a row, or the pad under it. */
export function rowLock(itemId: string, isPad: boolean, lock: SongLiveLock | null): RowLock {
  if (!lock?.fixedItemIds.includes(itemId)) return 'editable';
  return lock.playingItemId === itemId && lock.holdingPad === isPad ? 'playing' : 'played';
}

/** How many rows from the top nothing can change. */
export function fixedCountOf(items: readonly SlotItem[], lock: SongLiveLock | null): number {
  const firstOpen = items.findIndex(({ id }) => !lock?.fixedItemIds.includes(id));
  return firstOpen < 0 ? items.length : firstOpen;
}

/** The edit as the song on air can still take it: what the room has heard or holds comes first, as it was opened. */
export function heldBy(edit: ArrangementContent, opened: ArrangementContent, onAir: OnAir | null): ArrangementContent {
  if (!onAir) return edit;
  const { items } = edit.arrangement;
  const known = new Map([...items, ...opened.arrangement.items].map((item) => [item.id, item]));
  const fixed = onAir.lock.fixedItemIds.flatMap((id) => known.get(id) ?? []);
  const { keyOffset, tempoPercent } = opened;
  return {
    ...edit,
    arrangement: { ...edit.arrangement, items: keeping(items, fixed) },
    ...(onAir.inService && { keyOffset, tempoPercent }),
  };
}
