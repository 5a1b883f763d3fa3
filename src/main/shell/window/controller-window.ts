import type { DesktopWindow, KeyInput, MenuItem, WindowOptions } from '../../../desktop/types';
import { type Log, reasonOf } from '../../../shared/log';
import { TENANT_ARGUMENT_PREFIX } from '../../../shared/tenant/start-argument';
import { applyTextContextMenu } from '../menus/text-menu';
import { applyExternalLinkPolicy } from './link-policy';

const CONTROLLER_WINDOW_GEOMETRY = { bounds: { width: 1400, height: 900 }, minWidth: 1000, minHeight: 700 };

/** From a loaded page to the service as it last stood there, on a busy computer: the room may be watching this window. */
const BACK_AFTER_MS = 400;

export interface MainWindowPorts<Window extends DesktopWindow> {
  createWindow(options: Omit<WindowOptions, 'role' | 'bridge'>): Window;
  /** The brand's name for the application: what the window is called whatever its page says. */
  readonly title: string;
  /** The brand configuration as UTF-8 JSON in base64. */
  readonly tenantConfigArgument: string;
  /** The controller's page by its file name. */
  readonly page: string;
  /** Settles when the page's calls are answered: it loads then. */
  readonly answering: Promise<void>;
  pageExists(page: string): boolean;
  readonly pagesOrigin: string;
  isInAppUrl(url: string): boolean;
  openExternal(url: string): Promise<void>;
  push(channel: 'window:fullscreen-changed', fullscreen: boolean): void;
  popupMenu(window: Window, template: readonly MenuItem[]): void;
  readonly openDevTools: boolean;
  /** After a crash, perhaps before the room: the window is seen only once its page shows the service again. */
  readonly comesBack: boolean;
  /** Told once, when the window is seen for the first time. */
  markWindowShown?(): void;
  readonly log: Log;
}

/** Opens the operator's window. It is seen once its page can be, and also when that page fails. */
export function createMainWindow<Window extends DesktopWindow>(ports: MainWindowPorts<Window>): Window {
  const { title, log } = ports;
  const window = ports.createWindow({
    ...CONTROLLER_WINDOW_GEOMETRY,
    title,
    show: false,
    backgroundColor: '#1a1a1a',
    startArguments: [TENANT_ARGUMENT_PREFIX + ports.tenantConfigArgument],
  });
  const { page } = window;

  let shown = false;
  const showOnce = () => {
    if (shown || window.isDestroyed()) return;
    shown = true;
    window.show();
    ports.markWindowShown?.();
  };
  const pushFullscreen = (fullscreen: boolean) => () => {
    if (!window.isDestroyed()) ports.push('window:fullscreen-changed', fullscreen);
  };

  window.on('page-title-updated', (shownTitle) => {
    if (shownTitle !== title) window.setTitle(title);
  });
  if (ports.comesBack) page.on('load-finished', () => void setTimeout(showOnce, BACK_AFTER_MS).unref());
  else window.on('ready-to-show', showOnce);
  window.on('enter-full-screen', pushFullscreen(true));
  window.on('leave-full-screen', pushFullscreen(false));
  window.on('unresponsive', () => log.warn('shell.renderer.unresponsive', {}));
  page.on('load-failed', ({ errorCode, errorDescription }) => {
    log.error('shell.window.load-failed', { errorCode, errorDescription });
    showOnce();
  });
  page.on('gone', ({ reason, exitCode }) => log.error('shell.renderer.crashed', { reason, exitCode }));
  page.on('before-input-event', (input) => {
    if (isDevToolsChord(input)) page.toggleDevTools();
  });
  applyExternalLinkPolicy(page, ports);
  applyTextContextMenu(page, (template) => ports.popupMenu(window, template));

  const loadPage = () => {
    if (ports.pageExists(ports.page)) {
      page.load(ports.page).catch((failure) => {
        // A window closed while it loads fails too.
        if (window.isDestroyed()) return;
        log.error('shell.window.load-failed', { reason: reasonOf(failure) });
        showOnce();
      });
    } else {
      log.error('shell.window.page-missing', { pagePath: ports.page });
      // An empty page never says that it is ready.
      page.load('about:blank').then(showOnce, showOnce);
    }
  };
  // A launch whose modules fail ends, and its window with it.
  ports.answering.then(loadPage, () => undefined);
  if (ports.openDevTools) page.openDevTools();
  log.event('shell.window.created', { title });
  return window;
}

function isDevToolsChord({ type, key, control, shift, alt, meta }: KeyInput): boolean {
  return type === 'keyDown' && key.toLowerCase() === 'i' && ((meta && alt) || (control && shift));
}
