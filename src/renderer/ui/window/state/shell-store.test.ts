/*
 * Drives the shell store through its actions and reads back the state they leave. Each test opens
 * a store of its own, so no handler or flag carries over. Much of it turns on order: what is asked
 * for during a service waits for its end, and a handler that leaves must not disturb the one that
 * stands.
 */
import { expect, it } from 'vitest';
import type { UpdateState } from '../../../../shared/ipc/update';
import { createShellStore, type ShellStart } from './shell-store';

/**
 * Actions can be destructured because they are never replaced, but the spread fields are a
 * snapshot, so later state is read through `state()`.
 */
const open = (start: ShellStart = {}) => {
  const store = createShellStore({ view: 'store', ...start });
  return { state: store.getState, ...store.getState() };
};

it('keeps a signed-out window on the sign-in view, the payload with it', () => {
  const signedOut = open({ view: 'login', sessionSignedIn: false });
  signedOut.navigateTo('store', { playlistId: 'p' });
  // The refusal comes before the payload is written, so none is left for a later view.
  expect(signedOut.state()).toMatchObject({ view: 'login', navigationPayload: null });

  // Without sessionSignedIn it is null, not yet known, and only false holds the window back.
  const unknown = open({ view: 'login' });
  unknown.navigateTo('store', { playlistId: 'p' });
  expect(unknown.state()).toMatchObject({ view: 'store', navigationPayload: { playlistId: 'p' } });
});

it('returns a section to its start when it is pressed again, or else closes its panel', () => {
  const { navigateTo, registerPanelCloser, registerViewReset, state } = open();
  const ran: string[] = [];
  registerPanelCloser('store', () => ran.push('panel'));
  // The view is already 'store' and has no reset yet, so the panel's closer runs.
  navigateTo('store', { newPlaylist: true });
  const leave = registerViewReset('store', () => ran.push('reset'));
  navigateTo('store');
  leave();
  navigateTo('store');
  expect(ran).toEqual(['panel', 'reset', 'panel']);
  expect(state()).toMatchObject({ view: 'store', navigationPayload: null });
});

it('asks for a new sign-in once no service runs, and forgets it all on the sign-in view', () => {
  const { setPlaybackActive, requestReauth, navigateTo, state } = open({ sessionSignedIn: true });
  setPlaybackActive(true);
  requestReauth();
  expect(state()).toMatchObject({ sessionExpired: true, reauthModalOpen: false });
  setPlaybackActive(false);
  expect(state().reauthModalOpen).toBe(true);
  // A service that begins puts the open question back to waiting.
  setPlaybackActive(true);
  expect(state()).toMatchObject({ reauthModalOpen: false, reauthPendingAfterPlayback: true });
  navigateTo('login');
  // Going to 'login' cleared the waiting question too, so the service's end opens nothing.
  setPlaybackActive(false);
  expect(state()).toMatchObject({ sessionSignedIn: false, sessionExpired: false, reauthModalOpen: false });
});

it('holds a required update until the service has ended', () => {
  const { setPlaybackActive, setUpdateState, state } = open();
  const required = { state: 'update-required' } as UpdateState;
  setPlaybackActive(true);
  setUpdateState(required);
  expect(state().updateRequiredDeferred).toBe(true);
  setPlaybackActive(false);
  expect(state().updateRequiredDeferred).toBe(false);
});

it('hands a link to the last handler only, and a sign-in to the one that stands', () => {
  const { pushDeepLinkHandler, dispatchDeepLink, registerSignInHandler, requestSignIn } = open();
  const heard: string[] = [];
  pushDeepLinkHandler((url) => heard.push(`first ${url}`));
  const leave = pushDeepLinkHandler((url) => heard.push(`second ${url}`));
  dispatchDeepLink('a');
  leave();
  dispatchDeepLink('b');
  const early = registerSignInHandler(() => heard.push('early'));
  registerSignInHandler(() => heard.push('late'));
  // Leaving late must not clear 'late': a handler removes only itself.
  early();
  requestSignIn();
  expect(heard).toEqual(['second a', 'first b', 'late']);
});
