/*
 * Drives the download queue through the file repository, on a database opened anew for each test.
 * A file is added or taken up again, handed out by priority and age, and moved through its
 * statuses, with the stored row read back after the steps. Tests move the clock between steps, so
 * that each time column shows which step wrote it. The last test holds the operator's own files
 * against the same calls.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { openTestDatabase, type TestDatabase } from '../../testing/open-test-database';
import { createFileRepository, type FileRepository } from '../file-repository';
import { createUserMediaRepository } from '../my-media/user-media-repository';
import type { NewFile } from './add-files';

let database: TestDatabase;
let files: FileRepository;
beforeEach(() => {
  database = openTestDatabase();
  files = createFileRepository(database.ports);
});

const add = (fileId: string, file: Partial<NewFile> = {}) =>
  files.add({ fileId, productId: 'p', accessType: 'store', ...file });
/**
 * Answers the new time, so that a test can expect it in a column after the clock has moved on.
 */
const later = () => {
  database.time.nowSec += 60;
  return database.time.nowSec;
};
const ids = (rows: readonly { readonly fileId: string }[]) => rows.map(({ fileId }) => fileId);

describe('adding a file', () => {
  it('queues it, under its product', () => {
    add('film');
    const now = database.time.nowSec;
    // The empty variant and the 0 in `lapses` are filled in by `add` when the caller leaves them
    // out.
    expect(files.getById('film')).toMatchObject({
      status: 'pending',
      priority: 0,
      variantId: '',
      lapses: 0,
      retryCount: 0,
      localPath: null,
      createdAt: now,
      updatedAt: now,
    });
    expect(files.getVariantsForFile('film')).toEqual([{ productId: 'p', variantId: '', fileId: 'film' }]);
  });

  it('takes a known one up again, for another product too', () => {
    add('film', { productTitle: 'Grace', localPath: '/old', status: 'completed', serveId: 's', priority: 2 });
    const addedAt = database.time.nowSec;
    const updatedAt = later();
    // Covers the three ways a conflict treats a column. Status, path and serve id are replaced
    // even when not given, so the completed film is pending again; a null title keeps 'Grace'
    // while '4K' is taken; product, variant, priority 2 and the creation time stay, whatever is
    // passed.
    add('film', { productId: 'p2', variantId: 'v', productTitle: null, resolution: '4K', lapses: true, priority: 9 });
    expect(files.getById('film')).toMatchObject({
      productId: 'p',
      variantId: '',
      productTitle: 'Grace',
      resolution: '4K',
      priority: 2,
      lapses: 1,
      status: 'pending',
      localPath: null,
      serveId: null,
      createdAt: addedAt,
      updatedAt,
    });
    // Repeats a link that exists already: the film still has two, one for each product.
    add('film', { productId: 'p2', variantId: 'v' });
    expect(files.getVariantsForFile('film')).toHaveLength(2);
  });
});

it('hands out what has the highest priority, then what has waited longest, as its lists show', () => {
  add('first');
  // Added in the same second as the first, so the time can't separate them and the order of adding
  // has to.
  add('second');
  later();
  add('third');
  // Added after the other waiting files but first in line, since priority counts before age.
  add('urgent', { priority: 1 });
  add('held', { status: 'completed' });
  add('resting', { status: 'paused' });
  const waiting = ['urgent', 'first', 'second', 'third'];
  expect(ids(files.getByStatus('pending'))).toEqual(waiting);
  expect(ids(files.getIncomplete())).toEqual([...waiting, 'resting']);
  // The paused file is incomplete but not pending, so it is listed above and not counted here.
  expect(files.getPendingCount()).toBe(4);
  const { pending, paused, failed } = files.getByStatusesGrouped(['pending', 'paused', 'failed']);
  expect([ids(pending), ids(paused), ids(failed)]).toEqual([waiting, ['resting'], []]);
  // A status without files gets an empty list, but without any status asked for there are no keys
  // at all.
  expect(files.getByStatusesGrouped([])).toEqual({});

  const taken = waiting.map(() => {
    const fileId = files.getNextPending()?.fileId ?? '';
    // Takes the file out of the pending ones, so that the following call moves on to the next.
    // After four rounds nothing is left and the answer is null.
    files.updateStatus(fileId, 'downloading');
    return fileId;
  });
  expect([taken, files.getNextPending()]).toEqual([waiting, null]);
});

