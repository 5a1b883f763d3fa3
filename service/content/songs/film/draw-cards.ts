/// <reference path="../../../assets.d.ts" />
import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import inter from '@fontsource-variable/inter/files/inter-latin-wght-normal.woff2?inline';
import { markup } from '../../../pages/markup';
import { withPage } from '../../pictures/browser';
import type { Card } from './cards';

/**
 * The font is inlined, so the page has no file to fetch for it. The smaller second paragraph
 * applies only to the title card, where it holds the writers.
 */
const SHEET = `
  @font-face { font-family: Inter; src: url(${inter}); font-weight: 100 900; }
  body { display: grid; height: 100vh; margin: 0; place-content: center; color: #fff; text-align: center;
    font: 600 46px/1.35 Inter; text-shadow: 0 2px 12px rgb(0 0 0 / 45%); }
  body.title p + p { font-size: 24px; font-weight: 400; }
  p { margin: 0; }`;

export const EMPTY_CARD = 'empty.png';
/**
 * The number is the card's place in the list. makeSongFilm counts through cardsOf again to find
 * these files, so the folder must be drawn from the same list.
 */
export const cardFile = (at: number): string => `${at}.png`;

/** Draws every card into a folder, white on nothing, and an empty one. */
export async function drawCards(cards: readonly Card[], folder: string, signal: AbortSignal): Promise<void> {
  await mkdir(folder, { recursive: true });
  await withPage(signal, async (page) => {
    await page.setViewportSize({ width: 1280, height: 720 });
    const draw = async (lines: readonly string[], name: string, file: string) => {
      const words = markup`<body class="${name}">${lines.map((line) => markup`<p>${line}</p>`)}</body>`;
      await page.setContent(`<!doctype html><style>${SHEET}</style>${words.html}`);
      // Without this wait the picture could be taken before Inter is ready.
      await page.evaluate('document.fonts.ready');
      // Leaving out the page's white background keeps the card transparent, so the film shows
      // through when it's laid on top.
      await page.screenshot({ path: join(folder, file), omitBackground: true });
    };
    await draw([], '', EMPTY_CARD);
    for (const [at, { lines }] of cards.entries()) await draw(lines, at === 0 ? 'title' : '', cardFile(at));
  });
}
