// npm run pictures [-- NAME…]: draws every screen and control in its states, without a main process, into pictures/.
import { mkdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { ensureApplication } from './support/ensure.mjs';
import { usedIcons } from './support/plugins.mjs';
import { root } from './support/steps.mjs';

await ensureApplication();
/**
 * Loaded only now, because the packages may have been installed just above.
 */
const { build, preview } = await import('vite');
const { chromium } = await import('playwright-core');

const common = { configFile: false, logLevel: 'warn', root: join(root, 'src/renderer/ui') };
const outDir = join(root, 'dist/gallery');
await build({
  ...common,
  // With the icons that the application has, and no others.
  plugins: [usedIcons],
  base: '/',
  build: {
    outDir,
    emptyOutDir: true,
    target: 'chrome120',
    minify: false,
    rolldownOptions: { input: join(common.root, 'pictures/index.html') },
  },
});
/**
 * Port 0 lets the system pick a free one, so the address is read from the server afterwards.
 */
const server = await preview({ ...common, build: { outDir }, preview: { host: '127.0.0.1', port: 0 } });
const address = new URL('pictures/index.html', server.resolvedUrls.local[0]).href;
const browser = await chromium.launch({
  executablePath: process.env.DESKTOP_BROWSER ?? '/usr/bin/chromium',
  // The windows show theirs, and they take room.
  ignoreDefaultArgs: ['--hide-scrollbars'],
});

const wanted = process.argv.slice(2);
const folder = join(root, 'pictures');
/**
 * This page only tells the names; the drawing is done in pages of its own.
 */
const first = await browser.newPage();
await first.goto(address);
/**
 * An argument matches by its beginning: `song` picks both `song` and `song-list`.
 */
const names = (await first.evaluate(() => window.gallery.names)).filter(
  (name) => wanted.length === 0 || wanted.some((start) => name.startsWith(start)),
);
if (names.length === 0) console.error(`No picture is named ${wanted.join(', ')}.`);
// Only a full run clears the folder; a run with names leaves the other pictures in place.
if (wanted.length === 0) rmSync(folder, { recursive: true, force: true });
mkdirSync(folder, { recursive: true });

let failed = 0;
const queue = [...names];
// Six loops share one queue. `shift` takes a name without waiting in between, so no two loops get
// the same one, and a slow picture holds up only its own loop.
await Promise.all(
  Array.from({ length: 6 }, async () => {
    for (let name = queue.shift(); name; name = queue.shift()) {
      // A new page for each name, so nothing drawn before it lingers.
      const page = await browser.newPage({ viewport: { width: 1280, height: 800 } });
      // Errors that the page itself doesn't catch are printed under the picture's name, but don't
      // count as failed.
      page.on('pageerror', (error) => console.error(`${name}: ${error.message}`));
      try {
        await page.goto(address);
        // `draw` answers a list of sizes, and each becomes a file, such as `song-1280x800.png`.
        for (const [width, height] of await page.evaluate((one) => window.gallery.draw(one), name)) {
          await page.setViewportSize({ width, height });
          // Playwright ends or resets CSS animations for the shot, so it doesn't depend on the
          // moment.
          await page.screenshot({ path: join(folder, `${name}-${width}x${height}.png`), animations: 'disabled' });
        }
      } catch (error) {
        // Caught here, so that the loop goes on with the next name.
        failed += 1;
        console.error(`${name}: ${error.message}`);
      }
      await page.close();
    }
  }),
);
await browser.close();
await server.close();
// Counts names, not files: of 40 names with 2 failed it says 38, however many sizes each had.
console.log(`${names.length - failed} states drawn into pictures/`);
// Sets the code without ending the process, so that pending output still gets written.
if (failed > 0 || names.length === 0) process.exitCode = 1;
