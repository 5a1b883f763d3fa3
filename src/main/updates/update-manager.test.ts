/*
 * Drives the real update manager and the real version list over ports held in memory: one settings
 * map, a fixed clock and a release client that only notes what it is asked. A test puts a list
 * online, calls `start` or `check`, and fires the client's events by hand through `happens`. It
 * then reads the pushed states, the steps in `asked`, the settings or the names of the log lines.
 */
import { expect, test } from 'vitest';
import type { UpdateState } from '../../shared/ipc/update';
import { createRecordingLog } from '../../shared/testing/recording-log';
import type { HttpAnswer } from '../utils/http';
import { createUpdateManager } from './update-manager';
import { createVersionList } from './version-list';

const published = (latest: string, minimum: string, more: object = {}) => ({
  platforms: {
    electron: { latest: { version: latest, releaseNotes: 'Songs start sooner.', ...more }, minimumVersion: minimum },
  },
});

/** Version 3.0.0 with a site that answers what `online` holds. */
function setUp(stored: Record<string, unknown> = {}) {
  // Both can be changed between two checks, as the ports read them at each call.
  const online = { list: null as unknown, isServiceActive: false };
  const settings = new Map(Object.entries(stored));
  const pushed: UpdateState[] = [];
  const asked: string[] = [];
  const log = createRecordingLog();
  const listeners = new Map<string, (argument: never) => void>();
  const store = {
    get: (key: string) => settings.get(key) ?? null,
    set: (key: string, value: unknown) => void settings.set(key, value),
    delete: (key: string) => void settings.delete(key),
  };
  const manager = createUpdateManager({
    currentVersion: '3.0.0',
    platform: 'linux',
    osVersion: '6.1',
    versions: createVersionList({
      async request(): Promise<HttpAnswer> {
        // Stands for a site out of reach: the version list turns the throw into null, and the
        // manager keeps the verdict it had.
        if (online.list === null) throw new Error('ENOTFOUND');
        return { statusCode: 200, headers: {}, body: JSON.stringify(online.list) };
      },
      address: 'https://site.test/updates.json',
      settings: store,
      log,
    }),
    releases: {
      configure: () => undefined,
      on: (event: string, listener: (argument: never) => void) => listeners.set(event, listener),
      check: async () => void asked.push('check'),
      download: async () => void asked.push('download'),
      quitAndInstall: () => void asked.push('install'),
    },
    feedUrl: 'https://site.test/releases',
    canUpdateInPlace: () => true,
    isServiceActive: () => online.isServiceActive,
    settings: store,
    push: (state) => pushed.push(state),
    now: () => 600_000,
    // The timer never fires, so the checks that run are the one within `start` and those a test
    // calls.
    every: () => () => undefined,
    log,
  });
  // Set before `start`, whose own check may already lock out.
  manager.onRequired(() => asked.push('lock out'));
  const happens = (event: string, argument: unknown) => listeners.get(event)?.(argument as never);
  const lines = () => log.lines.map(({ name }) => name);
  return { manager, online, settings, pushed, asked, happens, lines };
}

test('an update is fetched once, waits for the restart, and gives way to a newer one', async () => {
  const { manager, online, settings, pushed, asked, happens } = setUp();
  online.list = published('3.1.0', '1.0');
  // Before the start a check returns at once, so the list that is online isn't read yet.
  await manager.check();
  expect(manager.state().state).toBe('unknown');
  await manager.start();
  expect(manager.state()).toMatchObject({ state: 'update-available', latestVersion: '3.1.0' });
  happens('available', '3.1.0');
  // The version is already on its way, so this must not start a second download.
  happens('available', '3.1.0');
  happens('progress', 42.6);
  expect(pushed.at(-1)?.downloadProgress).toBe(43);
  // Nothing has been downloaded yet, so this is only logged; `asked` below holds a single install.
  manager.restartAndUpdate();
  happens('downloaded', '3.1.0');
  // The version that waits is announced again. Taking it for a new one would throw the finished
  // download away.
  happens('available', '3.1.0');
  expect(pushed.at(-1)).toMatchObject({ state: 'downloaded', updateDownloaded: true, downloadProgress: 100 });
  manager.restartAndUpdate();
  expect(asked).toEqual(['check', 'download', 'install']);
  expect(settings.get('update.pendingInstall')).toEqual({
    fromVersion: '3.0.0',
    toVersion: '3.1.0',
    startedAt: 600_000,
  });
  // The newer file replaces the one that waits, so the restart is no longer on offer while 3.2.0
  // is fetched.
  happens('available', '3.2.0');
  expect(manager.state()).toMatchObject({ updateDownloaded: false, downloadProgress: null });
});

