/*
 * Runs whole services in one application and checks them from both sides: through the playback
 * calls of its windows and through its database file, which the tests open themselves. Each test
 * stores a fresh playlist and starts it, then looks at the states that the windows were told or
 * that they answer with. The application is shared, so a test may begin while the service of the
 * one before is still on. The last test ends the process and therefore has to stay last.
 */
import { execFileSync } from 'node:child_process';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { type Connection, openDatabase } from '../src/main/db/connection';
import { createFileRepository } from '../src/main/db/files/file-repository';
import { createPlaylistRepository } from '../src/main/db/playlists/playlist-repository';
import type { WindowRole } from '../src/shared/ipc/define';
import type { PlaybackApiOf } from '../src/shared/ipc/surfaces';
import { silentLog } from '../src/shared/log';
import type { PlaybackPublicState } from '../src/shared/playback/session-records';
import { NEW_DB_FILENAME } from '../src/shared/profile-names';
import { type LaunchedApplication, launchApplication } from './support/application/launch-application';
import { commandLinesWith } from './support/application/processes';

let application: LaunchedApplication;
let controller: Page;

beforeAll(async () => {
  application = await launchApplication();
  controller = await application.page('index.html');
});

// The last test has already ended the application by then, so this matters most when a test before
// it failed.
afterAll(() => application.stop());

/**
 * A second connection to the file that the running application uses. Whoever opens it has to close
 * it.
 */
function openProfileDatabase(): Connection {
  const file = join(application.profile, 'Lumaret Player Dev', NEW_DB_FILENAME);
  return openDatabase(file, silentLog, () => undefined);
}

/** A colour and a text of a second each, with a picture between them. */
function storePlaylist(): string {
  const picture = join(application.profile, 'picture.png');
  // Each test stores a playlist, so the picture is made again at the same path; -y lets ffmpeg
  // overwrite it without asking.
  execFileSync('ffmpeg', ['-v', 'error', '-y', '-f', 'lavfi', '-i', 'testsrc2=s=64x36', '-frames:v', '1', picture]);
  const { db, close } = openProfileDatabase();
  const landed = { status: 'completed', mediaType: 'image', extension: 'png', localPath: picture } as const;
  createFileRepository({ db }).add({ fileId: 'picture', productId: 'p', accessType: 'store', ...landed });
  const playlists = createPlaylistRepository({ db });
  const playlistId = playlists.create({ title: 'Sunday' }).id;
  const timing = { policy: 'fixed', seconds: 1 };
  playlists.addSlide({ playlistId, layers: { v: 1, visual: { kind: 'color', color: '#205ca0' }, timing } });
  // Given no timing of its own, unlike its neighbours. The tests count on finding the service
  // still on this slide, at index 1.
  playlists.addSlide({ playlistId, fileId: 'picture' });
  playlists.addSlide({ playlistId, layers: { v: 1, text: { text_content: 'Welcome' }, timing } });
  close();
  return playlistId;
}

/** Keeps what the window was told last; answers how to read it. */
async function follow(page: Page): Promise<() => Promise<PlaybackPublicState | null>> {
  // The latest state is kept on the page's window, where a later call can read it. Before the
  // first message there is nothing, so the reader gives undefined and a wait goes on.
  await page.evaluate(() => {
    const api: PlaybackApiOf<WindowRole> = window.playbackApi;
    api.on('playback:state-update', (state) => void Object.assign(window, { told: state }));
  });
  return () => page.evaluate(() => Reflect.get(window, 'told'));
}

