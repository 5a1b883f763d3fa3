/*
 * Runs the desktop application's own network, sign-in and download code against a real instance of
 * the service. One test follows the whole path: sign in, use the token to ask for access to a
 * song, turn the answer into a download address, and fetch the file, with one broken connection on
 * the way. The service and a temporary folder are shared by the file and cleared away at the end.
 */
import { randomBytes } from 'node:crypto';
import { mkdtempSync, readFileSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { createNetwork } from '../src/desktop/os/network/network';
import { createBearerRequest } from '../src/main/auth/api/send';
import type { TokenTriple } from '../src/main/auth/session/auth-manager';
import { createSignInFlow } from '../src/main/auth/sign-in/sign-in-flow';
import { createTransferDisk } from '../src/main/host/disk/transfer-disk';
import { timers } from '../src/main/host/timers';
import { createFileTransfers } from '../src/main/network/file-transfers';
import { createTransport } from '../src/main/network/transport';
import { silentLog } from '../src/shared/log';
import { grantFromAnswer } from '../src/shared/store/grant';
import { findDownloadEndpoint, normaliseAccessAnswer } from '../src/shared/store/item-access';
import { type Service, startService } from './start-service';
import { answerSignIn } from './testing/sign-in';

let service: Service;
const folder = mkdtempSync(join(tmpdir(), 'application-'));
beforeAll(async () => {
  service = await startService();
});
afterAll(async () => {
  await service.close();
  rmSync(folder, { recursive: true });
});

test("the application's own client signs in through the browser and fetches a song", async () => {
  const client = createNetwork(process.env);
  const request = createTransport({ client, userAgent: () => 'Player', timers, log: silentLog });
  const api = { http: request, appVersion: () => '3.0.0', platform: 'electron', isUpdateRequired: () => false };
  const ask = createBearerRequest({ ...api, getDeviceId: () => 'device', apiBaseUrl: () => service.origin });
  let tokens: TokenTriple | null = null;
  const flow = createSignInFlow({
    endpoints: () => ({
      authUrl: `${service.origin}/oauth/authorize`,
      tokenUrl: `${service.origin}/oauth/token`,
      clientId: 'razudurizeror_desktop',
      redirectUri: 'razudurizeror://oauth/callback',
    }),
    randomBytes,
    now: Date.now,
    // Stands in for the browser: it answers the sign-in page and hands the resulting address to
    // the flow. It isn't awaited, because start() is still waiting for that callback. The flow may
    // be named here before it is assigned, since this runs only after start().
    openExternal: async (url) => void answerSignIn(url, 'maren').then(flow.handleCallback),
    request,
    bearerRequest: ask,
    // The flow gives its tokens away through this callback; the test catches them for the requests
    // below.
    setTokens: (given) => {
      tokens = given;
    },
    onFailure: () => undefined,
    log: silentLog,
  });
  expect(await flow.start()).toMatchObject({
    success: true,
    profile: { id: 'maren', initial: 'M', countryCode: 'GB' },
  });
  flow.keepSignIn();

  // TypeScript doesn't see the assignment inside the callback and takes tokens for null, hence the
  // cast. Spreading null gives an empty object, so without tokens the access token is an empty
  // text and the requests fail instead of this line.
  const { accessToken = '' } = { ...(tokens as TokenTriple | null) };
  const read = async (url: string) => (await ask({ url }, accessToken)).data;
  const access = normaliseAccessAnswer(await read('/v2/me/access/var_first_light_motion'));
  const grant = grantFromAnswer(await read(findDownloadEndpoint(access, 'first-light-standard') ?? ''));
  const transfers = createFileTransfers({
    client,
    disk: createTransferDisk(),
    after: timers.after,
    now: () => performance.now(),
  });
  const path = join(folder, 'song.zip');
  // Breaks one connection only: the first download must reject, and the second, to the same path,
  // must succeed.
  service.accidents.arrange({ what: 'dropped', at: '/files/', times: 1 });
  await expect(transfers.downloadFile(grant.url ?? '', path)).rejects.toThrow('aborted');
  const { totalBytes } = await transfers.downloadFile(grant.url ?? '', path);
  // The size on disk must equal the total reported, so bytes left over from the broken try would
  // show here.
  expect(statSync(path).size).toBe(totalBytes);
  // ZIP archives begin with the letters PK, so this tells a real package from an error page saved
  // under its name.
  expect(readFileSync(path).subarray(0, 2).toString()).toBe('PK');
});