test('a service is neither disturbed nor ended', async () => {
  const { manager, online, pushed, asked, happens } = setUp();
  await manager.start();
  online.list = published('3.1.0', '1.0');
  online.isServiceActive = true;
  // Nobody waits for this check, so it ends before the list is fetched and the state stays as the
  // failed first fetch left it.
  await manager.check();
  expect([manager.state().state, asked]).toEqual(['unknown', []]);
  happens('downloaded', '3.1.0');
  manager.restartAndUpdate();
  // The refused restart is told as an error, and the client is never asked to install.
  expect([asked, pushed.at(-1)?.lastError?.detail]).toEqual([[], 'A playlist is open.']);
});

test('a failure is told once, by what had been reached', async () => {
  const { manager, online, pushed, happens, lines } = setUp();
  online.list = published('3.1.0', '1.0');
  await manager.start();
  happens('available', '3.1.0');
  // No progress has come since the version was announced, so this counts as a download that could
  // not start.
  happens('error', new Error('The feed answered 404'));
  expect(pushed.at(-1)?.lastError).toEqual({
    message: 'Download could not start',
    detail: 'The feed answered 404',
    timestamp: 600_000,
  });
  await manager.check();
  expect(manager.state().lastError).toBeNull();
  // The failure cleared the version on its way, so the same one may be fetched again.
  happens('available', '3.1.0');
  happens('progress', 1);
  // With progress reported, the failure belongs to the running download. An empty message gives
  // way to a fixed text.
  happens('error', new Error(''));
  expect(manager.state().lastError).toMatchObject({
    message: 'Update download/install failed',
    detail: 'unknown error',
  });
  expect(lines().filter((name) => name === 'update.pipeline.failed')).toHaveLength(2);
});

test('a version that only an earlier launch was told to be too old is refused its requests, and no window is told', async () => {
  const { manager, online, pushed, asked } = setUp({ 'update.cachedManifest': published('4.0', '4.0') });
  await manager.start();
  // The cached list demands 4.0 and the site is silent: the state shown stays unknown, but
  // `isUpdateRequired` goes by the verdict itself.
  expect([pushed, asked, manager.state().state, manager.isUpdateRequired()]).toEqual([[], [], 'unknown', true]);
  // Nobody waits for it, until somebody does.
  await manager.check({ isAwaited: true });
  // An awaited check asks the feed even without a fresh list, on the strength of the cached
  // verdict.
  expect(asked).toEqual(['check']);

  // The minimum is now 3.0, which 3.0.0 meets, so the fresh answer lifts what the cache had said.
  online.list = published('4.0', '3.0');
  await manager.check();
  expect([pushed.at(-1)?.state, manager.isUpdateRequired()]).toEqual(['update-available', false]);
  expect(asked).not.toContain('lock out');
});

test('a version that has become too old is locked out, once until it is let in again', async () => {
  const { manager, online, asked, happens } = setUp();
  const lockouts = () => asked.filter((step) => step === 'lock out').length;
  online.list = published('4.0', '4.0');
  await manager.start();
  await manager.check();
  expect(lockouts()).toBe(1);
  happens('downloaded', '4.0');
  // A finished download doesn't hide that the version is too old: the state stays
  // `update-required` rather than `downloaded`.
  expect(manager.state()).toMatchObject({ state: 'update-required', updateDownloaded: true });
  // Being let in once resets the lock-out, so the next refusal counts as news again.
  online.list = published('4.0', '3.0');
  await manager.check();
  online.list = published('4.0', '4.0');
  await manager.check();
  expect(lockouts()).toBe(2);
});