test('a stored playlist runs as a service on the second display', async () => {
  const start = { playlistId: storePlaylist() };
  // The controls are followed before the start, so that no message to them is missed; the output
  // can be followed only once it exists.
  const told = await follow(controller);
  expect(await controller.evaluate((asked) => window.playbackApi.start(asked), start)).toEqual({ success: true });
  const output = await application.page('output.html');
  // The second display begins at 1920, where the first ends, and is 1280 wide.
  await vi.waitFor(async () => expect(await output.evaluate(() => [screenX, innerWidth])).toEqual([1920, 1280]));
  expect(await controller.evaluate(() => window.playbackApi.getOutputWindowState())).toMatchObject({ open: true });
  const toldOutput = await follow(output);

  const press = (control: 'play' | 'pause' | 'next' | 'previous') =>
    controller.evaluate((name) => window.playbackApi[name](), control);
  // The controls and the output have to be told the same; the wait ends only when both match in
  // one attempt.
  const bothShow = (state: Partial<PlaybackPublicState>) =>
    vi.waitFor(async () => {
      for (const read of [told, toldOutput]) expect(await read()).toMatchObject(state);
    }, 5000);

  await press('play');
  // Nobody pressed next: the colour's one second ran out, and the service went on to the picture
  // by itself.
  await bothShow({ currentIndex: 1, isPlaying: true, playlistTitle: 'Sunday', totalSlides: 3 });
  const address = (await toldOutput())?.currentSlide?.mediaUrl ?? '';
  // Fetched inside the output page, because that is the window which has to be able to load the
  // address.
  expect(await output.evaluate(async (url) => (await fetch(url)).headers.get('content-type'), address)).toBe(
    'image/png',
  );

  await press('pause');
  // Moving while paused must not start playback: previous goes from 1 to 0, two times next goes to
  // 2, and isPlaying stays false throughout.
  await press('previous');
  await bothShow({ currentIndex: 0, isPlaying: false, currentTime: 0 });
  await press('next');
  await press('next');
  await bothShow({ currentIndex: 2, isPlaying: false });
  await press('play');
  // Play runs the last slide for its second. The service then waits on it, and does not leave the
  // playlist or begin again.
  await bothShow({ currentIndex: 2, isPlaying: false, transitionState: 'waiting_final' });

  // Set up before the stop, so that the closing cannot be missed.
  const closed = output.waitForEvent('close');
  await controller.evaluate(() => window.playbackApi.stop());
  const stoppedMs = Date.now();
  // The output is read here too, so its page has to be still open when it is told that the session
  // is over.
  await vi.waitFor(async () => expect([await told(), await toldOutput()]).toEqual([null, null]));
  expect(await press('play')).toEqual({ success: false, error: 'No active session' });
  await closed;
  // The window outlives the session by about two seconds. The clock starts once stop() has
  // answered, and the limit leaves a little room below that.
  expect(Date.now() - stoppedMs).toBeGreaterThan(1900);
});

test('the projector holds on black at the end of a slide when the operator asks for it', async () => {
  const start = { playlistId: storePlaylist(), confirmed: true };
  expect(await controller.evaluate((asked) => window.playbackApi.start(asked), start)).toEqual({ success: true });
  const output = await application.page('output.html');
  const told = await follow(output);
  // The computed opacity gives values in between while the fade runs, so the exact 1 and 0
  // expected below are reached only when it is over.
  const blackness = () =>
    output.evaluate(() => Number(getComputedStyle(document.querySelector('.qx-pause-fade') ?? document.body).opacity));

  await controller.evaluate(() => window.playbackApi.play());
  // Asked for while the first slide plays, it takes effect when that slide's second is over: the
  // index stays 0 and the service waits to be moved on.
  expect(await controller.evaluate(() => window.playbackApi.togglePauseAtEnd())).toEqual({ pauseAtEnd: true });
  await vi.waitFor(async () => {
    expect(await told()).toMatchObject({ currentIndex: 0, isPlaying: false, transitionState: 'waiting_advance' });
    expect(await blackness()).toBe(1);
  }, 5000);
  // One call both moves to the next slide and resumes playing, and the black has to lift with it.
  await controller.evaluate(() => window.playbackApi.next());
  await vi.waitFor(async () => {
    expect(await told()).toMatchObject({ currentIndex: 1, isPlaying: true });
    expect(await blackness()).toBe(0);
  }, 5000);
  await controller.evaluate(() => window.playbackApi.stop());
});

