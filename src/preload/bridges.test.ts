/*
 * Loads the real entry module of a window over a pretend `desktopBridge`, then looks at the
 * globals that the page gets and the messages that leave it. `openWindow` has to stub the globals
 * before the import, because the module fills the page while it is loaded. After that, `sent`
 * holds the outgoing calls in order, and `push` plays the main process. `rowPaths` and
 * `memberPaths` write a surface and a live object in the same dotted form, so that the two can be
 * compared.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { PushChannel, PushContract } from '../shared/ipc';
import { isCallRow, type Surface, type WindowRole } from '../shared/ipc/define';
import { type PlaybackApiOf, surfaces } from '../shared/ipc/surfaces';
import type { DesktopBridge } from './desktop-bridge';

/**
 * Members that hold data: neither a row nor a `built` entry names them, so the comparison adds
 * them by hand.
 */
const values = { playbackApi: ['role', 'channels'], corvaneAPI: ['tenant.config'], outputAPI: [] };

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/** Runs a window's bridge as the desktop shell does, over messages that the test can see and send. */
async function openWindow(role: WindowRole, { startArguments = [], readyState = 'loading' }: OpenOptions = {}) {
  const sent: unknown[][] = [];
  const listeners = new Map<string, Set<(payload: never) => void>>();
  const desktop: DesktopBridge = {
    startArguments,
    invoke: async (...call) => {
      sent.push(call);
      // One channel fails, to show that a rejection passes through the bridge to the caller.
      if (call[0] === 'pl:create') throw new Error('Playlist title is required');
      return 'answer';
    },
    send: (...message) => {
      // Imitates the copying of arguments between processes, which a function doesn't survive.
      if (message.some((argument) => typeof argument === 'function')) throw new Error('could not be copied');
      sent.push(message);
    },
    sendSync: (...call) => {
      sent.push(call);
      return true;
    },
    on(channel, listener) {
      // A set keeps a function once, however often it is added, so the bridge must hand over a
      // listener of its own for each subscription.
      const ofChannel = listeners.get(channel) ?? new Set();
      listeners.set(channel, ofChannel.add(listener));
      return () => void ofChannel.delete(listener);
    },
    pathForFile: (file) => {
      if (file.name === 'odd') throw new Error('No such file');
      return file.name && `/media/${file.name}`;
    },
  };
  // A real event target, so that a test decides when DOMContentLoaded comes.
  const document = Object.assign(new EventTarget(), { title: 'Page', readyState });
  vi.stubGlobal('desktopBridge', desktop);
  vi.stubGlobal('document', document);
  vi.stubGlobal('window', {});
  // Without this a second `openWindow` would get the cached module, and its new `window` would
  // stay empty.
  vi.resetModules();
  await (role === 'controller' ? import('./controller') : import('./output'));

  return {
    page: window,
    sent,
    document,
    push<Channel extends PushChannel>(channel: Channel, payload: PushContract[Channel]) {
      for (const listener of listeners.get(channel) ?? []) listener(payload as never);
    },
  };
}

interface OpenOptions {
  readonly startArguments?: readonly string[];
  readonly readyState?: DocumentReadyState;
}

/**
 * A group puts its name and a dot in front: the row `set` in the group `store` becomes
 * `store.set`.
 */
function rowPaths(surface: Surface, prefix = ''): string[] {
  return Object.entries(surface).flatMap(([member, entry]) =>
    isCallRow(entry) ? [prefix + member] : rowPaths(entry, `${prefix}${member}.`),
  );
}

function memberPaths(api: object, prefix = ''): string[] {
  // Null and arrays count as leaves. That keeps `tenant.config` a single path as long as no
  // configuration is given; an object there would be opened into its own members.
  return Object.entries(api).flatMap(([member, value]) =>
    typeof value === 'object' && value !== null && !Array.isArray(value)
      ? memberPaths(value, `${prefix}${member}.`)
      : [prefix + member],
  );
}

