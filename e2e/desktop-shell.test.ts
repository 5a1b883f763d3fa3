/*
 * Tests the desktop shell with a small application built for it, driven through its real browser.
 * Most tests share one running application, whose main process keeps a list of events; they ask
 * for that list through the page and wait until the expected event is in it. Because the list
 * grows across tests, an exact comparison also shows that something happened no more often than it
 * should. Tests that end, kill or starve an application launch their own. The shared folder holds
 * the files they make and is removed only after the application has stopped.
 */
import { once } from 'node:events';
import { mkdtempSync, rmSync, truncateSync, writeFileSync } from 'node:fs';
import { request } from 'node:http';
import { type AddressInfo, connect, createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { pathToFileURL } from 'node:url';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, describe, expect, onTestFinished, test, vi } from 'vitest';
import type { DesktopBridge } from '../src/desktop/page/bridge-types';
import type { Display, WindowOptions } from '../src/desktop/types';
import { buildShellFixture } from './support/application/build-shell-fixture';
import { type LaunchedApplication, launchApplication } from './support/application/launch-application';
import {
  commandLinesWith,
  killBrowserProcess,
  killNetworkProcess,
  networkApart,
} from './support/application/processes';

/**
 * Exists for the types alone: it lets functions that run inside the page use window.test. In this
 * module itself there is no such object.
 */
declare const window: Window & { readonly test: DesktopBridge };

let entry: string;
let application: LaunchedApplication;
let page: Page;
let files: string;

beforeAll(async () => {
  files = mkdtempSync(join(tmpdir(), 'shell-files-'));
  // Built once; the launches further down start the same fixture.
  entry = await buildShellFixture('desktop-shell');
  // A desktop without a login screen often has no other locale.
  application = await launchApplication({ entry, environment: { LC_ALL: 'C' } });
  page = await application.page('index.html');
});

afterAll(async () => {
  await application.stop();
  rmSync(files, { recursive: true, force: true });
});

/** Asks the application's main process, as its page. */
const ask = (channel: string, ...args: unknown[]) =>
  page.evaluate(([name, given]) => window.test.invoke(name, ...given), [channel, args] as const);

/**
 * Polls the list until at least one event of that name is in it, and answers all of them since the
 * start, each as an array with the name first.
 */
const heard = (name: string) =>
  vi.waitFor(async () => {
    const events = (await ask('events')) as unknown[][];
    const found = events.filter(([event]) => event === name);
    expect(found).not.toEqual([]);
    return found;
  });

describe('messages', () => {
  test('carry every value both ways', async () => {
    // The values are compared inside the page, so that only texts and booleans travel on to the
    // test. Otherwise the line between test and page could alter them a second time.
    const { same, asSeen } = await page.evaluate(async () => {
      const value = [
        Infinity,
        -Infinity,
        NaN,
        -0,
        [undefined, null],
        { empty: null, gone: undefined },
        new Uint8Array([1, 255]),
      ];
      const answer = (await window.test.invoke('echo', value)) as { value: unknown[]; asSeen: string };
      const [, , , zero, list, record, bytes] = answer.value;
      // JSON writes undefined as null, so the list's first entry is also looked at by itself.
      // Minus zero needs Object.is, because === takes it for zero.
      return {
        asSeen: answer.asSeen,
        same: [
          answer.value.slice(0, 3).map(String).join(),
          Object.is(zero, -0),
          JSON.stringify(list) === '[null,null]' && (list as unknown[])[0] === undefined,
          JSON.stringify(record),
          bytes instanceof Uint8Array && bytes.join(),
        ],
      };
    });
    expect(same).toEqual(['Infinity,-Infinity,NaN', true, true, '{"empty":null}', '1,255']);
    // The text from the other side shows that the undefined property was dropped on the way, which
    // the JSON above couldn't tell.
    expect(asSeen.replace(/\s+/g, ' ')).toBe(
      '[ Infinity, -Infinity, NaN, -0, [ undefined, null ], { empty: null }, Uint8Array(2) [ 1, 255 ] ]',
    );
  });

  test('arrive in the order they were sent, also before a question that waits', async () => {
    const notes = await page.evaluate(() => {
      // Nothing is awaited in between, so all 500 are on their way when the waiting question is
      // put. If it overtook any of them, they would be missing from the answer.
      for (let note = 0; note < 500; note += 1) window.test.send('note', note);
      return window.test.sendSync('notes');
    });
    expect(notes).toEqual(Array.from({ length: 500 }, (_, note) => note));
  });

  test('a push keeps its place before the answer', async () => {
    const order = await page.evaluate(async () => {
      const got: unknown[] = [];
      window.test.on('counted', (payload) => got.push((payload as { index: number }).index));
      await window.test.invoke('push-often', 300);
      // Returned as soon as the answer is there, with no further wait: a push that came after the
      // answer would be missing.
      return got;
    });
    expect(order).toEqual(Array.from({ length: 300 }, (_, index) => index));
  });

  test('a failing handler and a foreign channel reject the call', async () => {
    await expect(ask('fail')).rejects.toThrow('This always fails');
    await expect(ask('only-for-others')).rejects.toThrow('No handler for only-for-others');
  });
});

