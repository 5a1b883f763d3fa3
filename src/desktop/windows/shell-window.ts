/*
 * Gives the application a usable window at once, while the real browser window opens behind it.
 * The page, its link and the window state are built around one shared variable, `real`, which
 * stays null until the browser has opened; the closures read it when they are called, so each has
 * to cope with null. What the page sends is handled by the `own` map under `desktop:` names, and
 * what it is told goes out as pushes on the link. `openReal` runs last, attaches the page and the
 * window to what it opened, and ends the window if it fails.
 */
import type { Browser, BrowserWindow } from '../browser/browser';
import type { MenuModel } from '../menus/model';
import type { RoleTarget } from '../menus/roles';
import type { Channels } from '../messages/channels';
import { createFirstQuestions } from '../messages/first-questions';
import { createPageLink, type PageLink } from '../messages/page-link';
import type { PushEncoder } from '../messages/push-encoder';
import type { Spelling } from '../os/spelling/spelling';
import type { LocalServer } from '../server/server';
import type { ContextMenuRequest, KeyInput, Rect, WindowOptions } from '../types';
import type { FirstQuestion } from '../wire/settings';
import type { NativeWindow, NativeWindows } from './native-windows';
import { createDeveloperTools } from './page/developer-tools';
import { readFilePaths } from './page/file-paths';
import { createHeartbeat } from './page/heartbeat';
import { createPage } from './page/page';
import { createPageZoom } from './page/page-zoom';
import { createWindow, type Window } from './window';

/** A window with everything that belongs to it: its page, its messages, and its part of the browser. */
export interface ShellWindow extends Window {
  readonly link: PageLink;
  /** Draws a menu in the page; answers the chosen item's id, or null. */
  showMenu(model: MenuModel, at: { x: number; y: number } | undefined): Promise<string | null>;
  readonly roleTarget: RoleTarget;
}

export interface ShellWindowPorts {
  readonly browser: Browser;
  readonly server: Pick<LocalServer, 'origin' | 'openingPages'>;
  readonly channels: Channels;
  readonly encodePush: PushEncoder;
  /** What runs before the page's own scripts, once the window has its key. */
  readonly scriptFor: (options: WindowOptions, key: string, firstQuestions: readonly FirstQuestion[]) => string;
  readonly native: () => NativeWindows;
  readonly hasPage: (page: string) => Promise<boolean>;
  /** Gives the key press to the application menu. */
  readonly pressKey: (window: ShellWindow, input: KeyInput) => void;
  readonly onFocus: (window: ShellWindow, gained: boolean) => void;
  readonly spelling: Pick<Spelling, 'check' | 'learn' | 'prepare'>;
  readonly quit: () => void;
  /** Takes why the window can't open, while it still counts as open. */
  readonly onOpenFailed: (error: unknown) => void;
  readonly report: (error: unknown) => void;
}

