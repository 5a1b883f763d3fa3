/*
 * Checks a page in a real browser: a bundled module's export is called inside it, part of a file
 * written after the server started is fetched, and an audio clock must move on. The page is opened
 * before the test and closed after it.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { openRealPage, type RealPage } from './real-page';

let real: RealPage<typeof import('../bus/channel-map')>;

beforeAll(async () => {
  real = await openRealPage(new URL('../bus/channel-map.ts', import.meta.url));
});
afterAll(() => real.close());

it('runs a module, plays sound, and serves files of its folder in ranges', async () => {
  expect(await real.module.evaluate(({ sameOutputs }, outputs) => sameOutputs(outputs, [1]), [1])).toBe(true);

  await writeFile(join(real.folder, 'late.txt'), 'abcdef');
  // Both ends of a range count, so bytes 2 to 3 of `abcdef` are `cd`.
  const answer = await real.page.evaluate(async () => {
    const late = await fetch('/late.txt', { headers: { Range: 'bytes=2-3' } });
    return [late.status, await late.text()];
  });
  expect(answer).toEqual([206, 'cd']);

  const runs = await real.page.evaluate(async () => {
    const context = new AudioContext();
    await new Promise((resolve) => setTimeout(resolve, 300));
    return context.currentTime > 0;
  });
  expect(runs).toBe(true);
});
