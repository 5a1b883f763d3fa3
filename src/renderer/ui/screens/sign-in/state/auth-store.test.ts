/*
 * Runs the auth store without drawing anything, against a real shell store, a test bridge and a
 * map that stands in for the stored settings. Opening a window also starts the store, so its
 * launch reading of customer and credentials is under way before a test acts. Tests that depend on
 * that reading wait for its effect in the shell first. Results are then read from the auth state,
 * the shell, the settings and the calls that the bridge recorded.
 */
import { expect, it, vi } from 'vitest';
import type { CustomerProfile } from '../../../../../shared/ipc/auth';
import { type Answers, createTestBridge } from '../../../testing/test-bridge';
import { createShellStore, type ShellStart } from '../../../window/state/shell-store';
import { toasts } from '../../../window/toasts/toasts';
import { createAuthStore } from './auth-store';

const ann: CustomerProfile = { id: 'ann', email: 'ann@church.example', name: 'Ann', initial: 'A', countryCode: 'GB' };
const ben: CustomerProfile = { ...ann, id: 'ben', email: 'ben@church.example', name: 'Ben' };

/** A window with what is stored, and the main process's answers. */
function open({
  stored = {},
  answers = {},
  shell = {},
}: {
  stored?: object;
  answers?: Answers;
  shell?: ShellStart;
} = {}) {
  // Backs both store:get and store:set, so a test sees what the auth store wrote, and the auth
  // store reads its own writes back.
  const settings = new Map<string, unknown>(Object.entries(stored));
  // By default there are no tokens, which sends the launch to the sign-in view. A test's own
  // answers are spread last and replace these.
  const bridge = createTestBridge({
    answers: {
      'store:get': (key) => settings.get(key),
      'store:set': (key, value) => void settings.set(key, value),
      'auth:keep-sign-in': () => ({ success: true }),
      'auth:get-credentials': () => ({ success: false, error: '', code: 'no-tokens', hasTokens: false }),
      'defaults:install': () => ({ success: true, installed: 2 }),
      ...answers,
    },
  });
  const frame = createShellStore({ view: 'store', ...shell });
  const target = new EventTarget();
  const log = { event: vi.fn(), warn: vi.fn() };
  const reload = vi.fn();
  // The spread copies the shell's actions together with its values of this moment. Values that
  // change later must therefore be functions that ask getState() again, as below.
  const session = {
    ...frame.getState(),
    landingView: 'store' as const,
    sessionInterrupted: () => frame.getState().sessionExpired,
    leaveWindow: async () => true,
    serviceRuns: () => frame.getState().deferWhilePlaying,
  };
  // The clock stands still at 1e12.
  const auth = createAuthStore({ api: bridge.api, session, log, window: target as never, now: () => 1e12, reload });
  const stop = auth.start();
  return { auth, bridge, frame, settings, target, log, reload, stop };
}

/**
 * A null profile means that the sign-in succeeded but doesn't tell whose it is.
 */
const signedIn = (profile: CustomerProfile | null) => ({
  'auth:start-flow': () => ({ success: true as const, profile }),
});
const hasSession = { 'auth:get-credentials': () => ({ success: true as const, accessToken: 't', deviceId: 'd' }) };
const view = ({ frame }: ReturnType<typeof open>) => frame.getState().view;

it('signs in, remembers whose data is here, lands, and tells that playlists came', async () => {
  const opened = open({ answers: signedIn(ann) });
  // The window opens at 'store', so without first seeing 'login' the landing checked below would
  // prove nothing.
  await vi.waitFor(() => expect(view(opened)).toBe('login'));
  const installed = vi.fn();
  opened.target.addEventListener('qx:defaults-installed', installed);
  await opened.auth.signIn();
  expect(view(opened)).toBe('store');
  expect(opened.settings.get('customer')).toEqual(ann);
  expect(opened.frame.getState().customer).toEqual(ann);
  // Signing in doesn't wait for the installation, so the event may come later. It is sent because
  // the default answer reports 2 installed, which is more than 0.
  await vi.waitFor(() => expect(installed).toHaveBeenCalledOnce());
});

