import type { SongOrder, SongPadState, StripItem } from '../../../playback/song-on-air';
import { shareOf } from '../../../values/share-of';
import { originalOf } from '../strip-order';

/** A pad after a block of the strip. */
export interface StripPad {
  /** "waiting" is one that the operator asked for; the arrangement's own is "planned" until the song holds on it. */
  readonly state: 'planned' | 'waiting' | 'holding' | 'leading' | 'played';
  /** From 0 to 1. While it leads, how far the music has come back out of it. */
  readonly played: number;
}

const PLANNED: StripPad = { state: 'planned', played: 0 };

/** The strip's pads, by the block that each follows. */
export function stripPads(
  base: readonly StripItem[],
  order: SongOrder,
  pad: SongPadState | null,
  heardSec: number,
): ReadonlyMap<string, StripPad> {
  const pads = new Map<string, StripPad>(base.filter(({ padAfter }) => padAfter).map(({ id }) => [id, PLANNED]));
  if (!pad) return pads;
  const blockOf = (itemId: string) => originalOf(order.origins, itemId);

  for (const itemId of pad.played) {
    const block = blockOf(itemId);
    // One that was asked for leaves the strip once it has played; the arrangement's own holds again when the song comes back.
    if (pads.has(block) && !playsAgainAfter(order, itemId)) pads.set(block, { state: 'played', played: 1 });
  }
  const last = pad.played.at(-1);
  if (pad.returning && last !== undefined && heardSec < pad.returning.toSec) {
    const { fromSec, toSec } = pad.returning;
    pads.set(blockOf(last), { state: 'leading', played: shareOf(heardSec - fromSec, toSec - fromSec) });
  }
  if (pad.afterItemId !== null) pads.set(blockOf(pad.afterItemId), comingPad(pad));
  return pads;
}

/** Whether a pad stands after the last block, or has played there: the recording doesn't run out then. */
export function padEndsSong(
  lastBlock: string,
  pads: ReadonlyMap<string, StripPad>,
  order: SongOrder,
  pad: SongPadState | null,
): boolean {
  const hasPlayed = pad?.played.some(
    (itemId) => originalOf(order.origins, itemId) === lastBlock && !playsAgainAfter(order, itemId),
  );
  return pads.has(lastBlock) || hasPlayed === true;
}

function comingPad({ holding, asked, next }: SongPadState): StripPad {
  if (holding) return { state: 'holding', played: 1 };
  return asked && next ? { state: 'waiting', played: 0 } : PLANNED;
}

/** Whether the song still comes back to the block that an item plays. */
function playsAgainAfter({ items, origins }: SongOrder, itemId: string): boolean {
  const index = items.findIndex(({ id }) => id === itemId);
  const block = originalOf(origins, itemId);
  return index !== -1 && items.slice(index + 1).some(({ id }) => originalOf(origins, id) === block);
}
