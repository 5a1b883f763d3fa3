/*
 * Holds back the answers of a fake drive to see when each question is put to it.
 */
import { expect, it } from 'vitest';
import { createFileSizes } from './file-sizes';

it('a drive that hangs is asked two questions at a time, and none of them twice', async () => {
  const asked: string[] = [];
  const answers: (() => void)[] = [];
  const sizeOf = createFileSizes((path) => {
    asked.push(path);
    return new Promise((resolve) => answers.push(() => resolve(path.length)));
  });
  const all = Promise.all(['a', 'bb', 'ccc', 'dddd', 'ccc'].map(sizeOf));
  expect(asked).toEqual(['a', 'bb']);
  for (let at = 0; at < 4; at += 1) {
    answers[at]?.();
    await new Promise(setImmediate);
    // Each answer lets one more path through: 3 asked, then 4. It stays at 4 because the second
    // `ccc` shares the first one's promise.
    expect(asked.length).toBe(Math.min(4, at + 3));
  }
  expect(await all).toEqual([1, 2, 3, 4, 3]);
});
