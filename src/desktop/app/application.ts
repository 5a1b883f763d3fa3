import { createEvents, type Events } from '../events';
import type { AppEvents, DesktopApp } from '../types';
import type { Folders } from './folders';

/** The application's life, from its first switch to its end. */
export interface Application extends DesktopApp, Events<AppEvents> {
  readonly switches: readonly string[];
  /** Quits for somebody who waits for no answer, such as a system that shuts down: a page may ask for seconds only. */
  quitSoon(): void;
}

export interface ApplicationOptions {
  readonly name: string;
  readonly version: string;
  readonly isPackaged: boolean;
  readonly appPath: string;
  readonly folders: (name: () => string) => Folders;
  readonly requestLock: () => boolean;
  /** Takes why the application can't go on. */
  readonly fail: (reason: unknown, options?: { isTold?: boolean }) => void;
  readonly registerScheme: (scheme: string, command: readonly string[]) => boolean;
  /** The command that starts this application, and what this run of it was given. */
  readonly program: readonly string[];
  readonly args: readonly string[];
  /** What has to be there before the application is ready. */
  readonly prepare: () => Promise<unknown>;
  /** Answers false when a page holds its window. */
  readonly closeWindows: () => Promise<boolean>;
  readonly destroyWindows: () => void;
  /** The last step of a quit, after the application's own. */
  readonly onQuit: () => void;
  readonly focusWindow: () => void;
  readonly graphics: {
    status(): Readonly<Record<string, string>>;
    info(): Promise<unknown>;
  };
  /** Ends the process, and starts a successor when there is a command for one by then. */
  readonly end: (successor: () => readonly string[] | null) => void;
  readonly report: (error: unknown) => void;
}

/** Long enough to press a button, and shorter than any system waits for its programs. */
const ANSWER_WITHIN_MS = 10_000;

export function createApplication(options: ApplicationOptions): Application {
  const { version, isPackaged, appPath, program, report } = options;
  const events = createEvents<AppEvents>(report);
  const switches: string[] = [];
  let name = options.name;
  let ready = false;
  let quitting = false;
  let successor: readonly string[] | null = null;
  const folders = options.folders(() => name);
  const whenReady = becomeReady();

  async function becomeReady(): Promise<void> {
    // Until then the application says what it needs; an early end leaves nothing begun.
    await new Promise((resolve) => setImmediate(resolve));
    if (!quitting) {
      await options.prepare().then(() => {
        ready = true;
      }, endWith);
    }
    // Whoever waits for an application that ends waits for nothing.
    if (!ready) await new Promise(() => undefined);
  }

  function beforeReady(): void {
    if (ready) throw new Error('The browser takes its switches before the application is ready');
  }

  async function quit(): Promise<void> {
    if (quitting) return;
    quitting = true;
    events.emit('before-quit');
    if (!(await options.closeWindows())) {
      quitting = false;
      return;
    }
    events.emit('will-quit');
    options.onQuit();
    options.end(() => successor);
  }

  function quitSoon(): void {
    void quit();
    const insist = () => {
      options.destroyWindows();
      void quit();
    };
    setTimeout(insist, ANSWER_WITHIN_MS).unref();
  }

  function endWith(reason: unknown, told?: { isTold?: boolean }): void {
    if (quitting) report(reason);
    else options.fail(reason, told);
    quitSoon();
  }

  return {
    ...events,
    switches,
    version,
    isPackaged,
    appPath,
    get name() {
      return name;
    },
    setName(next) {
      name = next;
    },
    getPath: folders.get,
    setPath: folders.set,
    appendSwitch(added, value) {
      beforeReady();
      switches.push(`--${added}${value === undefined ? '' : `=${value}`}`);
    },
    disableHardwareAcceleration() {
      beforeReady();
      switches.push('--disable-gpu');
    },
    whenReady: () => whenReady,
    isReady: () => ready,
    isQuitting: () => quitting,
    requestSingleInstanceLock: options.requestLock,
    setAsDefaultProtocolClient: (scheme, execPath, args = []) =>
      options.registerScheme(scheme, execPath === undefined ? program : [execPath, ...args]),
    focus: options.focusWindow,
    quit: () => void quit(),
    quitSoon,
    endWith,
    relaunch({ args } = {}) {
      successor = [...program, ...(args ?? options.args)];
    },
    getGPUFeatureStatus: options.graphics.status,
    getGPUInfo: options.graphics.info,
  };
}