it('asks before another account takes the place of the one whose data is here, and wipes once', async () => {
  // Keeps the wipe unfinished until the test calls done, so that the second confirmation falls in
  // the middle of the first.
  let done: (answer: { success: boolean; failed: string[] }) => void = () => undefined;
  const wiping = new Promise<{ success: boolean; failed: string[] }>((resolve) => {
    done = resolve;
  });
  const opened = open({
    stored: { customer: ann },
    answers: { ...signedIn(ben), 'auth:complete-account-switch': () => wiping },
  });
  await opened.auth.signIn();
  expect(opened.auth.getState().pendingSwitch).toEqual({ previousEmail: ann.email, profile: ben });
  // The new sign-in isn't kept while the question stands; takeSignIn returns before that step.
  expect(opened.bridge.calls('auth:keep-sign-in')).toHaveLength(0);

  // Not awaited: it marks the switch as running before its first await, so the second call returns
  // at once and the wipe is requested once.
  const first = opened.auth.confirmAccountSwitch();
  await opened.auth.confirmAccountSwitch();
  done({ success: true, failed: [] });
  await first;
  expect(opened.bridge.calls('auth:complete-account-switch')).toHaveLength(1);
  expect(opened.settings.get('customer')).toEqual(ben);
  expect(opened.reload).toHaveBeenCalledOnce();
});

it('leaves the old account as it was when the switch is called off', async () => {
  // maxDevices is no part of a profile. It shows that the stored record is put back whole, not
  // rebuilt from known fields.
  const kept = { ...ann, maxDevices: 3 };
  const opened = open({
    stored: { customer: kept },
    answers: { ...signedIn(ben), 'auth:clear-tokens': () => ({ success: true }) },
  });
  await opened.auth.signIn();
  await opened.auth.cancelAccountSwitch();
  expect(opened.settings.get('customer')).toEqual(kept);
  expect(view(opened)).toBe('login');
});

it('never asks, and never wipes, where it is not known who has signed in', async () => {
  // Without an id there is nothing to compare with ann's, so no question is asked, and the
  // identity isn't written over hers.
  const opened = open({ stored: { customer: ann }, answers: signedIn(null) });
  await opened.auth.signIn();
  expect(opened.auth.getState().pendingSwitch).toBeNull();
  expect(opened.settings.get('customer')).toEqual(ann);
  expect(view(opened)).toBe('store');
});

it('stays where it is when a session is only signed in anew, and when a newer sign-in took over', async () => {
  const opened = open({ answers: { ...hasSession, ...signedIn(ann) } });
  await vi.waitFor(() => expect(opened.frame.getState().sessionSignedIn).toBe(true));
  // Moves off the landing view, so a wrong landing after the renewed sign-in would show as
  // 'store'.
  opened.frame.getState().navigateTo('playlists');
  await opened.auth.signIn();
  expect(view(opened)).toBe('playlists');

  // This failure carries no error or reference, and startFlow drops it without telling anyone.
  opened.bridge.answer({ 'auth:start-flow': () => ({ success: false, reason: 'superseded' }) });
  await opened.auth.signIn();
  expect(opened.auth.getState()).toMatchObject({ busy: false, error: null });
});

