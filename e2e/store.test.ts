/*
 * Walks one customer through the application, from finding a song in the store to playing it,
 * steering it and replacing it with a film. One application and its controller window serve all
 * the tests, which have to run in order: each goes on from the view, the playlist or the playback
 * that earlier ones left. Buttons are pressed as a person would, while the window's playback
 * interface is asked what is really on.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { launchSignedIn, type SignedInApplication } from './support/application/signed-in';

let application: SignedInApplication;
let controller: Page;

beforeAll(async () => {
  application = await launchSignedIn();
  controller = application.controller;
});

// The launch may have failed, and then there is nothing to stop.
afterAll(() => application?.stop());

const button = (name: string | RegExp) => controller.getByRole('button', { name, exact: true });

test('a customer finds a song, hears it, downloads it, and sees it marked as here', async () => {
  await controller.getByRole('textbox', { name: 'Search products' }).fill('light');
  await button(/First Light/).click();
  await button('Preview First Light').click();
  // Only time that moves on shows that the preview plays; a visible player would not.
  const playedSec = () => controller.locator('video').evaluate((clip: HTMLVideoElement) => clip.currentTime);
  await vi.waitFor(async () => expect(await playedSec()).toBeGreaterThan(0.1), 10_000);

  await button('Download').click();
  await controller.getByText('Added to your downloads').waitFor();
  await controller.getByText('Downloaded', { exact: true }).waitFor();
  await controller.getByTitle('Subscription').waitFor();
});

test('the song goes on a playlist, and plays', async () => {
  const playlistId = await controller.evaluate(async (fileId) => {
    const { playlists } = window.corvaneAPI;
    const playlist = await playlists.create({ title: 'Sunday' });
    // The song goes on twice, so that a later test can change the key of the second one after the
    // first has been played.
    for (const _ of [1, 2]) await playlists.addSongSlide({ playlistId: playlist?.id ?? '', fileId });
    return playlist?.id ?? '';
  }, 'first-light-standard');
  await controller.evaluate((start) => window.playbackApi.start(start), { playlistId });
  await controller.evaluate(() => window.playbackApi.play());
  await vi.waitFor(async () => {
    const state = await controller.evaluate(() => window.playbackApi.getState());
    expect(state?.mediaCurrentTimeSec).toBeGreaterThan(1);
  }, 20_000);
});

test('the song is steered from the presenter, section by section', async () => {
  // While paused, the song stays where a click puts it, so its section can be checked without a
  // race.
  await controller.evaluate(() => window.playbackApi.pause());
  await button('Return to full playback view').first().click();
  const section = (name: string) =>
    controller.getByRole('group', { name: 'Song sections' }).getByRole('button', { name });
  const isOn = (name: string) =>
    vi.waitFor(async () => expect(await section(name).getAttribute('aria-current')).toBe('true'), 10_000);

  // The bar is measured once for all clicks: on one 400 wide, a share of 0.75 is a click at x 300.
  const { width = 0 } = (await controller.getByRole('progressbar', { name: 'Playback progress' }).boundingBox()) ?? {};
  const goTo = (share: number) =>
    controller.getByRole('progressbar', { name: 'Playback progress' }).click({ position: { x: share * width, y: 3 } });
  await goTo(0.75);
  await isOn('Chorus');
  await goTo(0.05);
  await isOn('Intro');
  // While paused, a section that is pressed is only marked as next. Play then goes there, away
  // from the Intro where the last click left the song.
  await section('Chorus').click();
  await controller.getByText('NEXT', { exact: true }).waitFor();
  await button('Play').click();
  await isOn('Chorus');
});

test('the song ends on the pad in its key, which came by itself', async () => {
  await button('Pad at end').click({ timeout: 10_000 });
  const onAir = () =>
    controller.evaluate(async () => {
      // The title comes from the session's slide at its current index, the time from the playback
      // state. Without a session the title is undefined, and the wait goes on.
      const [now, state] = [await window.playbackApi.getSession(), await window.playbackApi.getState()];
      return { title: now?.snapshot.slides[now.currentIndex]?.title, heardSec: state?.mediaCurrentTimeSec ?? 0 };
    });
  await vi.waitFor(async () => expect((await onAir()).title).toBe('Talk pad G'), 30_000);
  await vi.waitFor(async () => expect((await onAir()).heardSec).toBeGreaterThan(0.5), 10_000);
});

test('the song is moved to another key for its second time, and gets the pad in that, too', async () => {
  await button('Collapse to mini player').click();
  await button('Playlists').click();
  await button(/^Playing Sunday/).click();
  await button(/^First Light/)
    .last()
    .click();
  await controller.getByRole('complementary').getByText('A', { exact: true }).click();
  // Reads the last slide of the running session, not of the playlist: the new key has to reach
  // what is already being played.
  const songAhead = () =>
    controller.evaluate(async () => (await window.playbackApi.getSession())?.snapshot.slides.at(-1)?.song);
  await vi.waitFor(async () => {
    expect(await songAhead()).toMatchObject({ padKey: 'A', padUrl: expect.any(String) });
  }, 10_000);
  // The next test begins by collapsing this view.
  await button('Return to full playback view').first().click();
});

test('a film takes the place of a running service when it may, and leads back to where it was found', async () => {
  const search = controller.getByRole('textbox', { name: 'Search products' });
  await button('Collapse to mini player').click();
  await button('Browse').click();
  await search.fill('seconds');
  await button(/Three Seconds to Go/).click();
  await button('Play').click();
  // Play alone doesn't replace what is running; this second press agrees to it.
  await button('Stop and play').click();
  const onAir = () => controller.evaluate(() => window.playbackApi.getState());
  await vi.waitFor(async () => expect(await onAir()).toMatchObject({ isPlaying: true, sessionTag: 'single' }), 10_000);
  // It isn't on this computer: both windows read it from where the store has it.
  for (const window of [controller, await application.page('output.html')]) {
    const stage = window.locator('.qx-stage video').first();
    await vi.waitFor(async () => {
      expect(await stage.evaluate((film: HTMLVideoElement) => film.currentTime)).toBeGreaterThan(0.1);
    }, 10_000);
  }
  // Leaving ends the film, too: the search comes back with its words, and the playback state
  // becomes null.
  await controller.keyboard.press('Escape');
  await search.waitFor();
  expect(await search.inputValue()).toBe('seconds');
  await vi.waitFor(async () => expect(await onAir()).toBeNull(), 10_000);
});
