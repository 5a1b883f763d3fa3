/*
 * Checks the browser's spelling marks by looking at the screen: a word counts as wrong when a
 * screenshot has red pixels where its letters are. The test types into a plain monospace field,
 * corrects one word through the menu and teaches the dictionary another. It then starts the
 * application again on the same profile, where the learned word must still be right.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, expect, onTestFinished, test, vi } from 'vitest';
import { PROFILE_SETTINGS_FILENAME } from '../src/shared/profile-names';
import { launchApplication } from './support/application/launch-application';

const profile = mkdtempSync(join(tmpdir(), 'spelling-'));
const own = join(profile, 'Lumaret Player Dev');
afterAll(() => rmSync(profile, { recursive: true, force: true, maxRetries: 5 }));

/** With a field of its own, so that only what is written here is judged. */
async function openField() {
  const application = await launchApplication({ profile });
  onTestFinished(application.stop);
  const page = await application.page('index.html');
  await page.evaluate(() => {
    const field = document.createElement('textarea');
    field.id = 'written';
    // At the window's corner, without border or padding, the first letter starts at x 0. The
    // places reckoned from letter widths rely on that.
    field.style.cssText =
      'position:fixed;inset:0;z-index:99999;font:30px monospace;background:#fff;color:#000;border:0;padding:0';
    document.body.append(field);
  });
  await page.locator('#written').focus();
  return { page, field: page.locator('#written'), stop: application.stop };
}

/** Waits until the browser has underlined these words of a line in red, and no others. */
function expectMarked(page: Page, text: string, wrong: readonly string[]) {
  return vi.waitFor(async () => {
    // It looks at what is being written: at words from before it had its dictionary, only with the next one.
    await page.keyboard.type(' ');
    await page.keyboard.press('Backspace');
    // As base64, the picture can be handed to the page, which takes only values that can be
    // serialised.
    const picture = (await page.screenshot({ clip: { x: 0, y: 0, width: 900, height: 45 } })).toString('base64');
    const marked = await page.evaluate(
      async ([source, words]) => {
        const bytes = Uint8Array.from(atob(source), (byte) => byte.charCodeAt(0));
        const image = await createImageBitmap(new Blob([bytes]));
        const canvas = new OffscreenCanvas(image.width, image.height);
        const context = canvas.getContext('2d');
        context?.drawImage(image, 0, 0);
        const letter = new OffscreenCanvas(1, 1).getContext('2d');
        if (!context || !letter) return [];
        letter.font = '30px monospace';
        // In a monospace font one width does for all letters: ‘wrod’ has index 13 in the line, so
        // it starts at about 13 × 18 = 234.
        const width = letter.measureText('a').width;
        return [...words.matchAll(/\S+/g)].flatMap(({ 0: word, index }) => {
          const { data } = context.getImageData(index * width, 0, word.length * width, image.height);
          // Four bytes make a pixel: red, green, blue, alpha. White fails on green and blue, black
          // on red, so neither counts as a mark.
          const isRed = (at: number) => (data[at] ?? 0) > 200 && (data[at + 1] ?? 0) < 120 && (data[at + 2] ?? 0) < 120;
          return Array.from({ length: data.length / 4 }, (_, pixel) => isRed(pixel * 4)).includes(true) ? [word] : [];
        });
      },
      [picture, text] as const,
    );
    expect(marked).toEqual(wrong);
  }, 30_000);
}

async function chooseInMenu(page: Page, word: { x: number; y: number }, ...keys: string[]) {
  await page.mouse.click(word.x, word.y, { button: 'right' });
  await page.locator('desktop-menu').waitFor({ state: 'attached' });
  for (const key of keys) await page.keyboard.press(key);
  await page.locator('desktop-menu').waitFor({ state: 'detached' });
}

test("wrong words are marked as the account's country spells, and a right-click offers the right ones", async () => {
  // The settings have to be there before the application starts. With GB, ‘colour’ is right and
  // ‘color’ is wrong.
  mkdirSync(own, { recursive: true });
  const customer = { id: 'c1', email: 'a@example.org', countryCode: 'GB' };
  writeFileSync(join(own, PROFILE_SETTINGS_FILENAME), JSON.stringify({ customer }));
  const { page, field, stop } = await openField();
  // A menu is gone before its choice is written.
  const expectWritten = (all: string) => vi.waitFor(async () => expect(await field.inputValue()).toBe(all));
  const text = 'colour color wrod tesk ';
  await page.keyboard.type(text, { delay: 30 });
  await expectMarked(page, text, ['color', 'wrod', 'tesk']);

  // ‘wrod’ has the letters 13 to 16, so 15 widths of about 18 pixels lead to its middle. The
  // correction is just as long, so ‘tesk’ keeps its place.
  const wrod = { x: 15 * 18, y: 20 };
  await chooseInMenu(page, wrod, 'ArrowDown', 'Enter');
  await expectWritten('colour color word tesk ');

  const tesk = { x: 20 * 18, y: 20 };
  // These keys put the word into the dictionary, whose file is read next, and leave the text as it
  // is.
  await chooseInMenu(page, tesk, 'a', 'Enter');
  await vi.waitFor(() =>
    expect(readFileSync(join(own, 'browser/Default/Custom Dictionary.txt'), 'utf8')).toContain('tesk\n'),
  );
  // The word is right from now on, so the menu begins with what can be done to any text.
  await chooseInMenu(page, tesk, 'ArrowDown', 'Enter');
  await expectWritten('colour color word  ');
  await stop();

  const again = await openField();
  await again.page.keyboard.type(text, { delay: 30 });
  await expectMarked(again.page, text, ['color', 'wrod']);
});
