/*
 * Runs the banner, the wall and the toast in a real browser page against a shell store and a
 * recorded bridge. Each test pushes update states into the store, as the main process would cause,
 * then checks what is on the screen and which calls reached the bridge. The steps within a test
 * build on each other: a dismissal or an announced version carries over to the next push, so their
 * order matters.
 */
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { mountView } from '../../testing/mount-view';
import { updateState } from '../testing/update-state';
import { UpdateBanner } from './update-banner';
import { UpdateRequiredModal } from './update-required-modal';
import { WhatsNewToast } from './whats-new-toast';

const lastError = { message: 'The download failed', detail: 'ECONNRESET', timestamp: 0 };

it('leads from the offer to the restart, and shows a failure that was dismissed', async () => {
  const { bridge, shell, ...view } = await mountView(<UpdateBanner />, {
    shell: { update: updateState({ state: 'update-available' }) },
  });
  await view.getByRole('button', { name: 'Update Now' }).click();
  expect(bridge.calls('update:check-now')).toHaveLength(1);
  // The click alone changes nothing on the screen. The progress has to arrive as a new state.
  shell.getState().setUpdateState(updateState({ state: 'update-available', downloadProgress: 37 }));
  await expect.element(view.getByRole('alert')).toHaveTextContent('Downloading update...37%');
  shell.getState().setUpdateState(updateState({ state: 'downloaded' }));
  await view.getByRole('button', { name: 'Restart & Update' }).click();
  expect(bridge.calls('update:restart-and-update')).toHaveLength(1);
  await view.getByRole('button', { name: 'Dismiss' }).click();
  await expect.element(view.getByRole('alert')).not.toBeInTheDocument();
  // The banner was dismissed just before, and an error brings it back all the same.
  shell.getState().setUpdateState(updateState({ lastError, downloadUrl: 'https://www.lumaret.example' }));
  await view.getByRole('button', { name: 'Download manually' }).click();
  expect(bridge.calls('auth:open-browser')).toEqual([['https://www.lumaret.example']]);
  // With the error gone the earlier dismissal counts again, so the offer stays hidden.
  shell.getState().setUpdateState(updateState({ state: 'update-available' }));
  await expect.element(view.getByRole('alert')).not.toBeInTheDocument();
});

it('raises the wall when the service has ended', async () => {
  const { shell, ...view } = await mountView(<UpdateRequiredModal />, { shell: { deferWhilePlaying: true } });
  // Pushed while the wall is held back, so that the next check proves it waits, and ending the
  // playback is all that raises it.
  shell.getState().setUpdateState(updateState({ state: 'update-required', releaseNotes: 'One\nTwo' }));
  const wall = view.getByRole('dialog', { name: 'Update Required' });
  await expect.element(wall).not.toBeInTheDocument();
  shell.getState().setPlaybackActive(false);
  await expect.element(wall).toHaveTextContent('Version 3.1.0 or later is required to continue.');
  await expect.element(wall.getByRole('progressbar')).toHaveAttribute('aria-valuenow', '0');
  // The download hasn't begun and this state offers no link, so there is nothing to press, not
  // even a button to close.
  await expect.element(wall.getByRole('button')).not.toBeInTheDocument();
});

it('tells what is new once a version, and keeps it when the main process takes it back', async () => {
  const { bridge, shell, ...view } = await mountView(<WhatsNewToast />);
  const tell = (version: string | null) =>
    shell
      .getState()
      .setUpdateState(updateState({ whatsNew: version ? { version, releaseNotes: '<b>Faster</b>' } : null }));
  const toast = view.getByRole('alert');
  tell('3.1.0');
  // The tags of the notes must appear as plain text and not as markup.
  await expect.element(toast).toHaveTextContent('Updated to v3.1.0<b>Faster</b>');
  // The toast keeps its own copy of the news, so a push of null doesn't take it away.
  tell(null);
  await expect.element(toast).toBeVisible();
  await view.getByRole('button', { name: 'Dismiss' }).click();
  // The same version a second time is ignored, even after a push of null in between.
  tell('3.1.0');
  await expect.element(toast).not.toBeInTheDocument();

  // The pointer still rests where the dismiss button was. Over the new toast it would hold the
  // timer, so it is moved away first.
  await userEvent.hover(document.body);
  // Has to come before the next push, so that the toast sets its timer on the faked clock.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  tell('3.2.0');
  await expect.element(toast).toHaveTextContent('Updated to v3.2.0');
  // One millisecond short of the 10,000 the toast stays for. The next step completes them.
  vi.advanceTimersByTime(9_999);
  await expect.element(toast).toBeVisible();
  vi.advanceTimersByTime(1);
  await expect.element(toast).not.toBeInTheDocument();
  vi.useRealTimers();
  // Three pushes carried a version but only two were new, so two events are expected.
  const told = bridge.sent('diag:log').filter(([{ tag }]) => tag === 'update.whats-new.shown');
  expect(told.map(([{ msg }]) => msg)).toEqual(['{"version":"3.1.0"}', '{"version":"3.2.0"}']);
});