it('tells the steps of a download', () => {
  add('film');
  const startedAt = later();
  files.updateStatus('film', 'downloading');
  later();
  // The value 1 is never stored. That `startedAt` is given at all marks a resumed transfer, and
  // the column keeps its first time.
  files.updateStatus('film', 'downloading', { startedAt: 1, progress: 40, downloadedBytes: 4 });
  expect(files.getById('film')).toMatchObject({ startedAt, progress: 40, downloadedBytes: 4, completedAt: null });
  expect(files.isDownloaded('film')).toBe(false);

  const completedAt = later();
  expect(files.updateStatus('film', 'completed', { localPath: '/film', errorMessage: null })).toBe(1);
  expect(files.getById('film')).toMatchObject({ startedAt, completedAt, progress: 100, localPath: '/film' });
  // Reported facts are spread after the defaults of a status, so this 40 wins over the 100 that
  // completion sets.
  files.updateStatus('film', 'completed', { progress: 40 });
  expect(files.getById('film')).toMatchObject({ progress: 40 });
  expect([files.isDownloaded('film'), files.exists('film'), files.updateStatus('gone', 'failed')]).toEqual([
    true,
    true,
    0,
  ]);

  // In SQL, NULL + 1 is NULL; the count starts from 0 instead and becomes 1.
  database.sqlite.exec('UPDATE files SET retry_count = NULL');
  files.incrementRetry('film');
  // No time is given, so the clock's is taken, which hasn't moved since completion.
  files.markContentRemoved('film');
  expect(files.getById('film')).toMatchObject({
    retryCount: 1,
    contentRemovedAt: completedAt,
    status: 'failed',
    localPath: null,
    completedAt,
  });
  files.markContentRemoved('film', 7);
  expect(files.getById('film')?.contentRemovedAt).toBe(7);
  // Only the withdrawal is undone: the file stays failed and isn't queued again by this.
  files.clearContentRemoved('film');
  expect(files.getById('film')).toMatchObject({ contentRemovedAt: null, status: 'failed' });
});

it("never fails, queues or withdraws a file of the operator's own, whoever asks", () => {
  const { fileId } = createUserMediaRepository(database.ports).add({ localPath: '/home/choir.mp4' });
  const stored = files.getById(fileId);
  // With the clock moved on, even a write that changed nothing else would show in `updatedAt`.
  later();
  // The id is known, so this becomes an update that excludes the operator's files. It writes 0
  // rows, and no link to product 'p' is made.
  add(fileId, { status: 'failed', localPath: '/downloads/choir.mp4' });
  // 'completed' is left out because it is the one status that such a file may be given, as the end
  // of the test shows.
  for (const status of ['pending', 'downloading', 'paused', 'failed', 'cancelled'] as const) {
    expect(files.updateStatus(fileId, status, { localPath: '/downloads/choir.mp4' })).toBe(0);
  }
  expect(files.markContentRemoved(fileId)).toBe(0);
  expect([files.getById(fileId), files.getVariantsForFile(fileId).length]).toEqual([stored, 1]);
  const failed = { filename: 'choir.mp4', status: 'failed' };
  files.update(fileId, failed);
  // The status passed along is dropped: only the filename and the time of the update change.
  expect(files.getById(fileId)).toEqual({ ...stored, filename: 'choir.mp4', updatedAt: database.time.nowSec });
  files.update(fileId, { filename: null });

  // As an earlier version may have left it.
  database.sqlite.exec("UPDATE files SET status = 'pending'");
  // The row says pending, but the queue's reads go by access type as well and pass over it.
  expect([files.getNextPending(), files.getPendingCount(), files.getIncomplete()]).toEqual([null, 0, []]);
  expect([files.getByStatus('pending'), files.getByStatusesGrouped(['pending'])]).toEqual([[], { pending: [] }]);
  // Completion skips the condition on the access type, which gives the row a way back from a
  // status it shouldn't have.
  expect(files.updateStatus(fileId, 'completed')).toBe(1);
  expect(ids(files.getByStatus('completed'))).toEqual([fileId]);
});
