import type { BrowserWindow } from '../browser/browser';
import type { WindowBounds } from '../browser/commands';
import { createEvents, type Events } from '../events';
import type { DesktopWindow, Rect, WindowEvents, WindowOptions } from '../types';
import type { NativeWindow } from './native-windows';
import type { ShellPage } from './page';

type WindowState = WindowBounds['windowState'];

/** A window that can be asked and told things at once, while the browser follows in its time. */
export interface ShellWindow extends DesktopWindow, Events<WindowEvents> {
  readonly page: ShellPage;
  /** The real window is there, hidden: it takes the state that the application wants by now. */
  attach(window: BrowserWindow, native: NativeWindow): Promise<void>;
  /** The page has something to show. */
  paint(): void;
  setFocused(focused: boolean): void;
  /** The real window has gone, or never came. */
  end(): void;
}

export interface ShellWindowOptions {
  readonly id: number;
  readonly options: WindowOptions;
  readonly bounds: Rect;
  readonly page: ShellPage;
  readonly setPageTitle: (title: string) => void;
  /** Ends the real window without asking its page. */
  readonly destroy: () => void;
  readonly report: (error: unknown) => void;
}

const CLOSE_LIMIT_MS = 3000;
/** A page that never paints is shown all the same. */
const SHOW_AT_LATEST_MS = 1500;

export function createWindow({ id, options, page, setPageTitle, destroy, report, ...first }: ShellWindowOptions) {
  const events = createEvents<WindowEvents>(report);
  const { minWidth = 0, minHeight = 0 } = options;
  let real: { window: BrowserWindow; native: NativeWindow } | null = null;
  let bounds = first.bounds;
  let normalBounds = first.bounds;
  let state: WindowState = options.fullscreen ? 'fullscreen' : 'normal';
  let beforeMinimized: WindowState = 'normal';
  /** The state that the real window has, which the events tell of. */
  let realState: WindowState = 'normal';
  let wantsShow = options.show !== false;
  let wantsFocus = options.focusable !== false;
  let painted = false;
  /** Nobody sees a window before its page has something to show, unless the application says so. */
  let mayShow = false;
  let visible = false;
  let focused = false;
  let closing = false;
  let destroyed = false;
  let steps: Promise<unknown> = Promise.resolve();
  let waitingSteps = 0;
  /** What the application asked for before the real window was there. */
  let early: ((native: NativeWindow) => void)[] = [];

  /** The browser takes one change of a window at a time. */
  function change(step: (window: BrowserWindow) => Promise<unknown>): void {
    if (!real || destroyed) return;
    const { window } = real;
    waitingSteps += 1;
    steps = steps
      .then(() => (destroyed ? undefined : step(window)))
      .catch((error) => destroyed || report(error))
      .then(() => {
        waitingSteps -= 1;
        return waitingSteps === 0 ? readState(window) : undefined;
      });
  }

  async function readState(window: BrowserWindow): Promise<void> {
    if (destroyed) return;
    const { left, top, width, height, windowState } = await window.getBounds();
    if (waitingSteps > 0 || destroyed) return;
    state = windowState;
    if (state !== 'minimized') bounds = { x: left, y: top, width, height };
    if (state === 'normal') normalBounds = bounds;
    const before = realState;
    realState = state;
    if (before !== 'fullscreen' && state === 'fullscreen') events.emit('enter-full-screen');
    if (before === 'fullscreen' && state !== 'fullscreen') events.emit('leave-full-screen');
  }

  function withNative(act: (native: NativeWindow) => void): void {
    if (real) act(real.native);
    else early.push(act);
  }

  function setState(next: WindowState): void {
    if (state === next) return;
    if (next === 'minimized') beforeMinimized = state;
    state = next;
    change(async (window) => {
      // The browser goes from one special state to another only through the normal one.
      if (next !== 'normal') await window.setBounds({ windowState: 'normal' });
      await window.setBounds({ windowState: next });
    });
  }

  function showIfReady(): void {
    if (!real || !wantsShow || visible || !mayShow) return;
    visible = true;
    real.native.show({ fullScreen: state === 'fullscreen', focus: wantsFocus });
  }

  function paint(): void {
    if (painted || closing || destroyed) return;
    painted = true;
    mayShow = true;
    events.emit('ready-to-show');
    showIfReady();
  }

  function end(): void {
    if (destroyed) return;
    if (!closing) events.emit('close');
    destroyed = true;
    visible = false;
    focused = false;
    page.end();
    events.emit('closed');
  }

  const window: ShellWindow = {
    ...events,
    id,
    page,
    paint,
    end,
    async attach(opened, native) {
      real = { window: opened, native };
      change(async () => {
        await opened.setBounds({ windowState: 'normal' });
        await opened.setBounds({ left: bounds.x, top: bounds.y, width: bounds.width, height: bounds.height });
        if (state !== 'normal') await opened.setBounds({ windowState: state });
      });
      for (const act of early) act(native);
      early = [];
      native.onChange(() => change(async () => undefined));
      await steps;
      setTimeout(paint, SHOW_AT_LATEST_MS).unref();
      showIfReady();
    },
    setFocused(now) {
      if (focused === now) return;
      focused = now;
      if (now) events.emit('focus');
    },
    show() {
      wantsShow = true;
      wantsFocus = options.focusable !== false;
      mayShow = true;
      showIfReady();
    },
    showInactive() {
      wantsShow = true;
      wantsFocus = false;
      mayShow = true;
      showIfReady();
    },
    hide() {
      wantsShow = false;
      if (visible) real?.native.hide();
      visible = false;
    },
    focus: () => change(({ session }) => session.send('Page.bringToFront', {})),
    minimize: () => setState('minimized'),
    restore() {
      if (state === 'minimized') setState(beforeMinimized);
    },
    maximize: () => setState('maximized'),
    unmaximize() {
      if (state === 'maximized') setState('normal');
    },
    close() {
      if (destroyed || closing) return;
      closing = true;
      events.emit('close');
      if (!real) return window.destroy();
      real.window.session.send('Page.close', {}).catch(window.destroy);
      // A page that hangs never answers.
      setTimeout(window.destroy, CLOSE_LIMIT_MS).unref();
    },
    destroy() {
      if (destroyed) return;
      real?.native.hide();
      destroy();
      end();
    },
    isDestroyed: () => destroyed,
    isVisible: () => visible && state !== 'minimized',
    isFocused: () => focused,
    isMinimized: () => state === 'minimized',
    isMaximized: () => state === 'maximized',
    isFullScreen: () => state === 'fullscreen',
    setFullScreen(on) {
      if (on) setState('fullscreen');
      else if (state === 'fullscreen') setState('normal');
    },
    setTitle: setPageTitle,
    getBounds: () => bounds,
    getNormalBounds: () => normalBounds,
    setBounds({ x, y, width, height }) {
      bounds = { x, y, width: Math.max(minWidth, width), height: Math.max(minHeight, height) };
      normalBounds = bounds;
      if (state === 'maximized' || state === 'fullscreen') setState('normal');
      const next = { left: x, top: y, width: bounds.width, height: bounds.height };
      change((opened) => opened.setBounds(next));
    },
    moveTop: () => real?.native.moveTop(),
    setAlwaysOnTop: (on) => withNative((native) => native.setAlwaysOnTop(on)),
    setOpacity: (opacity) => withNative((native) => native.setOpacity(opacity)),
    setClickThrough: (on) => withNative((native) => native.setClickThrough(on)),
  };
  return window;
}
