/*
 * Runs the sign-in flow from start to kept tokens, with the browser, the network, the clock and
 * the session replaced by fakes, while the address building, callback checks and code exchange are
 * the real ones. `setUp` gives each flow test its own flow and recorders; a test then starts a
 * sign-in, feeds callbacks to it and awaits the promise that `start` returned. That promise must
 * not be awaited before something ends the sign-in, or the test hangs. The last test checks the
 * redaction of tokens on its own.
 */
import { createHash, randomBytes } from 'node:crypto';
import { expect, test, vi } from 'vitest';
import type { ApiResponse } from '../../../shared/ipc/auth';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import type { HttpAnswer, HttpOptions } from '../../utils/http';
import { redactTokens } from '../token-endpoint';
import { createSignInFlow, type SignInPorts } from './sign-in-flow';

const issued = { access_token: 'access', refresh_token: 'refresh', expires_in: 3600, scope: 'all' };
/**
 * A string body is passed on untouched, which lets a test send something that isn't JSON.
 */
const answer = (statusCode: number, body: unknown): HttpAnswer => ({
  statusCode,
  headers: {},
  body: typeof body === 'string' ? body : JSON.stringify(body),
});
/**
 * What the profile parser makes of a customer of whom only the username is known.
 */
const ann = { id: 'ann', email: null, name: null, initial: null, countryCode: null };

/**
 * The given ports are spread last and so replace the defaults. A test that brings its own
 * `openExternal` therefore leaves `opened` empty and `state()` without a value.
 */
function setUp(ports: Partial<SignInPorts> = {}) {
  // An object and not a number, so that a test can move the time on while the flow reads it
  // through `now`.
  const clock = { now: 1_000_000 };
  const log = createRecordingLog();
  const opened: URL[] = [];
  const request = vi.fn(async (_url: string, _options?: HttpOptions) => answer(200, issued));
  const setTokens = vi.fn();
  const onFailure = vi.fn();
  const identity: ApiResponse = { success: true, status: 200, data: { profile: { user: { username: 'ann' } } } };
  const flow = createSignInFlow({
    endpoints: () => ({
      authUrl: 'https://site.example/oauth/authorize?brand=x',
      tokenUrl: 'https://site.example/oauth/token',
      clientId: 'player',
      redirectUri: 'player://oauth/callback',
    }),
    randomBytes,
    now: () => clock.now,
    openExternal: async (url) => void opened.push(new URL(url)),
    request,
    bearerRequest: async () => identity,
    setTokens,
    onFailure,
    log,
    ...ports,
  });
  const state = () => opened.at(-1)?.searchParams.get('state') ?? '';
  const callback = (query: Record<string, string>) =>
    flow.handleCallback(`player://oauth/callback?${new URLSearchParams(query)}`);
  return { flow, clock, log, opened, request, setTokens, onFailure, state, callback };
}

test('the browser is sent out with a challenge, and the code comes back with its proof', async () => {
  const { flow, opened, request, state, callback, setTokens, clock } = setUp();
  const signedIn = flow.start({ intent: 'signup' });
  // The address is there without waiting, because `start` runs synchronously up to the call of
  // `openExternal`.
  const asked = Object.fromEntries(opened[0]?.searchParams ?? []);
  // The brand in the configured address must survive, as the parameters are added to its query and
  // don't replace it. The state is 16 random bytes, which base64url writes as 22 characters.
  expect(asked).toMatchObject({
    brand: 'x',
    response_type: 'code',
    client_id: 'player',
    redirect_uri: 'player://oauth/callback',
    scope: expect.stringMatching(/^customer:profile:read( customer:[a-z]+:[a-z]+){4}$/),
    state: expect.stringMatching(/^[\w-]{22}$/),
    code_challenge_method: 'S256',
    prompt: 'signup',
  });

  // The first call marks the attempt as exchanging before it first waits, so the second finds the
  // mark and answers true without another request. A code sent twice could be refused the second
  // time.
  const both = [callback({ code: 'c', state: state() }), callback({ code: 'c', state: state() })];
  expect(await Promise.all(both)).toEqual([true, true]);
  expect(await signedIn).toEqual({ success: true, scope: 'all', profile: ann });
  expect(request).toHaveBeenCalledTimes(1);
  const form = new URLSearchParams(String(request.mock.calls[0]?.[1]?.body));
  expect([...form.keys()]).toEqual(['grant_type', 'client_id', 'code', 'redirect_uri', 'code_verifier']);
  const verifier = form.get('code_verifier') ?? '';
  // 32 random bytes make 43 characters in base64url.
  expect(verifier).toMatch(/^[\w-]{43}$/);
  expect(createHash('sha256').update(verifier).digest('base64url')).toBe(asked.code_challenge);

  // A finished sign-in is only held: the session gets its tokens with `keepSignIn`, which empties
  // the hold and so answers false the second time.
  expect([setTokens.mock.calls.length, flow.holdsSignIn()]).toEqual([0, true]);
  expect([flow.keepSignIn(), flow.keepSignIn()]).toEqual([true, false]);
  // The 3600 seconds of the answer in milliseconds, counted from a clock that hasn't moved.
  const expiresAt = clock.now + 3_600_000;
  expect(setTokens).toHaveBeenCalledExactlyOnceWith({ accessToken: 'access', refreshToken: 'refresh', expiresAt });
});

