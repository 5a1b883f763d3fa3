/*
 * Sends messages to the shell's channels as a window would, and checks the answers and what
 * reaches the ports. setUp registers the handlers on a fake shell with one controller window, a
 * map as the settings store and a list that takes the log records. Requests go through ask, in the
 * controller's name, so they pass the registered channels instead of calling handlers directly.
 */
import { describe, expect, test } from 'vitest';
import { createFakeShell } from '../../../desktop/testing/fake-shell';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { createSingleClaimIpc } from '../../utils/single-claim-ipc';
import { registerShellIpc } from './shell-channels';

function setUp({ openPath = async () => '' }: { openPath?: () => Promise<string> } = {}) {
  const shell = createFakeShell();
  const log = createRecordingLog();
  const window = shell.windows.create({ title: 'Player', role: 'controller', bridge: 'controller.js' });
  // A token lies here both under its own key and inside 'auth', so a read of the parent key would
  // give it away if just the exact names were held back.
  const stored = new Map<string, unknown>([
    ['songs.downloads', 'light'],
    ['audio.monoOutput', true],
    ['auth.accessToken', 'sealed'],
    ['auth', { accessToken: 'sealed' }],
  ]);
  const records: unknown[] = [];
  registerShellIpc({
    ipc: createSingleClaimIpc(shell.messages, log).ipc,
    isPackaged: true,
    mainWindow: () => (window.isDestroyed() ? null : window),
    logWriter: { write: (record) => records.push(record), getLogsPath: () => '/logs' },
    openPath,
    store: {
      get: (key) => stored.get(key),
      set: (key, value) => void stored.set(key, value),
      delete: (key) => void stored.delete(key),
    },
    getDeviceId: () => 'device-1',
    log,
  });
  const ask = (channel: string, ...args: unknown[]) => shell.messages.invoke('controller', channel, ...args);
  return { shell, window, stored, records, log, ask };
}

test('a window knows at once whether the build is packaged, and which device this is when it asks', async () => {
  const { shell, ask } = setUp();
  expect(shell.messages.sendSync('controller', 'app:is-packaged')).toBe(true);
  expect(await ask('device:get-id')).toBe('device-1');
});

describe('the window rows', () => {
  test('act on the controller window', async () => {
    const { window, ask } = setUp();
    await ask('window:maximize');
    expect(await ask('window:is-maximized')).toBe(true);
    await ask('window:maximize');
    expect(await ask('window:is-maximized')).toBe(false);
    await ask('window:minimize');
    expect(window.isMinimized()).toBe(true);
    // The text 'true' isn't a boolean, so it changes neither the fullscreen state nor the focus.
    await ask('window:set-fullscreen', 'true');
    expect([await ask('window:is-fullscreen'), window.isFocused()]).toEqual([false, false]);
    await ask('window:set-fullscreen', true);
    expect([await ask('window:is-fullscreen'), window.isFocused()]).toEqual([true, true]);
    await ask('window:close');
    expect(window.isDestroyed()).toBe(true);
  });

  test('do nothing without one', async () => {
    const { window, ask } = setUp();
    // Without a window the commands must not throw, and the two questions are answered with false
    // instead of undefined.
    window.destroy();
    for (const channel of ['window:minimize', 'window:maximize', 'window:close']) await ask(channel);
    await ask('window:set-fullscreen', true);
    expect([await ask('window:is-maximized'), await ask('window:is-fullscreen')]).toEqual([false, false]);
  });
});

// The columns are the key, what a read answers, and whether a write or delete takes effect.
// 'audio.monoOutput' can be read but not changed, and 'audio', which leads to it, can't be written
// either. 'auth.accessToken.part' is refused as a path through a held key.
test.each([
  ['songs.downloads', 'light', true],
  ['audio.monoOutput', true, false],
  ['auth.accessToken', undefined, false],
  ['auth.refreshToken', undefined, false],
  ['auth.accessTokenEnc', undefined, false],
  ['auth.refreshTokenEnc', undefined, false],
  ['auth.accessToken.part', undefined, false],
  ['auth', undefined, false],
  ['audio', undefined, false],
  ['', undefined, false],
  [7, undefined, false],
  [undefined, undefined, false],
])('the settings key %j', async (key, readable, writable) => {
  const { ask, stored } = setUp();
  // Copied first, because the delete and the set below change the map in place.
  const before = new Map(stored);
  expect(await ask('store:get', key)).toEqual(readable);
  await ask('store:delete', key);
  // For 'songs.downloads' the delete takes the 4 entries to 3, and the set then puts the key back
  // with the new value.
  expect(stored.size).toBe(writable ? before.size - 1 : before.size);
  await ask('store:set', key, 'written');
  expect([...stored.values()].includes('written')).toBe(writable);
  if (!writable) expect(stored).toEqual(before);
});

test('a line of either window reaches the log as it was sent; anything else is passed over', () => {
  const { shell, records } = setUp();
  // None of these is an object, so none leaves a record.
  for (const entry of ['text', null, undefined, 4]) shell.messages.send('controller', 'diag:log', entry);
  shell.messages.send('output', 'diag:log', { msg: 'x' });
  // The stack moves under extra, while the text '{}' stays text and isn't parsed.
  shell.messages.send('controller', 'diag:log', { level: 'warn', tag: 'a.b', msg: '{}', stack: 'at x' });
  expect(records).toEqual([
    { src: 'renderer', msg: 'x' },
    { src: 'renderer', level: 'warn', tag: 'a.b', msg: '{}', extra: { stack: 'at x' } },
  ]);
});

test('a logs folder that does not open says why', async () => {
  expect(await setUp().ask('diag:open-logs-folder')).toEqual({ success: true });
  // The port reports a failure through the text it resolves with, not by rejecting.
  const { ask, log } = setUp({ openPath: async () => 'no file manager' });
  expect(await ask('diag:open-logs-folder')).toEqual({ success: false, error: 'no file manager' });
  expect(log.lines).toEqual([
    { level: 'warn', name: 'diag.logs-folder.open-failed', payload: { reason: 'no file manager' } },
  ]);
});
