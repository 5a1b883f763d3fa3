/*
 * Checks the figures derived from the queue's state: phase, percent, counts, latest completions,
 * the progress of a refresh and the summary of the service music. Each test builds a plain state
 * with `queueOf` and calls the functions directly, without a store or bridge.
 */
import { expect, it } from 'vitest';
import { productQueueGroups } from '../service-music/queue-groups';
import type { DownloadQueueState, QueueEntry, QueueStatus } from './queue-state';
import { refreshRunPercent } from './refresh-run';
import {
  allCompletedOfFiles,
  lastCompletedProduct,
  lastCompletionOfFiles,
  percentOfFiles,
  phaseOfFiles,
  queueCount,
  recentCompleted,
} from './selectors';

type Files = Readonly<Record<string, readonly [QueueStatus, percent?: number, fileSize?: number]>>;

/**
 * Files get their `seq` in the order written, from 1, so a later one is the more recent. Each file
 * is its own product.
 */
function queueOf(files: Files, more: Partial<DownloadQueueState> = {}): DownloadQueueState {
  const entries = Object.entries(files).map(
    ([fileId, [status, percent = 0, fileSize = null]], index): [string, QueueEntry] => [
      fileId,
      {
        fileId,
        status,
        percent,
        fileSize,
        productId: fileId,
        variantId: null,
        title: null,
        productTitle: null,
        seq: index + 1,
      },
    ],
  );
  return { entries: new Map(entries), paused: false, refreshRun: null, errorAlert: null, ...more };
}

// Finished and failed files have no phase. One queued file is enough to turn a paused set into a
// waiting one, while a pause of the whole queue outranks a running download.
it.each<[Files, paused: boolean, phase: string | null]>([
  [{ a: ['completed'], b: ['failed'] }, false, null],
  [{ a: ['paused'], b: ['paused'] }, false, 'paused'],
  [{ a: ['queued'], b: ['paused'] }, false, 'waiting'],
  [{ a: ['downloading'], b: ['queued'] }, false, 'downloading'],
  [{ a: ['downloading'], b: ['queued'] }, true, 'paused'],
])('%o, paused %s, is %s', (files, paused, phase) => {
  expect(phaseOfFiles(queueOf(files, { paused }), ['a', 'b', 'unknown'])).toBe(phase);
});

// With all sizes known, bytes count: 100 of 400 is 25. In the second row `b` has no size, so files
// count equally and the result is 50. The failed file in the third is left out, which leaves 100.
it.each<[Files, percent: number]>([
  [{ a: ['completed', 100, 100], b: ['queued', 0, 300] }, 25],
  [{ a: ['completed', 100, 100], b: ['queued', 0] }, 50],
  [{ a: ['completed', 100], b: ['failed', 40] }, 100],
  [{}, 0],
])('%o is %d per cent here', (files, percent) => {
  expect(percentOfFiles(queueOf(files), ['a', 'b'])).toBe(percent);
});

it('counts a group once, also while only a refresh owes it a file', () => {
  const groups = productQueueGroups(null);
  const state = queueOf({
    stock_service_a: ['queued'],
    stock_service_b: ['downloading'],
    song: ['paused'],
    clip: ['queued'],
    lost: ['failed'],
  });
  // The failed file isn't owed, which leaves four; the two service files then count as one group,
  // which makes three.
  expect([queueCount(state), queueCount(state, groups)]).toEqual([4, 3]);
  const refreshRun = { sizes: { stock_service_a: 5 }, landed: [] };
  expect(queueCount(queueOf({}, { refreshRun }), groups)).toBe(1);
  // Once its only file has landed, the run owes nothing and the group drops out.
  expect(queueCount(queueOf({}, { refreshRun: { ...refreshRun, landed: ['stock_service_a'] } }), groups)).toBe(0);
});

it('knows what has landed last', () => {
  const state = queueOf({ a: ['completed'], b: ['completed'], c: ['queued'] });
  expect(lastCompletionOfFiles(state, ['a', 'c'])).toBe(1);
  expect(allCompletedOfFiles(state, ['a', 'b'])).toBe(true);
  // An empty list isn't complete, although a plain `every` would say so.
  expect(allCompletedOfFiles(state, [])).toBe(false);
  expect(lastCompletedProduct(state)).toEqual({ productId: 'b', seq: 2 });
  expect(recentCompleted(state, 1)).toHaveLength(1);
});

// Landed files count in full: 100 and half of 100 out of 200 is 75. While anything is still
// reported the figure stops at 99, and a file outside the run makes it null.
it.each([
  ['one landed, one half way', ['a'], { b: 50 }, 75],
  ['both landed, one still reported', ['a', 'b'], { b: 100 }, 99],
  ['a first download beside it', ['a'], { b: 50, other: 10 }, null],
  ['nothing on its way', ['a'], {}, null],
])('a refresh with %s', (_, landed, inFlight, percent) => {
  const run = { sizes: { a: 100, b: 100 }, landed };
  expect(refreshRunPercent(run, new Map(Object.entries(inFlight)), () => true)).toBe(percent);
});

// In the second row 80 MB are here and half of 20 MB, so 90 of 100. The last row stays at 99,
// because 99.7 must not show as finished.
it.each<[string, Files, size: string, percent: number]>([
  ['all here', { stock_service_a: ['completed', 100, 80e6] }, '80 MB', 100],
  [
    'two of three on their way',
    {
      stock_service_a: ['completed', 100, 80e6],
      stock_service_b: ['downloading', 50, 10e6],
      stock_service_c: ['queued', 50, 10e6],
    },
    '100 MB',
    90,
  ],
  ['the last one nearly here', { stock_service_a: ['downloading', 99.7, 10e6] }, '10 MB', 99],
])('sums up the service music with %s', (_, files, size, percent) => {
  const { entries, refreshRun } = queueOf(files);
  const [group] = productQueueGroups(['key-tempo-control']);
  expect(group?.summarise([...entries.values()], refreshRun)).toEqual({ size, percent });
  expect(productQueueGroups(['downloads-row:other'])).toEqual([]);
});
