/*
 * Plays a numbered sound file in a real page and judges the pads by the figures that the page's
 * helpers hand back. One page and one file of 12 seconds serve all the tests here.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { openRealPage, type RealPage } from '../../../testing/real-page';
import { numberedWav } from '../../testing/numbered-wav';

let real: RealPage<typeof import('../../testing/pad-page')>;

// The page has to be open first, for the file is written into its folder.
beforeAll(async () => {
  real = await openRealPage(new URL('../../testing/pad-page.ts', import.meta.url));
  const pad = numberedWav(12 * 48_000, 48_000);
  await writeFile(join(real.folder, 'pad.wav'), [await pad.read(0, 44), await pad.read(44, pad.size)]);
});
afterAll(() => real.close());

it('repeats a pad to the very frame', async () => {
  const heard = await real.module.evaluate(({ loopPad }) => loopPad('/pad.wav', 30));
  expect(heard).toMatchObject({ early: false, begun: true, wrongAt: -1 });
  expect(heard.unread).toEqual(['the pad file answered 404', null]);
  expect(heard.laps).toBeGreaterThan(2);
});

it('plays a pad in another key', async () => {
  expect(await real.module.evaluate(({ octavePad }) => octavePad('/pad.wav'))).toBe(-1);
});

// A rise clears the timer that a fall has set, so the pad sounds on; a fall left alone stops the
// source 50 ms after its fade.
it('ends a pad once it has fallen, unless it rises before, and starts a swell where it should be', async () => {
  const heard = await real.module.evaluate(({ playPad }) => playPad('/pad.wav'));
  expect(heard).toEqual({ swells: ['reading', 'started', 'started'], sounding: [true, false] });
});
