import type { BrowserWindow } from '../browser/browser';
import { createEvents, type Events } from '../events';
import type { DesktopWindow, Rect, WindowEvents, WindowOptions } from '../types';
import { type NativeWindow, withNativeFullScreen } from './native-windows';
import type { ShellPage } from './page/page';
import { createPlacement, type WindowState } from './placement';

/** A window that can be asked and told things at once, while the browser follows in its time. */
export interface Window extends DesktopWindow, Events<WindowEvents> {
  readonly page: ShellPage;
  /** The real window is there, hidden: it takes the state that the application wants by now. */
  attach(window: BrowserWindow, native: NativeWindow): Promise<void>;
  /** The page has something to show. */
  paint(): void;
  setFocused(focused: boolean): void;
  /** The page keeps the window open for now. */
  hold(): void;
  /** The real window has gone, or never came. */
  end(): void;
}

export interface WindowPorts {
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
/** A page that has loaded is drawn by then. */
const DRAWN_AFTER_MS = 100;
/** A page that never paints is shown all the same, but only once it has loaded: until then the browser shows white. */
const SHOW_AT_LATEST_MS = 1500;

export function createWindow({ id, options, page, setPageTitle, destroy, report, ...first }: WindowPorts): Window {
  const events = createEvents<WindowEvents>(report);
  const { minWidth = 0, minHeight = 0 } = options;
  let real: { window: BrowserWindow; native: NativeWindow } | null = null;
  const placement = createPlacement({
    bounds: first.bounds,
    state: options.fullscreen ? 'fullscreen' : 'normal',
    onStateChange(state, before) {
      if (state === 'fullscreen') events.emit('enter-full-screen');
      if (before === 'fullscreen') events.emit('leave-full-screen');
    },
    onMoved: () => events.emit('moved'),
    report,
  });
  const is = (state: WindowState) => placement.state() === state;
  let wantsShow = options.show !== false;
  let wantsFocus = options.focusable !== false;
  let painted = false;
  /** Nobody sees a window before its page has something to show, unless the application says so. */
  let mayShow = false;
  let visible = false;
  let focused = false;
  let closing = false;
  let closeLimit: NodeJS.Timeout | undefined;
  let destroyed = false;
  /** What the application asked for before the real window was there. */
  let early: ((native: NativeWindow) => void)[] = [];

  function withNative(act: (native: NativeWindow) => void): void {
    if (real) act(real.native);
    else early.push(act);
  }

  function showIfReady(): void {
    if (!real || !wantsShow || visible || !mayShow) return;
    visible = true;
    real.native.show({ focus: wantsFocus });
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
    placement.end();
    page.end();
    events.emit('closed');
  }

  const paintSoon = () => void setTimeout(paint, SHOW_AT_LATEST_MS).unref();
  page.on('load-finished', paintSoon);
  page.on('load-failed', paintSoon);

  page.on('gone', () => {
    // The browser would show its own words about a page that has crashed, on white.
    const uncover = real?.native.cover();
    const stops = (['load-finished', 'load-failed'] as const).map((event) =>
      page.on(event, () => {
        for (const stop of stops) stop();
        setTimeout(() => uncover?.(), DRAWN_AFTER_MS).unref();
      }),
    );
    // One that comes back hears no key until its window has been given the keyboard anew.
    const stop = page.on('load-finished', () => {
      stop();
      if (focused) window.focus();
    });
  });

  const window: Window = {
    ...events,
    id,
    page,
    paint,
    end,
    async attach(opened, native) {
      real = { window: opened, native };
      for (const act of early) act(native);
      early = [];
      native.onChange(placement.readSoon);
      await placement.attach(withNativeFullScreen(opened, native));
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
    focus: () => void real?.window.session.send('Page.bringToFront', {}).catch(report),
    minimize: () => placement.setState('minimized'),
    restore() {
      if (!is('minimized')) return;
      placement.restore();
      // A window manager brings a minimised window back only when it is asked for the window itself.
      window.focus();
    },
    maximize: () => placement.setState('maximized'),
    unmaximize: () => is('maximized') && placement.setState('normal'),
    close() {
      if (destroyed || closing) return;
      closing = true;
      events.emit('close');
      if (!real) return window.destroy();
      real.window.session.send('Page.close', {}).catch(window.destroy);
      // A page that hangs never answers.
      closeLimit = setTimeout(window.destroy, CLOSE_LIMIT_MS).unref();
    },
    hold() {
      clearTimeout(closeLimit);
      closing = false;
      events.emit('close-held');
    },
    destroy() {
      if (destroyed) return;
      real?.native.hide();
      destroy();
      end();
    },
    isDestroyed: () => destroyed,
    isVisible: () => visible && !is('minimized'),
    isFocused: () => focused,
    isMinimized: () => is('minimized'),
    isMaximized: () => is('maximized'),
    isFullScreen: () => is('fullscreen'),
    setFullScreen(on) {
      if (on) placement.setState('fullscreen');
      else placement.leaveFullScreen();
    },
    setTitle: setPageTitle,
    getBounds: placement.bounds,
    getNormalBounds: placement.normalBounds,
    setBounds: ({ x, y, width, height }) =>
      placement.setBounds({ x, y, width: Math.max(minWidth, width), height: Math.max(minHeight, height) }),
    moveTop: () => real?.native.moveTop(),
    setAlwaysOnTop: (on) => withNative((native) => native.setAlwaysOnTop(on)),
    // In its turn: a window that was moved unseen isn't seen on its way.
    setOpacity: (opacity) => void placement.settled().then(() => withNative((native) => native.setOpacity(opacity))),
    setClickThrough: (on) => withNative((native) => native.setClickThrough(on)),
  };
  return window;
}