test('what this system can not run is offered, and never fetched', async () => {
  const { manager, online, asked } = setUp();
  online.list = published('4.0', '3.0', { minimumOs: { linux: '7' } });
  await manager.start();
  expect(manager.state()).toMatchObject({ state: 'update-available', osFloor: { required: '7', running: '6.1' } });
  // 6.1 is below the floor of 7, so not even the feed is asked.
  expect(asked).toEqual([]);
});

test.each([
  [{ fromVersion: '3.0.0', toVersion: '3.1.0', startedAt: 0 }, 'failed', 'Update to 3.1.0 did not complete'],
  [{ fromVersion: '3.0.0' }, 'failed', 'Update did not complete'],
  [{ fromVersion: '2.9.0', toVersion: '3.0.0' }, 'succeeded', undefined],
  [{ fromVersion: '2.8.0', toVersion: '2.9.0' }, 'unclear', undefined],
])('the launch after the install %j has %s', async (pending, outcome, message) => {
  const { manager, settings, lines } = setUp({ 'update.pendingInstall': pending });
  await manager.start();
  // The last install is concluded before anything is fetched, so its line comes ahead of the
  // failed fetch in the log.
  expect(lines()[0]).toBe(`update.relaunch.${outcome}`);
  expect(settings.has('update.pendingInstall')).toBe(false);
  // The check within `start` spares this error, or it would be gone before anybody saw it; the
  // next check clears it.
  expect(manager.state().lastError?.message).toBe(message);
  await manager.check();
  expect(manager.state().lastError).toBeNull();
});

test('what is new waits for its notes and for a window that listens, and is told once', async () => {
  const { manager, online, settings, pushed } = setUp({ 'update.lastSeenVersion': '2.9.0' });
  await manager.start();
  expect(pushed.at(-1)?.whatsNew).toBeNull();
  online.list = published('3.0.0', '1.0');
  await manager.check();
  const whatsNew = { version: '3.0.0', releaseNotes: 'Songs start sooner.' };
  // The notes are pushed, but no window has asked for the state yet, so the version doesn't count
  // as seen.
  expect([pushed.at(-1)?.whatsNew, settings.get('update.lastSeenVersion')]).toEqual([whatsNew, '2.9.0']);
  // The answer is taken before the notes are marked as told, so this window still gets them.
  expect(manager.tellWindow().whatsNew).toEqual(whatsNew);
  expect([manager.state().whatsNew, settings.get('update.lastSeenVersion')]).toEqual([null, '3.0.0']);

  const listening = setUp({ 'update.lastSeenVersion': '2.9.0' });
  listening.online.list = published('3.0.0', '1.0');
  // A window that asks before there are notes must not use them up; from here on, a push counts as
  // told.
  listening.manager.tellWindow();
  await listening.manager.start();
  expect(listening.pushed.map((state) => state.whatsNew)).toEqual([whatsNew]);
  await listening.manager.check();
  expect(listening.pushed.at(-1)?.whatsNew).toBeNull();

  // With no version seen before, there is nothing to compare with: the running one is stored and
  // no notes are shown.
  const first = setUp();
  first.online.list = published('3.0.0', '1.0');
  await first.manager.start();
  expect([first.manager.state().whatsNew, first.settings.get('update.lastSeenVersion')]).toEqual([null, '3.0.0']);
});

test('a list that is none leaves the last one in force', async () => {
  const { manager, online, settings, lines } = setUp();
  online.list = published('3.1.0', '1.0');
  await manager.start();
  // An array is valid JSON but no list of versions, so it is refused before it could replace the
  // cached one.
  online.list = [];
  await manager.check();
  expect(manager.state().state).toBe('update-available');
  expect([settings.get('update.cachedManifest'), lines()]).toEqual([
    published('3.1.0', '1.0'),
    ['update.manifest.fetch-failed'],
  ]);
});
