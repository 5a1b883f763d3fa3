/*
 * Runs a launch on a profile and follows two paths of signing in: the renewal of a stored session,
 * and a link that belongs to no sign-in. The checks look both at the settings file on the disk and
 * at what was pushed to the window.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { expect, test, vi } from 'vitest';
import type { NetworkRequest } from '../../../../desktop/types';
import { PROFILE_SETTINGS_FILENAME } from '../../../../shared/profile-names';
import { launchWith } from '../testing/launch-with';

const settingsText = (profile: string) => readFileSync(join(profile, PROFILE_SETTINGS_FILENAME), 'utf8');

test('a session of an earlier release is sealed, and renewed when the operator comes back to the window', async () => {
  // An expiresAt of 1 is long past, whether read in seconds or milliseconds, so the session is due
  // for renewal.
  const { shell, profile } = await launchWith({
    auth: { accessToken: 'access', refreshToken: 'refresh', expiresAt: 1 },
  });
  // The match is exact on keys: a plain accessToken left beside the sealed one would fail it.
  expect(JSON.parse(settingsText(profile)).auth).toEqual({
    accessTokenEnc: expect.any(String),
    refreshTokenEnc: expect.any(String),
    expiresAt: 1,
    apiBaseUrl: 'http://127.0.0.1:9999',
    tokenUrl: 'http://127.0.0.1:9999/oauth/token',
    clientId: expect.any(String),
  });
  const asked: NetworkRequest[] = [];
  // Each request gets this same answer, whatever its address, so the check below filters for POST.
  shell.network.answer = async (request) => {
    asked.push(request);
    const body = JSON.stringify({ access_token: 'access-2', refresh_token: 'refresh-2', expires_in: 3600 });
    return { status: 200, headers: {}, body: Readable.from([Buffer.from(body)]) };
  };
  const [window] = shell.windows.all();
  window?.focus();
  // The renewal goes on after focus returns. This push shows that it has come through, so the
  // checks after it must stay behind the wait.
  await vi.waitFor(() => expect(window?.page.pushes).toContainEqual({ channel: 'auth:tokens-updated' }));
  expect(asked.filter(({ method }) => method === 'POST')).toMatchObject([
    {
      method: 'POST',
      url: 'http://127.0.0.1:9999/oauth/token',
      headers: { 'User-Agent': expect.stringMatching(/^RazudurIzeror\/[\d.]+ \(linux\)$/) },
      body: expect.stringContaining('refresh_token=refresh&'),
    },
  ]);
  // Searches the raw text and not the parsed auth, so a plain token would be found under any key.
  expect(settingsText(profile)).not.toMatch(/refresh-2|access-2/);
});

test('a link that answers no sign-in goes to the window, which knows the device by its one id', async () => {
  const { shell, profile } = await launchWith({});
  const id = await shell.messages.invoke('controller', 'device:get-id');
  expect(JSON.parse(settingsText(profile)).device_id).toBe(id);

  // No sign-in was begun in this test, so code 1 and state 2 answer nothing, and the link is
  // passed on to the window whole.
  const link = 'razudurizeror://oauth/callback?code=1&state=2';
  shell.app.emit('second-instance', ['player', link]);
  const [window] = shell.windows.all();
  await vi.waitFor(() => expect(window?.page.pushes).toContainEqual({ channel: 'deep-link', payload: link }));
  expect(window?.page.pushes).toContainEqual({ channel: 'network:activity', payload: { active: false } });
});
