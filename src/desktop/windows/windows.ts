import { readFileSync } from 'node:fs';
import type { Browser, BrowserWindow } from '../browser/browser';
import type { MenuModel } from '../menus/model';
import type { RoleTarget } from '../menus/roles';
import type { Channels } from '../messages/channels';
import { createPageLink, type PageLink } from '../messages/page-link';
import { createPushEncoder } from '../messages/push-encoder';
import type { LocalServer } from '../server/server';
import type { ContextMenuRequest, DesktopWindow, DesktopWindows, KeyInput, Rect, WindowOptions } from '../types';
import { bridgeScript } from './bridge-script';
import { createDeveloperTools } from './developer-tools';
import { readFilePaths } from './file-paths';
import { createHeartbeat } from './heartbeat';
import type { NativeWindow, NativeWindows } from './native-windows';
import { createPage } from './page';
import { createPageZoom, type PageZoom } from './page-zoom';
import { createWindow, type ShellWindow } from './window';

export interface ShellWindows extends DesktopWindows {
  /** Settles when the last window has closed. */
  closeAll(): Promise<unknown>;
  linkOf(key: string): PageLink | undefined;
  /** Draws a menu in the window's page; answers the chosen item's id, or null. */
  showMenu(window: DesktopWindow, model: MenuModel, at: { x: number; y: number } | undefined): Promise<string | null>;
  roleTarget(window: DesktopWindow): RoleTarget;
}

export interface ShellWindowsOptions {
  readonly browser: Browser;
  readonly server: Pick<LocalServer, 'origin' | 'host' | 'openingPages'>;
  readonly channels: Channels;
  readonly schemes: readonly string[];
  /** The shell's own side of the bridge, as a built script. */
  readonly desktopScript: string;
  readonly native: () => NativeWindows;
  readonly hasPage: (page: string) => Promise<boolean>;
  /** Where a window goes that names no place of its own. */
  readonly primaryBounds: () => Rect;
  /** Gives the key press to the application menu. */
  readonly pressKey: (window: DesktopWindow, input: KeyInput) => void;
  readonly onFocus: (window: DesktopWindow) => void;
  readonly onAllClosed: () => void;
  readonly quit: () => void;
  readonly report: (error: unknown) => void;
}

interface Entry {
  readonly window: ShellWindow;
  readonly link: PageLink;
  /** Menus on show, by number, waiting for the operator's choice. */
  readonly menus: Map<number, (id: string | null) => void>;
  readonly zoom: PageZoom;
}

