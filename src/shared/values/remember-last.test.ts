/*
 * Checks that `rememberLast` keeps one answer for each subject, by counting how often the work
 * runs.
 */
import { expect, it, vi } from 'vitest';
import { rememberLast } from './remember-last';

it('works again only when a subject is asked something else', () => {
  const work = vi.fn((subject: { readonly name: string }, count: number | null) => `${subject.name} ${count}`);
  const ask = rememberLast(work);
  const [one, other] = [{ name: 'one' }, { name: 'other' }];
  expect([ask(one, 1), ask(other, 1), ask(one, 1), ask(one, null), ask(one, null), ask(other, 1)]).toEqual([
    ...['one 1', 'other 1', 'one 1', 'one null', 'one null', 'other 1'],
  ]);
  // The work runs for `one` with 1, `other` with 1 and `one` with null; asking `one` in between
  // doesn't displace what `other` was told.
  expect(work).toHaveBeenCalledTimes(3);
});
