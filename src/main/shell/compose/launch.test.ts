/*
 * Runs the whole launch against a fake desktop shell, with real files, real logs and a real SQLite
 * database in a temporary profile. A test calls setUp, which starts the launch at once, then lets
 * the shell become ready and awaits the launch before it acts as a window, the system or the user
 * would. Results are read from what can be seen outside: calls recorded by the shell, open
 * windows, pushed messages, log files and the database. The profile is new for each test, so a
 * second setUp within one test is a second start on the same data.
 */
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { createFakeShell } from '../../../desktop/testing/fake-shell';
import { contract, reports } from '../../../shared/ipc';
import { NEW_DB_FILENAME, PROFILE_SETTINGS_FILENAME } from '../../../shared/profile-names';
import { bundlePaths } from '../../bundle-paths';
import { PRODUCT } from '../../product';
import type { Host, LaunchInput } from './application/ground';
import { composeLaunch } from './launch';

/**
 * Four levels up from this folder: shell, main, src, and then the root that holds both src and
 * dist.
 */
const root = join(import.meta.dirname, '../../../..');
let profile = '';
// The launch loads most of the application late: on a busy machine, its first time outlasts a test.
beforeAll(() => import('./after-ready'), 60_000);
beforeEach(() => {
  // The system adds random characters to the name, so runs side by side do not share a profile.
  profile = mkdtempSync(join(tmpdir(), 'launch-'));
});
afterEach(() => rmSync(profile, { recursive: true }));

/**
 * The four process fields are picked out by name; whatever else is given goes to composeLaunch
 * last and replaces the defaults there. The launch is already under way when this returns, and
 * most tests must call becomeReady before they await it.
 */
function setUp({
  platform = 'linux',
  argv = ['node', '/app/entry.js'],
  env = {},
  ...input
}: Partial<Host['process']> & Partial<LaunchInput> = {}) {
  const shell = createFakeShell({ isPackaged: false });
  const process = {
    platform,
    argv,
    execPath: '/bin/node',
    env: { CORVANE_USER_DATA: profile, ...env },
    pid: 4,
    on: vi.fn(),
  };
  const launched = composeLaunch({
    shell,
    host: { process, console: { ...console } },
    paths: { ...bundlePaths(join(root, 'dist/main')), pages: join(root, 'src/renderer/ui') },
    product: PRODUCT,
    ...input,
  });
  // Names without arguments, in the order of the calls.
  const called = () => shell.calls.map(([name]) => name);
  // Reads the files anew at each call, so lines written since the last look are included. It
  // throws if the launch has made no log folder.
  const logLines = () =>
    readdirSync(join(profile, 'logs')).flatMap((file) =>
      readFileSync(join(profile, 'logs', file), 'utf8')
        .trim()
        .split('\n')
        .map((line) => JSON.parse(line)),
    );
  return { shell, launched, called, logLines };
}

test('names the profile and takes the lock before anything may wait, and opens the window when it is ready', async () => {
  const { shell, launched, called, logLines } = setUp();
  const order = ['app.setPath', 'app.setName', 'app.appendSwitch', 'app.requestSingleInstanceLock'];
  // Keeps the first appearance of each name, since a call may be repeated: setPath, setName,
  // setPath counts as setPath, setName.
  expect(called().filter((name, index, all) => order.includes(name) && all.indexOf(name) === index)).toEqual(order);
  // The first path asked for fixes the profile's folder.
  expect(called().indexOf('app.getPath')).toBeGreaterThan(called().indexOf('app.setName'));
  // Everything up to here happened without waiting, before the shell was ready.
  expect(shell.windows.all()).toEqual([]);

  shell.app.becomeReady();
  await launched;
  const [window] = shell.windows.all();
  expect(window?.options).toMatchObject({ title: 'Lumaret Player', role: 'controller' });
  expect(shell.menus.applicationMenu.map(({ label }) => label)).toContain('File');
  // Any warning or error in a plain start fails the test, whatever its text.
  expect(logLines().filter(({ level }) => level !== 'event')).toEqual([]);
  expect(logLines().at(-1)).toMatchObject({ msg: 'shell.bootstrap.ready', extra: { environment: 'production' } });
});

