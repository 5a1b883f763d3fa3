import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { createServer } from 'node:http';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { chromium } from 'playwright-core';
import { type LaunchedApplication, launchApplication } from '../e2e/support/application/launch-application';
import { signInAs } from '../e2e/support/application/sign-in';
import { startService } from '../service/start-service';
import { tinyContent } from '../service/tiny/tiny-content';
import { launchBrowser } from '../src/desktop/browser/launch';
import { prepareProfile } from '../src/desktop/browser/profile';
import { findBrowser } from '../src/desktop/browser/program';
import { browserSwitches } from '../src/desktop/browser/switches';
import { twoScreens } from '../src/desktop/displays/headless-displays';
import { median } from './support/open-shell';

// From the start of the process until the first section shows what it has, a page of the store's products, against the
// browser alone opening an empty page with the same switches: over HTTP too, from a server that already runs. Both have a
// profile from an earlier launch, and a customer is signed in.
const ROUNDS = 25;
/** Nobody looks into the browser before both have long been painted: that would slow them down. */
const QUIET_MS = 1000;
const PRODUCTS = 24;
const host = 'empty.localhost';
const server = createServer((_, response) => {
  response.writeHead(200, { 'content-type': 'text/html' }).end('<body style="background:navy">Empty');
});
const port = await new Promise<number>((resolve) => {
  server.listen(0, '127.0.0.1', () => {
    const address = server.address();
    if (address && typeof address === 'object') resolve(address.port);
  });
});

const folder = mkdtempSync(join(tmpdir(), 'bench-start-'));
process.on('exit', () => rmSync(folder, { recursive: true, force: true }));

const products = tinyContent.products.flatMap((product) =>
  Array.from({ length: PRODUCTS / tinyContent.products.length }, (_, copy) => ({
    ...product,
    id: `${product.id}_${copy}`,
    files: [],
    looks: [],
  })),
);
const service = await startService({ content: { ...tinyContent, products } });
const environment = {
  CORVANE_API_BASE: service.origin,
  CORVANE_OPEN_EXTERNAL_LOG: join(folder, 'opened'),
  // Where a machine has it set, Node reads all certificates at its start. It is no setting of the application's.
  NODE_EXTRA_CA_CERTS: '',
};

/** Asks the page itself, once all is over. */
const paintedAt = (type: 'paint' | 'element') => `new Promise((resolve) => {
  new PerformanceObserver((list) => {
    const [{ startTime, renderTime = startTime }] = list.getEntries();
    resolve(performance.timeOrigin + renderTime);
  }).observe({ type: '${type}', buffered: true });
})`;

const launch = (): Promise<LaunchedApplication> =>
  launchApplication({ entry: resolve('dist/main/entry.cjs'), profile: join(folder, 'ours'), environment });

async function signIn(): Promise<void> {
  const application = await launch();
  const page = await application.page('index.html');
  const begin = page.getByRole('button', { name: 'Sign in', exact: true });
  await signInAs('maren', application, environment, () => begin.click());
  await page.getByRole('button', { name: 'First Light' }).first().waitFor();
  await application.stop();
}

async function startApplication(): Promise<number> {
  const startedMs = Date.now();
  const application = await launch();
  await pause(QUIET_MS);
  const page = await application.page('index.html');
  const painted = Number(await page.evaluate(paintedAt('element')));
  await application.stop();
  return painted - startedMs;
}

async function startBrowser(): Promise<number> {
  const profileFolder = join(folder, 'bare');
  const portFile = join(profileFolder, 'DevToolsActivePort');
  rmSync(portFile, { force: true });
  await prepareProfile(profileFolder);
  const startedMs = Date.now();
  const browser = launchBrowser({
    program: findBrowser({ setting: process.env.DESKTOP_BROWSER, searchPath: process.env.PATH ?? '' }),
    switches: browserSwitches({
      profileFolder,
      startAddress: `http://${host}/`,
      host,
      port,
      windowClass: 'Empty',
      headlessScreens: twoScreens,
      scaleFactor: 1,
      isRoot: process.getuid?.() === 0,
      extra: ['--remote-debugging-port=0'],
    }),
    onLogLine: () => undefined,
    report: console.error,
  });
  await pause(QUIET_MS);
  const [debuggingPort] = readFileSync(portFile, 'utf8').split('\n');
  const connected = await chromium.connectOverCDP(`http://127.0.0.1:${debuggingPort}`);
  const painted = Number(await connected.contexts()[0]?.pages()[0]?.evaluate(paintedAt('paint')));
  await connected.close();
  await browser.end(5000);
  return painted - startedMs;
}

await signIn();
const rounds: { ours: number; bare: number }[] = [];
for (let round = 0; round <= ROUNDS; round += 1) {
  rounds.push({ ours: await startApplication(), bare: await startBrowser() });
}
// The first one makes the browser's profile.
const ours = median(rounds.slice(1).map((round) => round.ours));
const bare = median(rounds.slice(1).map((round) => round.bare));
console.log(`start ${ours.toFixed(0)} ms to the first section's data, browser alone ${bare.toFixed(0)} ms`);
console.log(`start ratio ${(ours / bare).toFixed(2)}`);
server.close();
await service.close();
