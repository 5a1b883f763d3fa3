import type { SongOrder, StripItem } from '../../playback/song-on-air';
import { ownMember } from '../../values/json';
import { sameList } from '../../values/lists/same-list';

/**
 * The strip draws the base, the slide's own order, while the engine plays an order that taps may have changed. An
 * order holds each id only once: a base item that plays again is a copy under a new id, and the origins name what it
 * copies. Every index here says which of the two orders it belongs to.
 */
export type StripOrigins = SongOrder['origins'];

/** The order an engine plays, with where it is in it. */
export interface StripPlaying extends SongOrder {
  /** The item sounding, as an index into the playing order. */
  readonly sounding: number;
  /** The song holds on a pad after that item. */
  readonly holdingPad?: boolean;
}

/** The item that a placing plays: its original when it is a copy, else itself. */
export function originalOf(origins: StripOrigins, itemId: string): string {
  const met = new Set<string>();
  let id = itemId;
  while (!met.has(id)) {
    met.add(id);
    id = ownMember(origins, id) ?? id;
  }
  return id;
}

/** The block sounding, as an index into the base. */
export function soundingIndex(base: readonly StripItem[], { items, origins, sounding }: StripPlaying): number | null {
  const index = baseIndexOf(base, origins, items[sounding]);
  return index === -1 ? null : index;
}

/** The base block that plays next. */
export function nextId(base: readonly StripItem[], { items, origins, sounding }: StripPlaying): string | null {
  return base[baseIndexOf(base, origins, items[sounding + 1])]?.id ?? null;
}

/** Whether a tap has changed what plays next. */
export function isChanged(base: readonly StripItem[], playing: StripPlaying): boolean {
  const index = soundingIndex(base, playing);
  return index !== null && nextId(base, playing) !== (base[index + 1]?.id ?? null);
}

/** Whether a tap has the sounding block play again next. */
export function isRepeat(base: readonly StripItem[], playing: StripPlaying): boolean {
  const index = soundingIndex(base, playing);
  return index !== null && nextId(base, playing) === base[index]?.id;
}

/**
 * Whether taps over the base could have made an order. After a Save, the items of the order held before count as base
 * items too, copies among them: the engine plays on what its deck already holds, also when the Save took it out.
 */
export function isStripOrder(base: readonly StripItem[], { items, origins }: SongOrder): boolean {
  const isPlayable = ({ id, sectionId }: StripItem) => {
    const original = originalOf(origins, id);
    return base.some((item) => (item.id === original || item.id === id) && item.sectionId === sectionId);
  };
  return new Set(items.map(({ id }) => id)).size === items.length && items.every(isPlayable);
}

/** Whether two lists place the same items, with the same pads, in the same order. */
export function sameStripOrder(a: readonly StripItem[], b: readonly StripItem[]): boolean {
  return sameList(a, b, (item, other) => item.id === other.id && playsAlike(item, other));
}

/** Whether two placings sound the same, whatever their ids. */
export function playsAlike(a: StripItem, b: StripItem): boolean {
  return a.sectionId === b.sectionId && (a.padAfter ?? false) === (b.padAfter ?? false);
}

function baseIndexOf(base: readonly StripItem[], origins: StripOrigins, item: StripItem | undefined): number {
  const original = item && originalOf(origins, item.id);
  return base.findIndex(({ id }) => id === original);
}