describe('media', () => {
  // 314,572,800 bytes, which at 192,000 bytes a second make about 1638 seconds of sound. The jump
  // to second 1000 further down lies well within them.
  const size = 300 * 1024 * 1024;
  let sound: string;

  beforeAll(() => {
    // Silence: the header of a sound file, and nothing but zeros after it.
    sound = join(files, 'long sound #1.wav');
    writeFileSync(sound, waveHeader(size));
    // Lengthens the file from its 44 bytes of header to the full size; the system fills the rest
    // with zeros.
    truncateSync(sound, size);
  });

  test('is read in ranges, and refused beyond its end', async () => {
    // encodeURI leaves the # alone, and everything after it would count as a fragment and not be
    // asked for. The file's name has one for this reason.
    const address = `testmedia://${encodeURI(sound).replace('#', '%23')}`;
    const answers = await page.evaluate(
      async ([url, length]) => {
        const read = async (range: string) => {
          const answer = await fetch(url, { headers: { range } });
          return [answer.status, answer.headers.get('content-range'), (await answer.arrayBuffer()).byteLength];
        };
        // The last ten bytes with an open end, the first four, and a range that starts just past
        // the last byte. The last valid position is length - 1, so the third has to be refused.
        return [await read(`bytes=${length - 10}-`), await read('bytes=0-3'), await read(`bytes=${length}-`)];
      },
      [address, size] as const,
    );
    expect(answers).toEqual([
      [206, `bytes ${size - 10}-${size - 1}/${size}`, 10],
      [206, `bytes 0-3/${size}`, 4],
      [416, `bytes */${size}`, 0],
    ]);
  });

  test('plays and seeks in more players at once than the browser has connections', async () => {
    const times = await page.evaluate(async (url) => {
      // Chromium opens no more than six HTTP/1.1 connections to a host, so twelve players can't
      // each keep one.
      const players = Array.from({ length: 12 }, () => new Audio(url));
      for (const player of players) {
        player.currentTime = 1000;
        await player.play();
      }
      await new Promise((resolve) => setTimeout(resolve, 500));
      // The same connections carry everything else.
      const answer = await fetch('/index.html');
      const at = players.map((player) => player.currentTime);
      for (const player of players) player.src = '';
      // The slowest player decides: all twelve must have moved on from second 1000 in that half
      // second.
      return [answer.status, Math.min(...at) > 1000, players[0]?.src];
    }, pathToFileURL(sound).href);
    expect(times.slice(0, 2)).toEqual([200, true]);
  });

  test('is seen where a style names it', async () => {
    const picture = join(files, 'ground #1.png');
    // These bytes are no picture. Only the status of the answer is looked at, so nothing has to be
    // drawn.
    writeFileSync(picture, 'pixels');
    const ground = `#fff url("${pathToFileURL(picture).href}") center / cover`;
    const status = await page.evaluate(async (value) => {
      const { style } = document.body;
      // The address goes through a custom property, and the style refers to it only by var().
      style.setProperty('--ground', value);
      style.background = 'var(--ground)';
      const read = await new Promise<PerformanceEntry | undefined>((resolve) => {
        const isGround = ({ name }: PerformanceEntry) => name.includes('ground');
        // The browser applies the style only after this code has given way, so an observer set up
        // in the same turn doesn't miss the request.
        const watch = new PerformanceObserver((list) => {
          const ground = list.getEntries().find(isGround);
          if (ground) resolve(ground);
        });
        watch.observe({ type: 'resource' });
        // Resolves with nothing after five seconds, so that a request that isn't made fails the
        // comparison and doesn't hang the test.
        setTimeout(resolve, 5000);
      });
      style.background = '';
      return read && 'responseStatus' in read && read.responseStatus;
    }, ground);
    expect(status).toBe(200);
  });

  test('of a file address is only what is seen or heard', async () => {
    const note = join(files, 'note.html');
    writeFileSync(note, 'private');
    const status = (url: string) => page.evaluate(async (address) => (await fetch(address)).status, url);
    // The note does exist, so 403 is a refusal of its kind. The picture is of a kind that may be
    // fetched, and gets 404 because it isn't there.
    expect(await status(pathToFileURL(note).href)).toBe(403);
    expect(await status(pathToFileURL(join(files, 'missing.png')).href)).toBe(404);
  });
});

