/*
 * Runs a desktop shell without screens on a temporary folder that holds a blank page, the built
 * preload script and a bridge script for each opened window. The folder is filled before the shell
 * is created, and the shell is ready before it is handed out, so callers can open windows at once.
 * The folder goes when the process exits.
 */
import { cpSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createDesktopShell, type DesktopShell } from '../../src/desktop';
import type { DesktopWindow } from '../../src/desktop/types';

/** The desktop shell in this process, with windows that run a script of the benchmark's own. */
export interface OpenedShell {
  readonly shell: DesktopShell;
  /** Opens a window; `bridge` is what the page does, in JavaScript, with `desktopBridge` in its scope. */
  open(bridge: string): Promise<DesktopWindow>;
  /** Ends this process. */
  end(): void;
}

export async function openShell(): Promise<OpenedShell> {
  const folder = mkdtempSync(join(tmpdir(), 'bench-shell-'));
  // Changes the environment of the whole process, so it stays in force for whatever runs here
  // later.
  Object.assign(process.env, { DESKTOP_HEADLESS: '1', XDG_CONFIG_HOME: folder });
  for (const name of ['pages', 'preload']) mkdirSync(join(folder, name));
  writeFileSync(join(folder, 'pages/index.html'), '<!doctype html><title>Benchmark</title>');
  // The source path is relative to the working directory, and the build has to exist already.
  cpSync('dist/preload/desktop.js', join(folder, 'preload/desktop.js'));
  const shell = createDesktopShell({
    name: 'Benchmark',
    host: 'benchmark',
    version: '1.0.0',
    appPath: folder,
    builtFolder: folder,
    report: () => undefined,
    logEnd: console.error,
  });
  process.on('exit', () => rmSync(folder, { recursive: true, force: true }));
  await shell.app.whenReady();

  let opened = 0;
  return {
    shell,
    async open(bridge) {
      // Gives each script a number of its own, so that a second window does not overwrite the
      // script of the first.
      opened += 1;
      const script = join(folder, `bridge-${opened}.js`);
      writeFileSync(script, bridge);
      const window = shell.windows.create({ title: 'Benchmark', role: 'benchmark', bridge: script });
      await window.page.load('index.html');
      return window;
    },
    end: shell.app.quit,
  };
}

/**
 * Sorts a copy, so the caller's list keeps its order. Of an even number of values it takes the
 * upper middle one, not the mean: 1, 2, 3, 4 gives 3. An empty list gives NaN.
 */
export function median(values: readonly number[]): number {
  return [...values].sort((one, other) => one - other)[values.length >> 1] ?? Number.NaN;
}
