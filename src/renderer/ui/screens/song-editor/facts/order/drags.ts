import {
  type ArrangementDrop,
  dropping,
  removingDragged,
} from '../../../../../../shared/songs/arrangement/arrangement-edits';
import type { SlotItem } from '../../../../../../shared/songs/slide/song-slot';

/**
 * What is dragged, and what it is dragged over, by its name: an item's id is its row in the order, and `pad:` before it the
 * pad under that row.
 */
export type DragId = string;

/** The Sections list: what is let go on it is removed. */
export const PALETTE: DragId = 'palette';
export const PALETTE_PAD: DragId = 'palette:pad';
/** The space under the last row. */
export const LIST_END: DragId = 'list-end';

const PALETTE_SECTION = 'palette:section:';
const PAD = 'pad:';

export const paletteSectionId = (sectionId: string): DragId => PALETTE_SECTION + sectionId;
export const padId = (itemId: string): DragId => PAD + itemId;
export const isFromPalette = (id: DragId): boolean => id === PALETTE_PAD || id.startsWith(PALETTE_SECTION);

/** The rows and pads of an order, from top to bottom. */
export const entryIds = (items: readonly SlotItem[]): DragId[] =>
  items.flatMap(({ id, padAfter }) => (padAfter ? [id, padId(id)] : [id]));

/** The section that is dragged; null for a pad. */
export function sectionOfDrag(items: readonly SlotItem[], id: DragId): string | null {
  const drop = dropOf(id);
  if (drop.kind === 'addSection') return drop.sectionId;
  return drop.kind === 'move' ? (items.find((item) => item.id === id)?.sectionId ?? null) : null;
}

/** Where a drag was let go. */
export interface LetGo {
  readonly dragged: DragId;
  readonly over: DragId;
  readonly onLowerHalf: boolean;
}

/** The row that a section of the Sections list would land beside. */
export type DropMarker = Omit<LetGo, 'dragged'>;

/** The order after a drag; null when it changes nothing. */
export function afterDrag(
  items: readonly SlotItem[],
  fixedCount: number,
  letGo: LetGo,
  mintId: () => string,
): SlotItem[] | null {
  const drop = dropOf(letGo.dragged);
  if (letGo.over === PALETTE) return removingDragged(items, fixedCount, drop);
  const above = entriesAbove(entryIds(items), letGo);
  const index = above && landingIndex(items, drop, above);
  return index === null ? null : dropping(items, fixedCount, drop, index, mintId);
}

function dropOf(id: DragId): ArrangementDrop {
  if (id === PALETTE_PAD) return { kind: 'addPad' };
  if (id.startsWith(PALETTE_SECTION)) return { kind: 'addSection', sectionId: id.slice(PALETTE_SECTION.length) };
  return isPad(id) ? { kind: 'movePad', after: id.slice(PAD.length) } : { kind: 'move', itemId: id };
}

/** What is drawn above the place, without what is dragged; null where nothing can land. */
function entriesAbove(entries: readonly DragId[], { dragged, over, onLowerHalf }: LetGo): DragId[] | null {
  const others = entries.filter((id) => id !== dragged);
  if (over === LIST_END) return others;
  const place = entries.indexOf(over);
  if (place < 0) return null;
  // A row of the order takes the place of the row that it is over; the others have made way.
  return isFromPalette(dragged) ? entries.slice(0, onLowerHalf ? place + 1 : place) : others.slice(0, place);
}

/** The index that the edits take, which count a moved row as still in its place. */
function landingIndex(items: readonly SlotItem[], drop: ArrangementDrop, above: readonly DragId[]): number | null {
  const rowsAbove = above.filter((id) => !isPad(id)).length;
  switch (drop.kind) {
    case 'addSection':
      return rowsAbove;
    case 'move':
      return rowsAbove < items.findIndex(({ id }) => id === drop.itemId) ? rowsAbove : rowsAbove + 1;
    default: {
      const last = above.at(-1);
      // A pad follows a section, and never another pad.
      return last === undefined || isPad(last) ? null : items.findIndex(({ id }) => id === last) + 1;
    }
  }
}

const isPad = (id: DragId): boolean => id.startsWith(PAD);
