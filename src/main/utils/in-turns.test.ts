/*
 * Checks the pause between items against a rival callback.
 */
import { expect, it } from 'vitest';
import { inTurns } from './in-turns';

it('lets other work in between two items, and ends where one fails', async () => {
  const done: unknown[] = [];
  const work = (item: number) => {
    done.push(item);
    if (item === 3) throw new Error('refused');
    return item * 2;
  };
  // Queued first, so it runs in the pause before 2; item 1 is done without waiting.
  setImmediate(() => done.push('a key'));
  expect(await inTurns([1, 2], work)).toEqual([2, 4]);
  await expect(inTurns([3, 4], work)).rejects.toThrow('refused');
  expect(done).toEqual([1, 'a key', 2, 3]);
});
