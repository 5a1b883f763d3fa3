/*
 * Checks how the application starts, quits and chooses its folders, without real windows or a real
 * process. `start` hands it ports that write into one list of calls, and the tests compare that
 * list, so the order of steps counts as much as the steps themselves. Time is moved on by waiting
 * for a turn of the event loop or, where a page holds its window, by fake timers.
 */
import { setImmediate as nextTurn } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import { type ApplicationOptions, createApplication } from './application';
import { createFolders } from './folders';

/**
 * Ports given by a test replace those below, and a replaced port no longer writes into `calls`
 * unless the test does so itself.
 */
function start(ports: Partial<ApplicationOptions> = {}) {
  const calls: string[] = [];
  const app = createApplication({
    name: 'player',
    version: '1.0.0',
    isPackaged: true,
    appPath: '/opt/player',
    // A made-up environment, so the paths don't depend on the computer that runs the tests.
    folders: (name) => createFolders({ HOME: '/home/me' }, name),
    requestLock: () => true,
    registerScheme: () => true,
    program: ['node', 'main.js'],
    args: ['link'],
    prepare: async () => calls.push('prepare'),
    // `push` answers the new length, which is above 0, so this reports that the windows did close.
    closeWindows: async () => calls.push('close windows') > 0,
    destroyWindows: () => void calls.push('destroy windows'),
    focusWindow: () => undefined,
    onQuit: () => calls.push('last step'),
    graphics: { status: () => ({}), info: async () => ({}) },
    fail: (reason) => calls.push(`fail ${reason}`),
    // Without a successor the text is trimmed to `end`; with one, its command line follows.
    end: (successor) => calls.push(`end ${successor()?.join(' ') ?? ''}`.trim()),
    report: (error) => calls.push(String(error)),
    ...ports,
  });
  // Added in the same turn as the creation, early enough even for an end before the application is
  // ready.
  for (const event of ['before-quit', 'will-quit'] as const) app.on(event, () => calls.push(event));
  return { app, calls };
}

test('is ready after the first turn, and takes switches only until then', async () => {
  const { app, calls } = start();
  app.appendSwitch('mute-audio');
  // Lets waiting promises go on but doesn't finish the turn, so the application must not be ready
  // yet.
  await Promise.resolve();
  expect([app.isReady(), calls]).toEqual([false, []]);
  await app.whenReady();
  expect([app.isReady(), calls]).toEqual([true, ['prepare']]);
  expect(() => app.appendSwitch('late')).toThrow('before the application is ready');
  expect(app.switches).toEqual(['--mute-audio']);
});

test('quits once, in order, with its successor', async () => {
  const { app, calls } = start();
  await app.whenReady();
  app.relaunch({ args: ['--again'] });
  app.quit();
  app.quit();
  // The quit is already under way: the text arrives through `report`, without the `fail` in front,
  // and begins no second quit.
  app.endWith('too late');
  await nextTurn();
  expect(calls).toEqual([
    'prepare',
    'before-quit',
    'close windows',
    'too late',
    'will-quit',
    'last step',
    'end node main.js --again',
  ]);
});

test('a page that holds its window calls the quit off, but only for seconds where nobody waits for it', async () => {
  let isHeld = true;
  const { app, calls } = start({
    closeWindows: async () => !isHeld,
    // Destroying the windows is what releases the hold, so the later `end` shows that they were
    // destroyed.
    destroyWindows: () => {
      isHeld = false;
    },
  });
  await app.whenReady();
  // Only from here on, so that the start still runs on real turns.
  vi.useFakeTimers();
  app.quit();
  expect(app.isQuitting()).toBe(true);
  await vi.advanceTimersByTimeAsync(60_000);
  // The last call is still `before-quit`: the quit was called off before `will-quit`.
  expect([app.isQuitting(), calls.at(-1)]).toEqual([false, 'before-quit']);
  app.quitSoon();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(calls.at(-1)).toBe('end');
  vi.useRealTimers();
});

test('an end in the first turn begins nothing', async () => {
  const { app, calls } = start();
  app.endWith('no brand');
  await nextTurn();
  // `prepare` is missing from the list, yet the closing steps all run.
  expect(calls).toEqual(['fail no brand', 'before-quit', 'close windows', 'will-quit', 'last step', 'end']);
});

test('ends in order when what it needs is missing', async () => {
  const { calls } = start({ prepare: () => Promise.reject(new Error('no display')) });
  await nextTurn();
  await nextTurn();
  expect([calls[0], calls.at(-1)]).toEqual(['fail Error: no display', 'end']);
});

test('the first look at the profile fixes it, a look at the common folder does not', () => {
  const { app } = start();
  expect(app.getPath('appData')).toBe('/home/me/.config');
  // Still takes effect, because the common folder asked for above doesn't contain the name.
  app.setName('Player');
  expect(app.getPath('logs')).toBe('/home/me/.config/Player/logs');
  // Comes too late: the look at `logs` has fixed the profile under `Player`. An explicit `setPath`
  // still moves it.
  app.setName('Something else');
  expect(app.getPath('userData')).toBe('/home/me/.config/Player');
  app.setPath('userData', '/media/stick');
  expect(app.getPath('userData')).toBe('/media/stick');
});
