/*
 * Takes one playlist through the cloud between two running applications that share a service,
 * while the service misbehaves on demand. The first computer makes the playlist, loses the answer
 * to its save, is killed, and saves again after a restart. The second downloads it over a dropped
 * line, then completes it. In the end both change the same slide, and the one that comes later has
 * to be asked before its version is replaced. The media are made once for the file, and the test
 * relies on their names, order and length.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { type Service, startService } from '../service/start-service';
import { CLOUD_PLAYLISTS_COPY } from '../src/shared/customer-copy/playlists';
import { launchApplication } from './support/application/launch-application';
import { launchSignedIn } from './support/application/signed-in';
import { makeRoadMedia } from './support/content/road-media';

const folder = mkdtempSync(join(tmpdir(), 'cloud-'));
/**
 * The order counts: the paths are registered in the order of these keys, and the ids that come
 * back are told apart by their position.
 */
const media = { 'Hall.png': ['red'], 'Lake.png': ['teal'], 'Choir.mp4': ['blue', 'green'] } as const;
let service: Service;

beforeAll(async () => {
  service = await startService();
  for (const [name, colours] of Object.entries(media)) {
    // Only the film gets a tone and a length; for the pictures the spread of false adds nothing.
    // Its three seconds are what the other computer later has to show as 0:03.
    await makeRoadMedia(join(folder, name), { colours, ...(name === 'Choir.mp4' && { hertz: 440, seconds: 3 }) });
  }
});
afterAll(async () => {
  await service.close();
  rmSync(folder, { recursive: true });
});

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });

/** A picture, a film, a song, and a slideshow with a picture behind it. */
async function plan(page: Page): Promise<void> {
  await button(page, 'Browse').click();
  await page.getByRole('textbox', { name: 'Search products' }).fill('first');
  await button(page, /^First Light/).click();
  await button(page, 'Download').click();
  // The song's file has to be there before the slide below can refer to it.
  await page.getByText('Downloaded', { exact: true }).first().waitFor();
  // The function runs inside the page and can't see this module's variables, so the paths are
  // passed in as an argument.
  await page.evaluate(
    async (paths) => {
      const { playlists, userMedia } = window.corvaneAPI;
      const [hall, lake, choir] = (await userMedia.register(paths)).registered.map(({ file_id }) => file_id);
      const playlistId = (await playlists.create({ title: 'Sunday' }))?.id ?? '';
      // The picture of the hall goes first and is therefore the slide that gets renamed later on.
      for (const fileId of [hall, choir]) await playlists.addSlide({ playlistId, fileId: fileId ?? '' });
      await playlists.addSongSlide({ playlistId, fileId: 'first-light-standard' });
      const { id: groupId } = await playlists.addSlideshow({ playlistId, data: {} });
      // The lake is used only here, behind the slideshow, and has no slide of its own. It reaches
      // the other computer only if backgrounds are carried along as well.
      const visual = { type: 'image', file_id: lake, color: null, fit: 'cover' };
      const background = { visual, audio: { file_id: null, volume: 1 } };
      const group_config = JSON.stringify({ each_seconds: 4, crossfade_seconds: 0, end_mode: 'loop', background });
      await playlists.updateSlide({ slideId: groupId, data: { group_config } });
      // The same picture a second time, now inside the slideshow, whose id had to be known first.
      await playlists.addSlide({ playlistId, fileId: hall ?? '', groupId });
    },
    Object.keys(media).map((name) => join(folder, name)),
  );
}

async function openSunday(page: Page): Promise<void> {
  await button(page, 'Playlists').click();
  await button(page, /^Sunday/).click();
  await button(page, 'Save to cloud').waitFor();
}

/** Presses a button of the question that a save begins with. */
async function save(page: Page, answer: 'Save' | 'Update'): Promise<void> {
  // The question offers Save the first time and Update once the playlist is in the cloud, so the
  // caller has to know which of them to expect.
  await button(page, 'Save to cloud').click();
  await button(page, answer).click();
}

