/*
 * Runs the API client against a scripted HTTP function and a fake session, and checks what is
 * sent, what is answered and what is logged or signalled. setUp hands out the scripted answers in
 * order and lets a test decide what a token renewal does, by changing the session or by throwing.
 * The address rules and the activity tracker are tested on their own, without the client.
 */
import { expect, test, vi } from 'vitest';
import { FOREIGN_ANSWER, SERVICE_DOWN } from '../../../shared/network/failure-codes';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import type { HttpAnswer, HttpOptions } from '../../utils/http';
import { createActivityTracker } from './activity-tracker';
import { createApiRequest } from './api-client';
import { resolveApiUrl, sameApiEndpoint } from './api-url';

const BASE = 'https://api.example';
/**
 * A stranger's answer has status 0, and its code doubles as the error.
 */
const stranger = (code: string) => ({ success: false, status: 0, data: null, error: code, code });
const FOREIGN = stranger(FOREIGN_ANSWER);

/**
 * A string goes out as it is, so that an empty body or HTML can be sent; anything else becomes
 * JSON.
 */
const answered = (statusCode: number, body: unknown = {}): HttpAnswer => ({
  statusCode,
  headers: {},
  body: typeof body === 'string' ? body : JSON.stringify(body),
});

/** `refresh` is what the session does when it is asked for a valid token. */
function setUp({
  answers = [],
  token = 'old',
  refresh = () => undefined,
  ...ports
}: {
  answers?: readonly (HttpAnswer | Error)[];
  token?: string | null;
  refresh?: (force: boolean, session: { token: string | null }) => void;
  isUpdateRequired?: () => boolean;
}) {
  const session = { token };
  // Copied because the answers are taken off the front; once they run out, a plain 200 with {}
  // follows.
  const left = [...answers];
  const http = vi.fn(async (_url: string, _options?: HttpOptions) => {
    const answer = left.shift() ?? answered(200);
    if (answer instanceof Error) throw answer;
    return answer;
  });
  const log = createRecordingLog();
  const emitSessionExpired = vi.fn();
  const activity: boolean[] = [];
  const request = createApiRequest({
    http,
    appVersion: () => '3.0.0',
    platform: 'desktop',
    getDeviceId: () => 'device-1',
    isUpdateRequired: () => false,
    authManager: {
      environment: () => ({ apiBaseUrl: `${BASE}/` }),
      storedAccessToken: () => session.token,
      isAuthenticated: () => session.token !== null,
      // A refresh that throws turns into a rejection here, as the function is async.
      ensureValidToken: async ({ force = false } = {}) => refresh(force, session),
      emitSessionExpired,
    },
    notifyActivity: (active) => activity.push(active),
    log,
    ...ports,
  });
  const tokens = () => http.mock.calls.map(([, options]) => options?.headers?.Authorization);
  return { request, http, tokens, log, emitSessionExpired, activity };
}

const failWith = (code: string) => () => {
  throw Object.assign(new Error(code), { code });
};

// The version is changed at the start of the path and on the API's origin alone: another port is
// another origin, and a v1 in the query stays. An address that begins with two slashes has no
// scheme, so it lands under the base and not at that host.
test.each([
  ['/v1/serve/1?a=/v1/', `${BASE}/v2/serve/1?a=/v1/`, true, 'api.example'],
  ['v2/x/v1/y', `${BASE}/v2/x/v1/y`, true, 'api.example'],
  ['HTTPS://api.example/v1/x', `${BASE}/v2/x`, true, 'api.example'],
  ['https://api.example:444/v1/x', 'https://api.example:444/v1/x', false, 'api.example:444'],
  ['data:text', 'data:text', false, 'data:'],
  ['//else.example/x', `${BASE}//else.example/x`, true, 'api.example'],
])('%s goes to %s', (raw, url, onApiOrigin, host) => {
  expect(resolveApiUrl(raw, `${BASE}//`)).toEqual({ url, onApiOrigin, host });
});

test('an address is known in both of its versions', () => {
  expect(sameApiEndpoint('/v1/a', `${BASE}/v2/a`, BASE)).toBe(true);
  // Without a base a path can't be parsed, so it comes back as it was given.
  expect(resolveApiUrl('/x', null)).toEqual({ url: '/x', onApiOrigin: false, host: null });
});

test('only the API learns the token and the device', async () => {
  const { request, http, log } = setUp({});
  await request({ url: '/v2/a', method: 'DELETE', body: { id: 1 } });
  // GET is the default method and carries no body, so this one is dropped. The key in the address
  // must not reach the log, and the next request to the same host adds no second line.
  await request({ url: 'https://files.example/a?key=secret', body: { id: 1 } });
  await request({ url: 'https://files.example/b' });
  const common = { Accept: 'application/json', 'X-App-Version': '3.0.0', 'X-App-Platform': 'desktop' };
  expect(http.mock.calls.slice(0, 2)).toEqual([
    [
      `${BASE}/v2/a`,
      {
        method: 'DELETE',
        headers: {
          ...common,
          Authorization: 'Bearer old',
          'X-Device-Id': 'device-1',
          'Content-Type': 'application/json',
        },
        body: '{"id":1}',
      },
    ],
    ['https://files.example/a?key=secret', { method: 'GET', headers: common }],
  ]);
  expect(log.lines).toEqual([{ level: 'event', name: 'auth.api.off-origin', payload: { host: 'files.example' } }]);
});

