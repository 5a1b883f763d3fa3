/*
 * Plays a long test film in a real application and checks which window shows it, which one is
 * heard, and how playback returns after a page, the browser or its network process has died. One
 * film is made for the whole run, but each test starts its own application through open(), which
 * also fills the shared controller and playlistId. The helpers read those variables when called,
 * so a test that gets a new controls page has to assign it before using them.
 */
import { execFileSync } from 'node:child_process';
import { copyFileSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { type LaunchedApplication, launchApplication } from './support/application/launch-application';
import { killBrowserProcess, killNetworkProcess, networkApart } from './support/application/processes';
import { storeRows } from './support/content/stored-rows';

/** Most answers take a moment; those of a computer with much else to do, longer. */
const LIMIT_MS = 40_000;

/**
 * The folder with the film serves all tests; the three variables below are replaced by each
 * open().
 */
let folder: string;
let application: LaunchedApplication;
let controller: Page;
let playlistId: string;

beforeAll(() => {
  folder = mkdtempSync(join(tmpdir(), 'playing-windows-'));
  // It goes on while a crashed browser comes back, which takes a busy computer long.
  const source = ['-f', 'lavfi', '-i', 'testsrc2=s=640x360:d=90', '-f', 'lavfi', '-i', 'sine=440:d=90'];
  // Encoding speed matters more than size here, and yuv420p is the pixel format that browsers
  // commonly decode in H.264.
  const form = ['-preset', 'ultrafast', '-pix_fmt', 'yuv420p'];
  execFileSync('ffmpeg', ['-v', 'error', ...source, ...form, join(folder, 'film.mp4')]);
});

afterAll(() => rmSync(folder, { recursive: true }));

/**
 * Gives the application its own copy of the film inside its profile, so that a test may spoil the
 * file without touching the one that later tests copy. The path is stored with the media, so the
 * copy stands there before the row that names it.
 */
async function open(environment?: Readonly<Record<string, string>>): Promise<void> {
  application = await launchApplication(environment ? { environment } : {});
  controller = await application.page('index.html');
  const localPath = join(application.profile, 'film.mp4');
  copyFileSync(join(folder, 'film.mp4'), localPath);
  playlistId = storeRows(application.profile, ({ playlists, userMedia }) => {
    const { fileId } = userMedia.add({ filename: 'film.mp4', extension: 'mp4', mediaType: 'video', localPath });
    const { id } = playlists.create({ title: 'Sunday' });
    playlists.addSlide({ playlistId: id, fileId });
    return id;
  });
}

// Stops whatever open() started last, so a test has to open an application of its own.
afterEach(() => application.stop());

async function play() {
  // The session has to be started first, for there is nothing to play without one. Both calls run
  // in the controls page, as its buttons would make them.
  await controller.evaluate(
    async (start) => {
      await window.playbackApi.start(start);
      await window.playbackApi.play();
    },
    { playlistId },
  );
}

/** The one video that a window shows. */
const film = (page: Page) =>
  page.evaluate(() => {
    // Without a video the position is 0, and muted and seen are undefined. Expecting seen to be
    // true therefore also proves that there is a video.
    const [video] = document.querySelectorAll('video');
    return { sec: video?.currentTime ?? 0, muted: video?.muted, seen: video?.checkVisibility() };
  });

/** When the film would have begun that stands where it does in this window: the windows are never asked at one moment. */
const beganSec = (page: Page) =>
  page.evaluate(() => Date.now() / 1000 - (document.querySelector('video')?.currentTime ?? 0));

/**
 * Reads the position that the playback state reports, not that of a video element, so it can be
 * asked whichever window is playing. No session or no position counts as 0, which lets the waits
 * for more than 1 begin early.
 */
const heardSec = () => controller.evaluate(async () => (await window.playbackApi.getState())?.mediaCurrentTimeSec ?? 0);

test('without another display, the controller is what the room sees and hears', async () => {
  await open();
  // Takes the second display away through the DevTools protocol before anything plays. The wait is
  // for the application to notice: its own list has to be empty, although the primary screen is
  // still there.
  const screens = await controller.context().newCDPSession(controller);
  const { screenInfos } = await screens.send('Emulation.getScreenInfos');
  const projector = screenInfos.find(({ isPrimary }) => !isPrimary);
  await screens.send('Emulation.removeScreen', { screenId: projector?.id ?? '' });
  await vi.waitFor(async () => {
    expect(await controller.evaluate(() => window.corvaneAPI.displays.getAll())).toEqual([]);
  });
  await play();
  await vi.waitFor(async () => expect(await heardSec()).toBeGreaterThan(1), LIMIT_MS);
  expect(await film(controller)).toMatchObject({ muted: false, seen: true });
  await controller.evaluate(() => window.playbackApi.stop());
  // Passes both when the video has gone, which gives undefined, and when it is merely hidden,
  // which gives false.
  await vi.waitFor(async () => expect((await film(controller)).seen).toBeFalsy());
});

test('beside an output window, the controller shows the same silently, and in step', async () => {
  await open();
  await play();
  const output = await application.page('output.html');
  await vi.waitFor(async () => expect(await heardSec()).toBeGreaterThan(1), LIMIT_MS);
  expect(await film(output)).toMatchObject({ muted: false, seen: true });
  await vi.waitFor(async () => {
    expect(await film(controller)).toMatchObject({ muted: true, seen: true });
    // Asked at 1000.0 s with the film at 5.0, the controller gives 995.0; the output, asked at
    // 1000.3 with the film at 5.3, gives 995.0 too. The time between the two questions thus drops
    // out, and what remains is how far the windows are apart. The wait around it gives the
    // controller time to catch up.
    const [mirror, room] = [await beganSec(controller), await beganSec(output)];
    expect(Math.abs(mirror - room)).toBeLessThan(0.15);
  }, LIMIT_MS);
});

/** The film goes on in the output, for the room to hear, and silently beside the controls. */
const playsAgainAfter = (beforeSec: number) =>
  vi.waitFor(async () => {
    // The page is asked for again at each attempt, because the output of before may have been
    // replaced.
    const { sec, ...room } = await film(await application.page('output.html'));
    expect([sec > beforeSec, room]).toEqual([true, { muted: false, seen: true }]);
    expect(await film(controller)).toMatchObject({ muted: true, seen: true });
  }, LIMIT_MS);

test('a crashed output leaves the projector black, and the room hears the service on until it comes back', async () => {
  await open();
  await play();
  const output = await application.page('output.html');
  await vi.waitFor(async () => expect(await heardSec()).toBeGreaterThan(1), LIMIT_MS);
  const crashedAtSec = await heardSec();
  // A crashed page gives no answer.
  void (await output.context().newCDPSession(output)).send('Page.crash').catch(() => undefined);
  // With the output gone, the controller's own video has to become audible. The position is taken
  // in the same reading, so the comparison below shows that the film went on from the crash and
  // did not begin again.
  const sec = await vi.waitFor(async () => {
    const { sec: nowSec, ...stage } = await film(controller);
    expect([stage, nowSec > 0]).toEqual([{ muted: false, seen: true }, true]);
    return nowSec;
  }, LIMIT_MS);
  expect(sec).toBeGreaterThanOrEqual(crashedAtSec);
  // A later position proves that the film is running, not just standing where it was.
  await vi.waitFor(async () => expect(await heardSec()).toBeGreaterThan(sec), LIMIT_MS);
  // The black page is looked for in the browser's list of targets, through a session with the
  // browser itself, not with one page.
  const targets = await controller.context().browser()?.newBrowserCDPSession();
  await vi.waitFor(async () => {
    const { targetInfos = [] } = (await targets?.send('Target.getTargets')) ?? {};
    expect(targetInfos.map(({ url }) => url)).toContainEqual(expect.stringContaining('/black.html'));
  }, LIMIT_MS);

  const beforeSec = await heardSec();
  // Choosing the display again is what brings the output back; the position is noted before, so
  // that the film has to have gone further.
  await controller.evaluate(async () => {
    const [display] = await window.corvaneAPI.displays.getAll();
    await window.corvaneAPI.displays.setOutput(display?.id ?? 0);
  });
  await playsAgainAfter(beforeSec);
});

test('a service comes back where it is after the whole browser has crashed', async () => {
  await open();
  await play();
  const before = await application.page('output.html');
  await vi.waitFor(async () => expect(await heardSec()).toBeGreaterThan(1), LIMIT_MS);
  await killBrowserProcess(before, 'browser');
  // The old page has to be seen closed first, so that the controls asked for next belong to the
  // browser that came back.
  await vi.waitFor(() => expect(before.isClosed()).toBe(true), LIMIT_MS);
  controller = await application.page('index.html');
  await playsAgainAfter(1);
});

test('controls that have crashed come back, and the service goes on meanwhile', async () => {
  await open();
  await play();
  const output = await application.page('output.html');
  await vi.waitFor(async () => expect(await heardSec()).toBeGreaterThan(1), LIMIT_MS);
  // A property on window is lost when a page loads again. Finding it at the end proves that the
  // output was never reloaded while the controls came back.
  await output.evaluate(() => Object.assign(window, { isFirst: true }));
  // Listening starts before the crash is sent, or the event could pass unheard.
  const crashed = controller.waitForEvent('crash');
  void (await controller.context().newCDPSession(controller)).send('Page.crash').catch(() => undefined);
  await crashed;
  controller = await application.page('index.html');
  await playsAgainAfter(1);
  expect(await (await application.page('output.html')).evaluate(() => 'isFirst' in window)).toBe(true);
});

test('a service comes back where it is after the browser has lost its network', async () => {
  await open(networkApart);
  await play();
  await application.page('output.html');
  await vi.waitFor(async () => expect(await heardSec()).toBeGreaterThan(1), LIMIT_MS);
  // Here the mark has to disappear: that shows that the controls were loaded anew, and only then
  // is playback looked at. While the page is changing the question itself may fail, and the wait
  // simply asks again.
  await controller.evaluate(() => Object.assign(window, { isFirst: true }));
  killNetworkProcess(application.profile);
  await vi.waitFor(async () => expect(await controller.evaluate(() => 'isFirst' in window)).toBe(false), LIMIT_MS);
  await playsAgainAfter(1);
});

test('media that fails on the projector is told to the operator', async () => {
  await open();
  // Overwrites the copy after its row was stored, so the playlist still points to a file that
  // exists but cannot be decoded.
  writeFileSync(join(application.profile, 'film.mp4'), 'no film');
  // Not awaited yet: the listener has to be in place before play() causes the failure.
  const failure = controller.evaluate(
    () => new Promise((resolve) => window.corvaneAPI.on('playback:output-media-error', resolve)),
  );
  await play();
  expect(await failure).toMatchObject({ door: 'media-error', reason: 'This media could not be played.' });
});
