/*
 * Runs the session manager over a real session repository, with settings in memory, a fake sealer,
 * scripted answers in place of the token service, and a clock that moves when a test or a delay
 * moves it. launch builds a new repository and manager over the same settings, which plays a
 * restart of the application. The tests follow a token from renewal through network trouble,
 * faults of the service and refusals to a new sign-in. Requests, pushes, states and log lines are
 * collected across the launches of one test.
 */
import { expect, test, vi } from 'vitest';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import type { HttpAnswer, HttpOptions } from '../../utils/http';
import { createFakeSealer, createMemorySettings } from '../testing/memory-settings';
import { createAuthManager } from './auth-manager';
import { armDevExpireLever } from './dev-expire-lever';
import { createSessionRepository } from './session-repository';

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;
const environment = { apiBaseUrl: 'https://api.example', tokenUrl: 'https://site.example/token', clientId: 'player' };

/**
 * An Error in the script makes the request reject, and a promise lets a test hold the answer back.
 */
type Answer = HttpAnswer | Error | Promise<HttpAnswer>;
const answer = (statusCode: number, body: unknown = {}): HttpAnswer => ({
  statusCode,
  headers: {},
  body: JSON.stringify(body),
});
const renewed = answer(200, { access_token: 'access-2', refresh_token: 'refresh-2', expires_in: 3600 });
/**
 * invalid_grant is OAuth's code for a refresh token that is no longer accepted, so this is the
 * definite refusal.
 */
const dead = answer(400, { error: 'invalid_grant' });

function setUp(settings = createMemorySettings(), sealer = createFakeSealer()) {
  const clock = { now: 1_000_000_000_000 };
  const log = createRecordingLog();
  const answers: Answer[] = [];
  const request = vi.fn(async (_url: string, _options?: HttpOptions) => {
    // Answers are used up in order, and an empty script means a successful renewal. A request that
    // a test doesn't expect therefore succeeds, and shows in the count or in the stored token.
    const next = answers.shift() ?? renewed;
    if (next instanceof Error) throw next;
    return next;
  });
  const pushes: string[] = [];
  const states: string[] = [];
  function launch() {
    const repository = createSessionRepository({
      settings: settings.store,
      sealer,
      now: () => clock.now,
      randomId: () => 'device',
      log,
    });
    const manager = createAuthManager({
      repository,
      request,
      push: (channel) => void pushes.push(channel),
      now: () => clock.now,
      // Waiting moves the clock on instead of taking time, so a repeated request comes at once.
      delay: async (ms) => {
        clock.now += ms;
      },
      log,
    });
    // The listener is added before init and setEnvironment, so a state that either of them
    // announced would be recorded too.
    manager.onAuthStateChanged((state) => states.push(state));
    manager.init();
    manager.setEnvironment(environment);
    return manager;
  }
  const manager = launch();
  // By default the token expires at this very moment, so the next ensureValidToken has to renew
  // it.
  const signIn = (leftMs = 0) =>
    manager.setTokens({ accessToken: 'access', refreshToken: 'refresh', expiresAt: clock.now + leftMs });
  return { ...settings, manager, launch, signIn, clock, log, answers, request, pushes, states, sealer };
}

/**
 * Compares the name and code of a rejection and leaves its message open.
 */
const code = (value: string) => expect.objectContaining({ name: 'AuthError', code: value });

