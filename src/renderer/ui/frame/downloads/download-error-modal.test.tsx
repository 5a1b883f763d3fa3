/*
 * Pushes two refused downloads over the test bridge and follows the dialog through both: held back
 * during a service, shown after it, acted on, dismissed. The log lines are compared at the end, as
 * one list in order.
 */
import { expect, it } from 'vitest';
import { mountView } from '../../testing/mount-view';
import { DownloadErrorModal } from './download-error-modal';

/**
 * Used as the action's description as well, so the dialog has to leave the repeat out: getByText
 * would otherwise match two elements and fail.
 */
const detail = 'It is larger than your plan allows.';
const failure = {
  fileId: 'film',
  productId: 'p',
  variantId: null,
  itemId: 'p',
  error: '403',
  willRetry: false,
  contentRemoved: false,
  silent: false,
};

it('says what the service says, once, when no service runs, and leaves the way out to the operator', async () => {
  const { bridge, shell, ...view } = await mountView(<DownloadErrorModal />, { shell: { deferWhilePlaying: true } });
  bridge.push('download-manager:download-failed', {
    ...failure,
    problemDetail: {
      type: 'https://api.lumaret.example/errors/data_too_large/',
      detail,
      action: { url: 'https://www.lumaret.example', title: 'See the plans', description: detail },
    },
  });
  const dialog = view.getByRole('dialog', { name: 'Download Failed' });
  await expect.element(dialog).not.toBeInTheDocument();
  // The same failure now appears without a second push, so it was kept and not dropped.
  shell.getState().setPlaybackActive(false);
  await expect.element(dialog.getByText(detail)).toBeVisible();
  await dialog.getByRole('button', { name: 'See the plans' }).click();
  expect(bridge.calls('auth:open-browser')).toEqual([['https://www.lumaret.example']]);
  await dialog.getByRole('button', { name: 'Dismiss' }).click();
  await expect.element(dialog).not.toBeInTheDocument();

  bridge.push('download-manager:download-failed', {
    ...failure,
    problemDetail: { title: 'Gone', type: 'about:blank' },
  });
  // With no action, Dismiss is the one button, which a strict locator confirms.
  await expect.element(view.getByRole('dialog', { name: 'Gone' }).getByRole('button')).toHaveTextContent('Dismiss');
  // Keeps the last part of each tag: "downloads.error-modal.shown" becomes "shown".
  const told = bridge.sent('diag:log').map(([{ tag, msg }]) => `${tag?.split('.').at(-1)} ${msg}`);
  expect(told).toEqual([
    'shown {"reason":"data_too_large","hasAction":true}',
    'action-pressed {"reason":"data_too_large"}',
    'dismissed {"reason":"data_too_large"}',
    'shown {"reason":null,"hasAction":false}',
  ]);
});