test('a page may share memory with its threads', async () => {
  const read = await page.evaluate(() => {
    // Browsers offer this constructor only to pages that are isolated from other origins, and only
    // such pages may pass the memory to a worker.
    const memory = new SharedArrayBuffer(1);
    new Uint8Array(memory).fill(7);
    const thread = new Worker('data:text/javascript,onmessage = ({ data }) => postMessage(new Uint8Array(data)[0])');
    // The listener is in place before the memory is sent, so the answer can't be missed.
    const answer = new Promise((resolve) => {
      thread.onmessage = ({ data }) => resolve(data);
    });
    thread.postMessage(memory);
    return answer;
  });
  expect(read).toBe(7);
});

const host = 'shell-test.localhost';
const portOf = ({ profile }: LaunchedApplication) => /127\.0\.0\.1:(\d+)/.exec(commandLinesWith(profile).join())?.[1];

test('answers nobody but its own pages', async () => {
  const [cookie] = await page.context().cookies();
  const own = { host, cookie: `${cookie?.name}=${cookie?.value}` };
  const port = portOf(application);
  // Uses Node's own request, because a page may not set host, cookie or origin by itself, and
  // because a path such as /../main.js goes out here as it is written.
  const statusOf = (headers: Record<string, string>, path = '/index.html') =>
    new Promise((resolve, reject) => {
      request({ port, path, headers }, ({ statusCode }) => resolve(statusCode))
        .on('error', reject)
        .end();
    });
  expect(await statusOf(own)).toBe(200);
  // Each of the following takes the request that was just answered and spoils a single thing: no
  // cookie, another host, a foreign origin.
  expect(await statusOf({ host: own.host })).toBe(403);
  expect(await statusOf({ ...own, host: 'elsewhere.example' })).toBe(403);
  expect(await statusOf({ ...own, origin: 'http://elsewhere.example' })).toBe(403);
  expect(await statusOf(own, '/../main.js')).toBe(404);
  const upgrade = {
    connection: 'upgrade',
    upgrade: 'websocket',
    'sec-websocket-version': '13',
    'sec-websocket-key': 'x',
  };
  // Host and cookie are right this time; what is wrong is the name of the window.
  expect(await statusOf({ ...own, ...upgrade }, '/~socket?window=guessed')).toBe(403);
  // The cookie used above exists, but scripts in the page don't get to see it.
  expect(await page.evaluate(() => document.cookie)).toBe('');
});

test('strangers can neither end it nor fill its log, and hear nothing from its pages', async () => {
  const port = Number(portOf(application));
  // The log already has lines in it. Only what comes after this point is compared at the end.
  const said = application.log.length;
  const upgrade = 'connection: upgrade\r\nupgrade: websocket\r\n';
  // An address of two slashes, and an upgrade without a cookie, fifty times each. The line break
  // added when writing ends the headers, so that both are complete requests.
  for (const request of [`GET // HTTP/1.1\r\nhost: ${host}\r\n`, `GET / HTTP/1.1\r\nhost: ${host}\r\n${upgrade}`]) {
    for (let count = 0; count < 50; count += 1) {
      const socket = connect(port, '127.0.0.1');
      await once(socket, 'connect');
      await new Promise((written) => socket.write(`${request}\r\n`, written));
      // Resets the connection where a normal end would close it, so the server may meet an error
      // while it is still answering.
      socket.resetAndDestroy();
    }
  }

  const heard: unknown[] = [];
  // A plain listener that notes every byte it gets. It is reached under the application's own host
  // name on another port, and cookies don't tell ports apart, so the browser would send them
  // along.
  const stranger = createServer((socket) => void socket.on('data', (data) => heard.push(String(data))));
  await new Promise<void>((listening) => stranger.listen(0, '127.0.0.1', listening));
  const { port: elsewhere } = stranger.address() as AddressInfo;
  const reached = page.evaluate(
    (address) => fetch(address, { mode: 'no-cors', credentials: 'include' }),
    `http://${host}:${elsewhere}`,
  );
  await expect(reached).rejects.toThrow('Failed to fetch');
  stranger.close();
  // The failed fetch alone wouldn't prove this: a request can arrive and still be reported to the
  // page as failed.
  expect(heard).toEqual([]);
  expect(application.log.slice(said)).toEqual([]);
});

