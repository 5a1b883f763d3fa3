/*
 * Drives the controller window and its link policy against a fake shell, without a real browser.
 * Each test calls `open`, which builds a window with recording ports, then emits window or page
 * events or asks the page's policies about an address. The outcome is read from the shell's calls,
 * from `told`, which gathers what the ports received in order, and from the log. Loading starts in
 * a promise callback, so a test that depends on it has to wait first.
 */
import { describe, expect, test, vi } from 'vitest';
import { createFakeShell } from '../../../desktop/testing/fake-shell';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { createMainWindow } from './controller-window';
import { inAppUrls } from './link-policy';

/**
 * Has no slash at its end: the policy appends one before it compares the start of an address.
 */
const pagesOrigin = 'http://player.localhost';

function open({ pageExists = true, loadFails = false, comesBack = false, answering = Promise.resolve() } = {}) {
  const shell = createFakeShell();
  const log = createRecordingLog();
  const told: unknown[] = [];
  const window = createMainWindow({
    createWindow(options) {
      const made = shell.windows.create({ ...options, role: 'controller', bridge: 'controller.js' });
      // Replaced before the window is handed over, since the page is loaded through this same
      // object later.
      if (loadFails) made.page.load = () => Promise.reject(new Error('no page'));
      return made;
    },
    title: 'Player',
    tenantConfigArgument: 'e30=',
    page: 'index.html',
    answering,
    pageExists: () => pageExists,
    pagesOrigin,
    isInAppUrl: inAppUrls({ pagesOrigin, isPackaged: true }),
    // Recorded before the first wait, so a test can look at `told` right after the policy answers.
    openExternal: async (url) => void told.push(url),
    push: (channel, payload) => told.push([channel, payload]),
    popupMenu: (_, template) => told.push(template.length),
    openDevTools: false,
    comesBack,
    markWindowShown: () => told.push('shown'),
    log,
  });
  const did = (method: string) => shell.calls.filter(([name]) => name === method).length;
  // Leaves out events, because opening a window always logs `shell.window.created`.
  const warnings = () => log.lines.filter(({ level }) => level !== 'event').map(({ name, payload }) => [name, payload]);
  return { shell, window, told, did, warnings };
}

test('opens hidden, with the brand for its page, and is shown once when ready', async () => {
  const { window, did, told } = open();
  expect(window.options).toMatchObject({
    bounds: { width: 1400, height: 900 },
    minWidth: 1000,
    minHeight: 700,
    show: false,
    title: 'Player',
    backgroundColor: '#1a1a1a',
    startArguments: ['--qx-tenant-config=e30='],
  });
  // Even a promise that is already settled runs its callback later, so nothing is loaded yet; the
  // wait below lets it run.
  expect(window.page.shown).toBeNull();
  await Promise.resolve();
  expect(window.page.shown?.page).toBe('index.html');
  expect(did('window1.show')).toBe(0);
  window.emit('ready-to-show');
  // A failure after the window was shown is still logged, but neither shows it again nor tells the
  // port twice.
  window.page.emit('load-failed', { errorCode: -2, errorDescription: 'late' });
  expect([did('window1.show'), told]).toEqual([1, ['shown']]);
});

test('comes back after a crash with the service on it, which may be before the room', () => {
  // Has to come before `load-finished`, which starts the 400 ms wait. Real timers return at the
  // end because other tests wait with `setImmediate`.
  vi.useFakeTimers();
  const { window, did } = open({ comesBack: true });
  window.emit('ready-to-show');
  vi.runAllTimers();
  expect(did('window1.show')).toBe(0);
  window.page.emit('load-finished');
  vi.runAllTimers();
  expect(did('window1.show')).toBe(1);
  vi.useRealTimers();
});

test.each([
  ['the page file is missing', { pageExists: false }, 'shell.window.page-missing', { pagePath: 'index.html' }],
  ['the page does not load', { loadFails: true }, 'shell.window.load-failed', { reason: 'no page' }],
])('is shown even when %s', async (_, trouble, name, payload) => {
  const { did, warnings } = open(trouble);
  // Lets the whole chain of promises finish: the answer, the load and the showing that follows it.
  await new Promise(setImmediate);
  expect(did('window1.show')).toBe(1);
  expect(warnings()).toEqual([[name, payload]]);
});

test('a window closed while its page loads is no failure', async () => {
  const { window, warnings } = open({ loadFails: true });
  // Closed before the load has even begun; its rejection then finds a destroyed window and is
  // dropped unlogged.
  window.close();
  await new Promise(setImmediate);
  expect(warnings()).toEqual([]);
});

test('is shown when its page fails on the way, and the log says why', () => {
  const { window, did, warnings } = open();
  const failure = { errorCode: -2, errorDescription: 'no answer' };
  window.page.emit('load-failed', failure);
  expect(did('window1.show')).toBe(1);
  expect(warnings()).toEqual([['shell.window.load-failed', failure]]);
});

