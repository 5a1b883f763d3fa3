/*
 * Checks that a browser's new window is noticed, withdrawn and handed over, whether it was mapped
 * before or after its events were selected. A fake client records the listeners and the unmapped
 * windows, and the test plays the server by telling events to those listeners.
 */
import { expect, test } from 'vitest';
import type { X11Client, X11Event } from 'x11';
import type { X11Connection } from './connection';
import { createX11NewWindows } from './new-windows';

const [ROOT, WINDOW, BROWSER] = [1, 20, 4711];

// The number is the `mapState` that the server answers: 2 is a window already on the screen, which
// no `MapNotify` will follow.
test.each([
  ['before its changes are listened to', 2],
  ['after that', 0],
])('a browser window is taken that comes to the screen %s', async (_, mapState) => {
  const heard: ((event: X11Event) => void)[] = [];
  const withdrawn: number[] = [];
  const client: Partial<X11Client> = {
    require: ((_name: string, answer: (error: null, shape: unknown) => void) =>
      answer(null, { Op: {}, Kind: {}, Rectangles: () => undefined, Mask: () => undefined })) as X11Client['require'],
    on: (_name: unknown, listener: unknown) => void heard.push(listener as (event: X11Event) => void),
    ChangeWindowAttributes: () => undefined,
    GetWindowAttributes: (_window, answer) => void answer(null, { mapState }),
    UnmapWindow: (window) => void withdrawn.push(window),
    SendEvent: () => undefined,
  };
  const x11: X11Connection = {
    client: client as X11Client,
    root: ROOT,
    atom: async (name) => name.length,
    property: async () => Buffer.from(Uint32Array.of(BROWSER).buffer),
    setProperty: async () => undefined,
    close: () => undefined,
  };
  const tell = (event: X11Event) => {
    for (const listener of heard) listener(event);
  };

  // Asked for before the events are told, because a window created while none is wanted is
  // ignored.
  const taken = (await createX11NewWindows(x11)).take(BROWSER, 0);
  tell({ name: 'CreateNotify', wid: WINDOW, parent: ROOT, overrideRedirect: false });
  if (mapState === 0) tell({ name: 'MapNotify', wid: WINDOW });

  expect(await taken).toMatchObject({ id: WINDOW });
  expect(withdrawn).toEqual([WINDOW]);
});