test('a database that fails ends no service, and starts none', async () => {
  const start = { playlistId: storePlaylist(), confirmed: true };
  // The very same request is made before and after the table is taken away, so only the database
  // can account for the different answer.
  const ask = () => controller.evaluate((asked) => window.playbackApi.start(asked), start);
  expect(await ask()).toEqual({ success: true });
  const { sqlite, close } = openProfileDatabase();
  // Renaming the table makes the application's own queries on it fail, while the rows are kept and
  // can be put back.
  sqlite.exec('ALTER TABLE files RENAME TO lost');
  // Registered right after the renaming, so the table returns for the later tests even if an
  // expectation fails.
  onTestFinished(() => {
    sqlite.exec('ALTER TABLE lost RENAME TO files');
    close();
  });

  // Index 1 is the picture, whose row is in the table that is gone; the running service has to
  // reach it all the same.
  await controller.evaluate(() => window.playbackApi.next());
  const onAir = () => controller.evaluate(() => window.playbackApi.getState());
  expect(await onAir()).toMatchObject({ currentIndex: 1, transitionState: 'idle' });
  expect(await ask()).toEqual({ success: false, error: 'That item cannot be played right now.' });
  // The refused start must leave the running service where it was. It is not stopped here either,
  // so the next test starts its own over it.
  expect(await onAir()).toMatchObject({ currentIndex: 1 });
});

test('an output that has crashed comes back where the service stands when the operator chooses its display again', async () => {
  const start = { playlistId: storePlaylist(), confirmed: true };
  expect(await controller.evaluate((asked) => window.playbackApi.start(asked), start)).toEqual({ success: true });
  // Leaves the first slide, so that an output which merely began again at 0 would be noticed at
  // the end.
  await controller.evaluate(() => window.playbackApi.next());
  const crashing = await application.page('output.html');
  const session = await crashing.context().newCDPSession(crashing);
  // A crashed page doesn't answer any more.
  void session.send('Page.crash').catch(() => undefined);
  // Waits for the black page to take the place of the output, after which the room has to be
  // reported as lost.
  await application.page('black.html');
  const room = () => controller.evaluate(() => window.corvaneAPI.playback.getOutputWindowState());
  expect(await room()).toEqual({ open: false, state: 'lost' });

  const [display] = await controller.evaluate(() => window.corvaneAPI.displays.getAll());
  // The same display is chosen again, and that call is what opens a new output.
  const chosen = await controller.evaluate((id) => window.corvaneAPI.displays.setOutput(id), display?.id ?? 0);
  expect(chosen).toEqual({ success: true });
  const output = await application.page('output.html');
  expect(await room()).toEqual({ open: true, state: 'open' });
  // Asks the new window, not the controls, since it has to learn the position by itself after
  // opening.
  expect(await output.evaluate(() => window.playbackApi.getState())).toMatchObject({ currentIndex: 1 });
  await controller.evaluate(() => window.playbackApi.stop());
});

test('a quit in the middle of a service leaves a sound database and no process', async () => {
  const start = { playlistId: storePlaylist(), confirmed: true };
  expect(await controller.evaluate((asked) => window.playbackApi.start(asked), start)).toEqual({ success: true });
  await application.page('output.html');
  await controller.evaluate(() => window.playbackApi.play());

  // Sent while a slide is playing, and still expected to lead to an orderly end with exit code 0.
  application.process.kill('SIGTERM');
  expect(await application.ended()).toBe(0);
  // Helper processes are found by the profile's path in their command lines. They may end a little
  // after the main one, hence the wait, and the database is opened only when none is left.
  await vi.waitFor(() => expect(commandLinesWith(application.profile)).toEqual([]));
  const { sqlite, close } = openProfileDatabase();
  // SQLite answers with the single word ok when it finds nothing damaged.
  expect(sqlite.pragma('integrity_check', { simple: true })).toBe('ok');
  close();
});
