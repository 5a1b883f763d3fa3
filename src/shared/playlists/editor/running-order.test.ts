/*
 * Checks how a flat list of rows is read as cards, how a move or an insertion finds its place, and
 * when a row keeps its identity. The shared list has five rows but three cards, so an index among
 * cards and an index among rows differ as soon as the slideshow is passed.
 */
import { expect, it } from 'vitest';
import { slideRow, slideRows } from '../../testing/slide-rows';
import { choiceOf } from '../../values/choice';
import { adjacentCard, insertPosition, moveCard, runningOrder, slideNoun } from './running-order';
import { keepSameRows, withColumns } from './slide-row';

const rows = slideRows('a', 'show', 'show/1', 'show/2', 'b');

it('draws a slideshow’s slides inside its card', () => {
  const { cards, childrenOf, row } = runningOrder(rows);
  expect(cards.map(({ id }) => id)).toEqual(['a', 'show', 'b']);
  expect(childrenOf('show').map(({ id }) => id)).toEqual(['show/1', 'show/2']);
  expect(adjacentCard(rows, 'show', 1)?.id).toBe('b');
  expect(adjacentCard(rows, 'show/1', 1)).toBeNull();
  expect(adjacentCard(rows, 'b', 1)).toBeNull();
  expect(slideNoun(rows, row('show'))).toBe('Slideshow');
  expect(slideNoun(rows, slideRow({ id: 'empty', slide_type: 'group' }))).toBe('Slide');
});

// With 'a' taken out, four rows stay, and card 1 is 'b' at row index 3, behind the slideshow's two
// slides. Card 9 is cut back to the end, index 4.
it.each<[string, number, number]>([
  ['b', 1, 1],
  ['b', 0, 0],
  ['show', 2, 2],
  ['show', 0, 0],
  ['a', 1, 3],
  ['a', 9, 4],
])('moves %s to card %i by the index %i among the rows that stay', (id, card, index) => {
  expect(moveCard(rows, id, card).index).toBe(index);
});

it('moves a slideshow with its slides, and nothing past the cards before and after the service', () => {
  const bookends = slideRows('pre', 'a', 'show', 'show/1', 'post').map((row) => ({
    ...row,
    service_role: choiceOf(['pre', 'post'], null)(row.id),
  }));
  const order = (id: string, card: number) => moveCard(bookends, id, card).rows.map((row) => row.id);
  expect(order('show', 0)).toEqual(['pre', 'show', 'show/1', 'a', 'post']);
  // Card 4 is cut back to the post-service card, so 'a' lands just before it.
  expect(order('a', 4)).toEqual(['pre', 'show', 'show/1', 'a', 'post']);
});

it('inserts behind a whole slideshow, by stored positions with their gaps', () => {
  const gapped = rows.map((row) => ({ ...row, position: row.position * 10 + 3 }));
  // The slideshow's last slide is at 33, so 34 clears the whole group.
  expect([null, 'a', 'show', 'b', 'gone'].map((card) => insertPosition(gapped, card))).toEqual([0, 4, 34, 44, null]);
});

it('keeps the record of a row that a read brings unchanged, or that a write doesn’t change', () => {
  const read = slideRows('a', 'show', 'show/1', 'show/2', 'b').map((row) =>
    row.id === 'b' ? { ...row, volume: 0.5 } : row,
  );
  const kept = keepSameRows(rows, read);
  // Compared by identity: equal rows must come back as the old objects, though the read made new
  // ones.
  expect(kept.map((row, index) => row === rows[index])).toEqual([true, true, true, true, false]);

  const row = slideRow({ id: 'a', text_content: 'Welcome', volume: 0.5 });
  // An undefined column is left alone, while null and 0 below are values to write.
  expect(withColumns(row, { volume: 0.5, text_content: undefined })).toBe(row);
  expect(withColumns(row, { text_content: null, volume: 0 })).toMatchObject({ text_content: null, volume: 0 });
});
