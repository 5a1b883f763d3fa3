import { sameList } from '../../values/lists/same-list';
import { barLineSec, type Entry, type Plan, pointInItem, position } from './song-plan';

/** How the music playing follows a change of its order; `planSec` is a moment of the new plan. */
export type ReorderMove =
  /** The sound ahead is the same: only the clock moves. */
  | { readonly move: 'clock'; readonly planSec: number }
  /** What the players hold still fits, and all that follows it is scheduled again. */
  | {
      readonly move: 'requeue';
      readonly planSec: number;
      /** The sections on either side of the item that the held sound reaches, in the old order. */
      readonly queuedAfter: string | null;
      readonly queuedBefore: string | null;
    }
  /** What the players hold no longer fits: the music plays again from there. */
  | { readonly move: 'resync'; readonly planSec: number }
  /** Nothing is left to play where the sounding item stood. */
  | { readonly move: 'stop' };

export interface PlayingMoment {
  /** The moment sounding, in the old plan. */
  readonly planSec: number;
  /** How far into the old plan the players have been given sound. */
  readonly queuedPlanSec: number;
  /** There is sound that the players haven't been given yet. */
  readonly queuedAhead: boolean;
  /** The entry of the new plan that the next pad follows. */
  readonly padStopIndex: number | null;
}

/**
 * A moment of one plan in another: the same point of the same item wherever that stands now, else the start of the
 * item in its place, else null.
 */
export function carry(from: Plan, planSec: number, to: Plan): { planSec: number; sameItem: boolean } | null {
  const moment = position(from, planSec);
  const sounding = from.entries[moment.itemIndex];
  const index = sounding ? indexOfItem(to, sounding) : -1;
  if (sounding && index !== -1) {
    return { planSec: pointInItem(to, index, moment.planSec - sounding.planStartSec), sameItem: true };
  }
  const inItsPlace = to.entries[moment.itemIndex];
  return inItsPlace ? { planSec: inItsPlace.planStartSec, sameItem: false } : null;
}

export function reorderMove(from: Plan, to: Plan, playing: PlayingMoment): ReorderMove {
  const carried = carry(from, playing.planSec, to);
  if (!carried) return { move: 'stop' };
  const { planSec, sameItem } = carried;
  const oldIndex = position(from, playing.planSec).itemIndex;
  const sounding = from.entries[oldIndex];
  if (!sameItem || !sounding) return { move: 'resync', planSec };

  const newIndex = indexOfItem(to, sounding);
  const unchangedAhead = sameItems(from.entries.slice(oldIndex), to.entries.slice(newIndex));
  // Nothing is queued past a pad: the new order waits for its release.
  if (unchangedAhead || playing.padStopIndex === newIndex) return { move: 'clock', planSec };

  // Sound queued into the run-out is fading the song out, and nothing joins on after it.
  if (!playing.queuedAhead || playing.queuedPlanSec > barLineSec(from)) return { move: 'resync', planSec };
  const heldIndex = position(from, playing.queuedPlanSec).itemIndex;
  const span = Math.max(1, heldIndex - oldIndex + 1);
  const heldFits = sameItems(
    from.entries.slice(oldIndex, oldIndex + span),
    to.entries.slice(newIndex, newIndex + span),
  );
  if (!heldFits) return { move: 'resync', planSec };
  return {
    move: 'requeue',
    planSec,
    queuedAfter: from.entries[heldIndex - 1]?.sectionId ?? null,
    queuedBefore: from.entries[heldIndex + 1]?.sectionId ?? null,
  };
}

function indexOfItem({ entries }: Plan, { itemId }: Entry): number {
  return entries.findIndex((entry) => entry.itemId === itemId);
}

function sameItems(a: readonly Entry[], b: readonly Entry[]): boolean {
  return sameList(a, b, (one, other) => one.itemId === other.itemId);
}
