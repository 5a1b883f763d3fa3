/*
 * Tests where the output window lies and what becomes of it as displays come and go. Both tests
 * run a small main program built from the fixtures in place of the application's own. The first
 * changes emulated screens through the browser's debugging protocol; the second starts its own
 * application on a real X server, where a window manager moves windows and the colour of a pixel
 * tells which one is on top. A counter of drawn frames shows in both that the output page goes on
 * living.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import type { CDPSession, Page } from 'playwright-core';
import { build } from 'vite';
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
// @ts-expect-error The build's own scripts have no types.
import { nodeProgram } from '../scripts/support/bundles.mjs';
import { type LaunchedApplication, launchApplication } from './support/application/launch-application';
import { openRealDesktop } from './support/room/real-desktop';

/**
 * Where the build below puts the program; the two paths have to agree.
 */
const entry = fileURLToPath(new URL('../dist/e2e/output-window/main.js', import.meta.url));
let application: LaunchedApplication;
let page: Page;
let screens: CDPSession;

beforeAll(async () => {
  // Has to finish before the launch, which runs its result.
  await build(nodeProgram('e2e/fixtures/output-window/main.ts', 'dist/e2e/output-window'));
  application = await launchApplication({ entry });
  page = await application.page('index.html');
  // Carries the commands that remove and add emulated screens.
  screens = await page.context().newCDPSession(page);
});

afterAll(() => application.stop());

/** Answers how many frames the page has drawn since now; one loaded anew would count none. */
async function countFrames(output: Page): Promise<() => Promise<number>> {
  // Each frame asks for the next, so the number grows as long as the page draws. It is kept on
  // window because later calls to evaluate can't reach the local variable.
  await output.evaluate(() => {
    let frames = 0;
    const draw = () => {
      frames += 1;
      Object.assign(window, { frames });
      requestAnimationFrame(draw);
    };
    draw();
  });
  // In a page loaded anew the property is undefined and the result NaN, which is not greater than
  // anything, so the comparisons below fail.
  return () => output.evaluate(() => Number(Reflect.get(window, 'frames')));
}

const picker = () => page.evaluate(() => window.corvaneAPI.displays.getAll());

test('the output fills the projector, plays on while it is unplugged, and goes when the service ends', async () => {
  await page.evaluate(() => window.playbackApi.start({ playlistId: 'any' }));
  const output = await application.page('output.html');
  const place = () => output.evaluate(() => [screenX, innerWidth, innerHeight]);
  // Left edge and size of a 1280x720 screen to the right of one that is 1920 wide.
  await vi.waitFor(async () => expect(await place()).toEqual([1920, 1280, 720]));
  const framesDrawn = await countFrames(output);

  const { screenInfos } = await screens.send('Emulation.getScreenInfos');
  const projector = screenInfos.find(({ isPrimary }) => !isPrimary);
  await screens.send('Emulation.removeScreen', { screenId: projector?.id ?? '' });
  // The unplugged display stays in the list, marked as disconnected, and is its one entry.
  await vi.waitFor(async () => expect(await picker()).toMatchObject([{ disconnected: true }]));
  expect(await page.evaluate(() => window.corvaneAPI.playback.getOutputWindowState())).toEqual({
    open: true,
    state: 'held',
  });
  // Taken after the unplugging, so the next line sees frames drawn while no projector is there.
  const drawn = await framesDrawn();
  await vi.waitFor(async () => expect(await framesDrawn()).toBeGreaterThan(drawn));

  // It has another number now.
  await screens.send('Emulation.addScreen', { left: 1920, top: 0, width: 1280, height: 720 });
  await vi.waitFor(async () => expect(await picker()).toMatchObject([{ label: 'Display 2 — 1280×720' }]));
  await vi.waitFor(async () => expect(await place()).toEqual([1920, 1280, 720]));
  // The counter has passed its earlier value without starting again, so this is still the same
  // page.
  expect(await framesDrawn()).toBeGreaterThan(drawn);

  await page.evaluate(() => window.playbackApi.stop());
  await output.waitForEvent('close');
});

