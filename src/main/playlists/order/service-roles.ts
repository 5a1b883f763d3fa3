import type { PlacedSlide } from '../../db/slides/order/running-order';

/** What puts the pre- and the post-service element back in their places. */
export interface ServiceRolesPlan {
  /** The slides that lose their role, since another has it or since they are inside a slideshow. */
  readonly clear: readonly string[];
  /** The element that has to come first, and the one that has to come last; null while it does. */
  readonly toStart: string | null;
  readonly toEnd: string | null;
}

/**
 * The element marked `pre` comes first and the one marked `post` last; of several, the outermost stays marked. A mark is
 * the operator's word, so a marked slide is moved, and never unmarked for being out of place.
 */
export function planServiceRoles(
  slides: readonly Pick<PlacedSlide, 'id' | 'groupId' | 'serviceRole'>[],
): ServiceRolesPlan {
  const topLevel = slides.filter(({ groupId }) => groupId === null);
  const pre = topLevel.find(({ serviceRole }) => serviceRole === 'pre');
  const post = topLevel.findLast(({ serviceRole }) => serviceRole === 'post');
  return {
    clear: slides.filter((slide) => slide.serviceRole && slide !== pre && slide !== post).map(({ id }) => id),
    toStart: pre && pre !== topLevel[0] ? pre.id : null,
    toEnd: post && post !== topLevel.at(-1) ? post.id : null,
  };
}
