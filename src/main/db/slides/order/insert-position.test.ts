/*
 * Checks where a new slide lands, as a table of cases over three fixed running orders: a full
 * service, one with gaps between its positions, and one that opens with a pre-service slideshow.
 * Each case gives only the placement fields it cares about, and `place` fills in neutral values
 * for the others. Nothing here needs a database, since the resolver works on plain arrays.
 */
import { describe, expect, it } from 'vitest';
import { type Placement, resolveInsertPosition } from './insert-position';
import type { PlacedSlide, RunningOrder } from './running-order';

const slide = (id: string, position: number, more: Partial<PlacedSlide> = {}): PlacedSlide => ({
  id,
  position,
  groupId: null,
  serviceRole: null,
  ...more,
});
const child = (id: string, position: number) => slide(id, position, { groupId: 'show' });

const service: RunningOrder = [
  slide('pre', 0, { serviceRole: 'pre' }),
  slide('a', 1),
  slide('show', 2),
  child('c1', 3),
  child('c2', 4),
  slide('b', 5),
  slide('post', 6, { serviceRole: 'post' }),
];
/**
 * Here positions and indexes differ. Asked for 6, the next slide is c1 at 8, inside the slideshow,
 * so the new one goes behind c2 at 9 and takes 10. The end is 21, one past b, and not 5, the
 * number of slides.
 */
const withGaps: RunningOrder = [slide('a', 2), slide('show', 5), child('c1', 8), child('c2', 9), slide('b', 20)];
/**
 * The pre-service element has a slide of its own, so the first free position is 2, behind c1, and
 * not 1.
 */
const startsWithShow: RunningOrder = [slide('show', 0, { serviceRole: 'pre' }), child('c1', 1), slide('a', 2)];

/**
 * The defaults describe a plain slide at top level with no position asked for, held to the role
 * rules.
 */
const place = (order: RunningOrder, placement: Partial<Placement>) =>
  resolveInsertPosition(order, {
    position: null,
    groupId: null,
    serviceRole: null,
    skipRoleRules: false,
    ...placement,
  });

describe('a new slide', () => {
  it.each<[string, RunningOrder, Partial<Placement>, number]>([
    ['starts a playlist', [], {}, 0],
    ['comes last', service.slice(0, 3), {}, 3],
    ['comes before the post-service element', service, {}, 6],
    ['stays behind the pre-service element', service, { position: 0 }, 1],
    ['stays behind all of a pre-service slideshow', startsWithShow, { position: 0 }, 2],
    ['stays before the post-service element', service, { position: 9 }, 6],
    ['goes before a slideshow', service, { position: 2 }, 2],
    ['never goes inside a slideshow', service, { position: 3 }, 5],
    ['never goes between its slides', service, { position: 4 }, 5],
    ['never goes into a gap of a slideshow', withGaps, { position: 6 }, 10],
    ['keeps a position past the end', withGaps, { position: 30 }, 30],
    ['comes last where its position is none', withGaps, { position: 1e300 }, 21],
    ['comes last where its position lies between two', withGaps, { position: 2.5 }, 21],
    ['of a pull starts at the first position', service, { skipRoleRules: true, position: -3 }, 0],
    ['opens the service', service, { serviceRole: 'pre', position: 4 }, 0],
    ['closes the service', service, { serviceRole: 'post', position: 0 }, 7],
    ['of a pull keeps its position', service, { skipRoleRules: true, position: 0 }, 0],
    [
      'of a pull keeps its position, whatever its role',
      service,
      { skipRoleRules: true, serviceRole: 'post', position: 1 },
      1,
    ],
    ['of a pull comes last without one', service, { skipRoleRules: true }, 7],
    ['comes last in its slideshow', service, { groupId: 'show' }, 5],
    ['comes last in a slideshow with gaps', withGaps, { groupId: 'show' }, 10],
    ['is the first of a slideshow', [slide('show', 4)], { groupId: 'show' }, 5],
    ['stays behind its slideshow', service, { groupId: 'show', position: 0 }, 3],
    ['stays inside its slideshow', service, { groupId: 'show', position: 20 }, 5],
  ])('%s', (_, order, placement, position) => {
    // Only the resolved position is compared; moving the later slides up is not part of this call.
    expect(place(order, placement)).toBe(position);
  });
});
