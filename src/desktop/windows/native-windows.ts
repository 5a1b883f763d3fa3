import { setTimeout as pause } from 'node:timers/promises';
import type { BrowserWindow } from '../browser/browser';
import type { X11NewWindows } from '../os/x11/new-windows';
import type { X11Windows } from '../os/x11/windows';

/** What only the window system can do with a browser's window. */
export interface NativeWindow {
  /** Whether the window system makes it fill its display: the browser would put a notice over the page. */
  readonly fullScreen: { get(): Promise<boolean>; set(on: boolean): Promise<void> } | null;
  show(options: { focus: boolean }): void;
  hide(): void;
  moveTop(): void;
  setAlwaysOnTop(on: boolean): void;
  setOpacity(opacity: number): void;
  setClickThrough(on: boolean): void;
  /** Shows its background colour alone, until what it answers is called. */
  cover(): () => void;
  /** Called when the window was moved, resized, minimised or otherwise changed, by whomever. */
  onChange(listener: () => void): void;
}

export interface NativeWindowLook {
  /** As CSS writes it: `#rrggbb`. */
  readonly backgroundColor: string;
  readonly focusable: boolean;
  readonly skipTaskbar: boolean;
}

export interface NativeWindows {
  /** The next window that the browser opens: without a frame, and hidden until it is shown. */
  take(browserProcess: number, look: NativeWindowLook): Promise<NativeWindow>;
}

/** A window manager may also refuse a state. */
const STATE_TRIES = 50;

export function createX11NativeWindows(
  newWindows: X11NewWindows,
  windows: X11Windows,
  report: (error: unknown) => void,
): NativeWindows {
  return {
    async take(browserProcess, { backgroundColor, focusable, skipTaskbar }) {
      const colour = Number.parseInt(backgroundColor.slice(1), 16);
      const window = await newWindows.take(browserProcess, colour);
      const { id } = window;
      let shown = false;
      let alwaysOnTop = false;
      let fullScreen = false;
      await Promise.all([windows.removeFrame(id), focusable ? undefined : windows.setFocusable(id, false)]);
      return {
        fullScreen: {
          get: async () => (shown ? windows.isFullScreen(id) : fullScreen),
          async set(on) {
            fullScreen = on;
            if (!shown) return;
            await windows.setFullScreen(id, on);
            // A window that is moved before it has left full screen would stay where it is.
            for (let tries = 0; tries < STATE_TRIES && (await windows.isFullScreen(id)) !== on; tries += 1)
              await pause(10);
          },
        },
        show({ focus }) {
          shown = true;
          const states = [
            ...(fullScreen ? ['_NET_WM_STATE_FULLSCREEN'] : []),
            ...(alwaysOnTop ? ['_NET_WM_STATE_ABOVE'] : []),
            ...(skipTaskbar ? ['_NET_WM_STATE_SKIP_TASKBAR', '_NET_WM_STATE_SKIP_PAGER'] : []),
          ];
          window.show(states, { focus: focus && focusable }).catch(report);
        },
        hide() {
          shown = false;
          window.hide();
        },
        moveTop: () => windows.moveTop(id),
        setAlwaysOnTop(on) {
          alwaysOnTop = on;
          if (shown) windows.setAlwaysOnTop(id, on).catch(report);
        },
        setOpacity: (opacity) => void windows.setOpacity(id, opacity).catch(report),
        setClickThrough: (on) => void windows.setClickThrough(id, on).catch(report),
        cover: () => windows.cover(id, colour),
        onChange: window.onChange,
      };
    },
  };
}

/** A browser without real windows has nothing to show or hide. */
export const headlessWindows: NativeWindows = {
  take: async () => ({
    fullScreen: null,
    show: () => undefined,
    hide: () => undefined,
    moveTop: () => undefined,
    setAlwaysOnTop: () => undefined,
    setOpacity: () => undefined,
    setClickThrough: () => undefined,
    cover: () => () => undefined,
    onChange: () => undefined,
  }),
};

/** The browser's window, with the full-screen state left to the window system where that has one. */
export function withNativeFullScreen(window: BrowserWindow, { fullScreen }: NativeWindow): BrowserWindow {
  if (!fullScreen) return window;
  return {
    ...window,
    async getBounds() {
      const [bounds, fillsDisplay] = await Promise.all([window.getBounds(), fullScreen.get()]);
      return fillsDisplay && bounds.windowState !== 'minimized' ? { ...bounds, windowState: 'fullscreen' } : bounds;
    },
    async setBounds(next) {
      if (next.windowState !== undefined) await fullScreen.set(next.windowState === 'fullscreen');
      if (next.windowState !== 'fullscreen') await window.setBounds(next);
    },
  };
}