// The limit is five minutes: with one millisecond more the token is used as it is, with exactly
// five minutes it is renewed. force renews a token that still has an hour.
test.each([
  [5 * MINUTE + 1, {}, 0],
  [5 * MINUTE, {}, 1],
  [60 * MINUTE, { force: true }, 1],
])('a token with %i ms left, asked for with %j, costs %i requests', async (leftMs, options, requests) => {
  const { manager, signIn, request, answers, clock } = setUp();
  signIn(leftMs);
  // The answer brings neither a new refresh token nor a lifetime, which the last lines of this
  // test depend on.
  answers.push(answer(200, { access_token: 'access-2' }));
  // Two callers at the same time share one request, so the count stays at 1.
  await Promise.all([manager.ensureValidToken(options), manager.ensureValidToken(options)]);
  expect(request).toHaveBeenCalledTimes(requests);
  if (requests === 0) return;
  expect(request).toHaveBeenCalledWith(environment.tokenUrl, {
    method: 'POST',
    headers: { 'Content-Type': 'application/x-www-form-urlencoded' },
    body: 'grant_type=refresh_token&refresh_token=refresh&client_id=player',
    timeoutMs: 15_000,
  });
  expect(manager.storedAccessToken()).toBe('access-2');
  // Without a lifetime the next request renews it again, with the refresh token that still stands.
  clock.now += 1;
  await manager.ensureValidToken();
  // The ampersand belongs to the check: without it, refresh-2 would match as well.
  expect(request.mock.lastCall?.[1]?.body).toContain('refresh_token=refresh&');
});

test('a request that reaches no server is made twice, and the next call tries at once', async () => {
  const { manager, signIn, answers, request, pushes } = setUp();
  signIn();
  const offline = Object.assign(new Error('offline'), { code: 'ENOTFOUND' });
  // The first call uses up two of the failures and rejects. The second meets the third failure,
  // repeats the request and gets the renewal, which makes four requests without the test moving
  // the clock.
  answers.push(offline, offline, offline, renewed);
  await expect(manager.ensureValidToken()).rejects.toEqual(code('refresh-failed'));
  await manager.ensureValidToken();
  expect(request).toHaveBeenCalledTimes(4);
  expect(manager.storedAccessToken()).toBe('access-2');
  // One push comes from the sign-in and one from the renewal; the failed call pushes nothing.
  expect(pushes).toEqual(['auth:tokens-updated', 'auth:tokens-updated']);
});

test("what answers in the service's place says nothing of the token, and the next call tries at once", async () => {
  const { manager, signIn, answers, pushes } = setUp();
  signIn();
  for (const statusCode of [200, 302, 400, 401, 404]) {
    // A page of HTML is no token answer even with status 200, and no refusal with 400 or 401. The
    // redirect has no body at all.
    answers.push({ statusCode, headers: {}, body: statusCode === 302 ? '' : '<h1>Blocked' });
    await expect(manager.ensureValidToken()).rejects.toEqual(code('refresh-failed'));
  }
  await manager.ensureValidToken();
  // A refusal without its reason isn't one of the token either.
  answers.push(answer(401, { status: 401, error: 'Unauthorized' }));
  // The token has just been renewed, so force is needed to bring about another request.
  await expect(manager.ensureValidToken({ force: true })).rejects.toEqual(code('refresh-failed'));
  expect(pushes).toEqual(['auth:tokens-updated', 'auth:tokens-updated']);
});

test('a fault of the service makes the next attempt wait, longer each time, whoever asks', async () => {
  const { manager, signIn, answers, request, clock, pushes } = setUp();
  signIn();
  answers.push(answer(503), answer(503));
  await expect(manager.ensureValidToken()).rejects.toThrow('HTTP 503');
  // The first wait is 60 seconds. After 59,001 ms there are 999 ms left, which the message rounds
  // up to 1s; one second later the attempt goes out, and its failure doubles the wait to 120s.
  clock.now += 59_001;
  await expect(manager.ensureValidToken()).rejects.toThrow('next attempt in 1s');
  clock.now += 1000;
  await expect(manager.ensureValidToken()).rejects.toThrow('HTTP 503');
  // force doesn't shorten the wait, so the count below stays at two.
  await expect(manager.ensureValidToken({ force: true })).rejects.toThrow('next attempt in 120s');
  expect(request).toHaveBeenCalledTimes(2);
  expect(pushes).toEqual(['auth:tokens-updated']);
});