describe.each(['controller', 'output'] as const)('the page of the %s window', (role) => {
  it('holds exactly the members of its surface, and can change none', async () => {
    const { page } = await openWindow(role);
    expect(Object.keys(page).sort()).toEqual(Object.keys(surfaces[role]).sort());
    for (const [name, { rows, built }] of Object.entries(surfaces[role])) {
      const api = Object(Reflect.get(page, name));
      const data = Object.entries(values).flatMap(([global, paths]) => (global === name ? paths : []));
      expect(memberPaths(api).sort(), name).toEqual([...rowPaths(rows), ...built, ...data].sort());
      // `Reflect.set` answers false for a property that can't be written, where an assignment in
      // strict mode would throw.
      expect(Reflect.set(page, name, {})).toBe(false);
      // Looks at the api and the groups directly in it, not deeper. A null member passes, since
      // `Object.isFrozen` is true for whatever is no object.
      for (const group of [api, ...Object.values(api).filter((member) => typeof member === 'object')])
        expect(Object.isFrozen(group), name).toBe(true);
    }
  });
});

it('keeps to each window what only it may do', async () => {
  const controller = (await openWindow('controller')).page;
  // A fixed count, so that a row given to the controller or taken from it fails here until the
  // number is changed too.
  expect(Object.keys(surfaces.controller.playbackApi.rows)).toHaveLength(48);
  expect(controller.playbackApi).not.toHaveProperty('reportOutputMediaError');
  expect(controller.corvaneAPI).not.toHaveProperty('reportMediaTime');
  const output = (await openWindow('output')).page;
  expect(output.playbackApi).toHaveProperty('reportOutputMediaError');
  expect(memberPaths(output.outputAPI)).toEqual(['diagnostics.log', 'dispatchMediaKey']);
});

describe('a member', () => {
  it('carries its arguments to its channel, by the kind of its row', async () => {
    const { page, sent } = await openWindow('controller');
    expect(await page.corvaneAPI.store.set('key', 1)).toBe('answer');
    await expect(page.corvaneAPI.playlists.create({ title: '' })).rejects.toThrow('Playlist title is required');
    expect(page.corvaneAPI.network.online()).toBeUndefined();
    // The wider type lets an extra argument compile; the synchronous method must drop it, so
    // `sent` shows the channel alone.
    const isPackaged: (...args: unknown[]) => boolean = page.corvaneAPI.app.isPackaged;
    expect(isPackaged('ignored')).toBe(true);
    expect(sent).toEqual([
      ['store:set', 'key', 1],
      ['pl:create', { title: '' }],
      ['shell:network-online'],
      ['app:is-packaged'],
    ]);
  });

  it("never throws at a caller that doesn't wait for an answer", async () => {
    const complaint = vi.spyOn(console, 'error').mockReturnValue();
    const { page } = await openWindow('output');
    const key: (...args: unknown[]) => void = page.outputAPI.dispatchMediaKey as never;
    // The pretend `send` refuses functions, so this call fails inside the bridge and may only
    // reach the console.
    key(() => 'a function');
    expect(complaint).toHaveBeenCalledExactlyOnceWith('send on output:media-key failed:', expect.any(Error));
  });

  // The shell answers the second name with an empty text and throws at the third; the page gets
  // null for both.
  it.each([
    ['song.mp4', '/media/song.mp4'],
    ['', null],
    ['odd', null],
  ])('finds the path of the dropped file "%s": %s', async (name, path) => {
    const { page } = await openWindow('controller');
    expect(page.corvaneAPI.userMedia.pathForFile(new File([], name))).toBe(path);
  });
});

