import { once } from 'node:events';
import { existsSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { delimiter, join } from 'node:path';
import { chromium, type Page } from 'playwright-core';

/** Draws without a graphics card, so that every machine makes the same pictures. */
const SWITCHES = ['--use-angle=swiftshader', '--enable-unsafe-swiftshader', '--ignore-gpu-blocklist'];
const NAMES = ['chromium', 'chromium-browser', 'google-chrome-stable', 'google-chrome'];

/** Opens a page of its own in the system's browser for as long as it is used. */
export async function withPage<Answer>(signal: AbortSignal, use: (page: Page) => Promise<Answer>): Promise<Answer> {
  const executablePath = process.env.DESKTOP_BROWSER ?? findBrowser();
  // The browser refuses its sandbox to root.
  const browser = await chromium.launch({ executablePath, args: SWITCHES, chromiumSandbox: process.getuid?.() !== 0 });
  const close = () => void browser.close();
  signal.addEventListener('abort', close);
  try {
    signal.throwIfAborted();
    return await use(await browser.newPage());
  } finally {
    signal.removeEventListener('abort', close);
    await browser.close();
  }
}

/** Runs `draw` in a page, and hands on each piece that the page posts to `/`, in order. */
export async function drawInPage<Input>(
  draw: (input: Input) => Promise<void>,
  input: Input,
  take: (piece: Buffer) => Promise<unknown>,
  signal: AbortSignal,
): Promise<void> {
  const server = createServer(async (request, response) => {
    const parts: Buffer[] = [];
    for await (const part of request) parts.push(part);
    if (parts.length > 0) await take(Buffer.concat(parts));
    response.setHeader('content-type', 'text/html').end('<!doctype html>');
  }).listen(0, '127.0.0.1');
  await once(server, 'listening');
  try {
    await withPage(signal, async (page) => {
      await page.goto(`http://127.0.0.1:${(server.address() as AddressInfo).port}/`);
      // What is handed to the page is its text, so it is made of itself alone.
      await page.evaluate(`(${draw})(${JSON.stringify(input)})`);
    });
  } finally {
    server.close();
  }
}

function findBrowser(): string {
  const folders = (process.env.PATH ?? '').split(delimiter);
  const found = NAMES.flatMap((name) => folders.map((folder) => join(folder, name))).find((path) => existsSync(path));
  if (!found) throw new Error('There is no Chromium to draw with');
  return found;
}
