/*
 * Holds the one reference to the operator's window and gives others access to it through
 * functions, so that a window opened later takes the place of a closed one without anyone being
 * told. Pushes, menu actions and the close command look the window up when they run. Listeners for
 * closing are remembered here and attached to each new window. Opening hands the window's creation
 * to createMainWindow as a callback, and the reference is set within it.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { DesktopWindow } from '../../../desktop/types';
import { navigableSections } from '../../../shared/tenant/config';
import { createPushService, type Push } from '../../utils/push-service';
import { buildMenuTemplate } from '../menus/application-menu';
import { createMainWindow } from '../window/controller-window';
import { inAppUrls } from '../window/link-policy';
import type { Ground } from './ground';

/** The operator's window. Ask for it at each use: it may be closed and opened again while the application runs. */
export interface Controller {
  current(): DesktopWindow | null;
  /** The page loads when `answering` has settled: its first calls find their channels claimed. */
  open(answering: Promise<void>): void;
  onClosed(listener: () => void): void;
  installMenu(): void;
  readonly push: Push;
}

export function composeController(ground: Ground): Controller {
  const { shell, host, paths, product, tenant, isMac, openExternal, log } = ground;
  const { pagesOrigin } = shell.windows;
  let window: DesktopWindow | null = null;
  const closedListeners: (() => void)[] = [];
  // A destroyed window counts as none, although the variable still points to it; calling it would
  // fail.
  const current = () => (window?.isDestroyed() === false ? window : null);
  // The page is looked up at each push. With no window open there is no page to send to. This
  // service serves the controller alone, so the output is null.
  const { push } = createPushService({ controller: () => current()?.page ?? null, output: () => null });

  return {
    current,
    push,
    // Kept for windows still to come, and attached at once to the one that is open, which `open`
    // has already passed by.
    onClosed(listener) {
      closedListeners.push(listener);
      current()?.on('closed', listener);
    },
    open(answering) {
      createMainWindow({
        createWindow(options) {
          // Role and bridge stand after the spread, so the given options can not replace them.
          window = shell.windows.create({ ...options, role: 'controller', bridge: paths.controllerBridge });
          // A new window starts without listeners; without this loop, closing a reopened window
          // would go unnoticed.
          for (const listener of closedListeners) window.on('closed', listener);
          return window;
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
        openDevTools: host.process.env.NODE_ENV === 'development',
        log,
      });
    },
    // The template is built at this call, but its actions look up the window when chosen, so the
    // menu need not be installed again for a new window.
    installMenu() {
      const { supportEmail, appExternalLinksUrl } = tenant.brand;
      shell.menus.setApplicationMenu(
        buildMenuTemplate({
          isMac,
          isPackaged: shell.app.isPackaged,
          appName: shell.app.name,
          sections: navigableSections(tenant, product.sectionCandidates),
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
