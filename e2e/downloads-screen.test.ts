/*
 * Drives one signed-in application window through downloading, previewing, playing and deleting.
 * The tests share that window and run in order, so what one leaves behind is where the next
 * starts: the first ends with an empty download list, and the third meets the film the first one
 * played. The small helpers only build locators or click; the checks are mostly waits for text or
 * buttons to appear.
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
// If the launch throws, nothing was assigned, and the optional call keeps teardown from adding a
// second error.
afterAll(() => application?.stop());

/**
 * Exactness matters for plain strings, so 'Play' does not also match 'Preview First Light';
 * Playwright ignores it for regular expressions.
 */
const button = (name: string | RegExp) => controller.getByRole('button', { name, exact: true });
const section = (name: string) => controller.getByRole('navigation').getByRole('button', { name }).click();
/** A slide that plays has the whole window. */
const leaveStage = async () => {
  await controller.getByText('remaining').waitFor();
  await button('Collapse to mini player').click();
};

test('a film is found where it was downloaded to, previewed, played and deleted', async () => {
  await button(/Three Seconds to Go/).click();
  await button('Download').click();
  await controller.getByText('Added to your downloads').waitFor();
  await section('Downloads');
  // Anchored at both ends, so "1 file - 12 KB used" passes and "11 files" does not; it needs a
  // list that was empty before.
  await controller.getByText(/^1 file - \d+ KB used$/).waitFor();

  await button(/Three Seconds to Go/).click();
  await controller.getByText('For services that begin soon.').waitFor();
  await button('Preview Three Seconds to Go').click();
  const playedSec = () => controller.locator('video').evaluate((clip: HTMLVideoElement) => clip.currentTime);
  // A position past 0.1 seconds shows that the preview runs, not merely that a video element was
  // loaded.
  await vi.waitFor(async () => expect(await playedSec()).toBeGreaterThan(0.1), 10_000);

  await button('Play').click();
  await leaveStage();
  // What was open is open still.
  await button('Delete download').click();
  await controller.getByRole('dialog').getByRole('button', { name: 'Delete', exact: true }).click();
  await controller.getByText('No downloads yet').waitFor();
});

test('stock media arrive in their folder while it is looked at', async () => {
  // The callback runs inside the page and cannot see this scope, so the place is handed over as an
  // argument.
  const queueFilm = (place: number) =>
    controller.evaluate(async (index) => {
      const feed = await window.corvaneAPI.catalogue.stockFeed();
      // A failed feed leaves categories undefined, and indexing it on the next line then fails the
      // test.
      const { categories } = (feed.ok && feed.data) as { categories: { items: unknown[] }[] };
      await window.corvaneAPI.downloadManager.queueStockDownload(categories[index]?.items[0]);
    }, place);
  await queueFilm(0);
  await button(/Motion Backgrounds/).click();
  await button(/^Morning/).click();
  await controller.getByText('Stock media', { exact: true }).waitFor();
  await button('Back').click();
  await button('Back').click();
  // Queued only after returning to the list, with no click afterwards, so the new folder has to
  // appear by itself.
  await queueFilm(1);
  // Its files are kept under another id than the folder's own.
  await button(/^Pads Stock Media/).waitFor();
});

test('a song is its arrangements: one is copied, heard, played on its own, and goes with the song', async () => {
  await section('Browse');
  await button(/First Light/).click();
  await button('Download').click();
  await controller.getByText('Added to your downloads').waitFor();
  await section('Downloads');
  await button(/First Light.*1 arrangement/).click();
  await button('Motion background options').click();
  await controller.getByRole('menuitem', { name: 'Duplicate' }).click();
  await controller.getByRole('textbox', { name: 'Arrangement name' }).fill('Evening');
  await button('Duplicate').click();
  await controller.getByRole('radio', { name: 'Evening', checked: true }).waitFor();

  await button('Preview First Light').click();
  // The film from before has come to its end, and still stands.
  await button('Stop and preview').click();
  await controller.locator('[data-song-inline-preview="playing"]').waitFor();
  await button('Play').click();
  await leaveStage();
  // Two arrangements are the original and its copy; the name shows that playing was recorded for
  // the copy.
  await controller.getByText('2 arrangements · Last used today: Evening').waitFor();
  await button('Delete song').click();
  await controller.getByText(/all 2 of its arrangements are deleted/).waitFor();
  await controller.getByRole('dialog').getByRole('button', { name: 'Delete', exact: true }).click();
  await button(/^First Light/).waitFor({ state: 'detached' });
});
