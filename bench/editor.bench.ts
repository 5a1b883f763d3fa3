/*
 * Fills a profile with an empty, a short and a long playlist, then times in each round how long
 * the short one, the long one and a bare page take to show their first pictures. The same page
 * code decides for all three when that is. Afterwards one card of the long list is held with the
 * mouse, first for counting frames and then for measuring the scroll at the edge. Only the long
 * list and the bare page enter the ratio.
 */
import { once } from 'node:events';
import { createReadStream } from 'node:fs';
import { createServer } from 'node:http';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { chromium } from 'playwright-core';
import { launchSignedIn } from '../e2e/support/application/signed-in';
import { addOwnMedia, readOwnMedia } from '../e2e/support/content/own-media';
import { makeRoadMedia } from '../e2e/support/content/road-media';
import { storeRows } from '../e2e/support/content/stored-rows';
import { findBrowser } from '../src/desktop/browser/program';
import { median } from './support/open-shell';

// From the press on a long playlist until its first cards are painted with their pictures, against a bare page with as many
// rows and the same pictures, opened in the browser alone, and beside it a short playlist. Then the frames a second while a
// card is dragged through the long list, and how fast that runs past the card at the list's edge.
const SLIDES = 300;
const FEW_SLIDES = 30;
const PICTURES = 30;
const ROUNDS = 15;
const DRAG_STEPS = 240;
const SCROLL_MS = 1500;

const application = await launchSignedIn();
const { controller, profile } = application;
const files = await Promise.all(
  Array.from({ length: PICTURES }, async (_, index) => {
    const path = join(profile, `${index}.png`);
    // Every picture gets a colour of its own: index 1 gives 500,099, or 0x07a183. The highest,
    // 14,500,099 for index 29, still fits into six hex digits.
    await makeRoadMedia(path, { colours: [`0x${(index * 500_000 + 99).toString(16).padStart(6, '0')}`] });
    return readOwnMedia(path);
  }),
);
storeRows(profile, (repositories) => {
  const { playlists } = repositories;
  playlists.create({ title: 'Empty' });
  // A file that could not be read is left out here.
  const fileIds = files.flatMap((file) => (file ? [addOwnMedia(repositories, file)] : []));
  for (const [title, slides] of Object.entries({ Long: SLIDES, Short: FEW_SLIDES })) {
    playlists.addSlides(playlists.create({ title }).id, (add) => {
      // Pictures repeat, so slide 30 shows the same one as slide 0. A place without a file becomes
      // a slide with null.
      for (let slide = 0; slide < slides; slide += 1) add({ fileId: fileIds[slide % PICTURES] ?? null });
    });
  }
});

/** Runs in the page, at the end of its press or of its own loading. */
const untilPainted = `new Promise((resolve) => {
  const look = () => {
    const pictures = [...document.querySelectorAll('li img, [data-slide-id] img')].slice(0, 6);
    const areThere = pictures.length === 6 && pictures.every((picture) => picture.complete);
    requestAnimationFrame(areThere ? () => resolve(performance.now()) : look);
  };
  look();
})`;

/**
 * The list items match the selector in untilPainted, which therefore works on this page as well as
 * in the editor.
 */
const rows = Array.from({ length: SLIDES }, (_, at) => `<li><img src="/${at % PICTURES}.png" width=160> Slide ${at}`);
const server = createServer(({ url = '' }, response) => {
  if (url.endsWith('.png'))
    createReadStream(join(profile, url)).pipe(response.setHeader('cache-control', 'max-age=60'));
  else
    response
      .setHeader('content-type', 'text/html')
      .end(`<ol>${rows.join('')}</ol><script>painted=${untilPainted}</script>`);
}).listen(0, '127.0.0.1');
// Port 0 lets the system choose, so the address is known only once the server listens.
await once(server, 'listening');
const address = server.address();
const bareUrl = `http://127.0.0.1:${address && typeof address === 'object' ? address.port : 0}/`;
const program = findBrowser({ setting: process.env.DESKTOP_BROWSER, searchPath: process.env.PATH ?? '' });
const browser = await chromium.launch({ executablePath: program, args: ['--no-sandbox'] });
const barePage = await browser.newPage();