describe('a subscription', () => {
  beforeEach(() => void vi.spyOn(console, 'error').mockReturnValue());

  it('fails at once for a channel that goes to the other window', async () => {
    const subscribe = async (role: WindowRole, channel: string) => {
      const on: (channel: never, listener: () => void) => void = (await openWindow(role)).page.playbackApi.on;
      // Only the subscribing is wrapped, so `toThrow` sees an error that `on` throws at once, not
      // one from opening the window.
      return () => on(channel as never, () => undefined);
    };
    expect(await subscribe('controller', 'playback:volume-change')).toThrow(
      'playbackApi: the controller window does not receive playback:volume-change',
    );
    expect(await subscribe('output', 'menu:action')).toThrow(
      'playbackApi: the output window does not receive menu:action',
    );
  });

  it('hands on the payload until it is taken back, each one by itself', async () => {
    const { page, push } = await openWindow('controller');
    const heard: unknown[] = [];
    const listener = (payload: unknown) => void heard.push(payload);
    const off = page.corvaneAPI.menu.onAction(listener);
    // The same function a second time, by another way in: both must hear the first push, so the
    // count is 2.
    page.corvaneAPI.on('menu:action', listener);
    push('menu:action', { action: 'sign-out' });
    expect(heard).toHaveLength(2);
    off();
    // Taking back twice must do no harm: the other subscription still hears the next push, once.
    off();
    push('menu:action', { action: 'new-playlist' });
    expect(heard.slice(2)).toEqual([{ action: 'new-playlist' }]);
  });

  // Neither its `toString` nor the inherited `valueOf` gives a primitive, so turning it into a
  // text throws, and the report needs words of its own.
  const unprintable = { toString: () => ({}) };
  it.each([
    ['an error', new RangeError('too far'), 'RangeError: too far'],
    ['a text', 'no', 'no'],
    ['what has no text', unprintable, '[unprintable]'],
  ])('that throws %s is reported, and the next one still hears the push', async (_, thrown, message) => {
    const { page, push, sent } = await openWindow('output');
    const heard: unknown[] = [];
    const api: PlaybackApiOf<WindowRole> = page.playbackApi;
    // Subscribed first, so the listener below hears the push only if this throw is caught.
    api.on('playback:seek', () => {
      throw thrown;
    });
    api.on('playback:seek', (payload) => void heard.push(payload));
    push('playback:seek', { time: 4 });

    expect(heard).toEqual([{ time: 4 }]);
    // `msg` is itself JSON text, and a stack is expected only where an `Error` was thrown.
    const entry = {
      level: 'error',
      tag: 'push-listener.threw',
      msg: JSON.stringify({ channel: 'playback:seek', message }),
      ...(thrown instanceof Error && { stack: thrown.stack }),
    };
    expect(sent).toEqual([['diag:log', entry]]);
  });
});

describe("the brand's configuration", () => {
  // Encodes the UTF-8 bytes, so a reader that took each byte for a character would spoil the name
  // with "ë" and "♪" below.
  const argument = (text: string) => `--qx-tenant-config=${Buffer.from(text).toString('base64')}`;
  const brand = (appName: string) => ({ app: { appName } });

  it('is read from the first argument of its name, and names the document once that is read', async () => {
    // The first argument has another name and is passed over; the third has the right one but
    // comes too late to count.
    const startArguments = ['--other', argument(JSON.stringify(brand('Spëler ♪'))), argument('{"app":{}}')];
    const { page, document } = await openWindow('controller', { startArguments });
    expect(page.corvaneAPI.tenant.config).toEqual(brand('Spëler ♪'));
    // The document is still loading, so the title waits for the event.
    expect(document.title).toBe('Page');
    document.dispatchEvent(new Event('DOMContentLoaded'));
    expect(document.title).toBe('Spëler ♪');
  });

  // 5 is valid JSON but no object, so it counts as no configuration. An empty name is different:
  // the configuration is kept, and only the title stays as it was.
  it.each([
    ['is missing', [], null],
    ['is no base64', ['--qx-tenant-config=%%'], null],
    ['is no JSON', [argument('{')], null],
    ['is no configuration', [argument('5')], null],
    ['has no name', [argument(JSON.stringify(brand('')))], brand('')],
  ])('leaves the title alone when it %s', async (_, startArguments, config) => {
    const { page, document } = await openWindow('controller', { startArguments, readyState: 'complete' });
    expect(page.corvaneAPI.tenant.config).toEqual(config);
    expect(document.title).toBe('Page');
  });
});
