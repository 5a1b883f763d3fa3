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
  /** From 0 to 1. Where no compositor runs, a window is either seen or not: at 0 it has no area. */
  setOpacity(window: number, opacity: number): Promise<void>;
  /** Lets the pointer through to whatever lies below. */
  setClickThrough(window: number, on: boolean): Promise<void>;
  /** A window that isn't focusable never takes the keyboard from another. */
  setFocusable(window: number, on: boolean): Promise<void>;
  /** Hides all that the window shows behind a colour, as `0xrrggbb`, until what it answers is called. */
  cover(window: number, colour: number): () => void;
  /** Above the others of its layer, without giving it the keyboard. */
  moveTop(window: number): void;
}

const FIND_EVERY_MS = 10;

export function createX11Windows(x11: X11Connection): X11Windows {
  const { client, root } = x11;
  let shapes: Promise<X11Shape> | null = null;
  /** Windows without any area. */
  const unseen = new Set<number>();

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

  function loadShapes(): Promise<X11Shape> {
    shapes ??= answered<X11Shape>((answer) => client.require('shape', answer)).then((loaded) => {
      // The browser gives its window back the whole area whenever its place changes.
      client.on('event', ({ name, kind, window = 0, width }) => {
        const isWhole = name === 'ShapeNotify' && kind === loaded.Kind.Bounding && width !== 0;
        if (isWhole && unseen.has(window)) setArea(loaded, window, 'Bounding', false);
      });
      return loaded;
    });
    return shapes;
  }

  /** What of the window is there: for the eye, or for the pointer. */
  function setArea({ Op, Kind, ...shape }: X11Shape, window: number, kind: 'Bounding' | 'Input', isThere: boolean) {
    // No bitmap gives the window its whole area back, at any later size too.
    const noBitmap = 0;
    if (isThere) shape.Mask(Op.Set, Kind[kind], window, 0, 0, noBitmap);
    else shape.Rectangles(Op.Set, Kind[kind], window, 0, 0, []);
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
    async setOpacity(window, opacity) {
      await x11.setProperty(window, '_NET_WM_WINDOW_OPACITY', 'CARDINAL', [Math.round(opacity * 0xffffffff)]);
      const shape = await loadShapes();
      if (opacity > 0) unseen.delete(window);
      else unseen.add(window);
      shape.SelectInput(window, opacity > 0 ? 0 : 1);
      setArea(shape, window, 'Bounding', opacity > 0);
    },
    setClickThrough: async (window, on) => setArea(await loadShapes(), window, 'Input', !on),
    async setFocusable(window, on) {
      const [flags = 0, , ...others] = readNumbers(await x11.property(window, 'WM_HINTS'));
      const inputFollows = 1;
      const rest = Array.from({ length: 7 }, (_, index) => others[index] ?? 0);
      await x11.setProperty(window, 'WM_HINTS', 'WM_HINTS', [flags | inputFollows, on ? 1 : 0, ...rest]);
    },
    cover(window, colour) {
      const cover = client.AllocID();
      // Larger than any display: what reaches over the window's edge isn't there.
      const size = 0x7fff;
      const asParent = 0;
      const opaque = 0xff000000;
      const values = { backgroundPixel: opaque + colour };
      client.CreateWindow(cover, window, 0, 0, size, size, 0, asParent, asParent, asParent, values);
      client.MapWindow(cover);
      return () => client.DestroyWindow(cover);
    },
    moveTop: (window) => client.RaiseWindow(window),
  };
}
