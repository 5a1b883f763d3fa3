/*
 * Checks a download batch from the press to its end, with a rig in place of the main process. Each
 * test names its files and their statuses, pushes events as the queue would, and looks at the
 * batch in the store and at the messages told. Timers are faked, because a batch that succeeds
 * stays for a while before it goes.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { NOTICES } from '../../copy';
import { createRig } from '../../testing/rig';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const transfer = { productId: 'p', variantId: null, itemId: 'p' };
const failure = { ...transfer, error: '', problemDetail: null, willRetry: false, contentRemoved: false, silent: false };

/**
 * The keys of statuses are the file ids that the press brings back, and the values answer each
 * status check. The object is read at the time of the call, so a test can change it later to alter
 * what the next check finds.
 */
async function press(statuses: Record<string, string | null>, queuedCount = 0) {
  const rig = createRig(
    { sunday: [{ id: 'a' }] },
    {
      'pl:download-missing': () => ({ success: true, queuedCount, fileIds: Object.keys(statuses) }),
      'dm:check-files-status': (ids) => Object.fromEntries(ids.map((id) => [id, { status: statuses[id] }])) as never,
      'dm:cancel-download': () => ({ success: true }),
    },
  );
  const stop = rig.store.start();
  await rig.store.openEditor('sunday');
  // Two presses at once must make one request: the first sets gatheringFor before it awaits
  // anything, and the second returns on seeing it.
  await Promise.all([rig.store.downloadMissing(), rig.store.downloadMissing()]);
  expect(rig.bridge.calls('pl:download-missing')).toHaveLength(1);
  return Object.assign(rig, { stop, statuses, batch: () => rig.store.getState().batch });
}

it('follows its files to their end, and goes by itself when all have come', async () => {
  const { bridge, batch, told } = await press({ here: 'completed', film: 'downloading', song: 'pending' });
  // No push has come yet: "here" was settled by the check that follows the start.
  expect(batch()).toMatchObject({ done: ['here'], failed: [] });
  bridge.push('download-manager:progress', { ...transfer, fileId: 'film', percent: 40 });
  // A file outside the batch must leave no trace in its progress.
  bridge.push('download-manager:progress', { ...transfer, fileId: 'other', percent: 40 });
  expect(batch()?.progress).toEqual({ film: 40 });
  // A failure that will be retried leaves the film open, so its completion still counts.
  bridge.push('download-manager:download-failed', { ...failure, fileId: 'film', willRetry: true });
  bridge.push('download-manager:download-complete', { ...transfer, fileId: 'film' });
  bridge.push('download-manager:download-complete', { ...transfer, fileId: 'song' });
  expect(batch()?.done).toEqual(['here', 'film', 'song']);
  await vi.advanceTimersByTimeAsync(3000);
  expect(batch()).toBeNull();
  expect(told()).toEqual([]);
});

it('takes nobody’s silence for success: what was cancelled leaves, what the queue no longer knows has failed', async () => {
  const { bridge, batch, statuses, told } = await press({ a: 'pending', b: 'pending', c: 'pending' });
  bridge.push('download-manager:download-cancelled', { fileId: 'a' });
  // No push tells of these two; only the check after the queue has run dry can find them.
  Object.assign(statuses, { b: 'completed', c: 'failed' });
  bridge.push('download-manager:processing-complete', { stats: {} as never });
  // No time passes, but the promises of that check get to run.
  await vi.advanceTimersByTimeAsync(0);
  expect(batch()).toBeNull();
  expect(told()).toEqual([NOTICES.someDownloadsFailed]);
});

it.each([
  [[true, true], '2 files are no longer available'],
  [[true, false], 'Some downloads failed. 1 file is no longer available.'],
])('tells of files withdrawn: %j', async (withdrawn, message) => {
  const { bridge, told } = await press({ a: 'pending', b: 'pending' });
  for (const [index, contentRemoved] of withdrawn.entries()) {
    // Index 0 gives file "a" and index 1 gives "b", one for each entry of the row.
    bridge.push('download-manager:download-failed', { ...failure, fileId: 'ab'.charAt(index), contentRemoved });
  }
  expect(told()).toEqual([message]);
});

it('cancels what is still open, and nothing else', async () => {
  const { store, bridge, batch } = await press({ a: 'completed', b: 'pending', c: 'pending' });
  await store.cancelBatch();
  // File "a" had settled at the start, so only the other two are cancelled, one call each.
  expect(bridge.calls('dm:cancel-download')).toEqual([['b'], ['c']]);
  expect(batch()).toBeNull();
});

// Without file ids no batch begins; the queued count alone decides the message.
it.each([
  [0, NOTICES.nothingToDownload],
  [2, 'Downloaded 2 files'],
])('says what became of a press that has nothing to wait for: %i', async (queued, message) => {
  expect((await press({}, queued)).told()).toEqual([message]);
});
