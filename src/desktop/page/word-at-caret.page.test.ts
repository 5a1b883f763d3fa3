/*
 * Builds word-at-caret.ts into one script, loads it into a real Chromium page and right-clicks at
 * a chosen letter of each text. The browser and page are shared, and each case replaces only the
 * body. The found word is selected and the click repeated, so that both a bare caret and a
 * selection are covered.
 */
import { fileURLToPath } from 'node:url';
import { type Browser, chromium, type Page } from 'playwright-core';
import { build } from 'vite';
import { afterAll, beforeAll, expect, test } from 'vitest';

let browser: Browser;
let page: Page;

beforeAll(async () => {
  const entry = fileURLToPath(new URL('word-at-caret.ts', import.meta.url));
  // As an iife the module leaves its exports on the global `words`, where the evaluated functions
  // can reach them without an import.
  const lib = { entry, formats: ['iife' as const], name: 'words', fileName: 'words' };
  const built = await build({ configFile: false, logLevel: 'warn', build: { write: false, minify: false, lib } });
  const [result] = Array.isArray(built) ? built : [built];
  if (!result || !('output' in result)) throw new Error('The script was not built');
  browser = await chromium.launch({ executablePath: process.env.DESKTOP_BROWSER ?? '/usr/bin/chromium' });
  page = await browser.newPage();
  await page.setContent('<style>body, body * { font: 20px monospace; padding: 0; border: 0; margin: 0 }</style>');
  await page.addScriptTag({ content: result.output[0].code });
});

afterAll(() => browser.close());

/**
 * The width in pixels of one character in the 20px monospace font that the page sets.
 */
const LETTER = 12.04;

test.each([
  ['a text field', '<input value="one can’t wrod">', 6, 'can’t'],
  ['a long text', '<textarea rows="3">Amazing grace\nhow swet</textarea>', 9, 'grace'],
  ['the end of a text', '<textarea>swet</textarea>', 10, 'swet'],
  ['an editable part of the page', '<div contenteditable>one <b>bold</b> wrod</div>', 5, 'bold'],
  ['a field that is not checked', '<input spellcheck="false" value="wrod">', 2, null],
  ['a password', '<input type="password" value="wrod">', 2, null],
  ['a gap between marks', '<input value="one  ...  two">', 6, null],
])('a right-click in %s finds the word to judge, twice', async (_, html, letter, word) => {
  const click = async () => {
    // Three pixels in is nearer a letter's left edge, so the caret lands before it: letter 6 gives
    // x = 75.24, just before the n of can’t.
    await page.mouse.click(letter * LETTER + 3, 10, { button: 'right' });
    return page.evaluate(() => {
      const { words } = window as unknown as { words: typeof import('./word-at-caret') };
      const found = words.wordAtCaret(document.activeElement ?? undefined);
      found?.select();
      return found ? [found.text, String(getSelection())] : null;
    });
  };
  await page.evaluate((body) => {
    document.body.innerHTML = body;
    addEventListener('contextmenu', (event) => event.preventDefault());
  }, html);
  const expected = word === null ? null : [word, word];
  // The second time, the word is selected.
  expect([await click(), await click()]).toEqual([expected, expected]);
});
