import type { X11NewWindows } from '../os/x11/new-windows';
import type { X11Windows } from '../os/x11/windows';

/** What only the window system can do with a browser's window. */
export interface NativeWindow {
  show(options: { fullScreen: boolean; focus: boolean }): void;
  hide(): void;
  moveTop(): void;
  setAlwaysOnTop(on: boolean): void;
  setOpacity(opacity: number): void;
  setClickThrough(on: boolean): void;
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

export function createX11NativeWindows(
  newWindows: X11NewWindows,
  windows: X11Windows,
  report: (error: unknown) => void,
): NativeWindows {
  return {
    async take(browserProcess, { backgroundColor, focusable, skipTaskbar }) {
      const window = await newWindows.take(browserProcess, Number.parseInt(backgroundColor.slice(1), 16));
      const { id } = window;
      let shown = false;
      let alwaysOnTop = false;
      await Promise.all([windows.removeFrame(id), focusable ? undefined : windows.setFocusable(id, false)]);
      return {
        show({ fullScreen, focus }) {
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
        onChange: window.onChange,
      };
    },
  };
}

/** A browser without real windows has nothing to show or hide. */
export const headlessWindows: NativeWindows = {
  take: async () => ({
    show: () => undefined,
    hide: () => undefined,
    moveTop: () => undefined,
    setAlwaysOnTop: () => undefined,
    setOpacity: () => undefined,
    setClickThrough: () => undefined,
    onChange: () => undefined,
  }),
};
