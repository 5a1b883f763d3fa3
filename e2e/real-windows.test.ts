/*
 * Checks how windows behave under a real X server and window manager, where frames, stacking,
 * focus and dragging can be seen from outside. A small fixture application is steered through its
 * page's bridge, while xdotool, xprop and the colours of single pixels tell what really happened.
 * The tests share the first window, which has id 1, and run in order; each reads its bounds afresh
 * because an earlier one may have moved it.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { DesktopBridge } from '../src/desktop/page/bridge-types';
import type { Display, Rect } from '../src/desktop/types';
import { buildShellFixture } from './support/application/build-shell-fixture';
import { type LaunchedApplication, launchApplication } from './support/application/launch-application';
import { openRealDesktop, type RealDesktop } from './support/room/real-desktop';

/**
 * Only tells the compiler about the bridge; the object itself has to be there in the fixture's
 * page.
 */
declare const window: Window & { readonly test: DesktopBridge };

/**
 * The two pages are told apart by these colours. They are compared as text, so the letters have to
 * be upper case.
 */
const PAGE = '#152238';
const OUTPUT = '#0A7D32';

// Only root may start an X server with outputs of its own.
const mayOpenDesktop = process.getuid?.() === 0;
let desktop: RealDesktop;
let application: LaunchedApplication;
let page: Page;

beforeAll(async () => {
  // The variables stay unset then, which is why the tests are skipped on the same condition and
  // afterAll asks whether there is anything to stop.
  if (!mayOpenDesktop) return;
  // Neither of the two needs the other, so they run together; the launch needs both.
  const [entry, opened] = await Promise.all([buildShellFixture('real-windows'), openRealDesktop()]);
  desktop = opened;
  application = await launchApplication({ entry, headless: false, environment: desktop.environment });
  page = await application.page('index.html');
});

afterAll(async () => {
  await application?.stop();
  await desktop?.close();
});

const ask = (channel: string, ...args: unknown[]) =>
  page.evaluate(([name, given]) => window.test.invoke(name, ...given), [channel, args] as const);
const boundsOf = async (id: number) => (await ask('window', id, 'getBounds')) as Rect;
/**
 * Retried, because a window is painted some time after the call that changed it.
 */
const seen = (x: number, y: number, color: string) => vi.waitFor(() => expect(desktop.colorAt(x, y)).toBe(color), 5000);

test.skipIf(!mayOpenDesktop)('windows have no frame, fill the second display, and stay on top', async () => {
  const first = await boundsOf(1);
  await seen(first.x + 5, first.y + first.height - 5, PAGE);
  // The search prints one window id per line, and the first is taken.
  const [frame] = desktop.run('xdotool', 'search', '--name', 'Test window').split('\n');
  expect(desktop.run('xprop', '-id', frame ?? '', '_NET_FRAME_EXTENTS')).toMatch(/= 0, 0, 0, 0$/);

  const [, second] = (await ask('displays')) as Display[];
  const options = { role: 'other', fullscreen: true, focusable: false, bounds: second?.bounds };
  const output = (await ask('open', options, 'output.html')) as number;
  // The first display is 1920 wide, so this point lies 1275 pixels into the second, far from its
  // origin: a window left small in the corner would not reach it.
  await seen(1920 + 1275, 715, OUTPUT);
  // The output was opened as not focusable, so the first window has to remain the active one.
  expect(desktop.run('xdotool', 'getactivewindow')).toBe(frame);
  expect(await boundsOf(output)).toEqual(second?.bounds);

  // Over the first window, which the operator then clicks.
  await ask('window', output, 'setFullScreen', false);
  // The output now covers 100 to 400 across and 100 to 300 down, counted from the first window's
  // corner. The pixel at 390, 290 is just inside it, and the click at 500, 500 falls beside it on
  // the first window.
  await ask('window', output, 'setBounds', { x: first.x + 100, y: first.y + 100, width: 300, height: 200 });
  await ask('window', output, 'setAlwaysOnTop', true);
  await seen(first.x + 390, first.y + 290, OUTPUT);
  desktop.run('xdotool', 'mousemove', `${first.x + 500}`, `${first.y + 500}`, 'click', '1');
  await ask('window', 1, 'moveTop');
  await seen(first.x + 390, first.y + 290, OUTPUT);
  // The counter-check: without the flag the same moveTop has to cover the output, which proves
  // that the flag kept it above before.
  await ask('window', output, 'setAlwaysOnTop', false);
  await ask('window', 1, 'moveTop');
  await seen(first.x + 390, first.y + 290, PAGE);
});

