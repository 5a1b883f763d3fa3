import { type ChildProcess, spawn } from 'node:child_process';
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { createInterface } from 'node:readline';
import { setTimeout as pause } from 'node:timers/promises';
import { type Browser, chromium, type Page } from 'playwright-core';

/** The built application, running with a profile folder of its own. */
export interface LaunchedApplication {
  readonly process: ChildProcess;
  /** The main script it runs. */
  readonly entry: string;
  /** The installed application that brings its own. */
  readonly program: string | undefined;
  /** What it wrote to its output, by lines. */
  readonly log: readonly string[];
  readonly profile: string;
  /** Waits for the window whose address has this text in it. */
  page(address: string): Promise<Page>;
  /** Waits until the application has ended by itself; answers its exit code. */
  ended(): Promise<number | null>;
  /** Asks it to quit, waits until it has, and deletes a profile folder made here. */
  stop(): Promise<void>;
  /** Ends it as a power cut would. */
  kill(): void;
}

export interface LaunchOptions {
  /** The main script; absent means the application itself. */
  readonly entry?: string;
  /** Starts an installed application, which brings its own Node and script. */
  readonly program?: string | undefined;
  /** Absent means a new folder, deleted at the end. */
  readonly profile?: string;
  readonly arguments?: readonly string[];
  readonly environment?: Readonly<Record<string, string>>;
  /** False shows real windows on the `DISPLAY` of the environment. */
  readonly headless?: boolean;
}

const application = resolve('dist/main/entry.cjs');
const START_LIMIT_MS = 60_000;

export async function launchApplication(options: LaunchOptions = {}): Promise<LaunchedApplication> {
  const { entry = application, headless = true } = options;
  const profile = options.profile ?? mkdtempSync(join(tmpdir(), 'application-'));
  const runtime = join(profile, 'run');
  const startedMs = Date.now();
  mkdirSync(runtime, { recursive: true, mode: 0o700 });
  // It ends with this process too: a test that fails or takes too long doesn't get to stop it.
  const program = options.program ? [options.program] : [process.execPath, entry];
  const command = ['--pdeathsig', 'KILL', ...program, ...(options.arguments ?? [])];
  const child = spawn('setpriv', command, {
    env: {
      ...process.env,
      HOME: profile,
      XDG_CONFIG_HOME: profile,
      XDG_DATA_HOME: join(profile, 'share'),
      XDG_RUNTIME_DIR: runtime,
      DESKTOP_HEADLESS: headless ? '1' : '0',
      // The browser chooses a free port and writes it into its folder. With its small buffers, a busy machine's sound has
      // gaps that are not the application's.
      DESKTOP_SWITCHES: '--remote-debugging-port=0 --audio-buffer-size=4096',
      ...options.environment,
    },
    stdio: ['ignore', 'pipe', 'pipe'],
  });
  const log: string[] = [];
  for (const output of [child.stdout, child.stderr]) {
    createInterface({ input: output }).on('line', (line) => log.push(line));
  }
  const ended = new Promise<number | null>((resolve) => child.on('exit', resolve));
  const isRead = new Promise((resolve) => child.on('close', resolve));
  let browser: Promise<Browser> | null = null;

  async function connect(): Promise<Browser> {
    for (const deadline = Date.now() + START_LIMIT_MS; ; await pause(20)) {
      const port = await waitFor('the browser to start', () => readDebuggingPort(profile, startedMs));
      try {
        const opened = await chromium.connectOverCDP(`http://127.0.0.1:${port}`);
        // Without a listener it would answer in the shell's place whether a page may be left.
        for (const context of opened.contexts()) context.on('dialog', () => undefined);
        return opened;
      } catch (failure) {
        // One that has crashed leaves its port behind until the next one has its own.
        if (Date.now() > deadline) throw failure;
      }
    }
  }

  async function waitFor<Found>(what: string, find: () => Found | undefined): Promise<Found> {
    for (const deadline = Date.now() + START_LIMIT_MS; Date.now() < deadline; await pause(20)) {
      const found = find();
      if (found !== undefined) return found;
      // One that has ended in order may have a successor.
      if (child.exitCode) break;
    }
    throw new Error(`Waited in vain for ${what}. The application said:\n${log.join('\n')}`);
  }

  return {
    process: child,
    entry,
    program: options.program,
    log,
    profile,
    async page(address) {
      if (!(await browser)?.isConnected()) browser = connect();
      const [context] = (await browser)?.contexts() ?? [];
      const page = await waitFor(`a window at ${address}`, () =>
        context?.pages().find((one) => one.url().includes(address)),
      );
      await page.waitForLoadState();
      // A connection takes a page that has crashed for dead, whatever becomes of it.
      page.once('crash', () => {
        browser = null;
      });
      return page;
    },
    async ended() {
      const code = await ended;
      // What it said last may still be on its way; a successor goes on with the same output.
      await Promise.race([isRead, pause(1000)]);
      return code;
    },
    async stop() {
      child.kill('SIGTERM');
      await ended;
      await (await browser?.catch(() => null))?.close();
      if (!options.profile) rmSync(profile, { recursive: true, force: true, maxRetries: 5 });
    },
    kill: () => void child.kill('SIGKILL'),
  };
}

/**
 * The profile has one folder, by the application's name, with the browser's inside. A browser that was killed leaves
 * its port behind.
 */
function readDebuggingPort(profile: string, sinceMs: number): string | undefined {
  for (const folder of readdirSync(profile, { withFileTypes: true })) {
    if (!folder.isDirectory()) continue;
    const file = join(profile, folder.name, 'browser/DevToolsActivePort');
    const written = statSync(file, { throwIfNoEntry: false });
    const [port] = written && written.mtimeMs >= sinceMs ? readFileSync(file, 'utf8').split('\n') : [];
    if (port) return port;
  }
  return undefined;
}