async function download(page: Page): Promise<void> {
  await page.getByTitle('Download from cloud').click();
  await page.getByRole('list', { name: 'Cloud playlists' }).getByTitle('Download').click();
}

/**
 * Goes through the page's interface to the application and not through its controls. The playlist
 * is looked up by title each time, as its id needn't be the same on both computers.
 */
const nameFirstSlide = (page: Page, custom_title: string) =>
  page.evaluate(async (title) => {
    const { playlists } = window.corvaneAPI;
    const sunday = (await playlists.getAll()).find(({ title: name }) => name === 'Sunday');
    const slideId = (await playlists.getWithSlides(sunday?.id ?? ''))?.slides[0]?.id ?? '';
    await playlists.updateSlide({ slideId, data: { custom_title: title } });
  }, custom_title);

test('a playlist goes back and forth between two computers over broken lines, and nothing is lost or replaced unasked', async () => {
  const killed = await launchSignedIn({}, service);
  onTestFinished(() => killed.stop());
  await plan(killed.controller);
  await openSunday(killed.controller);
  // Holds for one request only, so the save after the restart gets its answer.
  service.accidents.arrange({ what: 'unanswered', at: '/player/playlists/', times: 1 });
  await save(killed.controller, 'Save');
  await killed.controller.getByText("The cloud can't be reached right now").waitFor();
  // Killed and not closed, so there is no orderly end in which anything could still be written.
  killed.kill();

  const restarted = await launchApplication({
    profile: killed.profile,
    environment: { CORVANE_API_BASE: service.origin },
  });
  onTestFinished(() => restarted.stop());
  const home = await restarted.page('index.html');
  await openSunday(home);
  await save(home, 'Save');
  await home.getByText('Saved to cloud').waitFor();

  // A second application with a profile of its own: all it can know of the playlist comes from the
  // service.
  const other = await launchSignedIn({}, service);
  onTestFinished(() => other.stop());
  const church = other.controller;
  // From here on the media of the customer's own break off, while the playlist itself can still be
  // fetched.
  service.accidents.arrange({ what: 'dropped', at: '/own-files/' });
  await button(church, 'Playlists').click();
  // The save that nobody heard of is the same playlist: there is one to choose from.
  await download(church);
  await church.getByText('Background is missing').waitFor();
  // Lifted before the button is pressed again, so that this attempt can complete what the first
  // one left out.
  service.accidents.lift();
  await button(church, 'Download playlist').click();
  // The small one that was made of it here.
  const shown = church.locator('[data-slide-id] img').first();
  // An image that hasn't loaded has a natural width of 0, so this also waits for the file to
  // arrive.
  await vi.waitFor(
    async () => expect(await shown.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(960),
    20_000,
  );
  // The texts vanish one by one as the files come in, so the count is taken again until it is
  // zero, for up to 20 seconds.
  await vi.waitFor(async () => expect(await church.getByText(/missing|not downloaded/).count()).toBe(0), 20_000);
  const lengths = () =>
    church.evaluate(async () =>
      (await window.corvaneAPI.userMedia.list()).map(({ filename, duration_formatted }) => [
        filename,
        duration_formatted,
      ]),
    );
  await vi.waitFor(async () => expect(await lengths()).toContainEqual(['Choir.mp4', '0:03']), 20_000);

  await nameFirstSlide(church, 'Named at church');
  // The order makes the conflict: the church saves first, so the computer at home then saves on
  // top of a version it hasn't seen.
  await save(church, 'Update');
  await church.getByText('Saved to cloud').waitFor();
  await nameFirstSlide(home, 'Named at home');
  await save(home, 'Update');
  await home.getByText('Changed on another device').waitFor();
  // Cancelling leaves both versions as they are. The download that follows has to warn that the
  // changes made here will be lost.
  await button(home, 'Cancel').click();
  await download(home);
  await home.getByText(CLOUD_PLAYLISTS_COPY.replacingDiscards).waitFor();
  await button(home, 'Replace existing').click();
  // The name from the church has taken the place of the one given at home a moment ago.
  await home.getByText('Named at church').waitFor();
});