it('tells why signing in again failed, where no sign-in view does, but never during a service', async () => {
  // With an empty error text, the message is built from the reason, 'connection'.
  const offline = { success: false, reason: 'connection', error: '', reference: '' } as const;
  const opened = open({ answers: { ...hasSession, 'auth:start-flow': () => offline } });
  await vi.waitFor(() => expect(opened.frame.getState().sessionSignedIn).toBe(true));
  // While the service runs, tellFailure still sets the error in its state but raises no toast. The
  // same failure is repeated below with playback off, to show that this alone makes the
  // difference.
  opened.frame.getState().setPlaybackActive(true);
  await opened.auth.signIn();
  expect(toasts.getState()).toEqual([]);
  opened.frame.getState().setPlaybackActive(false);
  await opened.auth.signIn();
  expect(toasts.getState()).toMatchObject([
    { kind: 'error', message: expect.stringMatching(/^Re-authorisation failed: We couldn't reach/) },
  ]);
});

// Three ways to one outcome: the launch's credentials say it, the profile request says it by its
// code, or a bare 401 makes the refresh ask for the credentials a second time. In the last case
// 'refresh-failed' with tokens still counts as signed in at launch, and the second answer,
// 'session-expired', decides.
it.each<[string, Answers]>([
  [
    'was refused before the page could hear of it',
    { 'auth:get-credentials': () => ({ success: false, error: '', code: 'session-expired', hasTokens: true }) },
  ],
  [
    'had expired before the page was loaded again',
    { ...hasSession, 'api:request': () => ({ success: false, status: 401, data: null, code: 'session-expired' }) },
  ],
  [
    'was refused in an earlier run, and is again',
    {
      'auth:get-credentials': vi
        .fn()
        .mockReturnValueOnce({ success: false, error: '', code: 'refresh-failed', hasTokens: true })
        .mockReturnValue({ success: false, error: '', code: 'session-expired', hasTokens: true }),
      'api:request': () => ({ success: false, status: 401, data: null }),
    },
  ],
])('asks to sign in again when the session %s', async (_, answers) => {
  // The stored customer is needed: without one the profile refresh returns before it requests
  // anything, and the last two cases would never ask.
  const { frame } = open({ stored: { customer: ann }, answers });
  await vi.waitFor(() => expect(frame.getState()).toMatchObject({ sessionExpired: true, reauthModalOpen: true }));
  expect(frame.getState().view).toBe('store');
});

it("drops the launch's own reading once something was decided, or the window has gone", async () => {
  // Holds back the launch's credentials until the sign-in is done. The late 'no-tokens' would
  // otherwise send a signed-in customer to the sign-in view.
  let answer: (value: never) => void = () => undefined;
  const opened = open({
    answers: {
      ...signedIn(ann),
      'auth:get-credentials': () =>
        new Promise<never>((resolve) => {
          answer = resolve;
        }),
    },
  });
  await opened.auth.signIn();
  answer({ success: false, code: 'no-tokens', hasTokens: false } as never);
  await Promise.resolve();
  expect(view(opened)).toBe('store');
});

it('takes up a profile that changed on the service, and nobody else’s', async () => {
  // The email is null and no country is given, so both have to come from the stored record while
  // the name changes to Anna.
  const profileOf = (username: string) => ({
    'api:request': () => ({
      success: true,
      status: 200,
      data: { profile: { user: { username, email: null, name: 'Anna', initial: 'A' } } },
    }),
  });
  const opened = open({ stored: { customer: ann }, answers: { ...hasSession, ...profileOf('ann') } });
  await vi.waitFor(() => expect(opened.settings.get('customer')).toEqual({ ...ann, name: 'Anna' }));
  expect(opened.frame.getState().customer).toMatchObject({ name: 'Anna', email: ann.email, countryCode: 'GB' });

  const other = open({ stored: { customer: ann }, answers: { ...hasSession, ...profileOf('ben') } });
  // The warning marks the end of the refresh, so the unchanged record below isn't just one that
  // hasn't been written yet.
  await vi.waitFor(() => expect(other.log.warn).toHaveBeenCalledOnce());
  expect(other.settings.get('customer')).toEqual(ann);
});

it('reaches the sign-in view after a sign-out, whatever the main process answers', async () => {
  const opened = open({
    answers: {
      ...hasSession,
      'auth:sign-out': () => {
        // confirmSignOut swallows this failure and still clears the customer and leaves.
        throw new Error('gone');
      },
    },
  });
  await vi.waitFor(() => expect(opened.frame.getState().sessionSignedIn).toBe(true));
  // Goes through the handler that start() registered, which just opens the question; the session
  // ends with confirmSignOut.
  opened.frame.getState().requestSignOut();
  expect(opened.auth.getState().signOutConfirmOpen).toBe(true);
  await opened.auth.confirmSignOut();
  expect(opened.frame.getState()).toMatchObject({ view: 'login', customer: null, sessionSignedIn: false });
});