export function openShellWindow(
  id: number,
  options: WindowOptions,
  bounds: Rect,
  ports: ShellWindowPorts,
): ShellWindow {
  const { browser, server, spelling, report } = ports;
  // Handed to the link while still empty: the handlers need `window`, so they are filled in
  // further down.
  const own = new Map<string, (...args: unknown[]) => unknown>();
  const { role, firstQuestions = [], isFailedAnswer } = options;
  const link = createPageLink({ ...ports, role, own });
  const invoke = (channel: string, args: readonly unknown[]) => ports.channels.invoke(role, channel, args);
  const first = createFirstQuestions(firstQuestions, invoke, isFailedAnswer);
  const opening = server.openingPages.create(options.firstPage);
  // Menus that still wait for a choice, by the number sent to the page with them.
  const menus = new Map<number, (id: string | null) => void>();
  let menusShown = 0;
  let real: BrowserWindow | null = null;

  const zoom = createPageZoom(() => real?.session, report);
  const page = createPage({
    origin: server.origin,
    link,
    hasPage: ports.hasPage,
    learnWord: spelling.learn,
    askAhead: first.ask,
    leadTo: opening.leadTo,
    toggleDevTools: createDeveloperTools(browser, () => real?.session.target.targetId),
    report,
  });
  const plain = createWindow({
    id,
    options,
    bounds,
    page,
    setPageTitle: (title) => link.push('desktop:title', title),
    // Before the browser has opened there is nothing to close here; `openReal` sees the destroyed
    // window later and closes the late arrival.
    destroy: () => real && browser.close(real),
    report,
  });
  const heartbeat = createHeartbeat({
    isThere: link.isConnected,
    ask: () => link.push('desktop:ping', null),
    // Must not be called while `createHeartbeat` is still running, since `window` is declared only
    // below.
    onChange: (responsive) => window.emit(responsive ? 'responsive' : 'unresponsive'),
  });

  const toggleMaximized = () => (window.isMaximized() ? window.unmaximize() : window.maximize());
  const window: ShellWindow = {
    ...plain,
    link,
    showMenu(model, at) {
      if (page.isDestroyed()) return Promise.resolve(null);
      // Numbers start at 1 and are not used again, so a late answer to menu 1 can't settle menu 2.
      menusShown += 1;
      const menu = menusShown;
      link.push('desktop:menu', { id: menu, model, at });
      return new Promise((resolve) => menus.set(menu, resolve));
    },
    roleTarget: {
      edit: page.edit,
      reload: ({ ignoreCache }) => (ignoreCache ? page.reloadAnew() : page.reload()),
      toggleDevTools: page.toggleDevTools,
      zoomFactor: zoom.factor,
      setZoomFactor: zoom.set,
      toggleFullScreen: () => window.setFullScreen(!window.isFullScreen()),
      toggleMaximized,
      minimize: plain.minimize,
      close: plain.close,
      quit: ports.quit,
    },
  };

  /** What the shell's own side of the bridge says. */
  const heard: Record<string, (...args: unknown[]) => unknown> = {
    painted: window.paint,
    pong: heartbeat.answered,
    'page-title': (title) => window.emit('page-title-updated', String(title)),
    // Arguments from the page are of unknown type: anything but a plain `true` counts as focus
    // lost.
    focus(gained) {
      window.setFocused(gained === true);
      ports.onFocus(window, gained === true);
    },
    // The application menu gets the key press before the page's own listeners hear of it.
    key(input) {
      ports.pressKey(window, input as KeyInput);
      page.emit('before-input-event', input as KeyInput);
    },
    async 'context-menu'(request, word) {
      const misspelledWord = String(word);
      // An empty list still counts as a misspelled word, only without suggestions; a missing
      // result sends the click on unchanged.
      const suggestions = await spelling.check(misspelledWord);
      const click = request as ContextMenuRequest;
      if (!suggestions) return page.emit('context-menu', click);
      link.push('desktop:select-word', null);
      // The word has just been selected in the page, after the click was described, so the
      // selection and the edit flags are brought in line with it.
      const editFlags = { ...click.editFlags, canCut: true, canCopy: true };
      page.emit('context-menu', { ...click, selectionText: misspelledWord, misspelledWord, suggestions, editFlags });
    },
    writing: spelling.prepare,
    'menu-chosen'(menu, chosen) {
      // An unknown or already answered number is ignored. A choice that isn't a string means that
      // nothing was chosen, and resolves to null.
      menus.get(Number(menu))?.(typeof chosen === 'string' ? chosen : null);
      menus.delete(Number(menu));
    },
    open: (url) => page.mayOpen(String(url)) && browser.openForeign(String(url)).catch(report),
    navigate: (url) => page.mayNavigate(String(url)) && page.goTo(String(url)),
    'toggle-maximized': toggleMaximized,
    unmaximize: window.unmaximize,
    'first-answer': (index) => first.answerTo(Number(index)),
    'file-paths': (list, count) => (real ? readFilePaths(real.session, String(list), Number(count)) : []),
  };
  // The key `painted` becomes `desktop:painted`, for example.
  for (const [name, listener] of Object.entries(heard)) own.set(`desktop:${name}`, listener);

  async function openReal(): Promise<void> {
    let native: Promise<NativeWindow> | null = null;
    const opened = await browser.open({
      address: opening.address,
      // A function, so that the first answers are gathered when the script is asked for, not when
      // opening begins.
      script: () => ports.scriptFor(options, link.key, first.soFar()),
      bounds,
      onProcess(pid) {
        // Taking the native window starts as soon as the process is known; the promise is awaited
        // only after the page is attached.
        native = ports.native().take(pid, {
          backgroundColor: options.backgroundColor ?? '#ffffff',
          focusable: options.focusable !== false,
          skipTaskbar: options.skipTaskbar === true,
        });
      },
      onClosed: window.end,
      onCrash: page.crash,
    });
    real = opened;
    // The window was closed while the browser was still opening. Its `destroy` found `real` null
    // then, so the browser window has to be closed here.
    if (window.isDestroyed()) return browser.close(opened);
    opened.session.on('Page.frameNavigated', opening.end);
    opened.session.on('Page.javascriptDialogOpening', ({ type }) => {
      // Other kinds of dialog are left unanswered here.
      if (type !== 'beforeunload') return;
      // In the operator's place: what there is to ask, the page asks in its own words.
      const accept = page.isLeaving();
      opened.session.send('Page.handleJavaScriptDialog', { accept }).catch(report);
      // Stops the 3000 ms limit that `close` has set, which would otherwise destroy a window whose
      // page is staying. It also emits `close-held`, on which a waiting `closeAll` answers false.
      if (!accept) window.hold();
    });
    page.attach(opened);
    if (native) await window.attach(opened, await native);
  }

  window.on('closed', heartbeat.stop);
  window.on('closed', opening.end);
  // The failure is told before `end` runs, because `end` emits `closed` and the window then leaves
  // the list of open ones.
  openReal().catch((error) => {
    // One that was closed meanwhile had no need to open.
    if (!window.isDestroyed()) ports.onOpenFailed(error);
    window.end();
  });
  return window;
}