// No body is a valid success at 200, but at 403 it counts as a stranger's, since the service gives
// reasons for such refusals. A 502 says that the service is down, and a thrown error keeps its own
// message.
test.each([
  [answered(200, ''), { success: true, status: 200, data: null }],
  [answered(404, { type: 'x' }), { success: false, status: 404, data: { type: 'x' } }],
  [answered(200, '<html>'), FOREIGN],
  [answered(404, '<html>'), FOREIGN],
  [answered(302, ''), FOREIGN],
  [answered(403, ''), FOREIGN],
  [answered(502, '<html>'), stranger(SERVICE_DOWN)],
  [new Error('offline'), { success: false, status: 0, data: null, error: 'offline' }],
  [
    answered(403, { error: 'insufficient_scope' }),
    { success: false, status: 403, data: { error: 'insufficient_scope' }, code: 'insufficient_scope' },
  ],
  [answered(403, { code: 'other' }), { success: false, status: 403, data: { code: 'other' } }],
])('answers what came', async (answer, expected) => {
  const { request, http, activity } = setUp({ answers: [answer] });
  expect(await request({ url: '/a' })).toEqual(expected);
  expect(http).toHaveBeenCalledTimes(1);
  expect(activity).toEqual([true, false]);
});

test('a refused token is renewed once, and the request sent once more', async () => {
  const renew = (force: boolean, session: { token: string | null }) => {
    if (force) session.token = 'new';
  };
  // The code is 100 characters long, to show that the log gets the first 64.
  const refused = answered(401, { code: 'x'.repeat(100) });
  const cured = setUp({ answers: [refused, answered(200, { ok: 1 })], refresh: renew });
  // The request's own token is sent first without a check of the session's; after the refusal it
  // is dropped and the renewed session token is sent.
  expect(await cured.request({ url: '/a', accessToken: 'own' })).toMatchObject({ success: true, data: { ok: 1 } });
  expect(cured.tokens()).toEqual(['Bearer own', 'Bearer new']);
  expect(cured.log.lines).toEqual([
    { level: 'warn', name: 'auth.api.token-refreshed', payload: { forced: true } },
    { level: 'warn', name: 'auth.api.401-retry', payload: { status: 401, code: 'x'.repeat(64) } },
  ]);

  const dead = setUp({ answers: [refused, refused], refresh: renew });
  expect(await dead.request({ url: '/a' })).toMatchObject({ status: 401, code: 'session-expired' });
  expect(dead.http).toHaveBeenCalledTimes(2);
  expect(dead.emitSessionExpired).toHaveBeenCalledTimes(1);
});

// The last two columns count the requests sent and the expiry signals.
test.each([
  // The server has said that the session is over.
  ['session-expired', 'old', { status: 401, code: 'session-expired' }, 0, 1],
  // The operator signed out while the token was being renewed.
  ['no-tokens', 'old', { status: 401, error: 'Signed out — request not sent' }, 0, 0],
  // Nobody is signed in, or no server is reached: the service decides.
  ['no-tokens', null, { status: 401, data: { error: 'who' } }, 1, 0],
  ['refresh-failed', 'old', { status: 401, data: { error: 'who' } }, 1, 0],
])('%s with the token %s', async (code, token, expected, sent, expired) => {
  const { request, http, emitSessionExpired } = setUp({
    answers: [answered(401, { error: 'who' })],
    token,
    refresh: failWith(code),
  });
  expect(await request({ url: '/a' })).toMatchObject({ success: false, ...expected });
  expect(http).toHaveBeenCalledTimes(sent);
  expect(emitSessionExpired).toHaveBeenCalledTimes(expired);
});

test('a version that is too old sends nothing', async () => {
  const { request, http } = setUp({ isUpdateRequired: () => true });
  // The first address is stopped before a token is looked at, the second in the send itself.
  for (const url of ['/a', 'https://else.example/a']) {
    expect(await request({ url })).toMatchObject({ status: 0, error: 'Update required — API calls blocked' });
  }
  expect(http).not.toHaveBeenCalled();
});

test('the activity ends with the last of all requests, however many there are', () => {
  const told: boolean[] = [];
  const log = createRecordingLog();
  const tracker = createActivityTracker({ publish: ({ active }) => told.push(active), log, maxDepth: 2 });
  // With a ceiling of 2, four begins give a depth of 2 and two refused; three ends use up the
  // refused ones and lower the depth to 1, so it is still active.
  for (let begun = 0; begun < 4; begun += 1) tracker.begin();
  for (let ended = 0; ended < 3; ended += 1) tracker.end();
  expect([told, tracker.isActive(), log.lines.length]).toEqual([[true], true, 1]);
  tracker.end();
  // A resync tells the state even though it hasn't changed, hence the second false.
  tracker.resync();
  expect(told).toEqual([true, false, false]);
});
