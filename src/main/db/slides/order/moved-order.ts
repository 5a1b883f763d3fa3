import { blockOf, bookend, clamp, type PlacedSlide, pastChildren, type RunningOrder } from './running-order';

/**
 * The order after the operator has dragged a slide, a slideshow with its slides. `index` counts the slides that stay,
 * and is held between the pre- and the post-service element, which themselves stay first and last.
 */
export function draggedOrder(order: RunningOrder, slide: PlacedSlide, index: number): string[] {
  const rest = withoutBlock(order, slide.id);
  if (slide.serviceRole === 'pre') return movedOrder(order, slide.id, 0);
  if (slide.serviceRole === 'post') return movedOrder(order, slide.id, rest.length);
  const [pre, post] = [bookend(rest, 'pre'), bookend(rest, 'post')];
  const first = pre ? pastChildren(rest, rest.indexOf(pre) + 1) : 0;
  return movedOrder(order, slide.id, clamp(index, first, post ? rest.indexOf(post) : rest.length));
}

/** The order with a slide, a slideshow with its slides, at an index of those that stay, or just after a slideshow there. */
export function movedOrder(order: RunningOrder, slideId: string, index: number): string[] {
  const rest = withoutBlock(order, slideId);
  return idsOf(rest.toSpliced(pastChildren(rest, Math.max(0, index)), 0, ...blockOf(order, slideId)));
}

/** The order with a slide at another place in its slideshow; `position` is that place in the playlist. */
export function orderInSlideshow(order: RunningOrder, slide: PlacedSlide, position: number): string[] {
  const slideshow = order.find(({ id }) => id === slide.groupId);
  if (!slideshow) return idsOf(order);
  // Counted from the slideshow, and set behind one of its slides: with gaps, a position doesn't tell what stands before it.
  const others = order.filter(({ id, groupId }) => groupId === slideshow.id && id !== slide.id);
  const place = clamp(position - slideshow.position, 1, others.length + 1);
  const rest = order.filter(({ id }) => id !== slide.id);
  return idsOf(rest.toSpliced(rest.indexOf(others[place - 2] ?? slideshow) + 1, 0, slide));
}

const withoutBlock = (order: RunningOrder, slideId: string) =>
  order.filter(({ id, groupId }) => id !== slideId && groupId !== slideId);
const idsOf = (order: RunningOrder) => order.map(({ id }) => id);