test('a window that takes the focus has a stale token renewed, and tells once why it could not be', async () => {
  const { manager, signIn, answers, clock, log } = setUp();
  const told = () => log.lines.filter(({ name }) => name === 'shell.focus.refresh-failed');
  signIn();
  answers.push(answer(503));
  // Neither call rejects, though the renewal fails. The second falls into the wait after the 503
  // and adds no line to the log.
  for (const _ of ['first', 'second']) await manager.refreshIfNearlyStale();
  expect(told()).toMatchObject([{ level: 'warn', payload: { reason: 'Server error during refresh: HTTP 503' } }]);
  clock.now += MINUTE;
  await manager.refreshIfNearlyStale();
  expect(manager.storedAccessToken()).toBe('access-2');
  clock.now += DAY;
  answers.push(answer(503));
  await manager.refreshIfNearlyStale();
  // A renewal succeeded in between, so the new failure is told again.
  expect(told()).toHaveLength(2);
});

test('a refused token is presented five times at most, and keeps its owner signed in until a new sign-in', async () => {
  const { manager, signIn, answers, request, clock, pushes, states } = setUp();
  signIn();
  for (let refusals = 0; refusals < 5; refusals += 1) {
    answers.push(dead);
    await expect(manager.ensureValidToken()).rejects.toEqual(code('session-expired'));
    // Even a forced call right after a refusal sends nothing: the script is empty by then, so a
    // request would have succeeded. Fifteen minutes later the token may be presented again.
    await expect(manager.ensureValidToken({ force: true })).rejects.toEqual(code('session-expired'));
    clock.now += 15 * MINUTE;
  }
  clock.now += DAY;
  await expect(manager.ensureValidToken()).rejects.toThrow('sign in again');
  expect(request).toHaveBeenCalledTimes(5);
  // Five refusals push the expiry once, and the end of the attempts is pushed once as well.
  expect(pushes).toEqual(['auth:tokens-updated', 'auth:session-expired', 'auth:refresh-exhausted']);
  expect(manager.isAuthenticated()).toBe(true);

  // The new token has a day left, so the next call needs no request. The sign-in also lets a later
  // expiry be pushed again.
  signIn(DAY);
  expect(states).toEqual(['signed-in', 'signed-in']);
  await manager.ensureValidToken();
  manager.emitSessionExpired();
  expect(pushes.at(-1)).toBe('auth:session-expired');
});

// A refusal is still honoured by a launch six days later, but no longer after eight. A clock that
// shows a time before the refusal doesn't count as within that time, so the token is presented.
test.each([
  ['six days later', 6 * DAY, 0],
  ['eight days later', 8 * DAY, 1],
  ['by a clock that was set back', -DAY, 1],
])('%s, a launch presents a refused token %i ms after its refusal', async (_, laterMs, requests) => {
  const { launch, manager, signIn, answers, request, clock } = setUp();
  signIn();
  answers.push(dead);
  await expect(manager.ensureValidToken()).rejects.toEqual(code('session-expired'));
  // Drops the request that brought the refusal, so the count below covers the new launch alone.
  request.mockClear();

  clock.now += laterMs;
  const next = launch();
  const asked = next.ensureValidToken({ force: true });
  if (requests > 0) await asked;
  else {
    // Both calls are turned down without a request, but under different codes: the forced one
    // leaves the session open, the plain one calls it expired.
    await expect(asked).rejects.toEqual(code('refresh-failed'));
    // It was asked for because a server had refused the access token.
    await expect(next.ensureValidToken()).rejects.toEqual(code('session-expired'));
  }
  expect(request).toHaveBeenCalledTimes(requests);
});

test('only a definite refusal is remembered across launches', async () => {
  const { launch, manager, signIn, answers, request, clock } = setUp();
  signIn();
  // The running manager treats this as an expired session too, yet a launch one millisecond later
  // presents the token again and gets it renewed. A refusal with invalid_grant would have held it
  // back.
  answers.push(answer(400, { error: 'invalid_request' }));
  await expect(manager.ensureValidToken()).rejects.toEqual(code('session-expired'));
  clock.now += 1;
  await launch().ensureValidToken();
  expect(request).toHaveBeenCalledTimes(2);
});

