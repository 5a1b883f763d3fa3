/*
 * Tries the menu in a real Chromium. Vite bundles `menu.ts` once, and each test loads that script
 * into a new page with selected text, then works the menu by mouse and keyboard. The page's
 * `chosen` is 'open' while a menu waits, then the chosen id, or null when it closed without a
 * choice. The pointer positions fit the template's layout, so a change to its rows or to the
 * styles can move them off their targets.
 */
import { fileURLToPath } from 'node:url';
import { type Browser, chromium, type Page } from 'playwright-core';
import { build } from 'vite';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { menuModel } from '../../menus/model';
import type { MenuItem } from '../../types';

const template: readonly MenuItem[] = [
  { label: 'helo → hello' },
  { type: 'separator' },
  { role: 'cut', enabled: false },
  { role: 'copy' },
  { role: 'paste' },
  { type: 'separator' },
  { label: 'Transform', submenu: [{ label: 'Upper Case' }, { label: 'Lower Case' }] },
];
/**
 * An id is the place in the template, counted from 0 with separators included; a dot leads into a
 * submenu, so '6.1' is the second item under Transform.
 */
const COPY = '3';
const LOWER_CASE = '6.1';

let browser: Browser;
let page: Page;
let script: string;

beforeAll(async () => {
  const entry = fileURLToPath(new URL('menu.ts', import.meta.url));
  // Nothing is written to disk. The `iife` format puts the exports on a global named `menu`, which
  // the tests call.
  const built = await build({
    configFile: false,
    logLevel: 'warn',
    build: { write: false, minify: false, lib: { entry, formats: ['iife'], name: 'menu', fileName: 'menu' } },
  });
  const [result] = Array.isArray(built) ? built : [built];
  if (!result || !('output' in result)) throw new Error('The menu was not built');
  script = result.output[0].code;
  browser = await chromium.launch({ executablePath: process.env.DESKTOP_BROWSER ?? '/usr/bin/chromium' });
});

afterAll(() => browser.close());

beforeEach(async () => {
  await page?.close();
  page = await browser.newPage({ viewport: { width: 600, height: 400 } });
  // The page's own rules would hide the menu's host and every div, so the tests also show that
  // they don't reach into it.
  await page.setContent(
    '<style>desktop-menu, div { color: red; display: none }</style><textarea id="text">helo world</textarea>',
  );
  await page.addScriptTag({ content: script });
  await page.locator('#text').selectText();
});

/** Opens the menu; the page keeps what it answered in `chosen`. */
const open = (x: number, y: number) =>
  page.evaluate(
    ([model, at]) => {
      const scope = window as unknown as { menu: typeof import('./menu'); chosen: unknown };
      scope.chosen = 'open';
      // Not awaited, or `evaluate` would return only once the menu had closed.
      void scope.menu.showMenu(model, at).then((id) => {
        scope.chosen = id;
      });
    },
    [menuModel(template, false), { x, y }] as const,
  );

const chosen = () => page.evaluate(() => (window as unknown as { chosen: unknown }).chosen);
const press = async (...keys: string[]) => {
  for (const key of keys) await page.keyboard.press(key);
};

// In the third case ArrowUp goes to the last item, Transform; ArrowRight opens its submenu on
// Upper Case, and ArrowDown moves to Lower Case, '6.1'.
test.each([
  ['the first enabled item', ['ArrowDown', 'Enter'], '0'],
  ['past a separator and a disabled item', ['ArrowDown', 'ArrowDown', 'Enter'], COPY],
  ['from the end, into a submenu', ['ArrowUp', 'ArrowRight', 'ArrowDown', 'Enter'], LOWER_CASE],
  ['by first letter', ['p', 'Enter'], '4'],
  ['back out of a submenu, then away', ['ArrowUp', 'ArrowRight', 'Escape', 'Escape'], null],
])('keys choose %s', async (_what, keys, id) => {
  await open(20, 20);
  await press(...keys);
  expect(await chosen()).toBe(id);
  // The keys went to the menu, and the text kept its focus and its selection.
  expect(await page.evaluate(() => document.activeElement?.id)).toBe('text');
  expect(await page.evaluate(() => getSelection()?.toString())).toBe('helo world');
  expect(await page.locator('#text').inputValue()).toBe('helo world');
});

test('a pointer that rests where the menu opens leaves the choice to the keys', async () => {
  // This point lies on Copy. Were the resting pointer to select it, ArrowDown would move on to
  // Paste and the answer would be '4'.
  await page.mouse.move(60, 98);
  await open(20, 20);
  // The browser tells the row under it within a few frames.
  await page.waitForTimeout(200);
  await press('ArrowDown', 'Enter');
  expect(await chosen()).toBe('0');
});

test('the pointer chooses, and a press beside the menu closes it', async () => {
  await open(20, 20);
  // The disabled item is in the way: a press on it does nothing.
  await page.mouse.click(60, 72);
  expect(await chosen()).toBe('open');
  await page.mouse.click(60, 98);
  expect(await chosen()).toBe(COPY);
  expect(await page.evaluate(() => document.activeElement?.id)).toBe('text');

  await open(300, 20);
  await page.evaluate(() => {
    // The title records which element got the right-click: the text field, not the menu.
    addEventListener('contextmenu', ({ target }) => {
      document.title = (target as Element).id;
    });
  });
  // A right press beside it is also the wish for the next menu.
  await page.mouse.click(60, 20, { button: 'right' });
  expect(await chosen()).toBeNull();
  expect(await page.title()).toBe('text');
  expect(await page.evaluate(() => document.activeElement?.id)).toBe('text');
});

test('resting on an item opens its submenu, and the way there may cross others', async () => {
  await open(20, 20);
  await page.mouse.move(60, 150);
  await page.waitForTimeout(250);
  // On the way from Transform to Lower Case this crosses Paste, which must not close the submenu.
  await page.mouse.move(100, 125);
  await page.mouse.move(230, 175);
  await page.mouse.click(230, 175);
  expect(await chosen()).toBe(LOWER_CASE);
});

test('a menu at the corner stays inside the window, and closes when another opens', async () => {
  // In a window of 600 by 400 the menu can't begin here and fit. The click at (500, 385) shows
  // that it was moved: otherwise that point would lie beside it, and the press would close it.
  await open(590, 390);
  await page.mouse.click(500, 385);
  expect(await chosen()).toBe('open');
  // Starts a timer in the page and isn't awaited yet, so that `chosen` is read after the second
  // menu has opened. That one is opened without `open`, which would overwrite `chosen`.
  const first = page.evaluate(
    () => new Promise((resolve) => setTimeout(() => resolve((window as unknown as { chosen: unknown }).chosen), 50)),
  );
  await page.evaluate(() => {
    const scope = window as unknown as { menu: typeof import('./menu') };
    void scope.menu.showMenu([], { x: 0, y: 0 });
  });
  expect(await first).toBeNull();
});
