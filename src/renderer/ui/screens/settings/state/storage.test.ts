/*
 * Drives the storage store over a test bridge, with fake timers in place of the real wait between
 * polls. Each test opens a store with its own answers, moves the clock or answers the question,
 * then reads the store's state, the calls the bridge counted and the notices shown. The notices
 * live in a module that the tests share, so they are emptied after each one.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { RedownloadStart, RedownloadStatus } from '../../../../../shared/ipc/settings';
import { type Answers, createTestBridge } from '../../../testing/test-bridge';
import { toasts } from '../../../window/toasts/toasts';
import { createQuestion } from '../../../window/tools/question';
import { sweepLine } from '../facts/storage';
import { createStorageStore } from './storage';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  // The true replaces the whole list; merging an empty array into it would leave the old notices
  // in place.
  toasts.setState([], true);
});

const RUNNING: RedownloadStatus = {
  running: true,
  total: 10,
  started: 3,
  refreshed: 2,
  stoppedAt: null,
  stopReason: null,
  finished: false,
};

/**
 * The answers given come after the summary's and so may override it. The question is returned too,
 * since a test has to answer it for the store to go on.
 */
function open(answers: Answers) {
  const bridge = createTestBridge({
    answers: {
      'settings:store-download-summary': () => ({ total: 1, totalBytes: 25e7, byAccessType: {} }),
      ...answers,
    },
  });
  const question = createQuestion();
  return { bridge, question, storage: createStorageStore({ api: bridge.api, question }) };
}

it('follows a sweep that began earlier, over a poll that fails, until it ends or the page is left', async () => {
  let status: RedownloadStatus | null = RUNNING;
  const { storage, bridge } = open({
    'settings:redownload-status'() {
      if (!status) throw new Error('busy');
      return status;
    },
  });
  const close = storage.open();
  // Moves no time, but lets the first poll's promises settle.
  await vi.advanceTimersByTimeAsync(0);
  expect(sweepLine(storage.getState().sweep)).toBe('Downloading again — 3 of 10.');
  // The poll at one second now throws, and the store must keep the running sweep of the poll
  // before.
  status = null;
  await vi.advanceTimersByTimeAsync(1000);
  expect(storage.getState().sweep?.running).toBe(true);
  status = { ...RUNNING, running: false, finished: true, refreshed: 3, stopReason: 'stopped' };
  await vi.advanceTimersByTimeAsync(5000);
  expect(sweepLine(storage.getState().sweep)).toMatch(/^3 of 10 files downloaded again\. Stopped\./);
  // One poll at the start, one that failed at 1000 ms and one at 2000 ms that told of the end; the
  // rest of the five seconds brings no more.
  expect(bridge.calls('settings:redownload-status')).toHaveLength(3);

  close();
  status = RUNNING;
  // Opened and closed at once: the fourth request has already gone out, but its answer is dropped,
  // so a running sweep starts no further polls.
  storage.open()();
  await vi.advanceTimersByTimeAsync(5000);
  expect(bridge.calls('settings:redownload-status')).toHaveLength(4);
});

it.each<[answer: RedownloadStart | Error, refusal: string | null, notices: number]>([
  [{ started: false, refusal: 'playback-active' }, 'playback-active', 0],
  [{ started: false }, 'already-running', 0],
  [new Error('busy'), null, 1],
])('asks how much it is before it downloads again; answered %j', async (answer, refusal, notices) => {
  const { storage, question } = open({
    'settings:redownload-all-content'() {
      if (answer instanceof Error) throw answer;
      return answer;
    },
  });
  const asked = storage.downloadAgain();
  // The summary is read before the question is put, so that promise must settle before there is a
  // note to look at. The 25e7 bytes of the summary read as 250 MB.
  await vi.advanceTimersByTimeAsync(0);
  expect(question.state.getState()?.note).toBe('1 file on this device, 250 MB in total.');
  question.answer(true);
  await asked;
  // No case here starts a sweep. A refusal without a reason counts as already-running, while a
  // call that throws leaves the refusal null and shows one notice.
  expect(storage.getState()).toMatchObject({ refusal, isStarting: false, sweep: null });
  expect(toasts.getState()).toHaveLength(notices);
});

it('clears the cache once it is agreed, and reads the figures anew', async () => {
  const { storage, question, bridge } = open({
    'settings:clear-download-cache': () => ({ success: true, deletedPreviews: 1, deletedImages: 1, freedBytes: 1 }),
    'settings:get-storage-stats': () => ({ library: 1, subscription: 2, stock: 0, cache: 0, database: 0, total: 3 }),
  });
  const asked = storage.clearCache();
  // Can be answered without a wait, because clearCache puts its question before it awaits anything
  // else.
  question.answer(false);
  await asked;
  expect(bridge.calls('settings:clear-download-cache')).toHaveLength(0);
  const agreed = storage.clearCache();
  question.answer(true);
  await agreed;
  expect(storage.getState()).toMatchObject({ isClearing: false, figures: { total: 3 } });
});
