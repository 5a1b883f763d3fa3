/*
 * Follows a redownload of the whole store through the download manager, then checks the sweep
 * beneath it on its own with scripted answers. In the first two tests, held files stay in flight
 * until they are let go, so the status can be read midway. The last one checks the outcome as well
 * as which files were rolled back.
 */
import { expect, it } from 'vitest';
import { openDownloads } from '../testing/open-downloads';
import { sweepRows } from './sweep-rows';

it('fetches every file of the store once more, one at a time, until one fails', async () => {
  const downloads = openDownloads();
  await downloads.queue('a', 'b', 'c');
  const { manager } = downloads;
  expect(manager.getRedownloadStatus()).toBeNull();
  expect(manager.getStoreDownloadSummary()).toEqual({
    total: 3,
    totalBytes: 300,
    byAccessType: { store: { count: 3, bytes: 300 } },
  });

  downloads.hold('a', 'b', 'c');
  expect(manager.redownloadAllContent()).toEqual({ started: true, total: 3 });
  expect(manager.redownloadAllContent()).toEqual({ started: false, refusal: 'already-running' });
  await downloads.settled();
  expect(Object.values(downloads.statuses()).filter((status) => status === 'downloading')).toHaveLength(1);

  // The stop comes while this file is in flight, so it still lands and counts as refreshed; the
  // sweep reads the request before it takes a second one.
  const first = downloads.files.getByStatus('downloading')[0]?.fileId ?? '';
  expect(manager.stopRedownloadAll()).toEqual({ stopping: true });
  await downloads.letGo(first);
  expect(manager.getRedownloadStatus()).toMatchObject({ finished: true, refreshed: 1, stopReason: 'stopped' });
  expect(manager.stopRedownloadAll()).toEqual({ stopping: false });
});

it('ends at a file that takes too long, which is fetched on', async () => {
  const downloads = openDownloads();
  await downloads.queue('a');
  downloads.hold('a');
  downloads.manager.redownloadAllContent();
  // The wait for the file runs out within this time and no roll-back follows, so letting it go
  // afterwards still completes it.
  await downloads.pass(600_000);
  expect(downloads.manager.getRedownloadStatus()).toMatchObject({ stoppedAt: 'a', stopReason: 'did-not-finish' });
  await downloads.letGo('a');
  expect(downloads.statuses()).toEqual({ a: 'completed' });
});

// The width is held between one lane and the number of files: 3 over two files gives 2, and 0
// gives 1. With two lanes, `a` is already under way when `refused` fails, so it is done while `b`
// is never taken.
it.each([
  [3, ['a', 'b'], { done: ['a', 'b'], stoppedAt: null, stopReason: null }],
  [0, ['a', 'x', 'b'], { done: ['a'], stoppedAt: 'x', stopReason: 'could-not-fetch' }],
  [2, ['refused', 'a', 'b'], { done: ['a'], stoppedAt: 'refused', stopReason: 'could-not-fetch' }],
  [1, [], { done: [], stoppedAt: null, stopReason: null }],
])('a sweep %i wide over %j answers %j', async (width, fileIds, outcome) => {
  const rolledBack: string[] = [];
  const swept = await sweepRows(
    fileIds,
    {
      shouldStop: () => false,
      refresh: (fileId) => fileId !== 'refused',
      settle: async (fileId) => (fileId === 'x' ? 'could-not-fetch' : 'completed'),
      rollBack: (fileId) => void rolledBack.push(fileId),
      onRowStarted: () => undefined,
      onRowSettled: () => undefined,
    },
    { width },
  );
  expect(swept).toEqual(outcome);
  expect(rolledBack).toEqual(outcome.stoppedAt === null ? [] : [outcome.stoppedAt]);
});
