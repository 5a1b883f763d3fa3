/*
 * Starts the service and the application's shell, then takes one song through its life: found in
 * the store, queued, unpacked, played and deleted. It is a single test because each step needs
 * what the step before it left behind.
 */
import { existsSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { createNetwork } from '../src/desktop/os/network/network';
import { launchWith } from '../src/main/shell/compose/testing/launch-with';
import type { InvokeContract } from '../src/shared/ipc';
import { mergeFilesWithAccess } from '../src/shared/store/item-content';
import { type Service, startService } from './start-service';
import { signIn } from './testing/sign-in';

let service: Service;
beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.close());

const ITEM = 'var_first_light_motion';

/**
 * Ties each channel to its own arguments and result, so that a wrong call fails to compile
 * although the invoke below is cast.
 */
type Ask = <Channel extends keyof InvokeContract>(
  channel: Channel,
  ...args: InvokeContract[Channel]['args']
) => Promise<InvokeContract[Channel]['result']>;

test('a song of the store becomes a package that plays, and goes without a trace', async () => {
  const accessToken = await signIn(service.origin);
  // The refresh token is made up, so the whole test has to finish within the hour of its access
  // token.
  const auth = { accessToken, refreshToken: 'none', expiresAt: Date.now() + 3_600_000 };
  const { shell, profile } = await launchWith({ auth }, service.origin);
  shell.network.answer = createNetwork({}).request;
  const ask: Ask = async (channel, ...args) => shell.messages.invoke('controller', channel, ...args) as never;

  const page = await ask('catalogue:list-products', { storeId: 'store_lumaret', search: 'light' });
  const productId = page.ok ? page.data.products[0]?.id : null;
  const product = await ask('catalogue:get-product', { storeId: 'store_lumaret', productId: productId ?? '' });
  const variant = product.ok ? product.data.variants.find(({ id }) => id === ITEM) : null;
  const access = await ask('catalogue:get-item-access', ITEM);
  // Stops here with a plain message, and narrows the three answers for the lines that follow.
  if (!variant || !productId || !access.ok) throw new Error('The store answers no song');
  const files = mergeFilesWithAccess(variant.files, access.data.files);
  const item = { productId, variantId: ITEM, type: 'variant', title: 'First Light' };
  expect(await ask('dm:queue-download', { item, files, accessInfo: { type: 'subscription', lapses: true } })).toEqual({
    success: true,
    addedCount: 1,
  });
  const pack = () => ask('files:get-by-id', 'first-light-standard');
  // Queueing answers before the download is done, so the package is asked for until it is
  // completed.
  await vi.waitFor(async () => expect(await pack()).toMatchObject({ status: 'completed' }));

  const folder = join(profile, `downloads/subscription/variant_${ITEM}/First Light/first-light-standard`);
  // Sorted, because a folder may list its files in any order.
  expect(readdirSync(folder).sort()).toEqual([
    'package-local.json',
    'song.json',
    'sum-drums.m4a',
    'sum-pitched.m4a',
    'sum-vocals.m4a',
  ]);
  // One stem is requested by package and name through the application's own scheme, not from the
  // disk.
  const heard = await shell.media.request({
    url: 'qxmedia://song/first-light-standard/sum-drums',
    headers: {},
  });
  expect(heard.status).toBe(200);
  expect(await ask('dm:delete-item', ['first-light-standard'])).toEqual({ success: true });
  // Looks at the disk itself, as the success answer alone wouldn't show that the folder is gone.
  expect(existsSync(folder)).toBe(false);
});
