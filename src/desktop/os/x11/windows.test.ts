/*
 * Checks the requests and properties by which windows are found, kept off the taskbar and refused
 * the keyboard. The fake connection keeps properties in a map that reads and writes share, so a
 * test can prepare what the server knows and see what was written. Client messages are collected
 * in `sent` instead, and both start empty for each test.
 */
import { beforeEach, expect, test } from 'vitest';
import type { X11Client } from 'x11';
import { readNumbers, type X11Connection } from './connection';
import { createX11Windows } from './windows';

const ROOT = 1;
let properties: Map<string, Buffer>;
let sent: unknown[];
let x11: X11Connection;

const numbers = (...values: number[]) => Buffer.from(Uint32Array.from(values).buffer);
const set = (window: number, name: string, value: Buffer) => properties.set(`${window} ${name}`, value);

/** Names stand for their own numbers here: the length and the last letter are enough to tell ours apart. */
const atomOf = (name: string) => name.length * 256 + name.charCodeAt(name.length - 1);

beforeEach(() => {
  properties = new Map();
  sent = [];
  const client: Partial<X11Client> = {
    SendClientMessage: (...message) => void sent.push(message),
  };
  x11 = {
    client: client as X11Client,
    root: ROOT,
    atom: async (name) => atomOf(name),
    property: async (window, name) => properties.get(`${window} ${name}`) ?? Buffer.alloc(0),
    setProperty: async (window, name, _type, values) => void set(window, name, numbers(...values)),
    close: () => undefined,
  };
});

test('finds a window by its title, once it is there', async () => {
  const windows = createX11Windows(x11);
  // Returns at once despite the ten seconds, as no window manager has announced itself on the root
  // window.
  expect(await windows.find('Ours', 10_000)).toBeNull();

  set(ROOT, '_NET_SUPPORTING_WM_CHECK', numbers(9));
  set(ROOT, '_NET_CLIENT_LIST', numbers(20, 21));
  set(20, '_NET_WM_NAME', Buffer.from('Ours too'));
  // Only the whole title matches, so "Ours too" doesn't count, and the search gives up after about
  // 20 ms.
  expect(await windows.find('Ours', 20)).toBeNull();

  const found = windows.find('Ours', 5_000);
  // The title comes after the first look at the list, so only a repeated look can find window 21.
  setTimeout(() => set(21, '_NET_WM_NAME', Buffer.from('Ours')), 15);
  expect(await found).toBe(21);
});

test('asks the window manager for states', async () => {
  await createX11Windows(x11).setSkipTaskbar(20, true);
  const states = ['_NET_WM_STATE_SKIP_TASKBAR', '_NET_WM_STATE_SKIP_PAGER'].map(atomOf);
  // The first 1 switches the states on, and the last says that an application asks.
  expect(sent).toEqual([[ROOT, 20, atomOf('_NET_WM_STATE'), 32, [1, ...states, 1]]]);
});

test('a window gives up the keyboard and takes it again, and keeps its other hints', async () => {
  const windows = createX11Windows(x11);
  const urgentAndIcon = 256 | 4;
  set(20, 'WM_HINTS', numbers(urgentAndIcon, 0, 1, 77, 0, 0, 0, 0, 0));
  const hints = () => readNumbers(properties.get('20 WM_HINTS') ?? numbers());

  await windows.setFocusable(20, false);
  // The flags go from 260 to 261, which marks the input field as valid; the icon's 77 keeps its
  // place.
  expect(hints()).toEqual([urgentAndIcon | 1, 0, 1, 77, 0, 0, 0, 0, 0]);

  await windows.setFocusable(20, true);
  expect(hints().slice(0, 2)).toEqual([urgentAndIcon | 1, 1]);
});
