import type { PlacedSlide, RunningOrder } from '../../db/slides/order/running-order';

/** What puts the pre- and the post-service element back in their places. */
export interface ServiceRolesPlan {
  /** The slides that lose their role, since another has it or since they are inside a slideshow. */
  readonly clear: readonly string[];
  /** Every slide in the order wanted, a slideshow's after it; null when each is in its place. */
  readonly order: readonly string[] | null;
  /** The slides that an order would have left out; then there is none. */
  readonly unresolvable: number;
}

/**
 * The element marked `pre` comes first and the one marked `post` last; of several, the outermost stays marked. A mark is
 * the operator's word, so a marked slide is moved and never unmarked for being out of place.
 */
export function planServiceRoles(rows: RunningOrder): ServiceRolesPlan {
  const topLevel = rows.filter(({ groupId }) => groupId === null);
  const pre = topLevel.find(isMarked('pre'));
  const post = topLevel.findLast(isMarked('post'));
  const clear = [
    ...rows.filter(({ groupId, serviceRole }) => groupId !== null && serviceRole),
    ...topLevel.filter((row) => isMarked('pre')(row) && row !== pre),
    ...topLevel.filter((row) => isMarked('post')(row) && row !== post),
  ].map(({ id }) => id);

  const inPlace = (!pre || pre === topLevel[0]) && (!post || post === topLevel.at(-1));
  if (inPlace) return { clear, order: null, unresolvable: 0 };

  const others = topLevel.filter((row) => row !== pre && row !== post);
  const order = [pre, ...others, post].flatMap((row) => (row ? blockIds(rows, row) : []));
  const unresolvable = rows.length - order.length;
  return { clear, order: unresolvable === 0 ? order : null, unresolvable };
}

const isMarked =
  (role: 'pre' | 'post') =>
  ({ serviceRole }: PlacedSlide) =>
    serviceRole === role;

const blockIds = (rows: RunningOrder, { id }: PlacedSlide) => [
  id,
  ...rows.filter(({ groupId }) => groupId === id).map((child) => child.id),
];
