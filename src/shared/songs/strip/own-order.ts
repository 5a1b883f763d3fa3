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
  const own = withStandIn({ items: saved, origins: {} }, sounding.id, originalOf(playing.origins, sounding.id));
  const ownIndex = own.items.findIndex(({ id }) => id === sounding.id);
  if (ownIndex === -1) return own;

  // What the deck holds keeps its ids, or the engine would take it for something else and break the music.
  const heldAfter = playing.items.slice(playing.sounding + 1, held);
  const isToTheEnd = held > playing.items.length;
  const inPlace = withHeldInPlace(own, ownIndex + 1, heldAfter);
  if (inPlace) {
    const end = isToTheEnd ? ownIndex + 1 + heldAfter.length : undefined;
    return { ...inPlace, items: inPlace.items.slice(0, end) };
  }

  const passed = besides(heldAfter, own.items.slice(0, ownIndex + 1), own.origins, mintId);
  const head = [...passed.items, ...heldAfter];
  const lastBlock = originalOf(playing.origins, heldAfter.at(-1)?.id ?? '');
  const lastIndex = own.items.findIndex(({ id }) => originalOf(own.origins, id) === lastBlock);
  const rest = isToTheEnd ? [] : own.items.slice((lastIndex === -1 ? ownIndex : lastIndex) + 1);
  const { items, origins } = continued(head, rest, own.origins, mintId);
  const heldCopies = heldAfter
    .map(({ id }) => [id, originalOf(playing.origins, id)] as const)
    .filter(([id, original]) => id !== original);
  return { items, origins: { ...own.origins, ...passed.origins, ...Object.fromEntries(heldCopies), ...origins } };
}

/** The own order with held items in the places that they fit from an index on; null when they fit nowhere there. */
function withHeldInPlace(own: SongOrder, from: number, held: readonly StripItem[]): SongOrder | null {
  const places = own.items.slice(from, from + held.length);
  if (!sameList(places, held, playsAlike)) return null;
  const inPlace = held.reduce((order, { id }, at) => withStandIn(order, id, places[at]?.id ?? id), own);
  const fits = held.every(({ id }, at) => inPlace.items[from + at]?.id === id);
  return fits ? inPlace : null;
}

/** An order with another item in the place of one of its own, unless it holds that already. */
function withStandIn(order: SongOrder, id: string, ownId: string): SongOrder {
  const { items, origins } = order;
  const ids = items.map((item) => item.id);
  if (ids.includes(id) || !ids.includes(ownId)) return order;
  return {
    items: items.map((item) => (item.id === ownId ? { ...item, id } : item)),
    origins: { ...origins, [id]: ownId },
  };
}