// The second answer of the keychain goes to the auth manager, whose sealing and rehydrating are
// then skipped. The window must open all the same.
test('a sign-in that can not be taken up is told, and the launch goes on', async () => {
  const { shell, launched, logLines } = setUp();
  // The first answer is the one that the launch itself waits for.
  vi.spyOn(shell.secrets, 'ready').mockResolvedValueOnce().mockRejectedValueOnce(new Error('The keychain has gone'));
  shell.app.becomeReady();
  await launched;
  const failure = { level: 'error', msg: 'shell.after-ready.failed', extra: { reason: 'The keychain has gone' } };
  expect(logLines()).toContainEqual(expect.objectContaining(failure));
  expect(shell.windows.all()).toHaveLength(1);
});

test('a start without a network tells once that there is no new list of service music', async () => {
  const { shell, launched, logLines } = setUp();
  // Set before the shell is ready, so that requests made from then on fail.
  shell.network.answer = () => Promise.reject(new Error('ENOTFOUND'));
  shell.app.becomeReady();
  await launched;
  const failure = { level: 'warn', msg: 'service-music.feed.load-failed', extra: { reason: 'ENOTFOUND' } };
  const told = () => logLines().filter(({ msg }) => msg === failure.msg);
  // The launch does not wait for the feed, so the line may come later. Comparing the whole list
  // also fails if it was told twice.
  await vi.waitFor(() => expect(told()).toEqual([expect.objectContaining(failure)]));
});

test('pushes, links and channels reach the window that is open now', async () => {
  const { shell, launched } = setUp();
  shell.app.becomeReady();
  await launched;
  shell.windows.all()[0]?.close();
  // On Linux the last window takes the application with it; the fake shell merely records the
  // quit, so the test can go on.
  expect(shell.calls.at(-1)).toEqual(['app.quit']);
  // With no window open the channel still answers, with false, and does not fail.
  await expect(shell.messages.invoke('controller', 'window:is-maximized')).resolves.toBe(false);

  const link = 'razudurizeror://activate?code=1';
  // A second start passes its arguments to the first one. The link is found among them, a new
  // window is opened, and the link is pushed to that one.
  shell.app.emit('second-instance', ['player', link]);
  const [window] = shell.windows.all();
  expect(window?.id).toBe(2);
  expect(window?.page.pushes).toEqual([{ channel: 'deep-link', payload: link }]);
  await shell.messages.invoke('controller', 'window:maximize');
  // The channel was claimed while the first window was open, yet it acts on the second.
  expect(window?.isMaximized()).toBe(true);
});

test('every message that a window can send is answered, each by one module', async () => {
  const { shell, launched, logLines } = setUp();
  const { messages } = shell;
  // The spies are in place before the shell is ready, and so before the modules claim their
  // channels.
  const claims = [vi.spyOn(messages, 'handle'), vi.spyOn(messages, 'on'), vi.spyOn(messages, 'handleSync')];
  shell.app.becomeReady();
  await launched;
  const claimed = claims.flatMap(({ mock }) => mock.calls.map(([channel]) => channel));
  const rows = [...Object.values(contract).flatMap((namespace) => Object.values(namespace)), ...Object.values(reports)];
  // Sorted lists are compared with their duplicates, so a channel that is missing, unknown or
  // claimed twice makes them differ.
  expect(claimed.sort()).toEqual(rows.map(({ channel }) => channel).sort());
  expect(logLines().filter(({ msg }) => msg === 'composition.ipc.duplicates')).toEqual([]);
});

test.each([
  [undefined, ['en-US', 'en-GB']],
  [{ id: 'c', countryCode: 'GB' }, ['en-GB']],
  [{ id: 'c', countryCode: 'NZ' }, ['en-US']],
])('with the customer %j, words are right in %j', (customer, languages) => {
  // For the undefined customer, JSON leaves the key out, and the file holds an empty object.
  writeFileSync(join(profile, PROFILE_SETTINGS_FILENAME), JSON.stringify({ customer }));
  // Read without waiting for the launch: the languages are set in its first, synchronous part.
  // Without a customer both kinds of English are accepted; GB gets its own, and NZ falls to the
  // American one.
  expect(setUp().shell.spelling.languages()).toEqual(languages);
});

test('only their owner reads a new profile and its database', async () => {
  // Not created here: the launch has to make the folder itself, with the right mode.
  const folder = join(profile, 'new');
  const { shell, launched } = setUp({ env: { CORVANE_USER_DATA: folder } });
  shell.app.becomeReady();
  await launched;
  // The mask drops the bits for the kind of file: an ordinary file of mode 100600 gives "600".
  const modeOf = (path: string) => (statSync(path).mode & 0o777).toString(8);
  expect([modeOf(folder), modeOf(join(folder, NEW_DB_FILENAME))]).toEqual(['700', '600']);
  shell.app.quit();
});

