/*
 * Starts the desktop application as its user would and checks how it launches, serves its page and
 * media, and ends. The tests up to the second start share one application, its profile and a large
 * film that is made and entered in its database beforehand. Those that need a process to end,
 * crash or fail start another through launchAnother, which stops it with the test. Results are
 * read from the page, from exit codes, from the log files and from the list of running processes.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { request } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import Database from 'better-sqlite3';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { NEW_DB_FILENAME } from '../src/shared/profile-names';
import {
  type LaunchedApplication,
  type LaunchOptions,
  launchApplication,
} from './support/application/launch-application';
import { commandLinesWith, killBrowserProcess } from './support/application/processes';

let application: LaunchedApplication;
let page: Page;
let files: string;

beforeAll(async () => {
  files = mkdtempSync(join(tmpdir(), 'launch-files-'));
  const film = makeFilm(files);
  application = await launchApplication({
    environment: { CORVANE_OPEN_EXTERNAL_LOG: join(files, 'opened-links') },
  });
  page = await application.page('index.html');
  // Comes after the page has opened, because the row goes into a table that the application has to
  // have made by then.
  holdFilm(film);
});

afterAll(async () => {
  await application.stop();
  rmSync(files, { recursive: true, force: true });
});

/** As a download that has landed. */
function holdFilm(path: string): void {
  // better-sqlite3 creates a file that isn't there, so with a wrong path it is the insert that
  // fails, for want of the table.
  const sqlite = new Database(join(application.profile, 'Lumaret Player Dev', NEW_DB_FILENAME));
  sqlite
    .prepare("INSERT INTO files (file_id, product_id, status, local_path, extension) VALUES ('film', 'p', ?, ?, 'mp4')")
    .run('completed', path);
  sqlite.close();
}

/** More than 300 MB, with its index at the end: a player must seek before it can show the first picture. */
function makeFilm(folder: string): string {
  // Runs without a shell and throws when ffmpeg fails. The arguments below are split at spaces, so
  // none of them may contain one.
  const ffmpeg = (...args: string[]) => execFileSync('ffmpeg', ['-v', 'error', ...args], { cwd: folder });
  // One second of picture with heavy noise, which compresses badly, held at 60 Mbit/s: about 7.5
  // MB.
  ffmpeg(
    ...'-f lavfi -i testsrc2=s=1280x720:r=25,noise=alls=60:allf=t -t 1 -c:v libx264'.split(' '),
    ...'-preset ultrafast -b:v 60M -minrate 60M -maxrate 60M -bufsize 10M -pix_fmt yuv420p second.mp4'.split(' '),
  );
  const size = statSync(join(folder, 'second.mp4')).size;
  // Repeats that second without encoding it again. With 7,500,000 bytes the division gives 41.9,
  // so 42; ffmpeg plays the input once and then 42 times more, which makes a film of about 43
  // seconds and more than 300 MB.
  ffmpeg('-stream_loop', String(Math.ceil((300 * 1024 * 1024) / size)), '-i', 'second.mp4', '-c', 'copy', 'film.mp4');
  return join(folder, 'film.mp4');
}

/**
 * Reads every file in the log folder as one JSON object to a line. An empty file would give an
 * empty line, which doesn't parse.
 */
function fieldLogOf({ profile }: LaunchedApplication) {
  const logs = join(profile, 'Lumaret Player Dev/logs');
  const lines = readdirSync(logs).flatMap((file) => readFileSync(join(logs, file), 'utf8').trim().split('\n'));
  return lines.map((line) => JSON.parse(line));
}

test('shows the brand, and tells the field log', async () => {
  await page.getByRole('button', { name: 'Sign in', exact: true }).waitFor();
  expect(await page.title()).toBe('Lumaret Player');
  // Runs in the page, so it can't use variables of this file. A custom property comes back as the
  // text it was written as, not as rgb().
  const colour = () => getComputedStyle(document.documentElement).getPropertyValue('--app-bg-color');
  expect(await page.evaluate(colour)).toBe('#05101e');
  expect(await page.evaluate(() => window.corvaneAPI.app.isPackaged())).toBe(false);

  const events = fieldLogOf(application);
  expect(events).toContainEqual(expect.objectContaining({ msg: 'shell.bootstrap.ready' }));
});

test('a film of 300 MB plays and seeks, and its pictures can be read', async () => {
  const film = await page.evaluate(async () => {
    const video = document.createElement('video');
    const heard = (event: string) => new Promise((resolve) => video.addEventListener(event, resolve, { once: true }));
    // Chromium lets a muted video play without a click from the user.
    video.muted = true;
    // The last part is the file_id of the row that holdFilm has written.
    video.src = 'qxmedia://play/film';
    await heard('loadedmetadata');
    await video.play();
    await heard('timeupdate');
    // Jumps over nearly the whole file: in a film of 43 seconds, to 38. Waiting for seeked proves
    // that the far end could be read.
    video.currentTime = video.duration - 5;
    await heard('seeked');
    const canvas = new OffscreenCanvas(16, 16).getContext('2d');
    canvas?.drawImage(video, 0, 0, 16, 16);
    // Reading pixels throws if the canvas has taken a picture from an origin that doesn't allow
    // it, so getting here at all is part of the test. The values are collected before the source
    // is cleared, which resets them.
    const answer = {
      at: video.currentTime,
      end: video.duration,
      pixels: canvas?.getImageData(0, 0, 16, 16).data.length,
    };
    video.src = '';
    return answer;
  });
  expect(film.end).toBeGreaterThan(30);
  // Allows one second of inaccuracy around the place that was asked for.
  expect(film.at).toBeGreaterThan(film.end - 6);
  // Four bytes, for red, green, blue and alpha, to each of the 256 pixels.
  expect(film.pixels).toBe(16 * 16 * 4);
  expect(await page.evaluate(async () => (await fetch('qxmedia://play/another')).status)).toBe(404);
});