test('an odd address for the messages ends nothing', async () => {
  // Waits for the close event, which comes however the connection ends. The question afterwards
  // shows that the main process still answers.
  await page.evaluate(
    (address) => new Promise((closed) => new WebSocket(address).addEventListener('close', closed)),
    `ws://${host}//`,
  );
  expect(await ask('events')).toEqual(expect.any(Array));
});

describe('windows', () => {
  const openWindow = (options: Partial<WindowOptions>, name: string) => ask('open', options, name) as Promise<number>;

  test('fill the second display, with the rights of their own role', async () => {
    const [, second] = (await ask('displays')) as Display[];
    const id = await openWindow({ role: 'other', fullscreen: true, bounds: second?.bounds ?? {} }, 'output.html');
    const output = await application.page('output.html');
    // Polled, because the window takes a moment to reach its size. It starts at 1920, where the
    // second display begins, and fills its 1280 by 720.
    await vi.waitFor(async () => {
      expect(await output.evaluate(() => [screenX, innerWidth, innerHeight])).toEqual([1920, 1280, 720]);
    });
    expect(await heard('enter-full-screen')).toEqual([['enter-full-screen', id]]);
    // The mirror image of the first page's rights: that one may call echo but not this channel,
    // and here it is the other way round.
    expect(await output.evaluate(() => window.test.invoke('only-for-others'))).toBe('secret');
    await expect(output.evaluate(() => window.test.invoke('echo', 1))).rejects.toThrow('No handler for echo');

    const session = await output.context().newCDPSession(output);
    // A crashed page doesn't answer any more.
    void session.send('Page.crash').catch(() => undefined);
    expect(await heard('gone')).toEqual([['gone', id, 'crashed']]);
    expect(await heard('load-finished')).toContainEqual(['load-finished', id]);
    // Sent through the first page, as the crashed one can't ask for anything any more.
    await ask('window', id, 'close');
    expect(await heard('closed')).toEqual([['closed', id]]);
  });

  test('keep the title that the application gave', async () => {
    await page.evaluate(() => {
      document.title = 'Another';
    });
    await vi.waitFor(async () => expect(await page.title()).toBe('Test window'));
  });

  test('ask before they open another or leave', async () => {
    await page.evaluate(() => open('https://example.com/new'));
    await page.getByRole('link').click();
    expect(await heard('wants to open')).toEqual([['wants to open', 'https://example.com/new']]);
    expect(await heard('wants to go to')).toEqual([['wants to go to', 'https://example.com/']]);
    // Both attempts were only reported to the application; the page itself has stayed where it
    // was.
    expect(page.url()).toBe('http://shell-test.localhost/index.html');
  });

  test("tell of keys, which do nothing of the browser's own", async () => {
    const before = page.context().pages().length;
    // In an ordinary browser these keys open a new window. Here the key is reported and the number
    // of pages stays the same.
    await page.keyboard.press('Control+n');
    expect(await heard('key')).toContainEqual(['key', 'n']);
    expect(page.context().pages()).toHaveLength(before);
  });

  test('tell what was clicked for a menu', async () => {
    // The text is selected first, because the menu is to tell of the selection, and a right click
    // on selected text keeps it.
    await page.locator('textarea').selectText();
    await page.locator('textarea').click({ button: 'right' });
    const [[, menu] = []] = await heard('context-menu');
    const editFlags = { canCut: true, canCopy: true, canPaste: true, canSelectAll: true };
    expect(menu).toMatchObject({ isEditable: true, selectionText: 'helo world', editFlags });
  });

  test('follow displays that come and go', async () => {
    const session = await page.context().newCDPSession(page);
    // Placed at 3200, right behind the two displays that are 1920 and 1280 wide. The event also
    // tells the number of displays, now three.
    const { screenInfo } = await session.send('Emulation.addScreen', { left: 3200, top: 0, width: 800, height: 600 });
    expect(await heard('display added')).toContainEqual(['display added', 3200, 3]);
    // Takes it away again, which is tested as well and leaves later tests with two displays.
    await session.send('Emulation.removeScreen', { screenId: screenInfo.id });
    expect(await heard('display removed')).toEqual([['display removed', 3200, 2]]);
  });
});

