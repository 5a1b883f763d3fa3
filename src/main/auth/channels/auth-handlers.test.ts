/*
 * Drives the account handlers with fake ports that write a line to done when they act, so the
 * expectations check the order of the steps as well as the answers. The fakes look at the flags
 * when they are called, so a flag may change between two calls of one test. A wipe owed from an
 * earlier run is the exception: the handlers ask about it while they are being made, so it has to
 * be set before setUp.
 */
import { beforeEach, expect, it } from 'vitest';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { AuthError } from '../session/auth-error';
import { createAuthHandlers } from './auth-handlers';

/** What was done, in turn. */
let done: string[];
let holdsSignIn: boolean;
let tablesFail: boolean;
let tokensStay: boolean;
let isWipeOwed: boolean;
beforeEach(() => {
  done = [];
  holdsSignIn = true;
  tablesFail = false;
  tokensStay = false;
  isWipeOwed = false;
});

function setUp({
  credentials = async () => ({ accessToken: 'token', apiBaseUrl: 'https://api' as string | null }),
} = {}) {
  const log = createRecordingLog();
  // The name is fixed here and the reason comes with the call, so a line such as "end sign-out"
  // shows which operation asked for the step.
  const step =
    (name: string, failed: string[] = []) =>
    async (reason: string) => {
      done.push(`${name} ${reason}`);
      // A timer turn passes before the answer, which leaves room for an operation that didn't wait
      // its turn to write its line in between.
      await new Promise((resolve) => setTimeout(resolve));
      return failed;
    };
  const handlers = createAuthHandlers({
    authManager: {
      getCredentials: credentials,
      isAuthenticated: () => true,
      // push answers the new length, which is above zero, so the expression records the call and
      // then answers by the flag.
      clearTokens: () => done.push('clear tokens') > 0 && !tokensStay,
    },
    signInFlow: {
      // The intent that arrives is handed back as the error text, where a test can read it.
      start: async (options) => ({ success: false, reason: 'config', error: `${options?.intent}`, reference: '' }),
      handleCallback: async () => false,
      holdsSignIn: () => holdsSignIn,
      keepSignIn: () => done.push('keep') > 0 && holdsSignIn,
      discardSignIn: () => void done.push('discard'),
    },
    sessionEnd: {
      stopSessionBeforeWipe: step('end', ['flush-reports']),
      wipeLocalData: (reason) => step('wipe', tablesFail ? ['tables'] : [])(reason),
      isWipeOwed: () => isWipeOwed,
      finishOwedWipe: async () => done.push('finish') > 0 && !tablesFail,
    },
    apiRequest: async ({ url }) => ({ success: true, status: 200, data: url }),
    defaultPlaylists: {
      async install() {
        throw new Error('no database');
      },
      awaitingDetails: () => ['one'],
      end: async () => undefined,
    },
    getDeviceId: () => 'device',
    async openExternal(url) {
      done.push(url);
      if (url.startsWith('mailto:')) throw new Error('no mail program');
    },
    log,
  });
  return { ...handlers, log };
}

it('a customer leaves in order, and the next one is kept only after that', async () => {
  const { auth } = setUp();
  tokensStay = true;
  // Both are asked for in the same tick. The fake still holds a sign-in after the discard, so the
  // second answer succeeds, and its finish and keep have to stand after the whole sign-out.
  const [out, kept] = await Promise.all([auth.signOut(), auth.keepSignIn()]);
  expect(out).toEqual({ success: true, failed: ['flush-reports', 'clear-tokens'] });
  expect(kept).toEqual({ success: true });
  expect(done).toEqual(['discard', 'end sign-out', 'clear tokens', 'wipe sign-out', 'finish', 'keep']);
});

it('a switch of accounts is made with the outgoing tokens, called off without a wipe, and not made of nothing', async () => {
  const { auth } = setUp();
  expect(await auth.completeAccountSwitch()).toEqual({ success: true, failed: ['flush-reports'] });
  // splice empties the list as it reads it, so the next expectation begins with nothing. No
  // clearing of tokens stands here, since the switch succeeded.
  expect(done.splice(0)).toEqual(['end account-switch', 'wipe account-switch', 'finish', 'keep']);
  expect(await auth.clearTokens()).toEqual({ success: true });
  expect(done.splice(0)).toEqual(['discard', 'end account-switch', 'clear tokens']);
  holdsSignIn = false;
  expect(await auth.completeAccountSwitch()).toEqual({ success: false, failed: [] });
  expect(done).toEqual([]);
});

it('a launch after a power cut ends the session first, and the next one waits until all is gone', async () => {
  isWipeOwed = true;
  const { auth } = setUp();
  // The tokens go while the handlers are being made, but the owed wipe is queued behind a promise
  // and hasn't begun when this line runs.
  expect(done).toEqual(['clear tokens']);
  expect(await auth.keepSignIn()).toEqual({ success: true });
  // The first finish belongs to the launch, the second to keepSignIn, which asks again before it
  // keeps anything.
  expect(done).toEqual(['clear tokens', 'finish', 'finish', 'keep']);
});

it("nobody is signed in to another customer's playlists", async () => {
  tablesFail = true;
  const { auth } = setUp();
  expect(await auth.completeAccountSwitch()).toEqual({ success: false, failed: ['flush-reports', 'tables'] });
  // The wipe reports its tables and the finish fails too, so the held sign-in is discarded and the
  // outgoing tokens are cleared after it.
  expect(done.splice(0)).toEqual(['end account-switch', 'wipe account-switch', 'finish', 'discard', 'clear tokens']);
  expect(await auth.keepSignIn()).toEqual({ success: false });
  expect(done).toEqual(['finish', 'discard']);
});

it('credentials name the device, and a refusal says whether a session is left', async () => {
  expect(await setUp().auth.getCredentials()).toEqual({
    ...{ success: true, accessToken: 'token', apiBaseUrl: 'https://api', deviceId: 'device' },
  });
  const refuse = (failure: Error) => setUp({ credentials: async () => Promise.reject(failure) }).auth.getCredentials();
  const left = { success: false, hasTokens: true };
  expect(await refuse(new AuthError('session-expired'))).toEqual({
    ...{ ...left, code: 'session-expired', error: 'session-expired' },
  });
  // An error with neither code nor message gets the fallback for both.
  expect(await refuse(new Error(''))).toEqual({ ...left, code: 'refresh-failed', error: 'refresh failed' });
});

it('takes from a page only what it may ask for', async () => {
  const { auth, api, defaults, log } = setUp();
  // The handler is passed bare to map, so it must work without its object. The mail link is
  // accepted and then fails to open, which gives no error text, unlike the two that are refused.
  expect(await Promise.all(['https://a', 'mailto:a@b', 'file:///a', null].map(auth.openBrowser))).toEqual([
    { success: true },
    { success: false },
    { success: false, error: 'Not a web or email link' },
    { success: false, error: 'Not a web or email link' },
  ]);
  const intents = [{ intent: 'signup' }, { intent: 'Signup' }, undefined];
  // The intent has to match exactly: a capital letter, or no options at all, leads to login.
  expect(await Promise.all(intents.map((options) => auth.startFlow(options)))).toMatchObject([
    ...[{ error: 'signup' }, { error: 'login' }, { error: 'login' }],
  ]);
  expect(await api.request({ url: '/v2/me' })).toMatchObject({ data: '/v2/me' });
  expect(await defaults.install()).toEqual({ success: false, installed: 0, error: 'no database' });
  expect(defaults.awaitingDetails()).toEqual(['one']);
  expect(log.lines.map(({ name }) => name)).toEqual(['defaults.install.request-failed']);
});