test.each([
  ['sign-out', 'no-tokens', null],
  ['sign-in', null, 'other'],
])('after a %s during a refresh its answer counts no more', async (event, failure, token) => {
  const { manager, signIn, answers, clock, log } = setUp();
  signIn();
  let succeed: (answer: HttpAnswer) => void = () => undefined;
  // The executor runs as the promise is made, so succeed is set before the request takes this
  // answer.
  answers.push(
    new Promise((resolve) => {
      succeed = resolve;
    }),
  );
  const refreshed = manager.ensureValidToken().then(
    () => null,
    ({ code }) => code,
  );
  if (event === 'sign-out') manager.clearTokens();
  else manager.setTokens({ accessToken: 'other', refreshToken: 'another', expiresAt: clock.now + DAY });
  // The renewal arrives for a session that has been replaced. After a sign-out the waiting caller
  // gets no-tokens; after a sign-in it resolves, and the other customer's token stays in place.
  succeed(renewed);
  expect(await refreshed).toBe(failure);
  expect(manager.storedAccessToken()).toBe(token);
  expect(log.lines.at(-1)?.name).toBe('auth.refresh.overtaken');
});

test('a full disk ends no session: the new token is the one in force', async () => {
  const { manager, signIn, disk, request, log } = setUp();
  signIn();
  // The disk fills up after the sign-in, so the renewed tokens can't be written. The forced call
  // has to send refresh-2 from memory, since the refresh token on disk has been superseded.
  disk.isFull = true;
  await manager.ensureValidToken();
  await manager.ensureValidToken({ force: true });
  expect(request.mock.lastCall?.[1]?.body).toContain('refresh_token=refresh-2');
  expect(log.lines.map(({ name }) => name)).toContain('auth.session.not-stored');
  // False tells that the stored tokens couldn't be removed, which the sign-out handler reports as
  // clear-tokens. The running application counts nobody as signed in all the same.
  expect(manager.clearTokens()).toBe(false);
  expect(manager.isAuthenticated()).toBe(false);
});

// The first address differs from the session's in the case of its host and a closing slash, which
// doesn't make it another API. The second is another host, so the tokens are dropped.
test.each([
  ['https://API.example/', true],
  ['https://api.other.example', false],
])('the tokens of a session at https://api.example are good at %s: %s', (apiBaseUrl, isKept) => {
  const { launch, signIn, sealer, all } = setUp();
  signIn();
  // As at a launch, before the keychain answers.
  sealer.available = false;
  const next = launch();
  expect(next.isAuthenticated()).toBe(false);
  // The address changes while the tokens can't be opened yet, so the comparison has to hold once
  // rehydrate reads them.
  next.setEnvironment({ ...environment, apiBaseUrl });
  sealer.available = true;
  next.rehydrate();
  expect(next.isAuthenticated()).toBe(isKept);
  // The address is stored as it was given, capital letters and slash included.
  expect(all()['auth.apiBaseUrl']).toBe(apiBaseUrl);
});

test('a refusal is remembered until its token can be opened', async () => {
  const { launch, manager, signIn, answers, request, sealer } = setUp();
  signIn();
  answers.push(dead);
  await expect(manager.ensureValidToken()).rejects.toEqual(code('session-expired'));
  // The new launch begins with tokens that it can't open. The refusal must outlast that, or the
  // call after rehydrate would present the refused token a second time.
  sealer.available = false;
  const next = launch();
  sealer.available = true;
  next.rehydrate();
  await expect(next.ensureValidToken()).rejects.toThrow('not presented again');
  expect(request).toHaveBeenCalledTimes(1);
});

test('a developer may let a session expire', () => {
  const log = createRecordingLog();
  const expired = vi.fn();
  const arm = (delay: string | undefined, isPackaged = false) =>
    armDevExpireLever({ isPackaged, delay, after: (_, run) => run(), emitSessionExpired: expired, log });
  // Turned down are no value, a blank, a negative number, a word, one millisecond more than a
  // day's 86,400,000, and a good value in a packaged application.
  expect([arm(undefined), arm(' '), arm('-1'), arm('soon'), arm('86400001'), arm('5', true)]).toEqual(
    Array(6).fill(false),
  );
  expect(expired).not.toHaveBeenCalled();
  expect(arm('5')).toBe(true);
  expect(expired).toHaveBeenCalledTimes(1);
});