// Only root may start an X server with outputs of its own.
test.skipIf(process.getuid?.() !== 0)('an unplugged output never lies over the controls', async () => {
  const desktop = await openRealDesktop();
  // Vitest runs these in reverse order, so the application stops before its desktop closes.
  onTestFinished(desktop.close);
  const real = await launchApplication({ entry, headless: false, environment: desktop.environment });
  onTestFinished(real.stop);
  const controls = await real.page('index.html');
  await controls.evaluate(() => window.playbackApi.start({ playlistId: 'any' }));
  const output = await real.page('output.html');
  // Fills the output with a green that is easily told from the dark background of the controls.
  await output.evaluate(() => {
    const slide = document.createElement('div');
    slide.style.cssText = 'position: fixed; inset: 0; background: #0a7d32';
    document.body.append(slide);
  });
  const framesDrawn = await countFrames(output);
  // Waits for a colour at one point of the real screen. The default y is the middle of a display
  // 1080 high.
  const seen = (x: number, color: string, y = 540) => vi.waitFor(() => expect(desktop.colorAt(x, y)).toBe(color), 5000);
  // The middle of the projector across: 1920 for the display to its left, and half of 1280.
  await seen(1920 + 640, '#0A7D32');

  // Brings the output to the top.
  await controls.evaluate(() => window.playbackApi.play());
  desktop.run('xrandr', '--output', 'DUMMY1', '--off');
  // The window manager has moved it onto the display that is left.
  await vi.waitFor(async () => expect(await output.evaluate(() => [screenX, innerWidth])).toEqual([0, 1920]), 5000);
  // However high it comes to lie.
  const windows = desktop.run('xdotool', 'search', '--onlyvisible', '--name', 'Player').split('\n');
  // The output now has the size of the whole display, and that is how it is found among the
  // windows.
  const unseen = windows.find((id) => desktop.run('xdotool', 'getwindowgeometry', id).includes('1920x1080'));
  desktop.run('xdotool', 'windowraise', unseen ?? '');
  // The controls may already be visible before the window is raised, so the check would pass at
  // once on the old picture.
  await pause(300);
  // The middle of the first display must show the controls although the output is the topmost
  // window.
  await seen(960, '#05101E');
  const drawn = await framesDrawn();
  // Hidden as it is, the output goes on drawing.
  await vi.waitFor(async () => expect(await framesDrawn()).toBeGreaterThan(drawn));
  desktop.run('xrandr', '--output', 'DUMMY1', '--mode', '1280x720', '--right-of', 'DUMMY0');
  desktop.run('xrandr');
  await seen(1920 + 640, '#0A7D32');
  // With the projector back, the output is there and the controls are still uncovered.
  await seen(960, '#05101E');

  // A plug that is loose for a moment: the window manager moves the output after the display is back.
  desktop.run('xrandr', '--output', 'DUMMY1', '--off');
  // Follows the switching off with no wait between, unlike the round above, where the output had
  // settled on the first display.
  desktop.run('xrandr', '--output', 'DUMMY1', '--mode', '1280x720', '--right-of', 'DUMMY0');
  desktop.run('xrandr');
  await vi.waitFor(async () => expect(await output.evaluate(() => [screenX, innerWidth])).toEqual([1920, 1280]), 5000);
  await seen(1920 + 640, '#0A7D32');

  desktop.run('xrandr', '--output', 'DUMMY1', '--below', 'DUMMY0');
  desktop.run('xrandr');
  // The projector now lies under the first display, so its middle is at x 640 and y 1080 + 360 =
  // 1440.
  await seen(640, '#0A7D32', 1080 + 360);
  await seen(960, '#05101E');

  // Of two that mirror each other, either may be switched off.
  const offered = () => controls.evaluate(async () => (await window.corvaneAPI.displays.getAll()).length);
  // The third output has to be given this mode before it can mirror the second.
  desktop.run('xrandr', '--addmode', 'DUMMY2', '1280x720');
  // In the first round DUMMY2 joins DUMMY1, which is then switched off; the second does the
  // reverse. Each round needs the display that the last one left on.
  for (const [name, other] of [
    ['DUMMY2', 'DUMMY1'],
    ['DUMMY1', 'DUMMY2'],
  ] as const) {
    desktop.run('xrandr', '--output', name, '--mode', '1280x720', '--same-as', other);
    desktop.run('xrandr');
    // Both mirrors must have been noticed before one goes, or the change to be tested would not
    // take place.
    await vi.waitFor(async () => expect(await offered()).toBe(2));
    desktop.run('xrandr', '--output', other, '--off');
    desktop.run('xrandr');
    await vi.waitFor(async () => expect(await offered()).toBe(1));
    // The remaining mirror covers the same area, so the picture has to be found at the same point.
    await seen(640, '#0A7D32', 1080 + 360);
  }
});
