/*
 * Builds an in-memory window and its page for tests, with state held in closure variables and
 * changed at once. Both objects pass through `recorded`, so their method calls land in one shared
 * `calls` list in the order made, with names such as `window1.show` and `page1.load` for id 1. The
 * page asks the window through `isGone` whether it has ended. Since `emit` is exposed beside `on`,
 * a test can raise events itself, and neither is written down.
 */
import { createEvents, type Events } from '../events';
import type { DesktopPage, DesktopWindow, PageEvents, Rect, WindowEvents, WindowOptions } from '../types';
import { type Call, recorded } from './recorded';

export interface FakeWindow extends DesktopWindow, Events<WindowEvents> {
  readonly options: WindowOptions;
  readonly page: FakePage;
}

export interface FakePage extends DesktopPage, Events<PageEvents> {
  /** What was pushed to the page, in order. */
  readonly pushes: { channel: string; payload: unknown }[];
  /** The page shown, with its query; null before the first load. */
  readonly shown: { page: string; query: Readonly<Record<string, string>> } | null;
  /** Asks the policies, as a page's link or script would. */
  mayOpen(url: string): boolean;
  mayNavigate(url: string): boolean;
}

interface Setting {
  readonly id: number;
  readonly options: WindowOptions;
  readonly calls: Call[];
  readonly report: (error: unknown) => void;
  readonly onFocus: (window: FakeWindow) => void;
  readonly onClosed: (window: FakeWindow) => void;
}

/** A window that does at once what the real one does in its time. */
export function createFakeWindow({ id, options, calls, report, onFocus, onClosed }: Setting): FakeWindow {
  // Given bounds replace the defaults field by field: `{ width: 1024 }` gives 1024 by 600 at 0, 0.
  let bounds: Rect = { x: 0, y: 0, width: 800, height: 600, ...options.bounds };
  // A window counts as visible unless `show` is exactly false, so leaving it out shows the window.
  let visible = options.show !== false;
  let focused = false;
  let minimized = false;
  let maximized = false;
  let fullScreen = options.fullscreen === true;
  let destroyed = false;
  const events = createEvents<WindowEvents>(report);

  const end = () => {
    // Makes `closed` and `onClosed` happen once per window. The flag is set before the event, so a
    // listener that closes the window again returns here, and `isDestroyed` already answers true.
    if (destroyed) return;
    destroyed = true;
    visible = false;
    focused = false;
    events.emit('closed');
    onClosed(window);
  };

  const window: FakeWindow = recorded(`window${id}`, calls, {
    ...events,
    id,
    options,
    page: createFakePage({ name: `page${id}`, calls, report, isGone: () => destroyed }),
    show: () => {
      visible = true;
    },
    showInactive: () => {
      visible = true;
    },
    hide: () => {
      visible = false;
    },
    focus() {
      focused = true;
      events.emit('focus');
      onFocus(window);
    },
    minimize: () => {
      minimized = true;
    },
    restore: () => {
      minimized = false;
    },
    maximize: () => {
      maximized = true;
    },
    unmaximize: () => {
      maximized = false;
    },
    close() {
      if (destroyed) return;
      events.emit('close');
      // Calls `end` directly, so `calls` gets `close` without a `destroy`. If a `close` listener
      // has already destroyed the window, this does nothing.
      end();
    },
    destroy: end,
    isDestroyed: () => destroyed,
    isVisible: () => visible,
    isFocused: () => focused,
    isMinimized: () => minimized,
    isMaximized: () => maximized,
    isFullScreen: () => fullScreen,
    setFullScreen(on: boolean) {
      // Setting the present state again raises no event, though the call is still recorded.
      if (on === fullScreen) return;
      fullScreen = on;
      events.emit(on ? 'enter-full-screen' : 'leave-full-screen');
    },
    setTitle: (title: string) => events.emit('page-title-updated', title),
    getBounds: () => bounds,
    getNormalBounds: () => bounds,
    setBounds: (next: Rect) => {
      bounds = next;
      events.emit('moved');
    },
    moveTop: () => undefined,
    setAlwaysOnTop: () => undefined,
    setOpacity: () => undefined,
    setClickThrough: () => undefined,
  });
  return window;
}

function createFakePage({
  name,
  calls,
  report,
  isGone,
}: {
  name: string;
  calls: Call[];
  report: (error: unknown) => void;
  isGone: () => boolean;
}): FakePage {
  let shown: FakePage['shown'] = null;
  let crashed = false;
  let mayOpen = (_url: string) => false;
  let mayNavigate = (_url: string) => false;
  const pushes: FakePage['pushes'] = [];
  const events = createEvents<PageEvents>(report);
  // Emitting `gone` is how a test crashes the page; a later load or reload revives it.
  events.on('gone', () => {
    crashed = true;
  });

  return recorded(name, calls, {
    ...events,
    pushes,
    // A getter keeps this current after each load; `recorded` skips it, as its descriptor has no
    // `value`.
    get shown() {
      return shown;
    },
    async load(page: string, query: Readonly<Record<string, string>> = {}) {
      shown = { page, query };
      crashed = false;
      // No await comes before this, so listeners run before `load` returns its promise.
      events.emit('load-finished');
    },
    reload() {
      crashed = false;
      events.emit('load-finished');
    },
    isDestroyed: () => crashed || isGone(),
    isCrashed: () => crashed,
    push(channel: string, payload: unknown) {
      // A push to a crashed or closed page is dropped from `pushes` but still appears in `calls`.
      if (!crashed && !isGone()) pushes.push({ channel, payload });
    },
    setWindowOpenPolicy: (allow: (url: string) => boolean) => {
      mayOpen = allow;
    },
    setNavigationPolicy: (allow: (url: string) => boolean) => {
      mayNavigate = allow;
    },
    // Looks the policy up at each call, so one set later takes effect; until then the answer is
    // false.
    mayOpen: (url: string) => mayOpen(url),
    mayNavigate: (url: string) => mayNavigate(url),
    openDevTools: () => undefined,
    toggleDevTools: () => undefined,
    replaceMisspelling: () => undefined,
    addWordToDictionary: () => undefined,
  });
}
