import { existsSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { createNetwork } from '../src/desktop/os/network/network';
import { launchWith } from '../src/main/shell/compose/testing/launch-with';
import { normaliseAccessAnswer } from '../src/shared/store/item-access';
import { contentFromWire, mergeFilesWithAccess } from '../src/shared/store/item-content';
import { type Service, startService } from './start-service';
import { signIn } from './testing/sign-in';

let service: Service;
beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.close());

const ITEM = 'var_first_light_motion';

test('a song of the store becomes a package that plays, and goes without a trace', async () => {
  const accessToken = await signIn(service.origin);
  const auth = { accessToken, refreshToken: 'none', expiresAt: Date.now() + 3_600_000 };
  const { shell, profile } = await launchWith({ auth }, service.origin);
  shell.network.answer = createNetwork({}).request;
  const ask = (channel: string, ...args: unknown[]) => shell.messages.invoke('controller', channel, ...args);
  const wire = async (path: string) => {
    const headers = { Authorization: `Bearer ${accessToken}` };
    return (await fetch(`${service.origin}/v2/me/${path}/${ITEM}`, { headers })).json();
  };
  const access = normaliseAccessAnswer(await wire('access'));
  const item = { productId: 'prod_first_light', variantId: ITEM, type: 'variant', title: 'First Light' };
  const files = mergeFilesWithAccess(contentFromWire(await wire('content')).files, access.files);
  expect(await ask('dm:queue-download', { item, files, accessInfo: { type: 'subscription', lapses: true } })).toEqual({
    success: true,
    addedCount: 1,
  });
  const statusOf = async (fileId: string) => (await ask('files:get-by-id', fileId)) as { status: string } | null;
  await vi.waitFor(async () => expect(await statusOf('first-light-standard')).toMatchObject({ status: 'completed' }));

  const folder = join(profile, `downloads/subscription/variant_${ITEM}/First Light/first-light-standard`);
  expect(readdirSync(folder).sort()).toEqual([
    'package-local.json',
    'song.json',
    'sum-drums.m4a',
    'sum-pitched.m4a',
    'sum-vocals.m4a',
  ]);
  const heard = await shell.media.request({
    url: 'qxmedia://song/first-light-standard/sum-drums',
    headers: {},
  });
  expect(heard.status).toBe(200);
  expect(await ask('dm:delete-item', ['first-light-standard'])).toEqual({ success: true });
  expect(existsSync(folder)).toBe(false);
});
