/*
 * Checks the rules that a strip order must meet against a base: ids are unique, and each item is
 * one of the base or a copy that leads back to one. It also covers how origins are followed and
 * when two orders count as the same.
 */
import { expect, it } from 'vitest';
import { orderOf } from './fixtures/orders';
import { isStripOrder, originalOf, sameStripOrder } from './strip-order';

// From x the path runs y, z and back to y, where it stops. The id "constructor" must not pick up
// the property that plain objects inherit.
it('follows a copy to what it copies, and stops in a loop', () => {
  const origins = { b2: 'b1', b1: 'B', x: 'y', y: 'z', z: 'y' };
  expect(['b2', 'B', 'x', 'constructor'].map((id) => originalOf(origins, id))).toEqual(['B', 'B', 'y', 'constructor']);
});

it.each<[what: string, order: string, isOne: boolean]>([
  ['the own order', 'ABCD', true],
  ['a repeat', 'AaBCD', true],
  ['a skip', 'AD', true],
  ['no item', '', true],
  ['an id twice', 'ABAC', false],
  ['an unknown item', 'ABX', false],
  ['a copy of an unknown item', 'ABx', false],
])('%s is a strip order: %s, %s', (_what, order, isOne) =>
  expect(isStripOrder(orderOf('ABCD').items, orderOf(order))).toBe(isOne),
);

it('asks of a strip order the sections of the base, not its pads', () => {
  const base = orderOf('AB').items;
  const origins = {};
  expect(isStripOrder(base, { items: base.map((item) => ({ ...item, padAfter: true })), origins })).toBe(true);
  expect(isStripOrder(base, { items: base.map((item) => ({ ...item, sectionId: 'section-B' })), origins })).toBe(false);
});

it('takes what the deck still plays after a Save took it out, when told of the order before', () => {
  const [before, saved] = [orderOf('ABCD').items, orderOf('ACD').items];
  expect(isStripOrder(saved, orderOf('ABCD'))).toBe(false);
  expect(isStripOrder([...saved, ...before], orderOf('ABCD'))).toBe(true);
});

// A missing padAfter equals false, so only the first two orders match; a pad, another id or a
// missing item each makes a difference.
it('tells a changed order by its items, sections and pads', () => {
  const [item] = orderOf('A').items;
  if (!item) throw new Error('The order is empty.');
  const others = [[item], [{ ...item, padAfter: false }], [{ ...item, padAfter: true }], [{ ...item, id: 'B' }], []];
  expect(others.map((other) => sameStripOrder([item], other))).toEqual([true, true, false, false, false]);
});