test.each([
  // Any web page can open these: the sign-in waits on.
  ['a code with another state', { code: 'c', state: 'forged' }, false],
  ['a code without a state', { code: 'c' }, false],
  ['an error with another state', { error: 'access_denied', state: 'forged' }, false],
])('%s is not for this sign-in', async (_, query, claimed) => {
  const { flow, callback, state, onFailure } = setUp();
  const signedIn = flow.start();
  expect(await callback(query)).toBe(claimed);
  expect(onFailure).not.toHaveBeenCalled();
  // The real callback still succeeds, which shows that the foreign one neither ended the attempt
  // nor marked it as exchanging.
  await callback({ code: 'c', state: state() });
  expect(await signedIn).toMatchObject({ success: true });
});

// The second text has characters outside the allowed set, and the third is one longer than the 64
// allowed. Both lose their detail, so the bare reason stands in for the error and for the
// reference.
test.each([
  ['access_denied', 'access_denied', 'oauth-error/access_denied'],
  ['Call 555-1234 now!', 'oauth-error', 'oauth-error'],
  ['x'.repeat(65), 'oauth-error', 'oauth-error'],
])('an error without a state ends it; of "%s" it says "%s"', async (sent, error, reference) => {
  const { flow, callback, onFailure } = setUp();
  const signedIn = flow.start();
  expect(await callback({ error: sent, error_description: 'whatever' })).toBe(true);
  expect(await signedIn).toEqual({ success: false, reason: 'oauth-error', error, reference });
  expect(onFailure).toHaveBeenCalledTimes(1);
});

// The limit itself still counts as in time: 600,000 ms passes and one more is refused.
test.each([
  [600_000, { code: 'c' }, { success: true }],
  [600_001, { code: 'c' }, { success: false, reason: 'flow-expired', reference: 'flow-expired' }],
  [0, {}, { success: false, reason: 'no-code' }],
])('after %i ms with %j', async (ms, query, outcome) => {
  const { flow, clock, callback, state } = setUp();
  const signedIn = flow.start();
  // Moved after `start`, which has already noted the time that the age is counted from.
  clock.now += ms;
  expect(await callback({ ...query, state: state() })).toBe(true);
  expect(await signedIn).toMatchObject(outcome);
});