test('pages know the paths of chosen and dropped files when they hear of them', async () => {
  const chosen = join(files, 'chosen.txt');
  // The name has a letter outside ASCII, which has to survive although this application runs in
  // the C locale.
  const dropped = join(files, 'fällt.txt');
  for (const file of [chosen, dropped]) writeFileSync(file, 'text');
  await page.evaluate(() => {
    const paths: string[] = [];
    const note = (list: FileList | null | undefined) => {
      // The path is asked for inside the event, at the moment the page gets the file.
      for (const file of list ?? []) paths.push(window.test.pathForFile(file));
    };
    Object.assign(window, { paths });
    document
      .querySelector('input')
      ?.addEventListener('change', ({ target }) => note((target as HTMLInputElement).files));
    const place = document.querySelector('#drop');
    // Without this the browser doesn't count the place as a target, and no drop event follows.
    place?.addEventListener('dragover', (event) => event.preventDefault());
    place?.addEventListener('drop', (event) => note((event as DragEvent).dataTransfer?.files));
  });

  const session = await page.context().newCDPSession(page);
  const { root } = await session.send('DOM.getDocument');
  const { nodeId } = await session.send('DOM.querySelector', { nodeId: root.nodeId, selector: 'input' });
  await session.send('DOM.setFileInputFiles', { nodeId, files: [chosen] });
  const place = await page.locator('#drop').boundingBox();
  const data = { items: [], files: [dropped], dragOperationsMask: 1 };
  // The same three steps as in a drag by hand. Five pixels from the corner is inside the target.
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const) {
    await session.send('Input.dispatchDragEvent', { type, x: (place?.x ?? 0) + 5, y: (place?.y ?? 0) + 5, data });
  }
  await vi.waitFor(async () => {
    expect(await page.evaluate(() => Reflect.get(window, 'paths'))).toEqual([chosen, dropped]);
  });
});

test('text is dropped into a field, and what is dropped elsewhere never replaces the page', async () => {
  const session = await page.context().newCDPSession(page);
  const stray = join(files, 'stray.html');
  writeFileSync(stray, 'stray');
  // Drops either data or files onto the element that the selector names. An element without a box
  // counts as lying at 0, 0.
  const drop = async (place: string, items: { mimeType: string; data: string }[], dropped: string[] = []) => {
    const { x = 0, y = 0 } = (await page.locator(place).boundingBox()) ?? {};
    const data = { items, files: dropped, dragOperationsMask: 1 };
    for (const type of ['dragEnter', 'dragOver', 'drop'] as const) {
      await session.send('Input.dispatchDragEvent', { type, x: x + 5, y: y + 5, data });
    }
  };
  await drop('textarea', [{ mimeType: 'text/plain', data: 'dropped ' }]);
  await vi.waitFor(async () => expect(await page.locator('textarea').inputValue()).toContain('dropped '));
  await drop('header', [{ mimeType: 'text/uri-list', data: 'http://shell-test.localhost/output.html' }]);
  await drop('header', [], [stray]);
  // There is no event to wait for when nothing is to happen, so a wrong navigation gets half a
  // second to show itself.
  await pause(500);
  expect(page.url()).toBe('http://shell-test.localhost/index.html');
});

test('tells each time when the process for the graphics card has gone, and outlives all of them', async () => {
  const gone = ['child-process-gone', { type: 'GPU', reason: 'killed', exitCode: 9 }];
  for (let times = 1; times <= 7; times += 1) {
    // Tried again while it throws, as after each round a new process first has to start.
    await vi.waitFor(() => killBrowserProcess(page, 'GPU'), 5000);
    // The list holds all rounds so far: in the third it must have exactly three equal entries, so
    // one that is lost or told twice is noticed.
    await vi.waitFor(async () => expect(await heard('child-process-gone')).toEqual(Array(times).fill(gone)), 5000);
  }
});

