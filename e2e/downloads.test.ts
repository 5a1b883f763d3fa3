/*
 * Runs the application against a local service that can be told to drop, slow or replace its
 * answers, and checks the stored rows and the bytes on disk. Each test signs in over HTTP and
 * writes the tokens into a temporary profile, so the application starts already signed in. The
 * profile outlives a process, which lets a second launch carry on from what the first one left.
 * The service is shared between tests, while profiles are not.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { type Service, startService } from '../service/start-service';
import { answerSignIn, authorizeRequest, fetchTokens } from '../service/testing/sign-in';
import { PROFILE_SETTINGS_FILENAME } from '../src/shared/profile-names';
import { normaliseAccessAnswer } from '../src/shared/store/item-access';
import { contentFromWire, mergeFilesWithAccess } from '../src/shared/store/item-content';
import { type LaunchedApplication, launchApplication } from './support/application/launch-application';
import { storeRows } from './support/content/stored-rows';

let service: Service;
beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.close());
// A test that fails midway leaves its accidents arranged; lifting them here keeps them from the
// next test.
beforeEach(() => service.accidents.lift());

const PRODUCT = 'prod_countdown';

/** A profile whose customer is signed in, and what the store says of its item, as a window would queue it. */
async function signedInProfile() {
  const profile = mkdtempSync(join(tmpdir(), 'downloads-'));
  // Vitest runs these callbacks in reverse order, so an application stop registered later happens
  // before its profile is removed. The retries cover files still briefly held open.
  onTestFinished(() => rmSync(profile, { recursive: true, force: true, maxRetries: 5 }));
  const { url, verifier } = authorizeRequest(service.origin);
  const code = new URL(await answerSignIn(url, 'maren')).searchParams.get('code') ?? '';
  // The verifier has to come from the same request as the code, since the exchange checks them as
  // a pair.
  const tokens = await fetchTokens(service.origin, { grant_type: 'authorization_code', code, code_verifier: verifier });
  const ask = async (path: string) => {
    const headers = { Authorization: `Bearer ${tokens.access_token}` };
    return (await fetch(`${service.origin}/v2/me/${path}/${PRODUCT}`, { headers })).json();
  };
  const { files } = contentFromWire(await ask('content'));
  const access = normaliseAccessAnswer(await ask('access'));

  const folder = join(profile, 'Lumaret Player Dev');
  mkdirSync(folder);
  // Expiry is in milliseconds, 3,600,000 being one hour from now.
  const auth = {
    accessToken: tokens.access_token,
    refreshToken: tokens.refresh_token,
    expiresAt: Date.now() + 3_600_000,
  };
  writeFileSync(join(folder, PROFILE_SETTINGS_FILENAME), JSON.stringify({ auth }));
  const item = { productId: PRODUCT, type: 'product', title: 'Three Seconds to Go' };
  return { profile, folder, download: { item, files: mergeFilesWithAccess(files, access.files) } };
}

const launch = (profile: string) => launchApplication({ profile, environment: { CORVANE_API_BASE: service.origin } });

/**
 * Gives undefined while there is no row, so callers can poll it before the file is known.
 */
const statusOf = async (application: LaunchedApplication) => {
  const page = await application.page('index.html');
  return page.evaluate(async () => (await window.corvaneAPI.files.getById('countdown'))?.status);
};

test('a film of the store arrives whole though its connection breaks and the computer fails', async () => {
  const { profile, folder, download } = await signedInProfile();
  const first = await launch(profile);
  const page = await first.page('index.html');
  // Arranged before queueing, so that the first transfer meets it; with one drop only, a later try
  // can get through.
  service.accidents.arrange({ what: 'dropped', at: 'countdown', times: 1 });
  expect(await page.evaluate((asked) => window.corvaneAPI.downloadManager.queueDownload(asked), download)).toEqual({
    success: true,
    addedCount: 1,
  });
  await vi.waitFor(async () => {
    // The list may be empty at first, and the optional access below turns that into another poll
    // instead of a crash.
    const [row] = (await page.evaluate(() => window.corvaneAPI.downloadManager.getAllDownloads())).pending;
    expect(row?.retry_count).toBe(1);
  }, 10_000);
  // At 500 bytes a second the transfer lasts long enough to be caught in the downloading state and
  // cut off there.
  service.accidents.arrange({ what: 'slow', at: 'countdown', bytesPerSec: 500 });
  await vi.waitFor(async () => expect(await statusOf(first)).toBe('downloading'), 15_000);
  // Killing, unlike stopping, stands for the computer failing. The end is awaited so that two
  // processes never use the profile at once.
  first.kill();
  await first.ended();

  service.accidents.lift();
  const second = await launch(profile);
  onTestFinished(() => second.stop());
  // Nothing is queued again after the relaunch, so completion depends on what the profile kept.
  await vi.waitFor(async () => expect(await statusOf(second)).toBe('completed'), 20_000);
  const film = readFileSync(join(folder, `downloads/library/product_${PRODUCT}/Three Seconds to Go/film.mp4`));
  // Comparing all the bytes catches a file cut short or joined wrongly after the interruption,
  // which a completed status alone would not.
  expect(film.equals(readFileSync('service/tiny/clip.mp4'))).toBe(true);
});

