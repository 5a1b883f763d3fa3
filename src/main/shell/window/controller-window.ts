import { type Log, reasonOf } from '../../../shared/log';
import { TENANT_ARGUMENT_PREFIX } from '../../../shared/tenant/start-argument';
import type { MenuItem } from '../menus/menu-item';
import { applyTextContextMenu, type SpelledPage, type TextClick } from '../menus/text-menu';
import { applyExternalLinkPolicy, type LinkingPage } from './link-policy';

export const CONTROLLER_WINDOW_GEOMETRY = { bounds: { width: 1400, height: 900 }, minWidth: 1000, minHeight: 700 };

export interface ControllerWindowOptions {
  readonly title: string;
  readonly bounds: { readonly width: number; readonly height: number };
  readonly minWidth: number;
  readonly minHeight: number;
  readonly show: boolean;
  readonly backgroundColor: string;
  readonly startArguments: readonly string[];
}

export interface MainWindow {
  readonly page: MainPage;
  show(): void;
  setTitle(title: string): void;
  isDestroyed(): boolean;
  on(
    event: 'ready-to-show' | 'enter-full-screen' | 'leave-full-screen' | 'unresponsive',
    listener: () => void,
  ): unknown;
  on(event: 'page-title-updated', listener: (title: string) => void): unknown;
}

interface MainPage extends LinkingPage, SpelledPage {
  load(page: string): Promise<void>;
  openDevTools(): void;
  toggleDevTools(): void;
  on(event: 'load-failed', listener: (failure: { errorCode: number; errorDescription: string }) => void): unknown;
  on(event: 'gone', listener: (details: { reason: string; exitCode: number | null }) => void): unknown;
  on(event: 'before-input-event', listener: (input: KeyInput) => void): unknown;
  on(event: 'context-menu', listener: (click: TextClick) => void): unknown;
}

interface KeyInput {
  readonly type: string;
  readonly key: string;
  readonly control: boolean;
  readonly shift: boolean;
  readonly alt: boolean;
  readonly meta: boolean;
}

export interface MainWindowPorts<Window extends MainWindow> {
  createWindow(options: ControllerWindowOptions): Window;
  /** The brand's name for the application: what the window is called whatever its page says. */
  readonly title: string;
  /** The brand configuration as UTF-8 JSON in base64. */
  readonly tenantConfigArgument: string;
  /** The controller's page by its file name. */
  readonly page: string;
  /** Settles when the page's calls are answered: it loads then. */
  readonly answering: Promise<void>;
  pageExists(page: string): boolean;
  isInAppUrl(url: string): boolean;
  openExternal(url: string): Promise<void>;
  push(channel: 'window:fullscreen-changed', fullscreen: boolean): void;
  popupMenu(window: Window, template: readonly MenuItem[]): void;
  readonly openDevTools: boolean;
  /** Told once, when the window is seen for the first time. */
  markWindowShown?(): void;
  readonly log: Log;
}

/** Opens the operator's window. It is seen once its page can be, and also when that page fails. */
export function createMainWindow<Window extends MainWindow>(ports: MainWindowPorts<Window>): Window {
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
  window.on('ready-to-show', showOnce);
  window.on('enter-full-screen', pushFullscreen(true));
  window.on('leave-full-screen', pushFullscreen(false));
  window.on('unresponsive', () => log.warn('shell.renderer.unresponsive'));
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