async function openBare(): Promise<number> {
  await barePage.goto(bareUrl);
  // The page's clock starts with its navigation, so the time at which `painted` resolves is
  // already the whole duration.
  return Number(await barePage.evaluate('painted'));
}

const press = (title: string) =>
  `[...document.querySelectorAll('button')].find((one) => one.innerText.startsWith('${title}')).click()`;
const cards = controller.locator('[data-slide-id]');

async function openPlaylist(title: 'Long' | 'Short'): Promise<number> {
  // The cards of the previous playlist have to be gone first, or untilPainted would find their
  // pictures and resolve too early.
  await controller.evaluate(press('Empty'));
  await cards.first().waitFor({ state: 'detached' });
  // The array is evaluated from left to right: the time is read, the button clicked, and only then
  // does the look for pictures start. Both times come from the page's own clock, so the way to the
  // page and back does not count.
  const [pressedMs, paintedMs] = await controller.evaluate<number[]>(
    `Promise.all([performance.now(), ${press(title)}, ${untilPainted}]).then(([from, , to]) => [from, to])`,
  );
  return (paintedMs ?? 0) - (pressedMs ?? 0);
}

await controller.getByRole('button', { name: 'Playlists', exact: true }).click();
const rounds: { editor: number; short: number; bare: number }[] = [];
for (let round = 0; round <= ROUNDS; round += 1) {
  // Long comes after Short, so that the long list is the one left open for the dragging below.
  rounds.push({ short: await openPlaylist('Short'), editor: await openPlaylist('Long'), bare: await openBare() });
}
// The first one only warms up.
const measured = rounds.slice(1);
const editor = median(measured.map((round) => round.editor));
const short = median(measured.map((round) => round.short));
const bare = median(measured.map((round) => round.bare));

const { x = 0, y = 0 } = (await cards.first().boundingBox()) ?? {};
await controller.mouse.move(x + 80, y + 40);
await controller.mouse.down();
/**
 * The first call is made by hand and pushes no time, which is why the first entry is skipped when
 * the list is read.
 */
const countFrames =
  '(function count(atMs) { (globalThis.framesAt ??= []).push(atMs); requestAnimationFrame(count); })()';
await controller.evaluate(countFrames);
for (let step = 0; step < DRAG_STEPS; step += 1) {
  // The pointer swings between 60 and 560 px below the card's top: step 0 is at 60, step 63 near
  // 560 and step 126 near 60 again.
  await controller.mouse.move(x + 80, y + 60 + 500 * Math.abs(Math.sin(step / 40)));
}
// Without a card that is really being dragged, the frames would say nothing, so the run fails
// here.
await controller.locator('.qx-order-card.dragging').waitFor();
const [, ...frames] = await controller.evaluate<number[]>('framesAt');

const scrolled = () => controller.locator('.qx-order-scroll').evaluate(({ scrollTop }) => scrollTop);
const edge = await controller.evaluate<number>('innerHeight - 12');
await controller.mouse.move(x + 80, edge);
// Lets the scrolling get going before its first position is read. The button stays down until the
// speed is known.
await pause(300);
const from = await scrolled();
await pause(SCROLL_MS);
const speed = ((await scrolled()) - from) / (SCROLL_MS / 1000);
await controller.mouse.up();
const seconds = ((frames.at(-1) ?? 0) - (frames[0] ?? 0)) / 1000;
console.log(
  `editor ${editor.toFixed(0)} ms, with ${FEW_SLIDES} slides ${short.toFixed(0)} ms, bare ${bare.toFixed(0)} ms; ` +
    `dragging ${(frames.length / seconds).toFixed(0)} frames and, at the edge, ${speed.toFixed(0)} px a second`,
);
console.log(`editor ratio ${(editor / bare).toFixed(2)}`);
await application.stop();
await browser.close();
server.close();