test('a window that opens while another still waits for its page gets its own, and gets it again', async () => {
  const pair = await launchApplication({ entry, arguments: ['--after-another'] });
  onTestFinished(pair.stop);
  const opened = await pair.page('index.html');
  // Loading once isn't enough: the page has to be served to the same window a second time.
  expect((await opened.reload())?.status()).toBe(200);
});

test('a browser that loses its network gets its pages back', async () => {
  const losing = await launchApplication({ entry, environment: networkApart });
  onTestFinished(losing.stop);
  const lost = await losing.page('index.html');
  // A mark that lives only as long as this document. When it is gone, the page has really been
  // loaded anew.
  await lost.evaluate(() => Object.assign(window, { isFirst: true }));
  killNetworkProcess(losing.profile);
  // While the page is being replaced, asking it may throw; waitFor then tries again, for up to ten
  // seconds. The echo shows that messages get through again too.
  await vi.waitFor(async () => {
    const answer = await lost.evaluate(async () => ['isFirst' in window, await window.test.invoke('echo', 1)]);
    expect(answer).toEqual([false, expect.objectContaining({ value: 1 })]);
  }, 10_000);
});

// The programs are given as functions because this table is read before beforeAll has run, when
// the folder for the files isn't there yet.
test.each([
  ['ends at once', () => brokenBrowser(), ['The browser ended before it opened a window', 'FATAL: out of order']],
  ['is missing', () => '/nowhere', ['/nowhere, which is not a program']],
])('the operator is told of a browser that %s, and the launch has failed', async (_what, program, reasons) => {
  const answers = join(files, 'answers.json');
  // The box shows itself by refusing this.
  writeFileSync(answers, JSON.stringify({ "can't go on": 'No button' }));
  const environment = { DESKTOP_BROWSER: program(), DESKTOP_DIALOG_ANSWERS: answers };
  const failing = await launchApplication({ entry, environment });
  expect(await failing.ended()).toBe(1);
  // The last text stems from the prepared answer, which names a button that the box doesn't have.
  // It proves that the operator was really shown the box.
  for (const reason of [...reasons, 'has no button "No button"']) expect(failing.log.join()).toContain(reason);
  await failing.stop();
});

function brokenBrowser(): string {
  const program = join(files, 'broken-browser');
  // Writes its complaint to the error output and fails. The mode makes the script executable, so
  // that it can be started like a browser.
  writeFileSync(program, '#!/bin/sh\necho "FATAL: out of order" >&2\nexit 1\n', { mode: 0o755 });
  return program;
}

test('a second start hands over its arguments and ends', async () => {
  // The shared profile is what makes this a second start; with one of its own it would run side by
  // side.
  const second = await launchApplication({ entry, profile: application.profile, arguments: ['link://somewhere'] });
  expect(await second.ended()).toBe(0);
  const [[, commandLine] = []] = await heard('second-instance');
  expect((commandLine as string[]).at(-1)).toBe('link://somewhere');
});

test('a second start that meets one that hangs says so, and has failed', async () => {
  // Stopped like this the process still exists and holds its place, but can't answer.
  application.process.kill('SIGSTOP');
  // Registered at once, so that the application goes on even if an expectation fails; later tests
  // and the final stop need it.
  onTestFinished(() => void application.process.kill('SIGCONT'));
  const second = await launchApplication({ entry, profile: application.profile });
  expect(await second.ended()).toBe(1);
  expect(second.log.join()).toContain("already running, but doesn't answer");
});

test('a successor finds the lock free', async () => {
  const first = await launchApplication({ entry });
  const asking = await first.page('index.html');
  await asking.evaluate(() => window.test.send('relaunch'));
  await first.ended();
  // The line comes from the successor, yet is read in the first one's log, so it may turn up after
  // the first has ended.
  await vi.waitFor(() => expect(first.log).toContain('successor has the lock'), 5000);
  await first.stop();
});

test('a start while the one before still quits opens the application again', async () => {
  const first = await launchApplication({ entry });
  // A page that is busy holds up the quitting, which leaves time for the second start to fall into
  // it.
  await hang(await first.page('index.html'));
  first.process.kill('SIGTERM');
  await vi.waitFor(() => expect(first.log).toContain('before-quit'), 5000);
  // However long the second one takes to start, the first is still there.
  first.process.kill('SIGSTOP');
  const second = await launchApplication({ entry, profile: first.profile, arguments: ['--successor'] });
  // The second finds the lock taken while the first is frozen. Only then may the first go on, or
  // it could be gone before it was met.
  await vi.waitFor(() => expect(second.log).toContain('successor lacks the lock'), 30_000);
  first.process.kill('SIGCONT');
  await second.ended();
  // Read from the first one's log: it is the first that starts the application again after it has
  // let go of the lock.
  await vi.waitFor(() => expect(first.log).toContain('successor has the lock'), 10_000);
  await first.stop();
});

