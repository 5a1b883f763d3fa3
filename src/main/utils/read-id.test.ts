/*
 * Feeds both readers values of right and wrong types.
 */
import { expect, it } from 'vitest';
import { readId, readIds } from './read-id';

it.each([
  ['slide_1', 'slide_1'],
  ['', null],
  [7, null],
  [undefined, null],
  [{ id: 'slide_1' }, null],
])('reads %j as the id %j', (value, id) => {
  expect(readId(value)).toBe(id);
});

// Wrong entries are dropped one by one; a bare id is no list.
it.each([
  [['', 7, 'slide_1', null], ['slide_1']],
  ['slide_1', []],
  [7, []],
  [undefined, []],
])('reads %j as the ids %j', (value, ids) => {
  expect(readIds(value)).toEqual(ids);
});
