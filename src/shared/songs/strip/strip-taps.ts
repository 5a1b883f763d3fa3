import type { SongOrder, SongPadState, StripItem } from '../../playback/song-on-air';
import { isChanged, nextId, originalOf, type StripOrigins, type StripPlaying, soundingIndex } from './strip-order';

/** Makes the id of a copy: a new random UUID. */
export type MintId = () => string;

/** The order that a tap on a base block makes; null when the tap changes nothing. */
export function tappedOrder(
  itemId: string,
  base: readonly StripItem[],
  playing: StripPlaying,
  mintId: MintId,
): SongOrder | null {
  const tapped = base.findIndex(({ id }) => id === itemId);
  if (tapped === -1 || !playing.items[playing.sounding]) return null;

  let from = tapped;
  if (itemId === nextId(base, playing)) {
    const soundingBlock = soundingIndex(base, playing);
    if (playing.holdingPad || soundingBlock === null || !isChanged(base, playing)) return null;
    // The choice is taken back.
    from = soundingBlock + 1;
  }
  const { items, origins } = replannedOrder(playing.items, playing.sounding, from, base, mintId);
  return { items, origins: { ...playing.origins, ...origins } };
}

/**
 * The playing order up to its item at `sounding`, then the base from its block at `from`. The origins are those of the
 * new copies alone.
 */
export function replannedOrder(
  playing: readonly StripItem[],
  sounding: number,
  from: number,
  base: readonly StripItem[],
  mintId: MintId,
): SongOrder {
  return continued(playing.slice(0, sounding + 1), base.slice(from), {}, mintId);
}

/** One list after another; what the first already holds comes again as a copy. The origins are the copies' alone. */
export function continued(
  head: readonly StripItem[],
  rest: readonly StripItem[],
  restOrigins: StripOrigins,
  mintId: MintId,
): SongOrder {
  const { items, origins } = besides(head, rest, restOrigins, mintId);
  return { items: [...head, ...items], origins };
}

/** The items as they can stand in one order with those taken: a copy for each that is among them. */
export function besides(
  taken: readonly StripItem[],
  items: readonly StripItem[],
  itemOrigins: StripOrigins,
  mintId: MintId,
): SongOrder {
  const takenIds = new Set(taken.map(({ id }) => id));
  const copies: [copyId: string, originalId: string][] = [];
  const free = items.map((item) => {
    if (!takenIds.has(item.id)) return item;
    const id = mintId();
    copies.push([id, originalOf(itemOrigins, item.id)]);
    return { ...item, id };
  });
  return { items: free, origins: Object.fromEntries(copies) };
}

/**
 * Whether the pad chip stands for the engine's pad. The target is the item that a pad asked for now would follow, null
 * when it is too late for one; a pad that the arrangement places further on isn't the chip's yet.
 */
export function padIsNext(
  playing: readonly StripItem[],
  { afterItemId, holding }: Pick<SongPadState, 'afterItemId' | 'holding'>,
  targetId: string | null,
): boolean {
  if (holding) return true;
  const pad = playing.findIndex(({ id }) => id === afterItemId);
  const target = playing.findIndex(({ id }) => id === targetId);
  return pad !== -1 && (target === -1 || pad <= target);
}
