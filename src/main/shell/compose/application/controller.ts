import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { DesktopWindow } from '../../../../desktop/types';
import { firstQuestions, isFailedRead } from '../../../../shared/store/first-questions';
import { visibleSections } from '../../../../shared/tenant/sections';
import { timers } from '../../../host/timers';
import { createPushService, type Push } from '../../../utils/push-service';
import { buildMenuTemplate } from '../../menus/application-menu';
import { createMainWindow } from '../../window/controller-window';
import { inAppUrls } from '../../window/link-policy';
import type { Ground } from './ground';

/** The operator's window. Ask for it at each use: it may be closed and opened again while the application runs. */
export interface Controller {
  current(): DesktopWindow | null;
  /**
   * The page loads when `answering` has settled: its first calls find their channels claimed. A window whose browser or
   * page has crashed comes back by itself, and a service goes on meanwhile.
   */
  open(answering: Promise<void>): void;
  onClosed(listener: () => void): void;
  /** Also when the page has loaded again, or another window's has. */
  onPageLoaded(listener: () => void): void;
  onMoved(listener: () => void): void;
  /** The browser has crashed, and the window is about to come back: what is opened now is there before it. */
  onComingBack(listener: () => void): void;
  installMenu(): void;
  readonly push: Push;
}

/** What crashes again so soon would do so for ever. */
const STEADY_AFTER_MS = 10_000;

export function composeController(ground: Ground, markWindowShown: () => void): Controller {
  const { shell, host, paths, tenant, isMac, openExternal, log } = ground;
  const { pagesOrigin } = shell.windows;
  let window: DesktopWindow | null = null;
  let cameBackMs = Number.NEGATIVE_INFINITY;
  let reloadedMs = Number.NEGATIVE_INFINITY;
  const closedListeners: (() => void)[] = [];
  const loadedListeners: (() => void)[] = [];
  const movedListeners: (() => void)[] = [];
  const comingBackListeners: (() => void)[] = [];
  const current = () => (window?.isDestroyed() === false ? window : null);
  const { push } = createPushService({ controller: () => current()?.page ?? null, output: () => null });

  function tell(listeners: readonly (() => void)[]): void {
    for (const listener of listeners) listener();
  }

  /** Not of a window that another has come back for. */
  function tellClosed(one: DesktopWindow, listener: () => void): void {
    one.on('closed', () => window === one && listener());
  }

  function open(answering: Promise<void>, lost: DesktopWindow | null = null): void {
    createMainWindow({
      createWindow(options) {
        const created = shell.windows.create({
          ...options,
          bounds: { ...options.bounds, ...lost?.getNormalBounds() },
          fullscreen: lost?.isFullScreen() === true,
          role: 'controller',
          bridge: paths.controllerBridge,
          firstPage: paths.controllerPage,
          firstQuestions: firstQuestions(tenant),
          isFailedAnswer: isFailedRead,
        });
        if (lost?.isMaximized()) created.maximize();
        window = created;
        for (const listener of closedListeners) tellClosed(created, listener);
        created.page.on('load-finished', () => tell(loadedListeners));
        created.on('moved', () => tell(movedListeners));
        created.on('close-held', () => push('window:close-held', { quits: shell.app.isQuitting() }));
        created.page.on('gone', ({ reason, exitCode }) => {
          if (reason !== 'browser-gone') reload(created);
          // A browser that ended in order was asked to, as when the computer shuts down.
          else if (exitCode !== 0) comeBack(created, answering);
        });
        return created;
      },
      title: tenant.app.appName,
      tenantConfigArgument: Buffer.from(JSON.stringify(tenant)).toString('base64'),
      page: paths.controllerPage,
      answering,
      pageExists: (page) => existsSync(join(paths.pages, page)),
      pagesOrigin,
      isInAppUrl: inAppUrls({ pagesOrigin, isPackaged: shell.app.isPackaged }),
      openExternal,
      push,
      popupMenu: shell.menus.popup,
      markWindowShown,
      openDevTools: host.process.env.NODE_ENV === 'development',
      comesBack: lost !== null,
      log,
    });
  }

  /** Without its page nobody could control the service, which goes on. */
  function reload({ page }: DesktopWindow): void {
    const isSteady = performance.now() - reloadedMs >= STEADY_AFTER_MS;
    timers.after(isSteady ? 0 : STEADY_AFTER_MS, () => {
      reloadedMs = performance.now();
      page.reload();
    });
  }

  /** Before the lost window says that it has closed, which would end the service and the application. */
  function comeBack(lost: DesktopWindow, answering: Promise<void>): void {
    if (performance.now() - cameBackMs < STEADY_AFTER_MS) {
      shell.app.endWith('Its browser has crashed twice in a short time. Open the application again.');
      return;
    }
    cameBackMs = performance.now();
    tell(comingBackListeners);
    open(answering, lost);
  }

  return {
    current,
    push,
    onClosed(listener) {
      closedListeners.push(listener);
      if (window) tellClosed(window, listener);
    },
    onPageLoaded: (listener) => void loadedListeners.push(listener),
    onMoved: (listener) => void movedListeners.push(listener),
    onComingBack: (listener) => void comingBackListeners.push(listener),
    open: (answering) => open(answering),
    installMenu() {
      const { supportEmail, appExternalLinksUrl } = tenant.brand;
      shell.menus.setApplicationMenu(
        buildMenuTemplate({
          isMac,
          isPackaged: shell.app.isPackaged,
          appName: shell.app.name,
          sections: visibleSections(tenant),
          supportEmail,
          websiteUrl: `${appExternalLinksUrl}/website`,
          sendAction: (action) => push('menu:action', action),
          closeWindow: () => current()?.close(),
          openExternal,
        }),
      );
    },
  };
}