test('a launch whose modules fail leaves it hidden', async () => {
  const { window, did } = open({ answering: Promise.reject(new Error('no module')) });
  await new Promise(setImmediate);
  expect([window.page.shown, did('window1.show')]).toEqual([null, 0]);
});

test('keeps the brand title whatever the page calls itself', () => {
  const { window, shell } = open();
  window.emit('page-title-updated', 'Page');
  expect(shell.calls.filter(([name]) => name === 'window1.setTitle')).toEqual([['window1.setTitle', 'Player']]);
});

test('tells the page of full screen, and the log of a page in trouble', () => {
  const { window, told, warnings } = open();
  window.setFullScreen(true);
  window.setFullScreen(false);
  window.page.emit('gone', { reason: 'crashed', exitCode: 5 });
  window.emit('unresponsive');
  window.destroy();
  // Comes after the window is destroyed, so no third message may be pushed.
  window.emit('leave-full-screen');
  expect(told).toEqual([
    ['window:fullscreen-changed', true],
    ['window:fullscreen-changed', false],
  ]);
  expect(warnings()).toEqual([
    ['shell.renderer.crashed', { reason: 'crashed', exitCode: 5 }],
    ['shell.renderer.unresponsive', {}],
  ]);
});

test('both chords toggle the developer tools', () => {
  const { window, did } = open();
  const press = (keys: object) =>
    window.page.emit('before-input-event', {
      type: 'keyDown',
      key: 'I',
      control: false,
      shift: false,
      alt: false,
      meta: false,
      ...keys,
    });
  press({ control: true, shift: true });
  press({ meta: true, alt: true, key: 'i' });
  // From here on each press misses one condition: shift, then the key going down, then the letter
  // I.
  press({ control: true });
  press({ control: true, shift: true, type: 'keyUp' });
  press({ control: true, shift: true, key: 'j' });
  expect(did('page1.toggleDevTools')).toBe(2);
});

test('a right-click has a menu only where there is something to offer', () => {
  const { window, told } = open();
  // All flags are on, yet without a selection or an editable field they bring no menu.
  const editFlags = { canCut: true, canCopy: true, canPaste: true, canSelectAll: true };
  const click = { isEditable: false, selectionText: '', misspelledWord: '', suggestions: [], editFlags };
  window.page.emit('context-menu', click);
  expect(told).toEqual([]);
  window.page.emit('context-menu', { ...click, selectionText: 'word' });
  expect(told).toEqual([1]);
});

// Each row gives an address, its fate as a new window and its fate as a navigation. `outside`
// means handed to the system, `stays` means allowed, and anything else is the scheme logged with
// the refusal, null where there is none.
describe('links', () => {
  const outside = 'outside';
  test.each([
    ['https://example.org/a', outside, outside],
    ['mailto:help@example.org', outside, outside],
    ['http://player.localhost/index.html#/store', 'http:', 'stays'],
    ['blob:http://player.localhost/a', 'blob:', 'blob:'],
    ['http://localhost:5173/', outside, outside],
    ['about:blank', 'about:', 'stays'],
    ['about:crash', 'about:', 'about:'],
    ['devtools://devtools/bundled/inspector.html', 'devtools:', 'devtools:'],
    ['file:///etc/passwd', 'file:', 'file:'],
    ['ftp://example.org', 'ftp:', 'ftp:'],
    ['no scheme', null, null],
  ])('%s', (url, asNewWindow, asNavigation) => {
    const { window, told, warnings } = open();
    expect(window.page.mayOpen(url)).toBe(false);
    // Empties the list, so that the navigation below is judged by its own entries alone.
    expect(told.splice(0)).toEqual(asNewWindow === outside ? [url] : []);
    expect(window.page.mayNavigate(url)).toBe(asNavigation === 'stays');
    expect(told).toEqual(asNavigation === outside ? [url] : []);
    const denials = { 'shell.window-open.denied': asNewWindow, 'shell.will-navigate.denied': asNavigation };
    expect(warnings()).toEqual(
      Object.entries(denials).flatMap(([name, scheme]) =>
        scheme === outside || scheme === 'stays' ? [] : [[name, { scheme }]],
      ),
    );
  });

  test('another local page may take the place of the application only while developing', () => {
    const addresses = [
      'http://localhost:5173/',
      'http://127.0.0.1/',
      'https://[::1]:8080/',
      'ftp://localhost/',
      'http://localhost.example.org/',
    ];
    // The port doesn't matter, but the scheme has to be http or https and the host has to match
    // whole: `localhost.example.org` only begins like a local one.
    expect(addresses.map(inAppUrls({ pagesOrigin, isPackaged: false }))).toEqual([true, true, true, false, false]);
    expect(addresses.map(inAppUrls({ pagesOrigin, isPackaged: true }))).not.toContain(true);
  });
});