test.skipIf(!mayOpenDesktop)('a page that has been typed in may hold its window, whoever closes it', async () => {
  const { x, y } = await boundsOf(1);
  // Browsers heed a beforeunload handler only once the user has interacted with the page, so a
  // real click comes first.
  desktop.run('xdotool', 'mousemove', `${x + 300}`, `${y + 300}`, 'click', '1');
  await page.evaluate(() => {
    const hold = (event: Event) => event.preventDefault();
    addEventListener('beforeunload', hold);
    // The way out of the hold: a blur takes the handler away, and the test sends one at its end so
    // that the window can be closed later.
    addEventListener('blur', () => removeEventListener('beforeunload', hold), { once: true });
  });
  // Counts the holds reported so far. The window manager's close makes it 1 and the application's
  // own makes it 2, so both ways are seen to be held.
  const held = async () => ((await ask('events')) as unknown[][]).filter(([name]) => name === 'close-held').length;
  desktop.run('xdotool', 'key', 'alt+F4');
  await vi.waitFor(async () => expect(await held()).toBe(1));
  await ask('window', 1, 'close');
  await vi.waitFor(async () => expect(await held()).toBe(2));
  expect(desktop.run('xdotool', 'search', '--name', 'Test window')).not.toBe('');
  await page.evaluate(() => dispatchEvent(new Event('blur')));
});

test.skipIf(!mayOpenDesktop)('the operator moves, maximises and resizes a window by its page', async () => {
  const before = await boundsOf(1);
  const header = [`${before.x + 300}`, `${before.y + 15}`] as const;
  // The double dash keeps xdotool from reading negative distances as options.
  const drag = (...by: [number, number]) => ['mousemove_relative', '--', `${by[0]}`, `${by[1]}`];
  // Two moves of 10, 10 and 40, 30 add up to the 50, 40 expected below.
  desktop.run('xdotool', 'mousemove', ...header, 'mousedown', '1', ...drag(10, 10), ...drag(40, 30), 'mouseup', '1');
  await vi.waitFor(async () => expect(await boundsOf(1)).toEqual({ ...before, x: before.x + 50, y: before.y + 40 }));

  // The window came along with the pointer, which is therefore still on the header for the double
  // click.
  desktop.run('xdotool', 'click', '--repeat', '2', '--delay', '50', '1');
  await vi.waitFor(async () => expect(await boundsOf(1)).toEqual({ x: 0, y: 0, width: 1920, height: 1080 }));
  const frame = desktop.run('xdotool', 'getactivewindow');
  // Leaving full screen has to bring back the maximised state. It is two entries, one for each
  // direction, and the pattern takes them in either order.
  for (const [fillsDisplay, state] of [
    [true, /= _NET_WM_STATE_FULLSCREEN$/],
    [false, /= _NET_WM_STATE_MAXIMIZED_\w+, _NET_WM_STATE_MAXIMIZED_\w+$/],
  ] as const) {
    await ask('window', 1, 'setFullScreen', fillsDisplay);
    await vi.waitFor(() => expect(desktop.run('xprop', '-id', frame, '_NET_WM_STATE')).toMatch(state), 5000);
  }
  await ask('window', 1, 'unmaximize');
  await vi.waitFor(async () => expect(await ask('window', 1, 'isMaximized')).toBe(false));

  // Two pixels inside the lower right corner, counted from the place where the first drag left the
  // window, to which unmaximize returns it.
  const corner = [`${before.x + 50 + before.width - 2}`, `${before.y + 40 + before.height - 2}`] as const;
  desktop.run(
    'xdotool',
    'mousemove',
    ...corner,
    'mousedown',
    '1',
    ...drag(-10, -10),
    ...drag(-900, -40),
    'mouseup',
    '1',
  );
  await vi.waitFor(async () => {
    // No smaller than its application allows.
    expect(await boundsOf(1)).toMatchObject({ width: 500, height: before.height - 50 });
  });
});
