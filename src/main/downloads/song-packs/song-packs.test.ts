/*
 * Runs song packs through the whole download manager, with real folders on the disk and a served
 * text for each file. The first test follows a song and its Full mix from queueing to deletion;
 * the second makes landing fail during a refresh. Each step waits until the downloads have settled
 * before it looks at rows, pushes or folders.
 */
import { existsSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it, vi } from 'vitest';
import { itemFilesFromWire } from '../../../shared/store/item-file';
import type { FileRow } from '../../db/schema';
import { ITEM, openDownloads } from '../testing/open-downloads';

const song = { ...ITEM, variantId: 'var' };
const access = { permissions: ['download'] };
/**
 * One file for each case: the package, the Full mix, a film, and a zip that is neither pack.
 */
const [standard, full, film, stray] = itemFilesFromWire(
  ['song-standard.zip', 'song-full.zip', 'song.mp4', 'notes.zip'].map((filename) => ({
    id: filename,
    filename,
    access,
  })),
);
/**
 * Drops entries that didn't come out of the parsing, so that the list holds only files.
 */
const listed = [standard, full, film, stray].flatMap((file) => file ?? []);

function openSongs() {
  const downloads = openDownloads();
  return {
    ...downloads,
    async queueSong() {
      const answer = await downloads.manager.queueDownload(song, listed);
      await downloads.settled();
      return answer;
    },
    async queueFullMix() {
      const answer = full && (await downloads.manager.queueSongExtras(song, full));
      await downloads.settled();
      return answer;
    },
  };
}
/**
 * Reads the file named `text` in the row's folder, which shows which download was unpacked there.
 */
const textIn = (downloads: ReturnType<typeof openSongs>, { localPath }: FileRow) =>
  downloads.text(join(localPath ?? '', 'text'));

it('a song comes as its package alone; its Full mix lands in that, comes anew when asked, and goes with it', async () => {
  const downloads = openSongs();
  // The Full mix goes inside the song's package, so it is turned down while that isn't here.
  expect(await downloads.queueFullMix()).toMatchObject({ success: false });
  expect(await downloads.queueSong()).toEqual({ success: true, addedCount: 1 });
  expect(downloads.statuses()).toEqual({ 'song-standard.zip': 'completed' });
  const row = downloads.row('song-standard.zip');
  expect(row).toMatchObject({ mediaType: 'multitrack', totalBytes: 7 });
  expect(textIn(downloads, row)).toBe('song-standard.zip');
  // The network fills only 0.9 of the progress, so 45 stands for half of the transfer. The 95 is
  // the fixed step told when unpacking starts.
  expect(downloads.pushesOf('progress')).toMatchObject([{ percent: 45 }, { percent: 95, status: 'unpacking' }]);
  expect(downloads.log.lines).toContainEqual(
    expect.objectContaining({
      name: 'downloads.queue.pack-stray',
      payload: { productId: 'prod', fileId: 'notes.zip' },
    }),
  );

  // The second round asks for a Full mix that is already completed: it must be fetched again into
  // the same folder and replace the old text.
  for (const text of ['stems', 'newer stems']) {
    downloads.served.set('song-full.zip', text);
    expect(await downloads.queueFullMix()).toEqual({ success: true, addedCount: 1 });
    const extras = downloads.row('song-full.zip');
    expect(extras.localPath).toBe(join(row.localPath ?? '', 'full'));
    expect(textIn(downloads, extras)).toBe(text);
  }
  // Only the song is deleted by name. The Full mix's row goes with it, because its path is the
  // stems folder inside the package.
  expect(downloads.manager.deleteDownload('song-standard.zip')).toEqual({ success: true });
  expect(downloads.statuses()).toEqual({});
  expect(existsSync(row.localPath ?? '')).toBe(false);
});

it('a pack that is at fault itself is not fetched again, and the song that was here stays', async () => {
  const downloads = openSongs();
  await downloads.queueSong();
  // This error is taken for a refusal of the pack, as the customer's message below shows.
  vi.spyOn(downloads.ports.songPackages, 'landStandard').mockRejectedValue(new RangeError('no title'));
  downloads.manager.refreshDownload('song-standard.zip');
  await downloads.settled();
  const row = downloads.row('song-standard.zip');
  // The refresh failed, yet the row is completed again with no retry counted, and the next check
  // finds the old text.
  expect(row).toMatchObject({ status: 'completed', retryCount: 0 });
  expect(textIn(downloads, row)).toBe('song-standard.zip');
  expect(downloads.pushesOf('download-failed')).toMatchObject([
    { willRetry: false, error: "This song's download is not a package this app can play." },
  ]);
  // Nothing lies beside the song's folder: the temporary zip is gone.
  expect(readdirSync(join(row.localPath ?? '', '..'))).toEqual(['song-standard.zip']);
});