test('plays the downloads that the database holds, from the start on', async () => {
  const { shell, launched } = setUp();
  shell.app.becomeReady();
  await launched;
  // A second connection writes while the application has its own open, so the rows appear after
  // the start.
  const sqlite = new Database(join(profile, NEW_DB_FILENAME));
  sqlite.exec(`INSERT INTO files (file_id, product_id, status, local_path, extension) VALUES
    ('film', 'p', 'completed', '/downloads/film', 'mp4'), ('coming', 'p', 'downloading', '/downloads/coming', 'mp4')`);
  sqlite.close();
  const ask = (fileId: string) => shell.media.request({ url: `qxmedia://play/${fileId}`, headers: {} });
  // The fake shell answers with the path as the body, which shows which file would be played.
  expect(await ask('film')).toMatchObject({ status: 200, body: Buffer.from('/downloads/film') });
  // A file that is still downloading is treated like one that is unknown.
  expect([(await ask('coming')).status, (await ask('unknown')).status]).toEqual([404, 404]);

  shell.app.quit();
  // The refusal shows two things: the quit has closed the database, and each request asks it
  // afresh.
  await expect(ask('film')).rejects.toThrow('The database connection is not open');
});

test('stores the playlists that a window makes', async () => {
  const { shell, launched, logLines } = setUp();
  shell.app.becomeReady();
  await launched;
  const ask = (channel: string, ...args: unknown[]) => shell.messages.invoke('controller', channel, ...args);
  await ask('pl:create', { title: 'Sunday' });
  // The round trip through JSON turns the untyped answer into plain data from which the id can be
  // taken.
  const [{ id }] = JSON.parse(JSON.stringify(await ask('pl:get-all')));
  await ask('pl:add-background-slide', { playlistId: id, data: { color: '#102030', title: 'Welcome' } });
  expect(await ask('pl:get-with-slides', id)).toMatchObject({
    title: 'Sunday',
    slides: [{ custom_title: 'Welcome', transition: null }],
  });
  // No file "x" was ever downloaded, so the slide is refused with a reason that the window can
  // recognise.
  await expect(ask('pl:add-song-slide', { playlistId: id, fileId: 'x' })).rejects.toThrow('not-downloaded');
  expect(logLines().filter(({ msg }) => msg === 'composition.ipc.duplicates')).toEqual([]);
});

test('a quit ends what plays, and then closes the database', async () => {
  const { shell, launched, logLines } = setUp();
  shell.app.becomeReady();
  await launched;
  const item = { fileId: 'film', mediaUrl: 'file:///film.mp4', mediaType: 'video' };
  expect(await shell.messages.invoke('controller', 'playback:start-single', { item })).toEqual({ success: true });
  shell.app.quit();
  // Playback is asked for after the quit and still answers: its state is gone, while the channel
  // remains.
  expect(await shell.messages.invoke('controller', 'playback:get-state')).toBeNull();
  const asked = shell.media.request({ url: 'qxmedia://play/film', headers: {} });
  await expect(asked).rejects.toThrow('The database connection is not open');
  // If playback had ended after the database was closed, a failed write could show up here.
  expect(logLines().filter(({ msg }) => msg.startsWith('shell.quit'))).toEqual([]);
});

test('what plays on its own waits for no other program that holds the database', async () => {
  const { shell, launched } = setUp();
  shell.app.becomeReady();
  await launched;
  const ask = (channel: string, ...args: unknown[]) => shell.messages.invoke('controller', channel, ...args);
  const other = new Database(join(profile, NEW_DB_FILENAME));
  // As a backup does that reads it: nothing can be written meanwhile.
  other.exec('BEGIN; SELECT * FROM files');
  // Measures the start, the refused save and the stop together, so that a long wait in any of them
  // shows.
  const beganMs = performance.now();
  const item = { fileId: 'film', mediaUrl: 'file:///film.mp4', mediaType: 'video' };
  expect(await ask('playback:start-single', { item, context: 'downloads_view' })).toEqual({ success: true });
  // This save has to write, and it is refused while the other connection reads; starting and
  // stopping in the downloads view must get by without.
  await expect(ask('playback-position:save', 'p', null, 'film', 60, 3600)).rejects.toThrow('locked');
  await ask('playback:stop');
  expect(performance.now() - beganMs).toBeLessThan(2000);
  other.close();
  // The same call succeeds once the other connection has closed and its transaction has ended.
  expect(await ask('playback-position:save', 'p', null, 'film', 60, 3600)).toEqual({ success: true });
  shell.app.quit();
});

