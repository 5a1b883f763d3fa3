import type { SlideRow } from '../../schema';

/**
 * A slide's place. A playlist has one sequence of positions, in which a slideshow's slides follow it. An import or a
 * pull can leave gaps, so a position is no index.
 */
export type PlacedSlide = Pick<SlideRow, 'id' | 'position' | 'groupId' | 'serviceRole'>;

/** A playlist's slides, by position. */
export type RunningOrder = readonly PlacedSlide[];

/** The pre-service element, which comes first, or the post-service element, which comes last: of several, the outermost. */
export function bookend(order: RunningOrder, role: 'pre' | 'post'): PlacedSlide | null {
  const isMarked = ({ groupId, serviceRole }: PlacedSlide) => groupId === null && serviceRole === role;
  return (role === 'pre' ? order.find(isMarked) : order.findLast(isMarked)) ?? null;
}

/** A slide and, of a slideshow, its slides after it, also where an import has left them apart. */
export function blockOf(order: RunningOrder, slideId: string): PlacedSlide[] {
  return [...order.filter(({ id }) => id === slideId), ...order.filter(({ groupId }) => groupId === slideId)];
}

/** The first index from `index` on that isn't inside a slideshow. */
export function pastChildren(order: RunningOrder, index: number): number {
  let free = index;
  while (order[free]?.groupId) free += 1;
  return free;
}

/** The order with a new slide, for which those from its position on have moved up by one. */
export function withInserted(order: RunningOrder, slide: PlacedSlide): RunningOrder {
  const index = order.findLastIndex(({ position }) => position < slide.position) + 1;
  const moved = order.slice(index).map((each) => ({ ...each, position: each.position + 1 }));
  return [...order.slice(0, index), slide, ...moved];
}

export const clamp = (value: number, low: number, high: number): number => Math.max(low, Math.min(value, high));