test('behind a web filter every file stays as it was, people read why, and what was asked for comes once it has gone', async () => {
  const { profile, folder, download } = await signedInProfile();
  const first = await launch(profile);
  await (await first.page('index.html')).evaluate(async (asked) => {
    const { catalogue, downloadManager, playlists } = window.corvaneAPI;
    const feed = await catalogue.stockFeed();
    const { categories } = (feed.ok && feed.data) as { categories: { items: { id: string }[] }[] };
    await downloadManager.queueStockDownload(
      categories.flatMap(({ items }) => items).find(({ id }) => id === 'morning'),
    );
    await downloadManager.queueDownload(asked);
    const playlistId = (await playlists.create({ title: 'Sunday' }))?.id ?? '';
    for (const fileId of ['stock_morning', 'countdown']) {
      // Both files have to be down before the first run stops, because the rest starts from
      // complete copies.
      await downloadManager.waitForDownload(fileId);
      await playlists.addSlide({ playlistId, fileId });
    }
  }, download);
  await first.stop();
  const [motion, film] = ['stock/Morning.mp4', `library/product_${PRODUCT}/Three Seconds to Go/film.mp4`].map((name) =>
    join(folder, 'downloads', name),
  ) as [string, string];
  const isClip = (path: string) => readFileSync(path).equals(readFileSync('service/tiny/clip.mp4'));
  // Sets up the two cases while the application is stopped: the film is missing from disk, whereas
  // the motion is present but outdated.
  rmSync(film);
  // The stock library has a newer version.
  storeRows(profile, ({ files }) => files.update('stock_morning', { stockUpdatedAt: 1 }));

  // Lifts earlier accidents first, so each call replaces the previous filter instead of adding to
  // it.
  const filter = (status: 200 | 403 | 404, ...places: string[]) => {
    service.accidents.lift();
    for (const at of places) service.accidents.arrange({ what: 'filtered', status, at });
  };
  // In place before the launch, so that even the first requests get the filter's answer, here with
  // a status of 200 that looks like success.
  filter(200, '/media/', '/v2/');
  const second = await launch(profile);
  onTestFinished(() => second.stop());
  const page = await second.page('index.html');
  // Waits for an exact count: the file must have failed that many times and still be pending, not
  // given up.
  const tries = (fileId: string, count: number) =>
    vi.waitFor(async () => {
      const row = await page.evaluate((id) => window.corvaneAPI.files.getById(id), fileId);
      expect(row).toMatchObject({ status: 'pending', retry_count: count });
    }, 10_000);
  await page.getByText(/^This network answers in place/).waitFor();
  await tries('stock_morning', 1);
  // The try has failed by now, so this shows that the filter's answer did not overwrite the older
  // copy.
  expect(isClip(motion)).toBe(true);
  service.accidents.lift();
  await page.getByRole('button', { name: 'Try again' }).click();
  await page.getByRole('button', { name: /First Light/ }).waitFor();

  filter(404, '');
  await page.getByRole('button', { name: 'Playlists' }).click();
  await page.getByRole('button', { name: /^Sunday/ }).click();
  await page.getByRole('button', { name: 'Download missing files' }).click();
  await tries('countdown', 1);
  // No click follows, so the count going from 1 to 2 comes from the application trying again by
  // itself, now against a 403.
  filter(403, '');
  await tries('countdown', 2);
  service.accidents.lift();
  await vi.waitFor(async () => expect(await statusOf(second)).toBe('completed'), 10_000);
  expect([motion, film].map(isClip)).toEqual([true, true]);
});
