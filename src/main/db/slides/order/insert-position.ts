import type { ServiceRole } from '../../../../shared/slides/service-role';
import { blockOf, bookend, clamp, pastChildren, type RunningOrder } from './running-order';

export interface Placement {
  /** The position asked for; null, or a number that is none, is after all others. */
  readonly position: number | null;
  /** The slideshow that the slide goes into. */
  readonly groupId: string | null;
  readonly serviceRole: ServiceRole | null;
  /** A pull's order stands as it came, wherever it puts the pre- and post-service elements. */
  readonly skipRoleRules: boolean;
}

/** The position that a new slide takes; the slides from there on make room. */
export function resolveInsertPosition(
  order: RunningOrder,
  { position: asked, groupId, serviceRole, skipRoleRules }: Placement,
): number {
  // A window or a pull may ask for any number, and behind some of them no other slide would find a place.
  const position = asked !== null && Number.isSafeInteger(asked) ? Math.max(0, asked) : null;
  const end = positionAfter(order);
  if (groupId !== null) {
    const slideshow = blockOf(order, groupId);
    const last = positionAfter(slideshow);
    return clamp(position ?? last, positionAfter(slideshow.slice(0, 1)), last);
  }
  if (skipRoleRules) return position === null ? end : outsideSlideshows(order, position);
  if (serviceRole === 'pre') return 0;
  if (serviceRole === 'post') return end;

  const [pre, post] = [bookend(order, 'pre'), bookend(order, 'post')];
  const first = pre ? positionAfter(blockOf(order, pre.id)) : 0;
  const last = post?.position ?? Number.POSITIVE_INFINITY;
  return clamp(position === null ? end : outsideSlideshows(order, position), first, last);
}

const positionAfter = (slides: RunningOrder) => (slides.at(-1)?.position ?? -1) + 1;

function outsideSlideshows(order: RunningOrder, position: number): number {
  const next = order.findIndex((slide) => slide.position >= position);
  const free = pastChildren(order, next);
  return free === next ? position : positionAfter(order.slice(0, free));
}
