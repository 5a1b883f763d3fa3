/*
 * Tests how a window follows its page and its native window: when it is first shown, how it learns
 * its bounds, and who has the keyboard after a crash. `openWindow` joins a real page and a real
 * window to a scripted browser window, whose protocol events the tests emit by hand and whose
 * commands land in `sent`. Time is faked, so the waits pass only when a test advances them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { BrowserWindow } from '../browser/browser';
import type { PageProtocolEvents } from '../browser/commands';
import { createEvents } from '../events';
import { createChannels } from '../messages/channels';
import { createPageLink } from '../messages/page-link';
import { createPushEncoder } from '../messages/push-encoder';
import { headlessWindows } from './native-windows';
import { createPage } from './page/page';
import { createWindow } from './window';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Throws, so that an error nobody expected isn't silently dropped.
 */
const report = (error: unknown) => {
  throw error;
};

function openWindow() {
  const link = createPageLink({
    role: 'output',
    channels: createChannels(report),
    own: new Map(),
    encodePush: createPushEncoder(),
    report,
  });
  const page = createPage({
    origin: 'http://page.localhost',
    link,
    learnWord: () => undefined,
    hasPage: async () => true,
    askAhead: () => undefined,
    leadTo: () => undefined,
    toggleDevTools: async () => undefined,
    report,
  });
  const bounds = { x: 0, y: 0, width: 800, height: 600 };
  const window = createWindow({
    id: 1,
    options: { title: 'Output', role: 'output', bridge: '', backgroundColor: '#000000' },
    bounds,
    page,
    setPageTitle: () => undefined,
    destroy: () => undefined,
    report,
  });
  const protocol = createEvents<{ [Name in keyof PageProtocolEvents]: [PageProtocolEvents[Name]] }>(report);
  const sent: string[] = [];
  // Records only the method's name and succeeds at once, with an empty answer.
  async function send(method: string) {
    sent.push(method);
    return {} as never;
  }
  const real: BrowserWindow = {
    session: { ...protocol, send, target: { targetId: '1', type: 'page', url: '' } },
    getBounds: async () => ({ left: 0, top: 0, width: 800, height: 600, windowState: 'normal' }),
    setBounds: async () => undefined,
  };
  return { window, page, protocol, real, sent };
}

test.each([
  ['has loaded', undefined],
  ['could not be reached', 'http://page.localhost/output.html'],
])('a page that never paints is shown once it %s, however long that takes', async (_, unreachableUrl) => {
  const { window, page, protocol, real } = openWindow();
  // The load may reject when the page is unreachable; only the window's visibility matters here.
  const loaded = page.load('output.html').catch(() => undefined);
  page.attach(real);
  await window.attach(
    real,
    await headlessWindows.take(1, { backgroundColor: '#000000', focusable: true, skipTaskbar: false }),
  );
  // Far beyond the 1500 ms after which an unpainted page is shown, to prove that this wait doesn't
  // begin before loading has ended.
  await vi.advanceTimersByTimeAsync(20_000);
  expect(window.isVisible()).toBe(false);

  // Spreading `undefined` adds nothing, so the first case has no `unreachableUrl` at all.
  protocol.emit('Page.frameNavigated', { frame: { url: '', ...(unreachableUrl && { unreachableUrl }) } });
  protocol.emit('Page.loadEventFired', {});
  await loaded;
  // Now the 1500 ms do count, from the end of loading, and 2000 ms cover them.
  await vi.advanceTimersByTimeAsync(2000);
  expect(window.isVisible()).toBe(true);
});

test('a window that was moved is known to be there also where the browser learns of it late', async () => {
  const { window, real } = openWindow();
  const native = await headlessWindows.take(1, { backgroundColor: '#000000', focusable: true, skipTaskbar: false });
  let change = (): void => undefined;
  // Keeps the window's listener, so that the test can report a native change itself.
  await window.attach(real, { ...native, onChange: (listener) => (change = listener) });
  await vi.advanceTimersByTimeAsync(5000);
  const found = await real.getBounds();
  // The browser goes on answering `left: 0` for 500 ms after the change is reported. A single read
  // made at once would miss the move to 1920.
  setTimeout(() => (real.getBounds = async () => ({ ...found, left: 1920 })), 500);
  change();
  await vi.advanceTimersByTimeAsync(2000);
  expect(window.getBounds().x).toBe(1920);
});

test('a page that comes back after a crash has the keyboard again, if its window had it', async () => {
  const { window, page, protocol, real, sent } = openWindow();
  page.attach(real);
  await window.attach(
    real,
    await headlessWindows.take(1, { backgroundColor: '#000000', focusable: true, skipTaskbar: false }),
  );
  const isGivenBack = (hadIt: boolean) => {
    // Emptied in place, as the same array is returned each time; each result must be checked
    // before the next call.
    sent.length = 0;
    window.setFocused(hadIt);
    page.crash('crashed', 1);
    protocol.emit('Page.frameNavigated', { frame: { url: '' } });
    // Loads twice, because the keyboard is to be given back once for a crash, not again with every
    // later load.
    for (let loads = 0; loads < 2; loads += 1) protocol.emit('Page.loadEventFired', {});
    return sent;
  };
  expect(isGivenBack(false)).toEqual([]);
  expect(isGivenBack(true)).toEqual(['Page.bringToFront']);
});
