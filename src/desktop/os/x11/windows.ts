import { setTimeout as pause } from 'node:timers/promises';
import type { X11Shape } from 'x11';
import { answered, readNumbers, type X11Connection } from './connection';

/** What a window manager is asked for and a browser can't ask by itself. A window is known by its X number. */
export interface X11Windows {
  /** The window with this title, waiting until the window manager lists it; null when it doesn't, or there is none. */
  find(title: string, waitMs: number): Promise<number | null>;
  removeFrame(window: number): Promise<void>;
  setAlwaysOnTop(window: number, on: boolean): Promise<void>;
  setFullScreen(window: number, on: boolean): Promise<void>;
  isFullScreen(window: number): Promise<boolean>;
  setSkipTaskbar(window: number, on: boolean): Promise<void>;
  /** From 0 to 1; seen only where a compositor runs. */
  setOpacity(window: number, opacity: number): Promise<void>;
  /** Lets the pointer through to whatever lies below. */
  setClickThrough(window: number, on: boolean): Promise<void>;
  /** A window that isn't focusable never takes the keyboard from another. */
  setFocusable(window: number, on: boolean): Promise<void>;
  /** Above the others of its layer, without giving it the keyboard. */
  moveTop(window: number): void;
}

const FIND_EVERY_MS = 10;

export function createX11Windows(x11: X11Connection): X11Windows {
  const { client, root } = x11;
  let shape: Promise<X11Shape> | null = null;

  /** The window manager owns the states of a window on screen, so it is asked, not told. */
  async function setStates(window: number, on: boolean, first: string, second?: string): Promise<void> {
    const states = [await x11.atom(first), second ? await x11.atom(second) : 0];
    const fromApplication = 1;
    client.SendClientMessage(root, window, await x11.atom('_NET_WM_STATE'), 32, [
      on ? 1 : 0,
      ...states,
      fromApplication,
    ]);
  }

  async function titleOf(window: number): Promise<string> {
    // A window may close between the list and the question.
    return x11.property(window, '_NET_WM_NAME').then(String, () => '');
  }

  return {
    async find(title, waitMs) {
      if ((await x11.property(root, '_NET_SUPPORTING_WM_CHECK')).length === 0) return null;
      for (let waitedMs = 0; ; waitedMs += FIND_EVERY_MS) {
        const windows = readNumbers(await x11.property(root, '_NET_CLIENT_LIST'));
        const titles = await Promise.all(windows.map(titleOf));
        const found = windows[titles.indexOf(title)];
        if (found !== undefined) return found;
        if (waitedMs >= waitMs) return null;
        await pause(FIND_EVERY_MS);
      }
    },
    removeFrame: (window) => {
      const decorationsFollow = 2;
      return x11.setProperty(window, '_MOTIF_WM_HINTS', '_MOTIF_WM_HINTS', [decorationsFollow, 0, 0, 0, 0]);
    },
    setAlwaysOnTop: (window, on) => setStates(window, on, '_NET_WM_STATE_ABOVE'),
    setFullScreen: (window, on) => setStates(window, on, '_NET_WM_STATE_FULLSCREEN'),
    async isFullScreen(window) {
      const states = readNumbers(await x11.property(window, '_NET_WM_STATE'));
      return states.includes(await x11.atom('_NET_WM_STATE_FULLSCREEN'));
    },
    setSkipTaskbar: (window, on) => setStates(window, on, '_NET_WM_STATE_SKIP_TASKBAR', '_NET_WM_STATE_SKIP_PAGER'),
    setOpacity: (window, opacity) =>
      x11.setProperty(window, '_NET_WM_WINDOW_OPACITY', 'CARDINAL', [Math.round(opacity * 0xffffffff)]),
    async setClickThrough(window, on) {
      shape ??= answered<X11Shape>((answer) => client.require('shape', answer));
      const { Op, Kind, ...extension } = await shape;
      // No bitmap gives the window its whole area back, at any later size too.
      const noBitmap = 0;
      if (on) extension.Rectangles(Op.Set, Kind.Input, window, 0, 0, []);
      else extension.Mask(Op.Set, Kind.Input, window, 0, 0, noBitmap);
    },
    async setFocusable(window, on) {
      const [flags = 0, , ...others] = readNumbers(await x11.property(window, 'WM_HINTS'));
      const inputFollows = 1;
      const rest = Array.from({ length: 7 }, (_, index) => others[index] ?? 0);
      await x11.setProperty(window, 'WM_HINTS', 'WM_HINTS', [flags | inputFollows, on ? 1 : 0, ...rest]);
    },
    moveTop: (window) => client.RaiseWindow(window),
  };
}
