import type { SongOrder, StripItem } from '../../playback/song-on-air';
import { sameList } from '../../values/lists/same-list';
import { originalOf, playsAlike, type StripPlaying } from './strip-order';
import { besides, continued, type MintId } from './strip-taps';

/**
 * The slide's own order, put back on a song that plays. The copies of the taps go, save for what can't change any more:
 * the copy sounding stands in for its original, and the engine's first `held` items play on as they are. `held` is one
 * past the playing order's end once nothing can follow its last item.
 */
export function ownOrderPlaying(
  saved: readonly StripItem[],
  playing: StripPlaying,
  held: number,
  mintId: MintId,
): SongOrder {
  const sounding = playing.items[playing.sounding];
  if (!sounding) return { items: saved, origins: {} };
  const own = withStandIn(saved, sounding.id, originalOf(playing.origins, sounding.id));
  const ownIndex = own.items.findIndex(({ id }) => id === sounding.id);
  const heldAfter = playing.items.slice(playing.sounding + 1, held);
  const lastHeld = heldAfter.at(-1);
  if (ownIndex === -1 || !lastHeld) return own;
  if (sameList(own.items.slice(ownIndex + 1, ownIndex + 1 + heldAfter.length), heldAfter, playsAlike)) return own;

  // What the deck holds keeps its ids, or the engine would take it for something else and break the music.
  const passed = besides(heldAfter, own.items.slice(0, ownIndex + 1), own.origins, mintId);
  const head = [...passed.items, ...heldAfter];

  const lastBlock = originalOf(playing.origins, lastHeld.id);
  const lastIndex = own.items.findIndex(({ id }) => originalOf(own.origins, id) === lastBlock);
  const rest = held > playing.items.length ? [] : own.items.slice((lastIndex === -1 ? ownIndex : lastIndex) + 1);
  const { items, origins } = continued(head, rest, own.origins, mintId);
  const heldCopies = heldAfter
    .map(({ id }) => [id, originalOf(playing.origins, id)] as const)
    .filter(([id, original]) => id !== original);
  return { items, origins: { ...own.origins, ...passed.origins, ...Object.fromEntries(heldCopies), ...origins } };
}

/** The saved order with a copy in the place of the item it copies. */
function withStandIn(saved: readonly StripItem[], copyId: string, originalId: string): SongOrder {
  if (copyId === originalId || !saved.some(({ id }) => id === originalId)) return { items: saved, origins: {} };
  return {
    items: saved.map((item) => (item.id === originalId ? { ...item, id: copyId } : item)),
    origins: { [copyId]: originalId },
  };
}