export function createWindows(options: ShellWindowsOptions): ShellWindows {
  const { browser, server, channels, report } = options;
  const encodePush = createPushEncoder();
  const open = new Map<number, Entry>();
  const readScript = createScriptReader();
  let made = 0;
  let focused: ShellWindow | null = null;

  function create(asked: WindowOptions): ShellWindow {
    made += 1;
    const id = made;
    const own = new Map<string, (...args: unknown[]) => unknown>();
    const link = createPageLink({ role: asked.role, channels, own, encodePush, report });
    const opening = server.openingPages.create();
    const bounds = placeOf(asked, options.primaryBounds());
    let real: BrowserWindow | null = null;
    const toggleDevTools = createDeveloperTools(browser, () => real?.session.target.targetId);

    const page = createPage({
      origin: server.origin,
      link,
      hasPage: options.hasPage,
      leadTo: opening.leadTo,
      toggleDevTools,
      report,
    });
    const window = createWindow({
      id,
      options: asked,
      bounds,
      page,
      setPageTitle: (title) => link.push('desktop:title', title),
      destroy: () => real && browser.close(real),
      report,
    });
    const entry: Entry = { window, link, menus: new Map(), zoom: createPageZoom(() => real?.session, report) };
    open.set(id, entry);
    const heartbeat = createHeartbeat({
      ask: () => link.push('desktop:ping', null),
      onChange: (responsive) => window.emit(responsive ? 'responsive' : 'unresponsive'),
    });
    window.on('closed', () => {
      heartbeat.stop();
      open.delete(id);
      if (focused === window) focused = null;
      if (open.size === 0) options.onAllClosed();
    });
    listenToPage();

    const script = bridgeScript({
      host: server.host,
      desktop: readScript(options.desktopScript),
      bridge: readScript(asked.bridge),
      settings: {
        key: link.key,
        title: asked.title,
        startArguments: asked.startArguments ?? [],
        schemes: options.schemes,
        minWidth: asked.minWidth ?? 0,
        minHeight: asked.minHeight ?? 0,
      },
    });
    void openReal().catch((error) => {
      report(error);
      window.end();
    });
    return window;

    async function openReal(): Promise<void> {
      const look = {
        backgroundColor: asked.backgroundColor ?? '#ffffff',
        focusable: asked.focusable !== false,
        skipTaskbar: asked.skipTaskbar === true,
      };
      let native: Promise<NativeWindow> | null = null;
      const opened = await browser.open({
        address: opening.address,
        script,
        bounds,
        onProcess(pid) {
          native = options.native().take(pid, look);
        },
        onClosed: window.end,
        onCrash: (reason, exitCode) => page.crash(reason, exitCode),
      });
      real = opened;
      if (window.isDestroyed()) return browser.close(opened);
      page.attach(opened);
      if (native) await window.attach(opened, await native);
    }

    function listenToPage(): void {
      const events: Record<string, (...args: unknown[]) => unknown> = {
        painted: window.paint,
        pong: heartbeat.answered,
        'page-title': (title) => window.emit('page-title-updated', String(title)),
        focus: (gained) => setFocus(window, gained === true),
        key(input) {
          options.pressKey(window, input as KeyInput);
          page.emit('before-input-event', input as KeyInput);
        },
        'context-menu': (request) => page.emit('context-menu', request as ContextMenuRequest),
        'menu-chosen'(menu, chosen) {
          entry.menus.get(Number(menu))?.(typeof chosen === 'string' ? chosen : null);
          entry.menus.delete(Number(menu));
        },
        open: (url) => page.mayOpen(String(url)) && browser.openForeign(String(url)).catch(report),
        navigate: (url) => page.mayNavigate(String(url)) && page.goTo(String(url)),
        'toggle-maximized': () => (window.isMaximized() ? window.unmaximize() : window.maximize()),
        unmaximize: window.unmaximize,
        'file-paths': (list, count) => (real ? readFilePaths(real.session, String(list), Number(count)) : []),
      };
      for (const [name, listener] of Object.entries(events)) own.set(`desktop:${name}`, listener);
    }
  }

  function setFocus(window: ShellWindow, gained: boolean): void {
    window.setFocused(gained);
    if (gained) {
      focused = window;
      options.onFocus(window);
    } else if (focused === window) focused = null;
  }

  const entryOf = (window: DesktopWindow) => open.get(window.id);
  let menusShown = 0;

  return {
    pagesOrigin: server.origin,
    create,
    all: () => [...open.values()].map(({ window }) => window),
    focused: () => focused,
    closeAll: () =>
      Promise.all(
        [...open.values()].map(({ window }) => {
          const closed = new Promise<void>((resolve) => void window.on('closed', resolve));
          window.close();
          return closed;
        }),
      ),
    linkOf: (key) => [...open.values()].find(({ link }) => link.key === key)?.link,
    showMenu(window, model, at) {
      menusShown += 1;
      const id = menusShown;
      return new Promise((resolve) => {
        const entry = entryOf(window);
        if (!entry || entry.window.page.isDestroyed()) return resolve(null);
        entry.menus.set(id, resolve);
        entry.link.push('desktop:menu', { id, model, at });
      });
    },
    roleTarget(window) {
      const { window: target, zoom } = entryOf(window) ?? {};
      return {
        edit: (command) => target?.page.edit(command),
        reload: ({ ignoreCache }) => (ignoreCache ? target?.page.reloadAnew() : target?.page.reload()),
        toggleDevTools: () => target?.page.toggleDevTools(),
        zoomFactor: () => zoom?.factor() ?? 1,
        setZoomFactor: (factor) => zoom?.set(factor),
        toggleFullScreen: () => target?.setFullScreen(!target.isFullScreen()),
        toggleMaximized: () => (target?.isMaximized() ? target.unmaximize() : target?.maximize()),
        minimize: () => target?.minimize(),
        close: () => target?.close(),
        quit: options.quit,
      };
    },
  };
}

function placeOf({ bounds = {} }: WindowOptions, primary: Rect): Rect {
  const { width = 800, height = 600 } = bounds;
  const {
    x = primary.x + Math.max(0, (primary.width - width) >> 1),
    y = primary.y + Math.max(0, (primary.height - height) >> 1),
  } = bounds;
  return { x, y, width, height };
}

function createScriptReader(): (path: string) => string {
  const read = new Map<string, string>();
  return (path) => {
    const text = read.get(path) ?? readFileSync(path, 'utf8');
    read.set(path, text);
    return text;
  };
}
