/*
 * Launches the composed application against a fake shell and a real profile folder in the
 * temporary directory, then checks what reaches the settings file, the network and the window.
 * `launch` writes the settings before it composes, so each test chooses the state that the
 * application finds on disk. `readSettings` parses the file anew each time and so sees what the
 * application has saved since.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createFakeShell } from '../../../desktop/testing/fake-shell';
import type { NetworkRequest } from '../../../desktop/types';
import { PROFILE_SETTINGS_FILENAME } from '../../../shared/profile-names';
import { bundlePaths } from '../../bundle-paths';
import { PRODUCT } from '../../product';
import { composeLaunch } from './launch';

const root = join(import.meta.dirname, '../../../..');
let profile = '';
// A fresh folder for each test, so that no settings pass from one to the next.
beforeEach(() => {
  profile = mkdtempSync(join(tmpdir(), 'online-'));
});
afterEach(() => rmSync(profile, { recursive: true }));

/**
 * A function, since `profile` gets its value only in `beforeEach`.
 */
const settingsPath = () => join(profile, PROFILE_SETTINGS_FILENAME);
const readSettings = () => JSON.parse(readFileSync(settingsPath(), 'utf8'));

/**
 * Resolves once the launch is complete. `CORVANE_USER_DATA` points the application to the
 * temporary profile.
 */
async function launch(settings: unknown) {
  writeFileSync(settingsPath(), JSON.stringify(settings));
  const shell = createFakeShell({ isPackaged: false });
  const launched = composeLaunch({
    shell,
    host: {
      process: {
        platform: 'linux',
        argv: ['node', '/app/entry.js'],
        execPath: '/bin/node',
        env: { CORVANE_USER_DATA: profile, CORVANE_API_BASE: 'http://127.0.0.1:9999' },
        pid: 4,
        on: vi.fn(),
      },
      console: { ...console },
    },
    paths: { ...bundlePaths(join(root, 'dist/main')), pages: join(root, 'src/renderer/ui') },
    product: PRODUCT,
  });
  // The launch is under way but not yet awaited: if it were awaited before the fake app is ready,
  // a launch that waits for readiness would never settle.
  shell.app.becomeReady();
  await launched;
  return shell;
}

test('a session of an earlier release is sealed, and renewed when the operator comes back to the window', async () => {
  // An `expiresAt` of 1 lies just after the epoch, so the access token has long expired.
  const shell = await launch({ auth: { accessToken: 'access', refreshToken: 'refresh', expiresAt: 1 } });
  // `toEqual` allows no further defined keys, so a plain `accessToken` left beside the sealed one
  // would fail here. The URLs come from `CORVANE_API_BASE`.
  expect(readSettings().auth).toEqual({
    accessTokenEnc: expect.any(String),
    refreshTokenEnc: expect.any(String),
    expiresAt: 1,
    apiBaseUrl: 'http://127.0.0.1:9999',
    tokenUrl: 'http://127.0.0.1:9999/oauth/token',
    clientId: expect.any(String),
  });
  const asked: NetworkRequest[] = [];
  // Set only after the launch, so `asked` holds just what is requested from here on.
  shell.network.answer = async (request) => {
    asked.push(request);
    const body = JSON.stringify({ access_token: 'access-2', refresh_token: 'refresh-2', expires_in: 3600 });
    return { status: 200, headers: {}, body: Readable.from([Buffer.from(body)]) };
  };
  const [window] = shell.windows.all();
  window?.focus();
  await vi.waitFor(() => expect(window?.page.pushes).toContainEqual({ channel: 'auth:tokens-updated' }));
  // An array must match in length too: coming back to the window leads to exactly one request.
  expect(asked).toMatchObject([
    {
      method: 'POST',
      url: 'http://127.0.0.1:9999/oauth/token',
      headers: { 'User-Agent': expect.stringMatching(/^RazudurIzeror\/[\d.]+ \(linux\)$/) },
      body: expect.stringContaining('refresh_token=refresh&'),
    },
  ]);
  // The renewed tokens must not stand in the file as plain text either.
  expect(readFileSync(settingsPath(), 'utf8')).not.toMatch(/refresh-2|access-2/);
});

test('a link that answers no sign-in goes to the window, which knows the device by its one id', async () => {
  const shell = await launch({});
  const id = await shell.messages.invoke('controller', 'device:get-id');
  expect(readSettings().device_id).toBe(id);

  const link = 'razudurizeror://oauth/callback?code=1&state=2';
  // The link arrives as an argument of a second start of the application.
  shell.app.emit('second-instance', ['player', link]);
  const [window] = shell.windows.all();
  await vi.waitFor(() => expect(window?.page.pushes).toContainEqual({ channel: 'deep-link', payload: link }));
  expect(window?.page.pushes).toContainEqual({ channel: 'network:activity', payload: { active: false } });
});
