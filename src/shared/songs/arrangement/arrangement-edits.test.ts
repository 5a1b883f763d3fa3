/*
 * Runs the order edits on orders written as short strings and compares the result as a string,
 * with null for an edit that is refused or changes nothing. `orderOf` and `written` translate
 * between the two forms, so "ab*c" is three items with a pad after b. The number of fixed items
 * guards the top of the order in the edits that take it, and each such edit is also tried on an
 * item there.
 */
import { expect, it } from 'vitest';
import type { SlotItem } from '../slide/song-slot';
import {
  type ArrangementDrop,
  dropping,
  duplicating,
  keeping,
  type Order,
  removing,
  removingDragged,
  removingPad,
} from './arrangement-edits';

/** One letter an item, "*" being the pad after it. */
function orderOf(letters: string): SlotItem[] {
  return [...letters.matchAll(/(\w)(\*?)/g)].map(([, id = '', pad]) => ({
    id,
    sectionId: `section-${id}`,
    padAfter: pad === '*',
  }));
}

function written(order: Order | null): string | null {
  return order?.map(({ id, padAfter }) => (padAfter ? `${id}*` : id)).join('') ?? null;
}

/**
 * A constant id makes a new item show up as "n" in the written order.
 */
const mintId = () => 'n';
const section: ArrangementDrop = { kind: 'addSection', sectionId: 'section-a' };
const pad: ArrangementDrop = { kind: 'addPad' };
const row = (itemId: string): ArrangementDrop => ({ kind: 'move', itemId });
const padOf = (after: string): ArrangementDrop => ({ kind: 'movePad', after });

// The index counts gaps in the order before the drag. Moving b in "ab*cde" to 4 lands at 3 once b
// is taken out, giving "acdb*e", and c dropped at 2 or 3 stays where it is. Sections and rows are
// clamped between the fixed items and the end, so 99 becomes 5. A pad isn't clamped: it belongs to
// the item before the gap, so index 0 or 6 finds none, and with two fixed items index 2 means the
// fixed b and is refused.
it.each<[what: string, order: string, fixed: number, ArrangementDrop, index: number, becomes: string | null]>([
  ['a section', 'abcde', 0, section, 1, 'anbcde'],
  ['a section past the end', 'abcde', 0, section, 99, 'abcden'],
  ['a section among fixed items', 'abcde', 2, section, 0, 'abncde'],
  ['a row further down', 'ab*cde', 0, row('b'), 4, 'acdb*e'],
  ['a row further up', 'abcde', 0, row('d'), 1, 'adbce'],
  ['a row to the end', 'abcde', 0, row('a'), 5, 'bcdea'],
  ['a row at its own place', 'abcde', 0, row('c'), 2, null],
  ['a row just below itself', 'abcde', 0, row('c'), 3, null],
  ['a row among fixed items', 'abcde', 2, row('d'), 0, 'abdce'],
  ['the first free row among fixed items', 'abcde', 2, row('c'), 0, null],
  ['a fixed row', 'abcde', 2, row('a'), 4, null],
  ['a row that is gone', 'abcde', 0, row('x'), 4, null],
  ['the pad', 'abcde', 0, pad, 2, 'ab*cde'],
  ['the pad at the end', 'abcde', 0, pad, 5, 'abcde*'],
  ['the pad before the first row', 'abcde', 0, pad, 0, null],
  ['the pad past the end', 'abcde', 0, pad, 6, null],
  ['the pad where one is', 'ab*cde', 0, pad, 2, null],
  ['the pad after the item playing', 'abcde', 2, pad, 2, null],
  ['the pad after the first free item', 'abcde', 2, pad, 3, 'abc*de'],
  ['a pad further down', 'a*bcde', 0, padOf('a'), 3, 'abc*de'],
  ['a pad under its own row', 'a*bcde', 0, padOf('a'), 1, null],
  ['a pad where one is', 'ab*cd*e', 0, padOf('d'), 2, null],
  ['the pad of a fixed row', 'a*bcde', 2, padOf('a'), 4, null],
  ['the pad of a row that is gone', 'abcde', 0, padOf('x'), 4, null],
  ['a pad that is gone under its own row', 'abcde', 0, padOf('a'), 1, null],
])('drops %s: %s with %i fixed', (_what, order, fixed, drop, index, becomes) =>
  expect(written(dropping(orderOf(order), fixed, drop, index, mintId))).toBe(becomes),
);

// An item among the fixed ones and an id that isn't in the order are refused alike. Removing only
// the pad also answers null for d, which has none.
it('removes an item with its pad, or the pad alone', () => {
  const order = orderOf('a*bc*de');
  expect(['c', 'a', 'x'].map((id) => written(removing(order, 2, id)))).toEqual(['a*bde', null, null]);
  expect(['c', 'd', 'a', 'x'].map((id) => written(removingPad(order, 1, id)))).toEqual(['a*bcde', null, null, null]);
});

// Only "move" and "movePad" name something already in the order; the two add kinds have nothing to
// take back.
it('takes back what is dragged onto the Sections list, unless it came from there', () => {
  const drops = [row('c'), padOf('c'), section, pad];
  const removed = drops.map((drop) => written(removingDragged(orderOf('abc*de'), 0, drop)));
  expect(removed).toEqual(['abde', 'abcde', null, null]);
});

// The copy goes in right after its source with a new id but the same section, and a fixed item
// can't be duplicated.
it('duplicates an item without its pad', () => {
  const order = orderOf('abc*de');
  const copied = duplicating(order, 2, 'c', mintId);
  expect(written(copied)).toBe('abc*nde');
  expect(copied?.[3]).toEqual({ id: 'n', sectionId: 'section-c', padAfter: false });
  expect(duplicating(order, 2, 'a', mintId)).toBeNull();
});

// The fixed items win in both order and content: a comes back without the pad that the edit gave
// it, and the rest follow in the edited order.
it('keeps what is fixed at the top, as it was', () => {
  expect(written(keeping(orderOf('a*cbd'), orderOf('ba')))).toBe('bacd');
});
