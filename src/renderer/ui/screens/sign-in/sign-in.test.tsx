/*
 * Mounts the auth runtime over a test bridge and checks what the operator reads in the sign-in
 * view and in the dialogs. The first test works through the sign-in view's own buttons; the other
 * two ask through the shell's actions, as the rest of the window would.
 */
import { expect, it } from 'vitest';
import { mountView } from '../../testing/mount-view';
import { AuthRuntime } from './auth-runtime';
import { LoginScreen } from './login-screen';

const signedOut = { view: 'login', sessionSignedIn: false } as const;

it('tells in one sentence why a sign-in failed, with what support asks for', async () => {
  const { bridge, ...view } = await mountView(
    <AuthRuntime>
      <LoginScreen />
    </AuthRuntime>,
    {
      shell: signedOut,
      answers: {
        'auth:start-flow': () => ({ success: false, reason: 'connection', error: 'x', reference: '7K2M-04QX' }),
        'settings:get-app-version': () => '3.1.0',
        'device:get-id': () => 'device & 1',
        'auth:open-browser': () => ({ success: false, error: 'There is no program for mail.' }),
      },
    },
  );
  // The second click arrives with a count of 2 and is dropped, which is why one start-flow call is
  // expected below.
  await view.getByRole('button', { name: 'Sign in' }).dblClick();
  await expect.element(view.getByRole('alert')).toHaveTextContent(/internet connection.*Reference: 7K2M-04QX/);
  expect(bridge.calls('auth:start-flow')).toHaveLength(1);

  await view.getByRole('button', { name: 'Having issues?' }).click();
  await expect.element(view.getByText('v3.1.0')).toBeVisible();
  await view.getByRole('button', { name: 'Email support' }).click();
  await expect.element(view.getByText('There is no program for mail.')).toBeVisible();
  // The defaults turn a missing call into an empty string, so the expectations fail with a
  // readable message instead of the destructuring throwing.
  const [[mail = ''] = []] = bridge.calls('auth:open-browser');
  // The device id holds an ampersand on purpose: left unencoded, it would end the subject early.
  // 'device & 1' has to become device%20%26%201, and the bare & after it starts the next field.
  expect(mail).toContain('subject=device%20%26%201&');
  expect(decodeURIComponent(mail)).toContain('\nReference: 7K2M-04QX\n');
});

it('warns of saved arrangements where a sign-out would delete some', async () => {
  // Read anew at each call, so changing it between two sign-out requests changes the second
  // answer.
  let hasOwn = false;
  const { shell, ...view } = await mountView(<AuthRuntime />, {
    shell: { view: 'playlists', sessionSignedIn: true },
    answers: { 'songs:has-own-arrangements': () => hasOwn },
  });
  const warning = view.getByRole('dialog', { name: 'Sign out' }).getByRole('note');
  shell.getState().requestSignOut();
  // Waits for the dialog first, since a warning is also absent while nothing has been drawn yet.
  await expect.element(view.getByRole('button', { name: 'Cancel' })).toBeVisible();
  expect(warning.elements()).toEqual([]);
  await view.getByRole('button', { name: 'Cancel' }).click();
  hasOwn = true;
  shell.getState().requestSignOut();
  await expect.element(warning).toHaveTextContent('Your saved arrangements are only on this device');
  // The dialog is already open here, so its text has to follow the service without being asked for
  // again.
  shell.getState().setServiceRunning(true);
  await expect.element(warning).toHaveTextContent(/Signing out ends it\. Your saved arrangements/);
});

it('says that a sign-out would end the service, and asks nobody to delete anything while it runs', async () => {
  const stored = { id: 'ann', email: 'ann@church.org', name: 'Ann', initial: 'A' };
  // Another id than the stored one, so this sign-in leads to the question of switching accounts.
  const profile = { ...stored, id: 'ben', countryCode: 'GB' };
  const { shell, ...view } = await mountView(<AuthRuntime />, {
    shell: { view: 'playlists', sessionSignedIn: true },
    answers: {
      'store:get': (key) => (key === 'customer' ? stored : undefined),
      'auth:start-flow': () => ({ success: true, profile }),
      'songs:has-own-arrangements': () => true,
    },
  });
  const { setServiceRunning, requestSignOut, requestSignIn } = shell.getState();
  setServiceRunning(true);
  requestSignOut();
  await expect.element(view.getByRole('dialog', { name: 'Sign out' })).toHaveTextContent('Signing out ends it.');
  await view.getByRole('button', { name: 'Cancel' }).click();
  requestSignIn();
  // Absence can't be waited for, so the flow gets 50 ms to answer; a dialog that wrongly opened
  // would be there by then.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(view.getByRole('dialog').elements()).toEqual([]);
  // No second sign-in is requested: the question held back during the service must come up by
  // itself.
  setServiceRunning(false);
  const question = view.getByRole('dialog', { name: 'Sign in as a different account?' });
  await expect.element(question).toHaveTextContent('Your saved arrangements are only on this device');
});
