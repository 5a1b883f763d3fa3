import { fileURLToPath } from 'node:url';
import type { CDPSession, Page } from 'playwright-core';
import { build } from 'vite';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
// @ts-expect-error The build's own scripts have no types.
import { nodeProgram } from '../scripts/bundles.mjs';
import { type LaunchedApplication, launchApplication } from './support/launch-application';

let application: LaunchedApplication;
let page: Page;
let screens: CDPSession;

beforeAll(async () => {
  await build(nodeProgram('e2e/fixtures/output-window/main.ts', 'dist/e2e/output-window'));
  const entry = fileURLToPath(new URL('../dist/e2e/output-window/main.js', import.meta.url));
  application = await launchApplication({ entry });
  page = await application.page('index.html');
  screens = await page.context().newCDPSession(page);
});

afterAll(() => application.stop());

const picker = () => page.evaluate(() => window.corvaneAPI.displays.getAll());

test('the output fills the projector, plays on while it is unplugged, and goes when the service ends', async () => {
  await page.evaluate(() => window.playbackApi.start({ playlistId: 'any' }));
  const output = await application.page('output.html');
  const place = () => output.evaluate(() => [screenX, innerWidth, innerHeight]);
  await vi.waitFor(async () => expect(await place()).toEqual([1920, 1280, 720]));
  await output.evaluate(() => {
    let frames = 0;
    const draw = () => {
      frames += 1;
      Object.assign(window, { frames });
      requestAnimationFrame(draw);
    };
    draw();
  });

  const { screenInfos } = await screens.send('Emulation.getScreenInfos');
  const projector = screenInfos.find(({ isPrimary }) => !isPrimary);
  await screens.send('Emulation.removeScreen', { screenId: projector?.id ?? '' });
  await vi.waitFor(async () => expect(await picker()).toMatchObject([{ disconnected: true }]));
  expect(await page.evaluate(() => window.corvaneAPI.playback.getOutputWindowState())).toEqual({ open: true });
  /** A page loaded anew would count none. */
  const framesDrawn = () => output.evaluate(() => Number(Reflect.get(window, 'frames')));
  const drawn = await framesDrawn();
  await vi.waitFor(async () => expect(await framesDrawn()).toBeGreaterThan(drawn));

  // It has another number now.
  await screens.send('Emulation.addScreen', { left: 1920, top: 0, width: 1280, height: 720 });
  await vi.waitFor(async () => expect(await picker()).toMatchObject([{ label: 'Display 2 — 1280×720' }]));
  await vi.waitFor(async () => expect(await place()).toEqual([1920, 1280, 720]));
  expect(await framesDrawn()).toBeGreaterThan(drawn);

  await page.evaluate(() => window.playbackApi.stop());
  await output.waitForEvent('close');
});