const lost = (code: string) => Object.assign(new Error('no way'), { code });
// The reason follows from the failure's code: a certificate code and a connection code have their
// own, and the rest is 'exchange'. The 201 carries complete tokens and fails by its status alone.
test.each([
  [lost('UNABLE_TO_VERIFY_LEAF_SIGNATURE'), 'certificate', 'no way', 'UNABLE_TO_VERIFY_LEAF_SIGNATURE'],
  [lost('ENOTFOUND'), 'connection', 'no way', 'ENOTFOUND'],
  [answer(200, { access_token: 'a' }), 'exchange', 'Invalid response from server', 'malformed'],
  [answer(201, issued), 'exchange', 'unknown_error', 'unknown_error'],
  [answer(400, { error: 'invalid_grant' }), 'exchange', 'invalid_grant', 'invalid_grant'],
  [answer(302, ''), 'exchange', 'Invalid response from server', 'http-302', 'ERR_FOREIGN_ANSWER'],
  [answer(502, '<html>'), 'exchange', 'Invalid response from server', 'http-502', 'ERR_SERVICE_DOWN'],
])('a failed exchange is told by its cause', async (came, reason, error, detail, code?: string) => {
  const request = async () => {
    if (came instanceof Error) throw came;
    return came;
  };
  const { flow, callback, state } = setUp({ request });
  const signedIn = flow.start();
  await callback({ code: 'c', state: state() });
  const told = { success: false, reason, error, reference: `${reason}/${detail}` };
  // A partial match, so a row without a code doesn't rule one out. For the two lost requests it
  // shows only within the reference.
  expect(await signedIn).toMatchObject(code ? { ...told, code } : told);
});

test('a sign-in whose customer can not be read is one all the same', async () => {
  // An answer that reports failure, not a rejection, as the port promises. It costs the profile
  // and nothing else.
  const offline = { success: false, status: 0, data: null, error: 'offline' };
  const { flow, callback, state } = setUp({ bearerRequest: async () => offline });
  const signedIn = flow.start();
  await callback({ code: 'c', state: state() });
  expect(await signedIn).toEqual({ success: true, scope: 'all', profile: null });
});

test('a start ends only itself', async () => {
  // Keeps the reject function of each opened browser by order of start, so that a failure can be
  // made to arrive late.
  const refusals: ((failure: Error) => void)[] = [];
  const opened: string[] = [];
  const { flow, callback, onFailure } = setUp({
    openExternal(url) {
      opened.push(new URL(url).searchParams.get('state') ?? '');
      return new Promise((_, reject) => refusals.push(reject));
    },
  });
  const first = flow.start();
  const second = flow.start();
  expect(await first).toEqual({ success: false, reason: 'superseded' });
  // The first browser fails after the second start has taken over; `end` sees that the attempt is
  // no longer the current one and ignores it.
  refusals[0]?.(new Error('no browser'));
  // Lets the waiting promise callbacks run first. Without it the next check would pass before the
  // failure had been handled at all.
  await new Promise(setImmediate);
  expect(onFailure).not.toHaveBeenCalled();
  expect(await callback({ code: 'c', state: opened[0] ?? '' })).toBe(false);

  // Superseded while its code was being exchanged.
  const exchanged = callback({ code: 'c', state: opened[1] ?? '' });
  // Starts while the second attempt's code is out. The callback still answers true, since the link
  // was its own, but the tokens that arrive are dropped and nothing is held.
  const third = flow.start();
  expect(await exchanged).toBe(true);
  expect([await second, flow.holdsSignIn()]).toEqual([{ success: false, reason: 'superseded' }, false]);
  refusals[2]?.(new Error('no browser'));
  expect(await third).toEqual({ success: false, reason: 'browser', error: 'no browser', reference: 'browser' });
  // Only the third attempt counts as a failure: a superseded one is settled directly by `start`,
  // without `onFailure`.
  expect(onFailure).toHaveBeenCalledTimes(1);
});

test('an incomplete configuration opens nothing', async () => {
  const endpoints = () => ({ authUrl: 'https://x', tokenUrl: '', clientId: '', redirectUri: 'a:b' });
  const { flow, opened } = setUp({ endpoints });
  // Building the address throws before the browser is reached, and the message, which names the
  // parts without their values, becomes the answer's error.
  const error = 'OAuth config incomplete — authUrl=true, clientId=false, redirectUri=true, scopes=5';
  expect(await flow.start()).toEqual({ success: false, reason: 'config', error, reference: 'config' });
  expect(opened).toEqual([]);
});

// Covers form and JSON notation, keys in any case, and a text without tokens, which must stay as
// it is.
test.each([
  ['access_token=abc&x=1', 'access_token=[redacted]&x=1'],
  ['{"refresh_token": "a.b", "Access_Token":"c"}', '{"refresh_token": "[redacted]", "Access_Token":"[redacted]"}'],
  ['{"error":"no"}', '{"error":"no"}'],
])('%s reaches the log as %s', (text, logged) => expect(redactTokens(text)).toBe(logged));
