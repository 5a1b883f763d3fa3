/*
 * Drives a service of two films by mouse and keys, through the screens that an operator sees. With
 * a real X desktop the input of the first test comes from xdotool; without one that test is
 * skipped and the other runs headless. The application, the controls page and the started service
 * are shared, and each test leaves the full view or the service only at its end. The small helpers
 * read the shared controller at each call, so they go on working once it has been replaced after a
 * crash.
 */
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { launchSignedIn, type SignedInApplication } from './support/application/signed-in';
import { addOwnMedia, readOwnMedia } from './support/content/own-media';
import { makeRoadMedia } from './support/content/road-media';
import { storeRows } from './support/content/stored-rows';
import { openRealDesktop, type RealDesktop } from './support/room/real-desktop';

// Only root may start an X server with outputs of its own.
const mayOpenDesktop = process.getuid?.() === 0;
/**
 * Stays null where no desktop may be opened, and that alone decides whether the application runs
 * headless.
 */
let desktop: RealDesktop | null = null;
let application: SignedInApplication;
let controller: Page;

beforeAll(async () => {
  if (mayOpenDesktop) desktop = await openRealDesktop();
  application = await launchSignedIn({ headless: !desktop, environment: desktop?.environment ?? {} });
  controller = application.controller;
  // The films are made side by side and last 30 seconds each, to leave time for the steps of a
  // test on one slide.
  const files = await Promise.all(
    ['first.mp4', 'second.mp4'].map(async (name) => {
      const path = join(application.profile, name);
      await makeRoadMedia(path, { colours: ['red', 'blue'], hertz: 440, seconds: 30 });
      return readOwnMedia(path);
    }),
  );
  const playlistId = storeRows(application.profile, (repositories) => {
    const { id } = repositories.playlists.create({ title: 'Sunday' });
    for (const file of files) {
      if (file) repositories.playlists.addSlide({ playlistId: id, fileId: addOwnMedia(repositories, file) });
    }
    return id;
  });
  // Only started, not played: the first test moves through a standing service, and the second
  // presses Play itself.
  await controller.evaluate((id) => window.playbackApi.start({ playlistId: id }), playlistId);
});

afterAll(async () => {
  // Either may be unset if the setup failed halfway. The application goes first, because its
  // windows live on the desktop that is closed after it.
  await application?.stop();
  await desktop?.close();
});

const button = (name: string) => controller.getByRole('button', { name, exact: true });
const snapshot = () => controller.evaluate(() => window.playbackApi.getState());
/**
 * Compares just the named facts and asks every 50 ms, for a key press takes effect some time after
 * it was sent.
 */
const onAir = (facts: object) =>
  vi.waitFor(async () => expect(await snapshot()).toMatchObject(facts), { timeout: 10_000, interval: 50 });

test.skipIf(!mayOpenDesktop)('a projector is chosen by the mouse, and the next key is a clicker’s', async () => {
  await controller.getByRole('button', { name: 'Return to full playback view' }).first().click();
  const list = controller.getByRole('combobox', { name: 'Output display' });
  // The :open pseudo-class matches a select while its list of choices is showing.
  const isOpen = () => list.evaluate((element) => element.matches(':open'));
  const box = await list.boundingBox();
  // xdotool needs places on the desktop, so the window's own position is added to that of the
  // list. With the window at 10, 20 and a list at 200, 300 that is 40 high, press(0) clicks at
  // 260, 340, and press(78) clicks 78 pixels lower, among the choices.
  const [x, y] = await controller.evaluate(() => [screenX, screenY]);
  const press = (below: number) => {
    const place = [x + (box?.x ?? 0) + 50, y + (box?.y ?? 0) + (box?.height ?? 0) / 2 + below].map(String);
    desktop?.run('xdotool', 'mousemove', ...place, 'sleep', '0.1', 'click', '1');
  };
  press(0);
  await vi.waitFor(async () => expect(await isOpen()).toBe(true));
  // Looks again after a moment, to catch a list that opens and closes at once.
  await pause(300);
  expect(await isOpen()).toBe(true);
  // Under what asks to choose.
  press(78);
  await vi.waitFor(async () => expect(await isOpen()).toBe(false));
  // Next and Prior are the X names of Page Down and Page Up. They go to whatever has the focus, so
  // the slide changes only if the list no longer takes the keys.
  desktop?.run('xdotool', 'key', 'Next');
  await onAir({ currentIndex: 1 });
  desktop?.run('xdotool', 'key', 'Prior');
  await onAir({ currentIndex: 0 });
  await button('Collapse to mini player').click();
});

test('a service is driven by mouse and keys, also once its controls have crashed, and plays on under other screens', async () => {
  await controller.getByRole('button', { name: 'Return to full playback view' }).first().click();
  // It has the whole window, but for the window's own buttons.
  await button('Account menu').waitFor({ state: 'hidden' });
  await button('Close window').waitFor();
  await button('Play').click();
  await onAir({ isPlaying: true, currentIndex: 0 });
  // The mark below would land on a throwaway object if there were no video yet.
  await vi.waitFor(async () => expect(await controller.locator('video').count()).toBeGreaterThan(0), 10_000);
  await controller.evaluate(() => Object.assign(document.querySelector('video') ?? {}, { isFirst: true }));

  await button('Collapse to mini player').click();
  await controller.getByTitle('Return to full view').click();
  // The mark is on the element itself, so finding it shows that the same video was kept through
  // both changes of view, not a new one in its place.
  expect(await controller.evaluate(() => 'isFirst' in (document.querySelector('video') ?? {}))).toBe(true);

  await controller.keyboard.press('ArrowRight');
  await onAir({ currentIndex: 1 });
  await controller.keyboard.press('PageUp');
  await onAir({ currentIndex: 0 });
  // The same key pauses and resumes; the name of the button tells which state was reached.
  await controller.keyboard.press('p');
  await button('Play').waitFor();
  await controller.keyboard.press('p');
  await button('Pause').waitFor();

  const crashed = controller.waitForEvent('crash');
  void (await controller.context().newCDPSession(controller)).send('Page.crash').catch(() => undefined);
  await crashed;
  controller = await application.page('index.html');
  await button('More controls').waitFor();

  // The first Escape only asks. The arrow is pressed while the dialog is open, and the index has
  // to stay 0, so it must not reach the service. The second Escape closes the dialog, and the
  // third opens it again for the real end.
  await controller.keyboard.press('Escape');
  await controller.getByRole('dialog', { name: 'End playlist?' }).waitFor();
  await controller.keyboard.press('ArrowRight');
  await controller.keyboard.press('Escape');
  await onAir({ isPlaying: true, currentIndex: 0 });
  await controller.keyboard.press('Escape');
  await button('End playlist').click();
  await vi.waitFor(async () => expect(await snapshot()).toBeNull(), 10_000);
});
