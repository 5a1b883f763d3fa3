import { existsSync } from 'node:fs';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { chromium, type JSHandle, type Page } from 'playwright-core';
import { build, preview } from 'vite';
import type { SoundServer } from './sound-server';

/** A module of the engine, running in a real browser: what it sounds and looks like can be measured. */
export interface RealPage<Module> {
  readonly page: Page;
  /** The module's exports: `module.evaluate((exports, argument) => …, argument)` runs in the page. */
  readonly module: JSHandle<Module>;
  /** The page's own origin: a file written here at any time is served as `/name`, in ranges too. */
  readonly folder: string;
  close(): Promise<void>;
}

/**
 * Bundles the module at `entry`, a `new URL('./name.ts', import.meta.url)`, and opens it in a page of its own. Without a
 * sound server its sound goes nowhere, at the usual pace.
 */
export async function openRealPage<Module>(entry: URL, soundServer?: SoundServer): Promise<RealPage<Module>> {
  const folder = await mkdtemp(join(tmpdir(), 'real-page-'));
  const common = { configFile: false, logLevel: 'warn', publicDir: false, appType: 'mpa' } as const;
  await build({
    ...common,
    build: {
      outDir: folder,
      emptyOutDir: false,
      target: 'chrome120',
      minify: false,
      // A worklet or a WebAssembly module must stay a file: the audio thread loads it by address.
      assetsInlineLimit: 0,
      rolldownOptions: {
        input: fileURLToPath(entry),
        preserveEntrySignatures: 'strict',
        output: { entryFileNames: 'module.js' },
      },
    },
  });
  await writeFile(join(folder, 'index.html'), '<!doctype html><title>Real page</title><body style="margin: 0">');

  const served = { host: '127.0.0.1', port: 0 };
  const server = await preview({ ...common, build: { outDir: folder }, preview: served });
  const browser = await chromium.launch({
    executablePath: process.env.DESKTOP_BROWSER ?? onSearchPath('chromium'),
    ...(soundServer && { env: soundServer.env, ignoreDefaultArgs: ['--mute-audio'] }),
    args: [
      '--autoplay-policy=no-user-gesture-required',
      '--disable-background-timer-throttling',
      '--disable-renderer-backgrounding',
      '--disable-backgrounding-occluded-windows',
      '--enable-features=SharedArrayBuffer',
    ],
  });
  const page = await browser.newPage();
  await page.goto(server.resolvedUrls?.local[0] ?? '');
  const module = await page.evaluateHandle<Module>(`import('/module.js')`);

  return {
    page,
    module,
    folder,
    async close() {
      await browser.close();
      await server.close();
      await rm(folder, { recursive: true });
    },
  };
}

function onSearchPath(program: string): string {
  const found = (process.env.PATH ?? '').split(delimiter).map((folder) => join(folder, program));
  return found.find((path) => existsSync(path)) ?? program;
}