test('goes on when nobody reads its output any more', async () => {
  const alone = await launchApplication({ entry });
  const asking = await alone.page('index.html');
  // With the reading ends closed, whatever the application writes from now on fails with an error,
  // which must not end it.
  alone.process.stdout?.destroy();
  alone.process.stderr?.destroy();
  // Each is reported.
  await asking.evaluate(() => {
    for (let count = 0; count < 10; count += 1) window.test.send('a channel without a listener');
  });
  expect(await asking.evaluate(() => window.test.invoke('events'))).toEqual(expect.any(Array));
  await alone.stop();
  // Ended by itself and with success, and not by an error from the closed pipes.
  expect(alone.process.exitCode).toBe(0);
});

test('quits in order, and leaves nothing behind when it is killed', async () => {
  const quitting = await launchApplication({ entry });
  const first = await quitting.page('index.html');
  const other = await first.evaluate(() => window.test.invoke('open', {}, 'output.html'));
  const second = await quitting.page('output.html');
  // While the first hangs, the other closes by itself.
  await hang(first);
  quitting.process.kill('SIGTERM');
  await vi.waitFor(() => expect(quitting.log).toContain('before-quit'), 5000);
  // Not awaited inside the page, because the window that asks is the one that closes and may be
  // gone before the answer.
  await second.evaluate((id) => void window.test.invoke('window', id, 'close'), other);
  await quitting.stop();
  // Nothing stands between the two, so closing the other window meanwhile hasn't started the
  // quitting a second time.
  expect(quitting.log.slice(-2)).toEqual(['before-quit', 'will-quit']);
  expect(quitting.process.exitCode).toBe(0);

  const killed = await launchApplication({ entry });
  await killed.page('index.html');
  // Shows that the search does find this profile's processes. Without it, the empty list at the
  // end would prove nothing.
  expect(commandLinesWith(killed.profile)).not.toEqual([]);
  killed.kill();
  await killed.ended();
  // Started at once again, it doesn't end up in the browser that is just ending.
  const again = await launchApplication({ entry, profile: killed.profile });
  await again.page('index.html');
  again.kill();
  // The browser's processes notice the loss by themselves and get two seconds to end.
  await pause(2000);
  expect(commandLinesWith(killed.profile)).toEqual([]);
  await killed.stop();
});

/** The page does nothing more, and takes its time to close. */
async function hang(busy: Page): Promise<void> {
  // Listens before the page is made busy, so that its message can't slip by.
  const isBusy = busy.waitForEvent('console');
  await busy.evaluate(() => {
    // The endless loop starts in a later turn, so that evaluate still gets its answer. Once the
    // message is out, the page's thread is taken for good.
    setTimeout(() => {
      console.log('busy');
      for (;;);
    });
  });
  await isBusy;
}

/** The start of a sound file: two channels of 16 bits at 48 kHz. */
function waveHeader(fileSize: number): Buffer {
  // The usual header of 44 bytes, with numbers in little-endian order. The sound itself follows
  // directly.
  const header = Buffer.alloc(44);
  header.write('RIFF', 0);
  // This length leaves out the eight bytes up to its own end: 314,572,792 for the file used here.
  header.writeUInt32LE(fileSize - 8, 4);
  header.write('WAVEfmt ', 8);
  header.writeUInt32LE(16, 16);
  // Format 1 is plain uncompressed PCM.
  header.writeUInt16LE(1, 20);
  header.writeUInt16LE(2, 22);
  header.writeUInt32LE(48_000, 24);
  // Bytes a second: 48,000 samples of two channels with two bytes each. The 4 below is the same
  // for a single moment.
  header.writeUInt32LE(192_000, 28);
  header.writeUInt16LE(4, 32);
  header.writeUInt16LE(16, 34);
  header.write('data', 36);
  // What remains after the header, 314,572,756 bytes for that file.
  header.writeUInt32LE(fileSize - 44, 40);
  return header;
}
