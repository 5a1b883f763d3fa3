/*
 * Drives the real queue store over a test bridge, with pushes standing for the main process and
 * reads that stay open until a test answers them. Holding a read open lets a test put pushes
 * between the question and its answer, which is where the store has to merge the two. Toasts live
 * outside the store, so they are cleared after each test.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { networkSentence } from '../../../../shared/customer-copy/network';
import type { AllDownloadedFiles, DmDownloadFailed, DmQueueStatus } from '../../../../shared/ipc/downloads';
import { FOREIGN_ANSWER } from '../../../../shared/network/failure-codes';
import { createTestBridge, type TestBridge } from '../../testing/test-bridge';
import { dismissToast, toasts } from '../toasts/toasts';
import { createDownloadQueueStore, type DownloadQueueStore } from './download-queue-store';
import { allDownloads, downloadedFile } from './testing/downloaded-file';

const transfer = (fileId: string) => ({ fileId, productId: 'p', variantId: null, itemId: 'p' });

const failure = (fileId: string, more: Partial<DmDownloadFailed> = {}): DmDownloadFailed => ({
  ...transfer(fileId),
  error: '403',
  problemDetail: null,
  willRetry: false,
  contentRemoved: false,
  silent: false,
  ...more,
});

const status: DmQueueStatus = {
  isProcessing: true,
  isPaused: false,
  activeCount: 1,
  queueCount: 1,
  stats: { total: 0, completed: 0, downloading: 0, pending: 0, failed: 0, totalSize: 0 },
  refreshRun: null,
};

/** The bridge whose reads of the queue wait until they are answered, the oldest first. */
function open(): { bridge: TestBridge; queue: DownloadQueueStore; answer(files: AllDownloadedFiles): Promise<void> } {
  // Each read leaves its resolver here, so a test decides when it ends and with what.
  const reads: ((files: AllDownloadedFiles) => void)[] = [];
  const bridge = createTestBridge({
    answers: {
      'dm:get-all-downloads': () => new Promise((resolve) => reads.push(resolve)),
      'dm:get-status': () => status,
    },
  });
  const queue = createDownloadQueueStore({ api: bridge.api });
  queue.getState().start();
  return {
    bridge,
    queue,
    // Settles one read, then waits a turn of the event loop, so that the store has written the
    // answer and any follow-up read has been asked for.
    async answer(files) {
      reads.shift()?.(files);
      await new Promise(setImmediate);
    },
  };
}

const shown = (queue: DownloadQueueStore) =>
  [...queue.getState().entries.values()].map(({ fileId, status: state, percent }) => `${fileId} ${state} ${percent}`);

afterEach(() => {
  for (const { id } of toasts.getState()) dismissToast(id);
});

// `gone` was started and cancelled while the read was open, so its row in the answer is out of
// date and must not bring it back. `song` keeps the pushed status and percent, but takes the
// product title that no push carries.
it('takes the whole queue, but keeps what pushes have told since it was asked', async () => {
  const { bridge, queue, answer } = open();
  bridge.push('download-manager:progress', { ...transfer('song'), percent: 40 });
  bridge.push('download-manager:download-started', transfer('gone'));
  bridge.push('download-manager:download-cancelled', { fileId: 'gone' });
  await answer(
    allDownloads({
      pending: [downloadedFile({ file_id: 'song', product_title: 'Lanterns' }), downloadedFile({ file_id: 'gone' })],
      completed: [downloadedFile({ file_id: 'old' })],
    }),
  );
  expect(shown(queue)).toEqual(['song downloading 40', 'old completed 100']);
  expect(queue.getState().entries.get('song')?.productTitle).toBe('Lanterns');
});

// The read that `start` began is still open during the five changes, so together they lead to one
// more read. The first answer still lists `x`; the second removes it.
it('reads once more after a burst of changes, and the last read began after the last of them', async () => {
  const { bridge, queue, answer } = open();
  for (let change = 0; change < 5; change += 1) bridge.push('download-manager:item-deleted', { fileId: 'x' });
  await answer(allDownloads({ pending: [downloadedFile({ file_id: 'x' })] }));
  expect(shown(queue)).toEqual(['x queued 0']);
  await answer(allDownloads({}));
  expect(shown(queue)).toEqual([]);
  expect(bridge.calls('dm:get-all-downloads')).toHaveLength(2);
});

it('raises one dialog a batch, and waits for a file that will be tried again', async () => {
  const { bridge, queue, answer } = open();
  await answer(allDownloads({ pending: ['a', 'b', 'c'].map((file_id) => downloadedFile({ file_id })) }));
  const raised = vi.fn();
  // Subscribers run on every write to the store, so the alert is compared with the one before to
  // count only new dialogs.
  queue.subscribe(({ errorAlert }, before) => errorAlert !== before.errorAlert && raised(errorAlert?.title));
  const fail = (fileId: string, more = {}) =>
    bridge.push('download-manager:download-failed', failure(fileId, { problemDetail: { title: fileId }, ...more }));

  // A failure that will be retried goes back to queued, raises nothing and leaves the batch open.
  fail('a', { willRetry: true });
  expect(shown(queue)).toContain('a queued 0');
  // `a` raises the dialog and `b` and `c` stay quiet. With `c` nothing is owed any more, which
  // ends the batch, so `d` may raise the next one.
  for (const fileId of ['a', 'b', 'c']) fail(fileId);
  fail('d');
  // The batch of `d` has ended as well, so it is their own flags that keep `e` and `f` quiet.
  fail('e', { silent: true });
  fail('f', { contentRemoved: true });
  expect(raised.mock.calls).toEqual([['a'], ['d']]);
  expect(toasts.getState()).toEqual([]);
});

it.each([
  ['read ECONNRESET', expect.stringContaining('The download failed.')],
  [FOREIGN_ANSWER, networkSentence(FOREIGN_ANSWER)],
  ['ENOSPC: no space left on device, write', expect.stringContaining('not enough free space')],
])('tells a failure without words of the service in a toast (%s)', (error, message) => {
  const { bridge, queue } = open();
  // An action without a title or detail makes no alert, so the failure falls through to the toast.
  const problemDetail = { action: { url: 'https://x' } };
  bridge.push('download-manager:download-failed', failure('a', { error, problemDetail }));
  expect(toasts.getState()).toMatchObject([{ kind: 'error', message }]);
  expect(queue.getState().errorAlert).toBeNull();
});

it('hears nothing once it is disposed of, and starts again', () => {
  const { bridge, queue } = open();
  queue.getState().dispose();
  bridge.push('download-manager:paused', {});
  expect(queue.getState().paused).toBe(false);
  // `dispose` has let go of the old subscriptions, so this call subscribes anew instead of
  // returning early.
  queue.getState().start();
  bridge.push('download-manager:paused', {});
  expect(queue.getState().paused).toBe(true);
});
