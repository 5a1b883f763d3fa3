/*
 * Runs `createBrowser` against a fake process that speaks the DevTools protocol over two streams:
 * commands come in on one, answers and events go out on the other. The fake reads `opensPages` and
 * `holdsPages` anew for each page, so a test can change them while it runs. What the browser was
 * asked is kept in `said`, by method name.
 */
import { PassThrough } from 'node:stream';
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createBrowser, type OpenRequest } from './browser';
import type { BrowserProcess } from './launch';
import { createDevTools } from './pipe';

/**
 * Thrown inside a `catch` handler, the error becomes an unhandled rejection, which Vitest reports
 * as a failure.
 */
const fail = (error: unknown) => {
  throw error;
};

/** A browser that opens whatever it is asked to, and ends only when the test says so. */
function openFakeBrowser() {
  const commands = new PassThrough();
  const answers = new PassThrough();
  const said: string[] = [];
  let opened = 0;
  let end: (ended: { exitCode: number }) => void = () => undefined;
  const tell = (message: object) => answers.write(`${JSON.stringify(message)}\0`);

  // The ids count together: the second page is `page2` in `session2`, and closing relies on that
  // to get from one to the other.
  function openPage() {
    if (!fake.opensPages) return;
    opened += 1;
    const targetInfo = { targetId: `page${opened}`, type: 'page', url: 'http://app/' };
    const params = { sessionId: `session${opened}`, targetInfo, waitingForDebugger: fake.holdsPages };
    tell({ method: 'Target.attachedToTarget', params });
  }

  commands.on('data', (data) => {
    // Expects exactly one command in each chunk, as each write to the stream gives one.
    const { id, method, params } = JSON.parse(String(data).replace('\0', ''));
    // A first window comes with the start, which sends `Target.setAutoAttach`; a later one is
    // opened by a script in a page that is there, through `Runtime.evaluate`.
    if (method === 'Target.setAutoAttach' || method === 'Runtime.evaluate') openPage();
    said.push(method);
    tell({ id, result: method === 'Page.getNavigationHistory' ? fake.history : {} });
    if (method !== 'Target.closeTarget') return;
    tell({ method: 'Target.detachedFromTarget', params: { sessionId: params.targetId.replace('page', 'session') } });
    tell({ method: 'Target.targetDestroyed', params });
  });
  const running: BrowserProcess = {
    pid: 1,
    devTools: createDevTools(commands, answers, fail),
    ended: new Promise((resolve) => {
      end = resolve;
    }),
    // Does nothing, so the process outlives its last window until a test calls `fake.end`.
    end: async () => undefined,
  };
  const cookie = { name: 'proof', value: '1' };
  const browser = createBrowser({ origin: 'http://app', cookie, launch: async () => running, report: fail });
  const history = { currentIndex: 0, entries: [{ url: 'http://app/' }] };
  const fake = { browser, opensPages: true, holdsPages: true, history, said, tell, end: () => end({ exitCode: 0 }) };
  return fake;
}

const request = (onClosed: () => void = () => undefined): OpenRequest => ({
  address: 'http://app/',
  script: () => '',
  bounds: { x: 0, y: 0, width: 1, height: 1 },
  onProcess: () => undefined,
  onCrash: () => undefined,
  onClosed,
});

test('a closed window leaves nothing behind in a browser that runs on', async () => {
  setFlagsFromString('--expose-gc');
  const collectGarbage = runInNewContext('gc');
  const { browser } = openFakeBrowser();
  // This window stays open throughout, so closing the others never leaves the browser without one,
  // which would make it end.
  await browser.open(request());

  // A function of its own, so that no variable of the test still holds the request once it has
  // returned.
  async function openAndClose() {
    let isOpen = true;
    const asked = request(() => {
      isOpen = false;
    });
    browser.close(await browser.open(asked));
    await vi.waitFor(() => expect(isOpen).toBe(false));
    return new WeakRef(asked);
  }
  const windows = [await openAndClose(), await openAndClose(), await openAndClose()];
  // The queue's last promise keeps the window it resolved to, and with it the request; one more
  // step takes its place.
  await browser.open(request());
  await vi.waitFor(() => {
    collectGarbage();
    expect(windows.filter((window) => window.deref())).toEqual([]);
  });
});

test('a browser that ends in place of opening a page holds nobody up', async () => {
  const fake = openFakeBrowser();
  await fake.browser.open(request());
  fake.opensPages = false;
  const opened = fake.browser.openForeign('http://other/');
  fake.end();
  // The wait is the check: no page ever comes, so only the null that the browser's end hands over
  // can settle it.
  await opened;
});

test('a page that came before its script is loaded again, and no other', async () => {
  // Only `setTimeout` is faked, since the turns below need the real `setImmediate`.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const early = openFakeBrowser();
  const timely = openFakeBrowser();
  for (const fake of [early, timely]) {
    fake.holdsPages = false;
    await fake.browser.open(request());
  }
  const frame = { url: 'http://app/' };
  timely.tell({ method: 'Page.frameNavigated', sessionId: 'session1', params: { frame } });
  // The event has to get through the stream before the clock moves, or `timely` would look as if
  // it had no document.
  await new Promise(setImmediate);
  vi.advanceTimersByTime(5000);
  // The reload follows only after the history has been asked for and answered, which takes some
  // turns of the event loop.
  for (let turn = 0; turn < 5; turn += 1) await new Promise(setImmediate);
  expect(early.said).toContain('Page.reload');
  expect(timely.said).not.toContain('Page.reload');
});
