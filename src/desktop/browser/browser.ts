import { PlainFailure } from '../app/plain-failure';
import type { Cookie } from '../server/guard';
import type { Rect } from '../types';
import type { WindowBounds } from './commands';
import type { BrowserProcess } from './launch';
import type { DevTools, DevToolsSession } from './pipe';

/** The one browser that shows all windows. It runs while there is a window. */
export interface Browser {
  /** Opens a window; its page waits until it is led on, with the script already in place. */
  open(request: OpenRequest): Promise<BrowserWindow>;
  /** Closes a window without asking its page. */
  close(window: BrowserWindow): void;
  /** Opens a window for an address of somebody else's, without a bridge. */
  openForeign(address: string): Promise<void>;
  /** Sets the cookie again, in case that it has gone. */
  renewCookie(): void;
  /** Begins all sound anew, the only time at which the browser looks for a sound server. Pages play on. */
  renewSound(): Promise<void>;
  /** Saves and ends, when it runs. */
  end(): Promise<void>;
  readonly devTools: DevTools | null;
}

export interface OpenRequest {
  readonly address: string;
  /** What runs in each of its documents before the page's own scripts. */
  readonly script: () => string;
  readonly bounds: Rect;
  /** Called as soon as the browser's process is known, before it opens the window. */
  readonly onProcess: (pid: number) => void;
  readonly onCrash: (reason: string, exitCode: number | null) => void;
  readonly onClosed: () => void;
}

export interface BrowserWindow {
  readonly session: DevToolsSession;
  getBounds(): Promise<WindowBounds>;
  setBounds(bounds: Partial<WindowBounds>): Promise<void>;
}

export interface BrowserOptions {
  readonly origin: string;
  readonly cookie: Cookie;
  readonly launch: (startAddress: string) => Promise<BrowserProcess>;
  readonly report: (error: unknown) => void;
}

interface NewPage {
  readonly session: DevToolsSession;
  readonly isHeld: boolean;
}

interface OpenWindow {
  readonly session: DevToolsSession;
  readonly request: OpenRequest;
  hasDocument: boolean;
  crashed: boolean;
}

/** What the pages may do without asking the operator. */
const permissions = ['windowManagement', 'speakerSelection', 'audioCapture', 'wakeLockScreen', 'clipboardReadWrite'];
const pagesOnly = [{ type: 'page' }, { exclude: true }];
const END_LIMIT_MS = 4000;
/** By then the browser has told of a page's first document, or it came too early. */
const LOOK_AFTER_MS = 1000;

