import type { SlotItem } from '../slide/song-slot';

/**
 * The Song Editor's edits of an order. Each answers a new order, or null when it is refused or would change nothing.
 * The first `fixedCount` items are what the room has heard or holds already: nothing changes them or lands among them.
 */
export type Order = readonly SlotItem[];

/** What a dragged row carries. */
export type ArrangementDrop =
  | { readonly kind: 'addSection'; readonly sectionId: string }
  | { readonly kind: 'move'; readonly itemId: string }
  | { readonly kind: 'addPad' }
  /** The pad after this item. */
  | { readonly kind: 'movePad'; readonly after: string };

/** A drag let go over the order. Its index is where it would go in while the dragged row still stands in its place. */
export function dropping(
  order: Order,
  fixedCount: number,
  drop: ArrangementDrop,
  index: number,
  mintId: () => string,
): SlotItem[] | null {
  const place = Math.min(order.length, Math.max(fixedCount, index));
  switch (drop.kind) {
    case 'addSection':
      return order.toSpliced(place, 0, { id: mintId(), sectionId: drop.sectionId, padAfter: false });
    case 'move':
      return moving(order, fixedCount, drop.itemId, place);
    case 'addPad':
      return addingPad(order, fixedCount, index - 1);
    case 'movePad': {
      // Its own row still has the pad here, so a pad let go under it is refused as well.
      const withBoth = removingPad(order, fixedCount, drop.after) && addingPad(order, fixedCount, index - 1);
      return withBoth && removingPad(withBoth, fixedCount, drop.after);
    }
  }
}

/** A drag let go on the Sections list, which takes nothing back that came from there. */
export function removingDragged(order: Order, fixedCount: number, drop: ArrangementDrop): SlotItem[] | null {
  if (drop.kind === 'move') return removing(order, fixedCount, drop.itemId);
  return drop.kind === 'movePad' ? removingPad(order, fixedCount, drop.after) : null;
}

/** The item's pad goes with it. */
export function removing(order: Order, fixedCount: number, itemId: string): SlotItem[] | null {
  const row = openRow(order, fixedCount, itemId);
  return row && order.toSpliced(row.index, 1);
}

export function removingPad(order: Order, fixedCount: number, itemId: string): SlotItem[] | null {
  const row = openRow(order, fixedCount, itemId);
  return row?.item.padAfter ? order.with(row.index, { ...row.item, padAfter: false }) : null;
}

/** The item's section once more right after it, without its pad. */
export function duplicating(order: Order, fixedCount: number, itemId: string, mintId: () => string): SlotItem[] | null {
  const row = openRow(order, fixedCount, itemId);
  return row && order.toSpliced(row.index + 1, 0, { id: mintId(), sectionId: row.item.sectionId, padAfter: false });
}

/** The order that a Save over the song on air stores: what is fixed comes first, whatever the edit did with it. */
export function keeping(order: Order, fixed: Order): SlotItem[] {
  const fixedIds = new Set(fixed.map(({ id }) => id));
  return [...fixed, ...order.filter(({ id }) => !fixedIds.has(id))];
}

function moving(order: Order, fixedCount: number, itemId: string, place: number): SlotItem[] | null {
  const row = openRow(order, fixedCount, itemId);
  if (!row) return null;
  const to = row.index < place ? place - 1 : place;
  return to === row.index ? null : order.toSpliced(row.index, 1).toSpliced(to, 0, row.item);
}

function addingPad(order: Order, fixedCount: number, index: number): SlotItem[] | null {
  const item = order[index];
  return item && index >= fixedCount && !item.padAfter ? order.with(index, { ...item, padAfter: true }) : null;
}

/** An item that an edit may change. */
function openRow(order: Order, fixedCount: number, itemId: string): { index: number; item: SlotItem } | null {
  const index = order.findIndex(({ id }) => id === itemId);
  const item = order[index];
  return item && index >= fixedCount ? { index, item } : null;
}