// On macOS, because there the application goes on after its window has closed and can open
// another.
test('the service ends with the controller window, also with one that was opened again', async () => {
  const { shell, launched } = setUp({ platform: 'darwin' });
  shell.app.becomeReady();
  await launched;
  const item = { fileId: 'film', mediaUrl: 'file:///film.mp4', mediaType: 'video' };
  // The second round works with the window that `activate` opened at the end of the first. It
  // fails if the listeners for closing were attached to the first window alone.
  for (const _ of ['first', 'second']) {
    const [window] = shell.windows.all();
    await shell.messages.invoke('controller', 'playback:start-single', { item, context: 'downloads_view' });
    // The push must arrive at the page of the window that is open in this round.
    expect(window?.page.pushes).toContainEqual({ channel: 'files:used', payload: { fileId: 'film' } });
    window?.close();
    expect(await shell.messages.invoke('controller', 'playback:get-state')).toBeNull();
    shell.app.emit('activate');
  }
});

test('a service outlives its browser, which starts again with the controls where they were', async () => {
  const { shell, launched, called } = setUp();
  shell.app.becomeReady();
  await launched;
  const controls = () => shell.windows.all().filter(({ options }) => options.role === 'controller');
  // Imitates the loss of the whole browser: each window is told that its page has gone and is then
  // destroyed, whatever its role.
  const crash = (exitCode: number | null) => {
    const lost = shell.windows.all();
    for (const window of lost) {
      window.page.emit('gone', { reason: 'browser-gone', exitCode });
      window.destroy();
    }
  };
  const place = { x: 7, y: 8, width: 1200, height: 800 };
  controls()[0]?.setBounds(place);
  controls()[0]?.maximize();
  const item = { fileId: 'film', mediaUrl: 'file:///film.mp4', mediaType: 'video' };
  await shell.messages.invoke('controller', 'playback:start-single', { item });
  crash(null);
  // Checked without waiting: the new controls are there as soon as the crash has been handled,
  // with the old place and size.
  expect(controls().map((window) => [window.getBounds(), window.isMaximized()])).toEqual([[place, true]]);
  // The page itself loads later, so this has to be waited for.
  await vi.waitFor(() => expect(controls()[0]?.page.shown?.page).toBe('index.html'));
  expect(await shell.messages.invoke('controller', 'playback:get-state')).toMatchObject({ isPlaying: true });
  expect(called()).not.toContain('app.quit');

  // At once again, so it would do so for ever.
  crash(null);
  // No third set of controls is opened: the second loss follows too closely on the first, the
  // application ends with a message, and playback ends too.
  expect(controls()).toEqual([]);
  expect(shell.calls).toContainEqual(['app.endWith', expect.stringContaining('crashed twice')]);
  expect(await shell.messages.invoke('controller', 'playback:get-state')).toBeNull();
});

test('controls whose page has crashed are loaded again, and a service goes on meanwhile', async () => {
  const { shell, launched, called } = setUp();
  shell.app.becomeReady();
  await launched;
  const item = { fileId: 'film', mediaUrl: 'file:///film.mp4', mediaType: 'video' };
  await shell.messages.invoke('controller', 'playback:start-single', { item });
  const page = shell.windows.all().find(({ options }) => options.role === 'controller')?.page;
  // One page is lost here and not the browser: the window stays, and its page is loaded again in
  // place.
  page?.emit('gone', { reason: 'crashed', exitCode: 5 });
  await vi.waitFor(() => expect(page?.isCrashed()).toBe(false));
  expect(await shell.messages.invoke('controller', 'playback:get-state')).toMatchObject({ isPlaying: true });

  // At once again: it is given time, but not given up.
  vi.useFakeTimers();
  page?.emit('gone', { reason: 'crashed', exitCode: 5 });
  await vi.advanceTimersByTimeAsync(5000);
  expect(page?.isCrashed()).toBe(true);
  // After 5 seconds the page is still down, after 15 it is back: the pause lies between the two.
  await vi.advanceTimersByTimeAsync(10_000);
  expect(page?.isCrashed()).toBe(false);
  // The tests that follow wait in real time again.
  vi.useRealTimers();
  expect(called()).not.toContain('app.endWith');
});

