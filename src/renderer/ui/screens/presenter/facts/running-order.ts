import type { PreparedSlide } from '../../../../../shared/playback/prepared-slide';
import { PSEUDO_ID_PREFIXES } from '../../../../../shared/playback/pseudo-slide-ids';

/** The slides as they play: a slideshow is a run of them. */
export type Queue = readonly PreparedSlide[];

/** One row of the running order as the operator sees it: a slide, or a whole slideshow. */
export interface LogicalSlide {
  /** The place of its first slide in the queue. */
  readonly index: number;
  readonly slide: PreparedSlide;
  /** Null for a slide of its own. */
  readonly groupId: string | null;
  /** How many places a slideshow takes: a timed one repeats its slides. 0 for a slide of its own. */
  readonly childCount: number;
  /** From 1. */
  readonly number: number;
}

/** Where a place of the queue lies in the running order. */
export interface LogicalPosition {
  readonly number: number;
  readonly total: number;
  readonly groupId: string | null;
  /** The first place of its row. */
  readonly first: number;
  /** How many places the row takes. */
  readonly spanCount: number;
  /** The slideshow's own slides, and which of them it is; 0 for a slide of its own. */
  readonly childCount: number;
  readonly childNumber: number;
}

/** Every view asks for the rows of the one queue that plays. */
const known = new WeakMap<Queue, readonly LogicalSlide[]>();

export function logicalSlides(queue: Queue | null | undefined): readonly LogicalSlide[] {
  if (!queue) return [];
  const rows = known.get(queue) ?? foldSlideshows(queue);
  known.set(queue, rows);
  return rows;
}

export function logicalPositionAt(
  queue: Queue | null | undefined,
  index: number | null | undefined,
): LogicalPosition | null {
  const slide = queue?.[index ?? -1];
  const rows = logicalSlides(queue);
  const row = rows.findLast((one) => one.index <= (index ?? -1));
  if (!slide || !row || index === null || index === undefined) return null;
  const { number, groupId, index: first, childCount: spanned } = row;
  return {
    number,
    total: rows.length,
    groupId,
    first,
    spanCount: Math.max(1, spanned),
    childCount: groupId === null ? 0 : (slide.groupChildCount ?? spanned),
    childNumber: groupId === null ? 0 : (slide.groupChildNumber ?? index - first + 1),
  };
}

/** What Next brings on air: after a slideshow, what follows the whole of it. */
export function nextLogicalSlideFrom(
  queue: Queue | null | undefined,
  index: number | null | undefined,
): PreparedSlide | null {
  if (index === null || index === undefined) return null;
  const position = logicalPositionAt(queue, index);
  return queue?.[position ? position.first + position.spanCount : index + 1] ?? null;
}

/**
 * Whether a row stands after a slideshow for the pad that will follow it. The pad is in the queue only once the operator has
 * pressed Next, in the key of the music that plays then.
 */
export function needsAutoPadPlaceholder({ slide, groupId, index, childCount }: LogicalSlide, queue: Queue): boolean {
  if (groupId === null || slide.groupExitTransition?.type !== 'auto_pad') return false;
  return !queue[index + childCount]?.id.startsWith(PSEUDO_ID_PREFIXES.pad);
}

function foldSlideshows(queue: Queue): readonly LogicalSlide[] {
  const rows: LogicalSlide[] = [];
  for (let index = 0; index < queue.length; ) {
    const slide = queue[index];
    const groupId = slide?.isGroupChild ? slide.groupId || null : null;
    let end = index + 1;
    while (groupId && queue[end]?.isGroupChild && queue[end]?.groupId === groupId) end += 1;
    if (slide) rows.push({ index, slide, groupId, childCount: groupId ? end - index : 0, number: rows.length + 1 });
    index = end;
  }
  return rows;
}