test('keys of the menu reach the page, and its links leave through the system', async () => {
  // Not awaited yet, since it settles only with the key below. The listener has to be in place
  // before that key is pressed.
  const action = page.evaluate(() => new Promise((resolve) => window.corvaneAPI.menu.onAction(resolve)));
  await page.keyboard.press('Control+3');
  expect(await action).toEqual({ action: 'navigate', section: 'playlists' });

  await page.evaluate(() => {
    // The application's own page is none for another browser.
    open('#/store');
    open('https://new.example/');
    location.href = 'https://same.example/';
  });
  const opened = join(files, 'opened-links');
  // Until the first link is written the file may not exist; reading it then throws, and waitFor
  // tries again.
  await vi.waitFor(() => {
    const links = readFileSync(opened, 'utf8').trim().split('\n');
    // Sorted, because the two may be written in either order. An exact list also shows that the
    // application's own page was not handed over.
    expect(links.sort()).toEqual(['https://new.example/', 'https://same.example/']);
  });
  // Setting location.href must not have moved the window away.
  expect(page.url()).toBe('http://lumaret-player.localhost/index.html');
});

test('a request without the cookie is refused', async () => {
  // The port is taken from the command line of a running process that names this profile.
  const port = /127\.0\.0\.1:(\d+)/.exec(commandLinesWith(application.profile).join())?.[1];
  const { host } = new URL(page.url());
  const statusOf = (path: string) =>
    new Promise((resolve, reject) => {
      // Sends the host that the page itself uses, so that the lack of a cookie is what sets this
      // request apart.
      request({ port, path, headers: { host } }, ({ statusCode }) => resolve(statusCode))
        .on('error', reject)
        .end();
    });
  // The film exists and plays in the page, so 403 is an answer to the request and not to the file.
  expect([await statusOf('/index.html'), await statusOf('/~media/qxmedia/play%2Ffilm')]).toEqual([403, 403]);
});

/** One more, which ends with its test, however that goes. */
async function launchAnother(options?: LaunchOptions): Promise<LaunchedApplication> {
  const another = await launchApplication(options);
  // Has to be called while a test is running, which is why this is a helper for tests and not for
  // hooks.
  onTestFinished(another.stop);
  return another;
}

test('a second start hands over its link and ends', async () => {
  const link = 'razudurizeror://activate?code=1';
  // Listens in the first application before the second one starts, as the link arrives there.
  const arrived = page.evaluate(() => new Promise((resolve) => window.corvaneAPI.on('deep-link', resolve)));
  // The shared profile is what makes this a second start of the same application.
  const second = await launchAnother({ profile: application.profile, arguments: [link] });
  expect(await second.ended()).toBe(0);
  expect(await arrived).toBe(link);
});

test('leaves nothing running when it is killed, and starts again', async () => {
  const killed = await launchAnother();
  // Killed only once its window is up, when there are other processes that could stay behind.
  await killed.page('index.html');
  killed.kill();
  // Gives the remaining processes time to notice and end.
  await pause(2000);
  expect(commandLinesWith(killed.profile)).toEqual([]);

  // Starts on the profile of the killed one, so whatever that left there must not be in the way.
  const again = await launchAnother({ profile: killed.profile });
  expect(await (await again.page('index.html')).title()).toBe('Lumaret Player');
});

test('a browser that dies comes back; one that dies again at once takes the application with it, and the log says why', async () => {
  const dying = await launchAnother();
  // The words only name the two rounds. The second asks for the page again and so needs the window
  // to have come back.
  for (const _ of ['comes back', 'ends']) {
    const page = await dying.page('index.html');
    await killBrowserProcess(page, 'browser');
    // Waits until the dead page is known to be closed, so that the next round doesn't get hold of
    // it.
    await vi.waitFor(() => expect(page.isClosed()).toBe(true), 10_000);
  }
  // The logs are read after the end, when nothing more is written to them.
  expect(await dying.ended()).toBe(1);
  expect(fieldLogOf(dying)).toContainEqual(
    expect.objectContaining({ level: 'error', msg: expect.stringContaining('crashed twice') }),
  );
  expect(fieldLogOf(dying)).toContainEqual(
    expect.objectContaining({ msg: 'shell.renderer.crashed', extra: { reason: 'browser-gone', exitCode: null } }),
  );
});

test.each([
  ['CORVANE_TENANT_CONFIG', '[bootstrap] failed: Error: tenant config not found: /nowhere'],
  ['DESKTOP_BROWSER', 'DESKTOP_BROWSER names /nowhere, which is not a program'],
])('a wrong %s ends the launch as a failure, with its reason', async (name, reason) => {
  // The name from the table becomes the key of the variable, so each row spoils one setting.
  const failing = await launchAnother({ environment: { [name]: '/nowhere' } });
  expect(await failing.ended()).toBe(1);
  expect(failing.log.join()).toContain(reason);
});

test('without a display it says so, and nothing else', async () => {
  // Both variables are emptied, so that neither X nor Wayland is found even where the tests run on
  // a desktop.
  const failing = await launchAnother({ headless: false, environment: { DISPLAY: '', WAYLAND_DISPLAY: '' } });
  expect(await failing.ended()).toBe(1);
  // Compares the whole log, so a stack trace or a second line would fail.
  expect(failing.log).toEqual(['There is no display to open a window on']);
});