export function createBrowser({ origin, cookie, launch, report }: BrowserOptions): Browser {
  let running: BrowserProcess | null = null;
  let lastStep: Promise<unknown> = Promise.resolve();
  /** Takes null when the browser ends instead. */
  let expected: ((page: NewPage | null) => void) | null = null;
  const open = new Map<string, OpenWindow>();
  /** A crashed page runs no script, so it can't open a window either. */
  const findOpener = () => [...open.values()].find(({ crashed }) => !crashed)?.session;

  /** One window at a time: the next page that appears is the one that was asked for. */
  function inTurn<Result>(step: () => Promise<Result>): Promise<Result> {
    const result = lastStep.then(step);
    lastStep = result.catch(() => undefined);
    return result;
  }

  /** A window that was opened from one without a page yet counts as another site's: a strict cookie never reaches its page. */
  const setCookie = (devTools: DevTools) =>
    devTools.send('Storage.setCookies', {
      cookies: [{ name: cookie.name, value: cookie.value, url: origin, httpOnly: true, sameSite: 'Lax' }],
    });

  const nextPage = () =>
    new Promise<NewPage | null>((resolve) => {
      expected = resolve;
    });

  async function start(address: string): Promise<BrowserProcess> {
    const browser = await launch(address);
    running = browser;
    const { devTools } = browser;
    devTools.on('Target.attachedToTarget', ({ sessionId, targetInfo, waitingForDebugger }) => {
      const session = devTools.session(sessionId, targetInfo);
      const resolve = expected;
      expected = null;
      if (resolve) resolve({ session, isHeld: waitingForDebugger });
      // The browser opens windows of its own on keys and clicks that the pages don't catch.
      else if (/^(devtools|chrome:\/\/print)/.test(targetInfo.url)) void resume(session);
      else devTools.send('Target.closeTarget', { targetId: targetInfo.targetId }).catch(report);
    });
    devTools.on('Target.targetCrashed', ({ targetId, status, errorCode }) => {
      const window = open.get(targetId);
      if (!window) return;
      window.crashed = true;
      window.request.onCrash(status, errorCode);
    });
    devTools.on('Target.targetDestroyed', ({ targetId }) => {
      const window = open.get(targetId);
      open.delete(targetId);
      if (window && open.size === 0) void browser.end(END_LIMIT_MS);
      window?.request.onClosed();
    });
    void browser.ended.then(({ exitCode }) => {
      running = null;
      expected?.(null);
      expected = null;
      const left = [...open.values()];
      open.clear();
      for (const { request } of left) {
        request.onCrash('browser-gone', exitCode);
        request.onClosed();
      }
    });
    Promise.all([
      devTools.send('Target.setDiscoverTargets', { discover: true, filter: pagesOnly }),
      devTools.send('Target.setAutoAttach', {
        autoAttach: true,
        waitForDebuggerOnStart: true,
        flatten: true,
        filter: pagesOnly,
      }),
      setCookie(devTools),
      devTools.send('Browser.grantPermissions', { origin, permissions }),
    ]).catch((error) => {
      // One that ends before it has opened a window says so itself.
      if (running === browser) report(error);
    });
    return browser;
  }

  const resume = (session: DevToolsSession) => session.send('Runtime.runIfWaitingForDebugger', {});

  /** Opens it as a page's script would, which gives a window without the browser's own bars. */
  async function openFrom(session: DevToolsSession, address: string, features: string): Promise<void> {
    // In a world of its own, since the page's `open` asks the application first.
    const frame = { frameId: session.target.targetId, worldName: 'desktop' };
    const expression = `void open(${JSON.stringify(address)}, '', ${JSON.stringify(`popup,noopener${features}`)})`;
    async function evaluate(): Promise<void> {
      const { executionContextId: contextId } = await session.send('Page.createIsolatedWorld', frame);
      await session.send('Runtime.evaluate', { expression, contextId, userGesture: true });
    }
    // The page may just get its document, and the world of the one before goes with that.
    await evaluate().catch(evaluate);
  }

  /** Opens the window's page from one that is there, or by starting the browser with it; null when that has ended. */
  async function openPage({ address, bounds, onProcess }: OpenRequest): Promise<NewPage | null> {
    const opener = findOpener();
    if (running && opener) {
      onProcess(running.pid);
      const page = nextPage();
      const { x, y, width, height } = bounds;
      await openFrom(opener, address, `,left=${x},top=${y},width=${width},height=${height}`);
      return page;
    }
    if (open.size > 0) throw new Error('No page is left that could open a window: all have crashed');
    await running?.ended;
    const page = nextPage();
    const browser = await start(address);
    onProcess(browser.pid);
    return page;
  }

  /** A document that nobody has heard of came before its window's script: it comes again, with it. */
  async function loadAgain({ session, request }: OpenWindow): Promise<void> {
    const { currentIndex, entries } = await session.send('Page.getNavigationHistory', {});
    if (entries[currentIndex]?.url === request.address) await session.send('Page.reload', { ignoreCache: false });
  }

  async function openWindow(request: OpenRequest): Promise<BrowserWindow> {
    const opened = await openPage(request);
    if (!opened || !running) throw new PlainFailure('The browser ended before it opened a window');
    const { devTools } = running;
    const { session, isHeld } = opened;
    const { targetId } = session.target;
    const window: OpenWindow = { session, request, hasDocument: false, crashed: false };
    open.set(targetId, window);
    session.on('Page.frameNavigated', () => {
      window.hasDocument = true;
      window.crashed = false;
    });
    Promise.all([
      // At once, too: the page is still empty, and has the script compiled when its first document comes.
      session.send('Page.addScriptToEvaluateOnNewDocument', { source: request.script(), runImmediately: true }),
      session.send('Page.enable', {}),
      resume(session),
    ]).catch(report);
    // The browser hands all of it on in order: when it answers this, the script will be there before the first document.
    const { windowId } = await devTools.send('Browser.getWindowForTarget', { targetId });
    const look = () => {
      if (open.has(targetId) && !window.hasDocument) loadAgain(window).catch(report);
    };
    if (!isHeld) setTimeout(look, LOOK_AFTER_MS).unref();
    return {
      session,
      getBounds: async () => (await devTools.send('Browser.getWindowBounds', { windowId })).bounds,
      setBounds: async (next) => void (await devTools.send('Browser.setWindowBounds', { windowId, bounds: next })),
    };
  }

  return {
    open: (request) => inTurn(() => openWindow(request)),
    close({ session }) {
      // It fails only when the window has gone by itself.
      running?.devTools.send('Target.closeTarget', { targetId: session.target.targetId }).catch(() => undefined);
    },
    openForeign: (address) =>
      inTurn(async () => {
        const opener = findOpener();
        if (!opener) return;
        const page = nextPage();
        await openFrom(opener, address, '');
        const opened = await page;
        if (opened) await resume(opened.session);
      }),
    renewCookie() {
      // A browser that is just ending needs none.
      if (running) setCookie(running.devTools).catch(() => undefined);
    },
    async renewSound() {
      const { processInfo } = (await running?.devTools.send('SystemInfo.getProcessInfo', {})) ?? { processInfo: [] };
      // The browser starts another one at once.
      for (const { type, id } of processInfo) if (type === 'audio.mojom.AudioService') process.kill(id);
    },
    async end() {
      // What goes now was meant to.
      open.clear();
      await running?.end(END_LIMIT_MS);
    },
    get devTools() {
      return running?.devTools ?? null;
    },
  };
}
