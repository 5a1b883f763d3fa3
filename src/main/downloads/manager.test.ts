/*
 * Drives the download manager as its callers do: each test opens downloads of its own, queues
 * files, and then reads the rows, the disk, the pushes and the reports. A file's text is its id
 * unless `served` gives another text or an error, so the text tells whose bytes lie at a path.
 * `hold` stops a step, the question for access or a file's bytes, until `letGo`, which leaves time
 * to look at or disturb what is half done. Answers, texts and holds have to be set before the call
 * that they are meant to affect.
 */
import { renameSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { describe, expect, it, test } from 'vitest';
import { buildContentRemovedProblem } from '../../shared/store/refusals';
import { DownloadError } from './policy/download-error';
import { openDownloads } from './testing/open-downloads';

const BIG = 100 * 1024 * 1024;
/**
 * The wait between two tries; tests pass one millisecond less to show that nothing happens early.
 */
const RETRY_MS = 5000;

describe('a queued file', () => {
  it('is fetched, stands under its name, and is told and reported', async () => {
    const downloads = openDownloads();
    expect(await downloads.queue('song')).toEqual({ success: true, addedCount: 1 });

    const row = downloads.row('song');
    // The 4 bytes are the text `song`, which is what the file's id serves.
    expect(row).toMatchObject({ status: 'completed', progress: 100, totalBytes: 4, serveId: 'serve-song' });
    expect(row.localPath).toBe(join(downloads.downloadsRoot, 'library', 'product_prod', 'Item', 'song.mp4'));
    expect(downloads.text(row.localPath)).toBe('song');
    expect(downloads.reports).toEqual(['download_started song', 'download_completed song']);
    expect(downloads.pushesOf('progress')).toMatchObject([{ fileId: 'song', itemId: 'prod', percent: 50 }]);
    expect(downloads.pushesOf('download-complete')).toMatchObject([{ fileId: 'song', replacedHeldCopy: false }]);
    expect(downloads.pushesOf('processing-complete')).toHaveLength(1);
    await downloads.pass(1000);
    expect(downloads.row('song').durationSeconds).toBe(60);
  });

  it('says that it is being fetched when that is told, however long the service takes to answer', async () => {
    const downloads = openDownloads();
    const read: unknown[] = [];
    // The listener reads the row at the moment of the event, while the question for access is
    // still held. A read after `queue` couldn't tell whether the row or the event came first.
    downloads.manager.onEvent('download-manager:download-started', () => void read.push(downloads.row('a').status));
    downloads.hold('access');
    await downloads.queue('a');
    expect(read).toEqual(['downloading']);
    await downloads.letGo('access');
    expect(downloads.row('a').status).toBe('completed');
  });

  it('is as large as what came, where the store didn’t say', async () => {
    const downloads = openDownloads();
    await downloads.queue({ id: 'song', size: 0 }, { id: 'film', size: 9 });
    // A stated size of 0 counts as not stated, so the song gets the 4 bytes that came. The film
    // keeps the 9 it was queued with.
    expect(['song', 'film'].map((id) => downloads.row(id).fileSize)).toEqual([4, 9]);
  });

  it('begins while others are fetched, as far as there are lanes', async () => {
    const downloads = openDownloads();
    downloads.hold('a', 'b', 'c', 'd');
    await downloads.queue({ id: 'a', size: BIG });
    await downloads.queue({ id: 'b', size: BIG }, { id: 'c', size: BIG }, 'd');
    // With a and b under way there is no lane for the large c, and d stays behind it, small as it
    // is: two are active and two are queued.
    expect(downloads.statuses()).toEqual({ a: 'downloading', b: 'downloading', c: 'pending', d: 'pending' });
    expect(downloads.manager.getStatus()).toMatchObject({ activeCount: 2, queueCount: 2, isProcessing: true });

    await downloads.letGo('a');
    // A small file needs no lane of the large ones, but waits for its turn.
    expect(downloads.statuses()).toEqual({ a: 'completed', b: 'downloading', c: 'downloading', d: 'downloading' });
  });

  it('is refused where the disk has no room for all of them', async () => {
    const downloads = openDownloads({ freeSpaceBytes: () => 300 * 1024 * 1024 });
    // One file of 100 MiB is refused with 300 MiB free, so the room asked for is more than the
    // file's own size. A refusal leaves no row behind, and a small file still passes.
    expect(await downloads.queue({ id: 'a', size: BIG })).toMatchObject({ success: false });
    expect(downloads.statuses()).toEqual({});
    expect(await downloads.queue('a')).toMatchObject({ addedCount: 1 });
  });
});

describe('a file that fails', () => {
  it('waits before it is tried again, while others go on', async () => {
    const downloads = openDownloads();
    downloads.served.set('a', new Error('read ECONNRESET'));
    await downloads.queue('a', 'b');
    expect(downloads.statuses()).toEqual({ a: 'pending', b: 'completed' });
    // b is done, but a waits for its next try, so the queue isn't over and nothing may say that it
    // is.
    expect(downloads.pushesOf('processing-complete')).toEqual([]);

    for (const retries of [1, 2, 3]) {
      expect(downloads.row('a').retryCount).toBe(retries);
      await downloads.pass(RETRY_MS - 1);
      expect(downloads.row('a').retryCount).toBe(retries);
      await downloads.pass(1);
    }
    expect(downloads.row('a')).toMatchObject({ status: 'failed', retryCount: 3, errorMessage: 'read ECONNRESET' });
    // The first try and three retries make four failures, and each is told; `retryCount` stops at
    // 3. Only the last one ends the queue, hence the single `processing-complete`.
    expect(downloads.pushesOf('download-failed')).toHaveLength(4);
    expect(downloads.pushesOf('processing-complete')).toHaveLength(1);
  });

  it('comes back with the network, twice at most', async () => {
    const downloads = openDownloads();
    downloads.served.set('a', new Error('read ECONNRESET'));
    await downloads.queue('a');
    // The first try of a round has failed before this is called, so three waits use up the retries
    // that are left and the row ends as failed.
    const failForGood = async () => {
      for (let tries = 0; tries < 3; tries += 1) await downloads.pass(RETRY_MS);
    };
    await failForGood();
    for (let time = 0; time < 2; time += 1) {
      expect(downloads.manager.retryNetworkFailures()).toMatchObject({ retried: 1, capped: 0 });
      await downloads.settled();
      await failForGood();
    }
    // Both returns are spent, so the third call retries nothing and counts the file as capped.
    expect(downloads.manager.retryNetworkFailures()).toMatchObject({ retried: 0, capped: 1 });
  });

  it('is lost at once when its seller has withdrawn it', async () => {
    const downloads = openDownloads();
    downloads.answers.access = () => ({
      hasAccess: false,
      accessType: null,
      lapses: false,
      files: [],
      notFound: true,
      reason: null,
    });
    // The answer on access only says no; the denial says why, and it is the removal that marks the
    // row.
    downloads.answers.denial = () => ({ kind: 'item-removed', problemDetail: buildContentRemovedProblem('item') });
    await downloads.queue('a');
    // No time is let pass here: the first answer is final, without a retry being counted or waited
    // for.
    expect(downloads.row('a')).toMatchObject({ status: 'failed', localPath: null, retryCount: 0 });
    expect(downloads.row('a').contentRemovedAt).not.toBeNull();
    expect(downloads.pushesOf('download-failed')).toMatchObject([{ contentRemoved: true, willRetry: false }]);
  });

  it('says that the disk is full, which the push leaves to the system', async () => {
    const downloads = openDownloads();
    downloads.served.set('a', new Error('ENOSPC: no space left on device, write'));
    await downloads.queue('a');
    expect(downloads.row('a').errorMessage).toContain('not enough free space');
    // The row has a sentence that can be read by people, the push the raw error with its code.
    expect(downloads.pushesOf('download-failed')).toMatchObject([{ error: expect.stringContaining('ENOSPC') }]);
  });
});

describe('what is stopped', () => {
  // `access` stops the file before the service has answered, `a` while its bytes are on their way.
  it.each(['access', 'a'])('stays so, however far it had got (%s)', async (step) => {
    const downloads = openDownloads();
    downloads.hold(step);
    await downloads.queue('a');
    downloads.manager.cancelDownload('a');
    // The step goes on only after the cancel, so a late answer or late bytes that still wrote to
    // the row, or told of a failure, would show below.
    await downloads.letGo(step);
    expect(downloads.statuses()).toEqual({ a: 'cancelled' });
    expect(downloads.pushesOf('download-failed')).toEqual([]);
    expect(downloads.pushesOf('download-cancelled')).toEqual([{ fileId: 'a' }]);

    expect(await downloads.queue('a')).toMatchObject({ addedCount: 1 });
    expect(downloads.statuses()).toEqual({ a: 'completed' });
    // A cancel that comes after the file has landed must change nothing.
    downloads.manager.cancelDownload('a');
    expect(downloads.statuses()).toEqual({ a: 'completed' });
  });

  it('goes on where the queue is resumed, or the one file', async () => {
    const downloads = openDownloads();
    downloads.hold('a', 'b');
    await downloads.queue('a', 'b');
    downloads.manager.pause();
    await downloads.queue('c');
    expect(downloads.statuses()).toEqual({ a: 'paused', b: 'paused', c: 'pending' });
    // While the queue is paused a new row is pending, yet it isn't queued: only the row remembers
    // it until the queue goes on.
    expect(downloads.manager.isQueued('c')).toBe(false);

    downloads.hold('a');
    // Resuming one file gets the queue going as well: c, which merely waited, runs through, while
    // b was paused itself and stays so. The hold on a keeps it visible as under way.
    expect(downloads.manager.resumeDownload('a')).toEqual({ success: true });
    await downloads.settled();
    expect(downloads.statuses()).toEqual({ a: 'downloading', b: 'paused', c: 'completed' });
    expect(downloads.manager.isQueued('a')).toBe(true);
    // The hold on b is lifted while b is paused, so that the resume can carry it to its end.
    await downloads.letGo('b');
    downloads.manager.resume();
    await downloads.letGo('a');
    expect(downloads.statuses()).toEqual({ a: 'completed', b: 'completed', c: 'completed' });
  });
});

describe('a file that is fetched again', () => {
  // Brings a file to the middle of a refresh and hands it over there; the tests decide how it
  // ends. The new file name matters: the new copy lands on another path than the old one, so both
  // can lie on the disk and each can be checked by itself.
  const refreshed = async (text: string | Error) => {
    const downloads = openDownloads();
    await downloads.queue('a');
    const oldPath = downloads.row('a').localPath;
    downloads.served.set('a', text);
    downloads.hold('a');
    expect(downloads.manager.refreshDownload('a', { filename: 'a new name.mp4' })).toEqual({ success: true });
    await downloads.settled();
    expect(downloads.manager.keptCopy('a')).toBe(oldPath);
    expect(downloads.manager.getFile('a')).toMatchObject({ held_copy: true, progress: 50 });
    return { downloads, oldPath };
  };

  it('plays its old copy until the new one has landed', async () => {
    const { downloads, oldPath } = await refreshed('new');
    expect(downloads.text(oldPath)).toBe('a');
    await downloads.letGo('a');
    expect(downloads.text(downloads.row('a').localPath)).toBe('new');
    // `retire` removes the old copy once the new one has landed elsewhere. Had both the same path,
    // it would leave the file alone, since that is the new one.
    expect(downloads.text(oldPath)).toBeNull();
    expect(downloads.manager.keptCopy('a')).toBeNull();
    // The first push belongs to the original download, which had no copy to replace.
    expect(downloads.pushesOf('download-complete')).toMatchObject([{}, { replacedHeldCopy: true }]);
  });

  it('leaves its old copy where another row names it', async () => {
    const { downloads, oldPath } = await refreshed('new');
    const { productId } = downloads.row('a');
    // With this row the old path is taken by another file id, so `retire` gives up the kept copy
    // without deleting its file.
    downloads.files.add({ fileId: 'shared', productId, accessType: 'store', localPath: oldPath, status: 'completed' });
    await downloads.letGo('a');
    expect([downloads.text(downloads.row('a').localPath), downloads.text(oldPath)]).toEqual(['new', 'a']);
  });

  it.each([
    ['fails for good', new DownloadError('no', null, { final: true })],
    ['is withdrawn', new DownloadError('no', buildContentRemovedProblem('file'))],
  ])('is as it was when the new one %s', async (_, failure) => {
    const { downloads, oldPath } = await refreshed(failure);
    await downloads.letGo('a');
    // Even a withdrawal leaves no mark on the row: the copy that came back counts, and it still
    // plays.
    expect(downloads.row('a')).toMatchObject({ status: 'completed', localPath: oldPath, contentRemovedAt: null });
    expect(downloads.text(oldPath)).toBe('a');
  });

  it('is as it was when that is cancelled', async () => {
    const { downloads, oldPath } = await refreshed('new');
    downloads.manager.cancelDownload('a');
    // Nothing is awaited after the cancel and the new bytes are still held, so the row has to be
    // restored within the call itself.
    expect(downloads.row('a')).toMatchObject({ status: 'completed', localPath: oldPath });
  });
});

describe('a file that its seller replaces while it is fetched', () => {
  it('goes on as the new one, and so does whoever waits for it', async () => {
    const downloads = openDownloads();
    // Only a is answered with another file; b names itself, so the replacement ends there. The
    // address stays `a` for both, which is why the hold on `a` also stops the bytes of b.
    downloads.answers.serve = (id) => ({
      serve: { id: 's', url: 'a', replaced_by: { file_id: id === 'a' ? 'b' : id } },
    });
    downloads.hold('access', 'a');
    await downloads.queue('a');
    // Asked under the old id, before the replacement is known. It is awaited only at the end, as
    // it settles with the download.
    const waited = downloads.manager.waitForDownload('a');
    await downloads.letGo('access');
    expect(downloads.statuses()).toEqual({ b: 'downloading' });
    await downloads.letGo('a');
    expect(downloads.statuses()).toEqual({ b: 'completed' });
    expect(await waited).toEqual({ success: true, fileId: 'b' });
  });

  it('is over when the new one is here', async () => {
    const downloads = openDownloads();
    // b has to be complete before the answers below are set, since they deny access to whatever is
    // queued after them.
    await downloads.queue('b');
    downloads.answers.access = () => ({
      hasAccess: false,
      accessType: null,
      lapses: false,
      files: [],
      notFound: false,
      reason: null,
    });
    // This denial is no failure: it leads from a to b, and as b is here already, the row of a goes
    // and whoever waits for a is given b.
    downloads.answers.denial = () => ({ kind: 'replaced', aliasMap: { a: 'b' }, newFileId: 'b' });
    downloads.hold('access');
    await downloads.queue('a');
    const waited = downloads.manager.waitForDownload('a');
    await downloads.letGo('access');
    expect(await waited).toEqual({ success: true, fileId: 'b' });
    expect(downloads.statuses()).toEqual({ b: 'completed' });
    expect(downloads.pushesOf('download-failed')).toEqual([]);
  });
});

describe('deleting', () => {
  it('stops what is being fetched, and leaves no folder behind', async () => {
    const downloads = openDownloads();
    await downloads.queue('a');
    const { localPath } = downloads.row('a');
    downloads.hold('b');
    await downloads.queue('b');
    expect(downloads.manager.deleteDownload('a')).toEqual({ success: true });
    expect(downloads.text(localPath)).toBeNull();
    expect(downloads.manager.deleteDownload('b')).toEqual({ success: true });
    // The bytes of b are let go after its row was deleted; they must not bring the row back.
    await downloads.letGo('b');
    expect(downloads.statuses()).toEqual({});
  });

  it("never touches the operator's own file, which only leaves the downloads", async () => {
    const downloads = openDownloads();
    const own = join(downloads.downloadsRoot, '..', 'hall.jpg');
    const copy = join(downloads.ownMedia.pulled, 'abc.jpg');
    // `own` and `copy` serve as row id and as the file's text at once, so the checks below can
    // tell the two files apart.
    for (const [id, path] of Object.entries({ own, copy })) {
      downloads.write(path, id);
      downloads.database.sqlite
        .prepare(
          `INSERT INTO files (file_id, product_id, status, access_type, local_path, source_playlist_id)
            VALUES (?, 'user_media', 'completed', 'user_media', ?, 'pl')`,
        )
        .run(id, path);
      expect(downloads.manager.deleteDownload(id)).toEqual({ success: true });
    }
    // The folder of pulled media counts as one of the downloads' own, so the copy is deleted; the
    // folder above the downloads doesn't, so the operator's picture stays.
    expect([downloads.text(own), downloads.text(copy)]).toEqual(['own', null]);
    // The row of the untouched file stays completed and loses only its playlist, whereas the row
    // of the copy is gone.
    expect(downloads.row('own')).toMatchObject({ status: 'completed', sourcePlaylistId: null });
    expect(downloads.statuses()).toEqual({ own: 'completed' });
  });

  it('refuses what lies anywhere else', async () => {
    const downloads = openDownloads();
    await downloads.queue('a');
    const elsewhere = join(downloads.downloadsRoot, '..', 'letters.txt');
    downloads.write(elsewhere, 'dear');
    // The row now names a file outside the downloads. `removePath` throws for such a path before
    // it moves anything, so both the file and the row must be left as they were.
    downloads.files.update('a', { localPath: elsewhere });
    expect(downloads.manager.deleteDownload('a')).toEqual({ success: false });
    expect(downloads.text(elsewhere)).toBe('dear');
    expect(downloads.statuses()).toEqual({ a: 'completed' });
  });

  it('removes all of it at a sign-out, also what is on its way', async () => {
    const downloads = openDownloads();
    await downloads.queue('a');
    const { localPath } = downloads.row('a');
    downloads.hold('b');
    await downloads.queue('b');
    downloads.manager.deleteAllDownloads();
    // What was under way at the sign-out gets its bytes only now, and must leave no row behind.
    await downloads.letGo('b');
    expect(downloads.text(localPath)).toBeNull();
    expect(downloads.statuses()).toEqual({});
  });
});

test('two items of one name have a file each, also once they are fetched again', async () => {
  const downloads = openDownloads();
  const stock = (id: string) => ({ id, title: 'Loop', extension: 'mov', download_url: id });
  // All three are asked for at once, and 2 is asked for twice: that must give one row for it, not
  // a third file.
  await Promise.all(['1', '2', '2'].map((id) => downloads.manager.queueStockDownload(stock(id))));
  await downloads.settled();
  const folder = join(downloads.downloadsRoot, 'stock');
  const paths = () => ['stock_1', 'stock_2'].map((id) => downloads.row(id).localPath);
  // Both want `Loop.mov`. The second finds it taken, and `freePath` counts on from 2, which gives
  // `Loop (2).mov`.
  const apart = [join(folder, 'Loop.mov'), join(folder, 'Loop (2).mov')];
  expect(paths()).toEqual(apart);
  expect(paths().map(downloads.text)).toEqual(['1', '2']);
  expect(downloads.reports).toEqual([]);

  // Without a new name the refresh keeps the old one, and a path held by the file's own kept copy
  // counts as free. Otherwise `Loop (2).mov` would be numbered again, to `Loop (2) (2).mov`.
  downloads.manager.refreshDownload('stock_2');
  await downloads.settled();
  expect(paths()).toEqual(apart);
  expect(downloads.statuses()).toEqual({ stock_1: 'completed', stock_2: 'completed' });
});

describe('at launch', () => {
  it('a refresh that a quit cut off has its old copy to fall back on', async () => {
    const downloads = openDownloads();
    await downloads.queue('a', 'b');
    const { localPath } = downloads.row('a');
    // Leaves both rows as a quit in the middle of a refresh does: under way, with the finished
    // file still on the disk.
    for (const id of ['a', 'b']) downloads.files.updateStatus(id, 'downloading', { serveId: null });
    // What b was lies under the name it had then.
    downloads.files.update('b', { localPath: join(downloads.row('b').localPath ?? '', '..', 'b renamed.mp4') });
    // With a final failure no new bytes arrive for a, so a completed row can only come from the
    // old copy.
    downloads.served.set('a', new DownloadError('no', null, { final: true }));
    await downloads.manager.start();
    await downloads.settled();
    expect(downloads.row('a')).toMatchObject({ status: 'completed', localPath });
    expect(downloads.text(localPath)).toBe('a');
    expect(downloads.row('b')).toMatchObject({ status: 'completed' });
    expect(downloads.text(downloads.row('b').localPath)).toBe('b');
  });

  it('so have the film and the sound of one item, whose names have changed', async () => {
    const downloads = openDownloads();
    await downloads.queue('film', 'sound');
    const [film, asFilm] = ['film', 'sound'].map((id) => downloads.row(id).localPath ?? '') as [string, string];
    const sound = asFilm.replace('.mp4', '.mp3');
    // Both came as films, so the sound is given its own ending here, on the disk and then in its
    // row.
    renameSync(asFilm, sound);
    downloads.files.update('film', { localPath: film.replace('film.mp4', 'renamed.mp4') });
    downloads.files.update('sound', { localPath: sound.replace('sound.mp3', 'renamed.mp3'), extension: 'mp3' });
    for (const id of ['film', 'sound']) {
      downloads.files.updateStatus(id, 'downloading');
      downloads.served.set(id, new DownloadError('no', null, { final: true }));
    }
    await downloads.manager.start();
    await downloads.settled();
    // Both rows have lost their file, which would leave two of one kind undecided. `adoptOrphan`
    // only compares files and rows of the same ending, so each finds exactly one that can be its
    // own.
    expect(['film', 'sound'].map((id) => downloads.row(id).localPath)).toEqual([film, sound]);
  });

  // In the first two cases the row of a claims the file, the second time by folder and name alone,
  // as the start of the path differs. In the third no row names it, but b and c both lack theirs,
  // so neither may have it.
  it.each<[string, lost: string[], named: (path: string) => string | null]>([
    ['another row names', ['b'], (path) => path],
    ['another row names as it lay before the profile moved', ['b'], (path) => path.replace('/downloads/', '/old/')],
    ['may be that of another film that is lost, too', ['b', 'c'], () => null],
  ])('a lost film is fetched again, and takes no file that %s', async (_, lost, named) => {
    const downloads = openDownloads();
    for (const id of ['a', ...lost])
      await downloads.manager.queueStockDownload({ id, title: id, extension: 'mp4', download_url: id });
    await downloads.settled();
    // The file of a stays on the disk in each case; only what its row says about it changes.
    downloads.files.update('stock_a', { localPath: named(downloads.row('stock_a').localPath ?? '') });
    for (const id of lost) {
      rmSync(downloads.row(`stock_${id}`).localPath ?? '');
      downloads.files.updateStatus(`stock_${id}`, 'downloading');
    }
    await downloads.manager.start();
    await downloads.settled();
    // Had a lost film taken the file of a, its text would be `a` and not its own id.
    expect(lost.map((id) => downloads.text(downloads.row(`stock_${id}`).localPath))).toEqual(lost);
  });

  it('what an earlier release left unmeasured is measured, once the launch is long over', async () => {
    const downloads = openDownloads();
    await downloads.queue('a');
    // Lets the measuring that follows the download finish first; it could otherwise fill the field
    // again after it is emptied.
    await downloads.pass(1000);
    downloads.files.update('a', { durationSeconds: null });
    await downloads.manager.start();
    await downloads.pass(29_999);
    expect(downloads.row('a').durationSeconds).toBeNull();
    // Measuring begins 30 seconds after the launch; the second that follows is for the measuring
    // itself.
    await downloads.pass(1);
    await downloads.pass(1000);
    expect(downloads.row('a').durationSeconds).toBe(60);
  });

  it('a file that stood aside comes back, and one that was cut short is fetched again', async () => {
    const downloads = openDownloads();
    await downloads.queue('a', 'b');
    const [aside, short] = [downloads.row('a').localPath ?? '', downloads.row('b').localPath ?? ''];
    // The name under which a previous copy stands aside. Once the file itself is removed below,
    // this is the only copy left.
    downloads.write(`${aside}.old`, 'old a');
    // The row of b stays completed with 1 byte while the disk now has 0, and by that difference
    // the launch finds it.
    downloads.write(short, '');
    downloads.files.updateStatus('a', 'pending');
    // Paused, the launch puts rows and files right but fetches nothing, so its own work can be
    // seen before the downloads cover it.
    downloads.manager.pause();
    await import('node:fs').then(({ rmSync }) => rmSync(aside));
    await downloads.manager.start();
    expect(downloads.text(aside)).toBe('old a');
    expect(downloads.statuses()).toEqual({ a: 'pending', b: 'pending' });
    // The short file isn't removed in advance; it lies there until the new one takes its place.
    expect(downloads.text(short)).toBe('');
    downloads.manager.resume();
    await downloads.settled();
    expect([aside, short].map(downloads.text)).toEqual(['a', 'b']);
  });
});

test('a listener that fails keeps nothing from the others', async () => {
  const downloads = openDownloads();
  const heard: string[] = [];
  // Registered first, so that its error would come before the other two have heard anything.
  downloads.manager.onEvent('download-manager:download-complete', () => {
    throw new Error('no');
  });
  downloads.manager.onFileComplete((fileId) => void heard.push(fileId));
  downloads.manager.onServiceFileComplete((fileId) => void heard.push(`service ${fileId}`));
  await downloads.queue('a', 'stock_service_1');
  // The listener for services hears only the file with the service's id, and after the general
  // one.
  expect(heard).toEqual(['a', 'stock_service_1', 'service stock_service_1']);
  expect(downloads.pushesOf('download-complete')).toHaveLength(2);
});
