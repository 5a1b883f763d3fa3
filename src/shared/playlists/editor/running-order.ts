import type { ServiceRole } from '../../slides/service-role';
import type { SlideRow } from './slide-row';

/**
 * A playlist's rows, in their order, as cards: the slides of a slideshow follow it among the rows, and are drawn in its
 * card. Made once for a list of rows: hundreds of cards ask for their own.
 */
export interface RunningOrder {
  readonly cards: readonly SlideRow[];
  row(id: string): SlideRow | null;
  /** The slides of a slideshow. */
  childrenOf(slideshowId: string): readonly SlideRow[];
}

const made = new WeakMap<readonly SlideRow[], RunningOrder>();
const NONE: readonly never[] = [];

export function runningOrder(rows: readonly SlideRow[]): RunningOrder {
  const known = made.get(rows);
  if (known) return known;
  const byId = new Map<string, SlideRow>();
  const cards: SlideRow[] = [];
  const children = new Map<string, SlideRow[]>();
  for (const row of rows) {
    byId.set(row.id, row);
    if (row.group_id === null) cards.push(row);
    else if (!children.get(row.group_id)?.push(row)) children.set(row.group_id, [row]);
  }
  const order: RunningOrder = {
    cards,
    row: (id) => byId.get(id) ?? null,
    childrenOf: (id) => children.get(id) ?? NONE,
  };
  made.set(rows, order);
  return order;
}

export const isSlideshow = (row: Pick<SlideRow, 'slide_type'> | null): boolean => row?.slide_type === 'group';

/** What a row is called in a question or a notice: a slideshow without slides is spoken of as a slide. */
export function slideNoun(rows: readonly SlideRow[], row: SlideRow | null): 'Slideshow' | 'Slide' {
  return row && isSlideshow(row) && runningOrder(rows).childrenOf(row.id).length > 0 ? 'Slideshow' : 'Slide';
}

/** The card before or after one; null at either end, and for a slide inside a slideshow. */
export function adjacentCard(rows: readonly SlideRow[], id: string, step: 1 | -1): SlideRow | null {
  const { cards } = runningOrder(rows);
  const index = cards.findIndex((card) => card.id === id);
  return index < 0 ? null : (cards[index + step] ?? null);
}

export function serviceRoleCard(rows: readonly SlideRow[], role: ServiceRole): SlideRow | null {
  return runningOrder(rows).cards.find(({ service_role }) => service_role === role) ?? null;
}

/** A card dragged to an index among the cards, a slideshow with its slides: never past the pre- or post-service card. */
export function moveCard(rows: readonly SlideRow[], movedId: string, cardIndex: number) {
  const isMoved = ({ id, group_id }: SlideRow) => id === movedId || group_id === movedId;
  const rest = rows.filter((row) => !isMoved(row));
  const { cards } = runningOrder(rest);
  const first = cards[0]?.service_role === 'pre' ? 1 : 0;
  const last = cards.at(-1)?.service_role === 'post' ? cards.length - 1 : cards.length;
  const target = cards[Math.max(first, Math.min(last, cardIndex))];
  const index = target ? rest.indexOf(target) : rest.length;
  return {
    /** Counts the rows that stay. */
    index,
    rows: rest.toSpliced(index, 0, ...rows.filter(isMoved)),
  };
}

/**
 * The stored position that puts a slide after a card, or before the first one; null, which is after all others, for a card
 * that has gone. Positions have gaps, so none is counted.
 */
export function insertPosition(rows: readonly SlideRow[], afterCardId: string | null): number | null {
  if (afterCardId === null) return 0;
  const { row, childrenOf } = runningOrder(rows);
  const card = row(afterCardId);
  return card && (childrenOf(card.id).at(-1) ?? card).position + 1;
}