test('the menu acts on the window that is there, and knows the brand', async () => {
  const { shell, launched } = setUp({ platform: 'darwin' });
  shell.app.becomeReady();
  await launched;
  // Looks through the entries of each top-level menu. A label that is not found does nothing, and
  // the expectation after it fails.
  const choose = (label: string) =>
    shell.menus.applicationMenu
      .flatMap(({ submenu = [] }) => submenu)
      .find((item) => item.label === label)
      ?.click?.();
  choose('Visit Website');
  expect(shell.calls).toContainEqual(['system.openExternal', 'https://go.lumaret.example/website']);
  choose('Close Window');
  shell.app.emit('activate');
  // The menu was installed before this second window existed; the command works because it looks
  // up the current window when it is chosen.
  choose('Close Window');
  expect(shell.windows.all()).toEqual([]);
});

test('on macOS the application outlives its last window', async () => {
  const { shell, launched, called } = setUp({ platform: 'darwin' });
  shell.app.becomeReady();
  await launched;
  // The same step as on Linux, where it leads to a quit.
  shell.windows.all()[0]?.close();
  expect(called()).not.toContain('app.quit');
  shell.app.emit('activate');
  expect(shell.windows.all()).toHaveLength(1);
});

// The installer starts the application with such an argument for its own purposes. The launch
// settles without the shell becoming ready, and its single call is the quit: no name, no lock, no
// folder.
test("an installer's launch leaves no trace", async () => {
  const { called, launched } = setUp({ platform: 'win32', argv: ['player.exe', '--squirrel-obsolete'] });
  await launched;
  expect(called()).toEqual(['app.quit']);
  expect(existsSync(join(profile, 'logs'))).toBe(false);
});

// The launch rejects before the shell is ready; the message names the path, so that a wrong
// setting can be found.
test('a brand configuration that is not there ends the launch', async () => {
  const { launched } = setUp({ env: { CORVANE_TENANT_CONFIG: '/no/such/brand.json' } });
  await expect(launched).rejects.toThrow('tenant config not found: /no/such/brand.json');
});

test('a database that can not be used ends the launch with a message, and stays as it is', async () => {
  const database = join(profile, NEW_DB_FILENAME);
  // 1200 bytes of text without the header of an SQLite file, so opening it as a database fails.
  writeFileSync(database, 'no database '.repeat(100));
  const { shell, launched } = setUp();
  shell.dialogs.response = 1;
  shell.app.becomeReady();
  await launched;
  const message = 'Lumaret Player could not prepare your content for this version';
  expect(shell.calls).toContainEqual(['dialogs.showMessageBox', expect.objectContaining({ message })]);
  expect(shell.calls.at(-1)).toEqual(['app.endWith', "The database can't be used", { isTold: true }]);
  // A window may have been created by then, but it must be neither visible nor showing a page.
  expect(shell.windows.all().filter((window) => window.isVisible() || window.page.shown)).toEqual([]);
  // The file may be all that is left of the user's data, so it must be neither replaced nor
  // emptied.
  expect(readFileSync(database, 'utf8')).toBe('no database '.repeat(100));
});

test('columns that can not be added are told, and the launch goes on', async () => {
  // A first, ordinary start makes a complete database for the second to find.
  const first = setUp();
  first.shell.app.becomeReady();
  await first.launched;
  const sqlite = new Database(join(profile, NEW_DB_FILENAME));
  // SQLite can not add a column to a view, so a view by the table's name makes that step fail
  // while the database can still be opened.
  sqlite.exec('DROP TABLE access; CREATE VIEW access AS SELECT 1 AS one');
  sqlite.close();

  const { shell, launched } = setUp();
  shell.dialogs.response = 1;
  shell.app.becomeReady();
  await launched;
  const message = 'Lumaret Player could not finish setting itself up on this computer';
  expect(shell.calls).toContainEqual(['dialogs.showMessageBox', expect.objectContaining({ message })]);
  // Unlike a database that can not be opened, this leaves the application usable: the user is
  // told, and the window opens.
  expect(shell.windows.all()).toHaveLength(1);
});
