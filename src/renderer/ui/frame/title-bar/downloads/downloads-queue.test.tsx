/*
 * Drives the downloads button and its panel through a bridge that answers requests, pushes events
 * and records calls. The first test takes one file from pending through active to cancelled with
 * the panel open. The second covers an empty queue that is paused, then the ceiling of the badge.
 */
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import { mountView } from '../../../testing/mount-view';
import { allDownloads, downloadedFile } from '../../../window/downloads/testing/downloaded-file';
import { DownloadsQueue } from './downloads-queue';

const transfer = (fileId: string) => ({ fileId, productId: 'p', variantId: null, itemId: 'p' });

it('counts what is on its way, and stays open while it moves', async () => {
  const film = downloadedFile({ file_id: 'film', filename: 'Harvest film' });
  const { bridge, ...view } = await mountView(<DownloadsQueue />, {
    answers: { 'dm:get-all-downloads': () => allDownloads({ pending: [film] }) },
  });
  const trigger = view.getByRole('button', { name: 'Downloads' });
  await expect.element(trigger).toHaveTextContent('1');
  await trigger.click();
  const panel = view.getByRole('dialog', { name: 'Downloads' });
  await expect.element(panel.getByText('Pending')).toBeVisible();
  // The progress event alone has to move the file from Pending to Active, without the list being
  // asked for again.
  bridge.push('download-manager:progress', { ...transfer('film'), percent: 40 });
  await expect.element(panel.getByText('Active')).toBeVisible();
  await expect.element(panel.getByRole('progressbar', { name: 'Harvest film' })).toHaveAttribute('aria-valuenow', '40');
  await panel.getByRole('button', { name: 'Cancel' }).click();
  expect(bridge.calls('dm:cancel-download')).toEqual([['film']]);
  // The click has only sent the request; the test itself pushes the answer, which empties both the
  // panel and the badge.
  bridge.push('download-manager:download-cancelled', { fileId: 'film' });
  await expect.element(panel.getByText('No downloads')).toBeVisible();
  await expect.element(trigger).toHaveTextContent('');
  await userEvent.keyboard('{Escape}');
  await expect.element(panel).not.toBeInTheDocument();
  // Closing by Escape has to give the focus back to the button, or keyboard users would lose their
  // place.
  await expect.element(trigger).toHaveFocus();
});

it('resumes a queue that was paused with nothing in it, and counts no further than 99', async () => {
  const { bridge, ...view } = await mountView(<DownloadsQueue />);
  await view.getByRole('button', { name: 'Downloads' }).click();
  const resume = view.getByRole('button', { name: 'Resume downloads' });
  await expect.element(resume).not.toBeInTheDocument();
  // No file is listed, so it is the paused flag alone that brings the button out.
  bridge.push('download-manager:paused', {});
  await resume.click();
  expect(bridge.calls('dm:resume')).toHaveLength(1);
  // A hundred different ids, one more than the highest number that the badge writes out.
  for (let file = 0; file < 100; file += 1) bridge.push('download-manager:download-started', transfer(`${file}`));
  await expect.element(view.getByText('99+')).toBeVisible();
});
