import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { type Service, startService } from '../service/start-service';
import { mergeFilesWithAccess } from '../src/shared/store/item-content';
import { type LaunchedApplication, launchApplication } from './support/launch-application';
import { signInAs } from './support/sign-in';

let folder: string;
let service: Service;
let application: LaunchedApplication;
let controller: Page;
const environment = () => ({
  CORVANE_API_BASE: service.origin,
  CORVANE_OPEN_EXTERNAL_LOG: join(folder, 'opened'),
});

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'song-'));
  service = await startService();
  application = await launchApplication({ environment: environment() });
  controller = await application.page('index.html');
});

afterAll(async () => {
  await application?.stop();
  await service?.close();
  rmSync(folder, { recursive: true });
});

const SONG = 'first-light-standard';

/** What the Store reads of a song, and hands to the downloads when it is pressed. */
async function readSong() {
  const [found, access] = await controller.evaluate(async () => {
    const { catalogue } = window.corvaneAPI;
    const stores = { storeId: 'store_lumaret' };
    const page = await catalogue.listProducts({ ...stores, search: 'light' });
    const productId = (page.ok && page.data.products[0]?.id) || '';
    const product = await catalogue.getProduct({ ...stores, productId });
    const variant = product.ok ? product.data.variants[0] : null;
    return [variant && { productId, variant }, await catalogue.getItemAccess(variant?.id ?? '')] as const;
  });
  if (!found || !access.ok) throw new Error('The store has no song');
  const { productId, variant } = found;
  const item = { productId, variantId: variant.id, type: 'variant', title: 'First Light' };
  return { item, files: mergeFilesWithAccess(variant.files, access.data.files) };
}

test('a customer signs in, fetches a song, puts it on a playlist, and it plays', async () => {
  await signInAs('maren', application, environment(), () =>
    controller.evaluate(() => window.corvaneAPI.auth.startFlow({ intent: 'login' })),
  );
  await controller.evaluate(() => window.corvaneAPI.auth.keepSignIn());
  const download = await readSong();
  const queued = await controller.evaluate((asked) => window.corvaneAPI.downloadManager.queueDownload(asked), download);
  expect(queued).toMatchObject({ success: true });
  const status = () =>
    controller.evaluate(async (fileId) => (await window.corvaneAPI.files.getById(fileId))?.status, SONG);
  await vi.waitFor(async () => expect(await status()).toBe('completed'), 20_000);

  const playlistId = await controller.evaluate(async (fileId) => {
    const { playlists } = window.corvaneAPI;
    const playlist = await playlists.create({ title: 'Sunday' });
    await playlists.addSongSlide({ playlistId: playlist?.id ?? '', fileId });
    return playlist?.id ?? '';
  }, SONG);
  await controller.evaluate((start) => window.playbackApi.start(start), { playlistId });
  await controller.evaluate(() => window.playbackApi.play());
  await vi.waitFor(async () => {
    const state = await controller.evaluate(() => window.playbackApi.getState());
    expect(state?.mediaCurrentTimeSec).toBeGreaterThan(1);
  }, 20_000);
});
