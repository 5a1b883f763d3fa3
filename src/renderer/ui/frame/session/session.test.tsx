/*
 * Mounts the banner and the dialog over one shell store and drives that store by hand: a session
 * lost during a service stays unmentioned until playback ends, then holds the window until it is
 * cleared.
 */
import { expect, it, vi } from 'vitest';
import { mountView } from '../../testing/mount-view';
import { ReauthBanner } from './reauth-banner';
import { ReauthModal } from './reauth-modal';

it('asks to sign in again, but never during a service, and lets no link through meanwhile', async () => {
  const { shell, ...view } = await mountView(
    <>
      <ReauthBanner />
      <ReauthModal />
    </>,
  );
  const { requestReauth, setPlaybackActive, dispatchDeepLink, pushDeepLinkHandler, ...frame } = shell.getState();
  const followed = vi.fn();
  const signIn = vi.fn();
  pushDeepLinkHandler(followed);
  frame.registerSignInHandler(signIn);
  const banner = view.getByText('Sign in again to keep your library');
  const wall = view.getByRole('dialog', { name: 'Session Expired' });

  setPlaybackActive(true);
  requestReauth();
  await expect.element(banner).not.toBeInTheDocument();
  await expect.element(wall).not.toBeInTheDocument();
  setPlaybackActive(false);
  await expect.element(banner).toBeVisible();
  // Sent while the dialog is up. The last assertion expects only the second link, so this one must
  // not be delivered late, once the dialog has closed.
  dispatchDeepLink('app://a');
  expect(wall.getByRole('button').elements()).toHaveLength(1);
  await wall.getByRole('button', { name: 'Sign In' }).click();
  expect(signIn).toHaveBeenCalledOnce();
  // Pressing the button only calls the handler; the dialog waits for the session to be cleared.
  await expect.element(wall).toBeVisible();

  frame.clearSessionExpired();
  frame.closeReauthModal();
  await expect.element(wall).not.toBeInTheDocument();
  await expect.element(banner).not.toBeInTheDocument();
  dispatchDeepLink('app://b');
  expect(followed.mock.calls).toEqual([['app://b']]);
});
