import type { X11Event, X11Shape } from 'x11';
import { answered, readNumbers, type X11Connection } from './connection';

/** Takes a browser's new windows off the screen before anybody has seen them, until they have something to show. */
export interface X11NewWindows {
  /** The next window that the process opens. Its background is what shows where the page isn't painted yet. */
  take(process: number, background: number): Promise<X11NewWindow>;
}

export interface X11NewWindow {
  readonly id: number;
  /** Puts the window on the screen with these states, for example `_NET_WM_STATE_FULLSCREEN`. */
  show(states: readonly string[], options: { focus: boolean }): Promise<void>;
  hide(): void;
  /** Called when the window was moved, resized, minimised or otherwise changed, by whomever. */
  onChange(listener: () => void): void;
}

const STRUCTURE_NOTIFY = 0x20000;
const SUBSTRUCTURE_NOTIFY = 0x80000;
const SUBSTRUCTURE_REDIRECT = 0x100000;
const PROPERTY_CHANGE = 0x400000;
const UNMAPPED = 0;
const GONE = { mapState: UNMAPPED };

export async function createX11NewWindows(x11: X11Connection): Promise<X11NewWindows> {
  const { client, root } = x11;
  const shape = await answered<X11Shape>((answer) => client.require('shape', answer));
  const [processAtom, ...stateAtoms] = await Promise.all(['_NET_WM_PID', '_NET_WM_STATE', 'WM_STATE'].map(x11.atom));
  let wanted: { process: number; background: number; resolve(window: X11NewWindow): void } | null = null;
  /** Windows made while one is wanted, with whether they are the browser's. */
  const candidates = new Map<number, Promise<boolean>>();
  const listeners = new Map<number, () => void>();

  client.ChangeWindowAttributes(root, { eventMask: SUBSTRUCTURE_NOTIFY });
  client.on('event', (event) => {
    const id = event.wid ?? 0;
    if (event.name === 'DestroyNotify') listeners.delete(id);
    else if (isChange(event)) listeners.get(id)?.();
    if (!wanted) return;
    if (event.name === 'CreateNotify' && event.parent === root && !event.overrideRedirect) {
      client.ChangeWindowAttributes(id, { eventMask: STRUCTURE_NOTIFY | PROPERTY_CHANGE });
      candidates.set(id, prepare(id, wanted));
      void takeIfMapped(id);
    } else if (event.name === 'PropertyNotify' && event.atom === processAtom && candidates.has(id)) {
      candidates.set(id, prepare(id, wanted));
    } else if (event.name === 'MapNotify' && candidates.has(id)) void takeIfWanted(id);
  });

  function isChange(event: X11Event): boolean {
    return (
      event.name === 'ConfigureNotify' || (event.name === 'PropertyNotify' && stateAtoms.includes(event.atom ?? 0))
    );
  }

  /** Has the window appear without an area, so that nobody sees it before it is withdrawn. */
  async function prepare(id: number, { process, background }: { process: number; background: number }) {
    // It may be gone again by now.
    const [owner] = readNumbers(await x11.property(id, '_NET_WM_PID').catch(() => Buffer.alloc(0)));
    if (owner !== process) return false;
    client.ChangeWindowAttributes(id, { backgroundPixel: background });
    shape.Rectangles(shape.Op.Set, shape.Kind.Bounding, id, 0, 0, []);
    return true;
  }

  /** While this process is busy, a window may be on the screen before its changes are listened to. */
  async function takeIfMapped(id: number): Promise<void> {
    const { mapState } = await answered<{ mapState: number }>((answer) => client.GetWindowAttributes(id, answer)).catch(
      () => GONE,
    );
    if (mapState !== UNMAPPED) await takeIfWanted(id);
  }

  async function takeIfWanted(id: number): Promise<void> {
    const known = await candidates.get(id);
    if (!wanted || !(known || (await prepare(id, wanted))) || !wanted || !candidates.has(id)) return;
    const { resolve } = wanted;
    wanted = null;
    candidates.clear();
    withdraw(id);
    shape.Mask(shape.Op.Set, shape.Kind.Bounding, id, 0, 0, 0);
    resolve({
      id,
      async show(states, { focus }) {
        await x11.setProperty(id, '_NET_WM_STATE', 'ATOM', await Promise.all(states.map(x11.atom)));
        // A window whose user has never touched it isn't given the keyboard.
        if (!focus) await x11.setProperty(id, '_NET_WM_USER_TIME', 'CARDINAL', [0]);
        client.MapWindow(id);
      },
      hide: () => withdraw(id),
      onChange: (listener) => void listeners.set(id, listener),
    });
  }

  /** The window manager lets go of a window only when it is told as well. */
  function withdraw(id: number): void {
    client.UnmapWindow(id);
    const event = { name: 'UnmapNotify', event: root, wid: id, fromConfigure: false } as const;
    client.SendEvent(root, 0, SUBSTRUCTURE_NOTIFY | SUBSTRUCTURE_REDIRECT, event);
  }

  return {
    take: (process, background) =>
      new Promise((resolve) => {
        wanted = { process, background, resolve };
      }),
  };
}
