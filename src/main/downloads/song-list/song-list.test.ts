/*
 * Checks how completed files are folded into dated songs, and how the two lists are named, written
 * and answered for. The saver runs against fakes that record the suggested paths and the written
 * texts, so no dialog opens and no file is made.
 */
import { expect, test } from 'vitest';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { createSongListSaver } from './save-song-list';
import { downloadedSongs, formatSongListDate } from './song-list';

/**
 * Noon on the local clock, in Unix seconds. Dates are formatted on the local clock too, so the
 * expected day holds in whatever time zone the test runs.
 */
const at = (day: string) => new Date(`${day} 12:00`).getTime() / 1000;
const file = (productId: string, completedAt: number | null, changes: object = {}) => ({
  productId,
  productTitle: productId.toUpperCase(),
  accessType: 'store' as const,
  status: 'completed' as const,
  completedAt,
  createdAt: null,
  ...changes,
});

test('a song is dated by its first file', () => {
  // Song b has two files and takes the earlier date, though it is listed second. Song a has a
  // completion time of 0, which counts as unknown, so its creation time of 7 is used. The stock
  // file and the failed one yield no song.
  const files = [
    file('b', at('2026-06-05')),
    file('b', at('2026-01-05')),
    file('a', 0, { createdAt: 7 }),
    file('c', null),
    file('loop', 1, { accessType: 'stock' }),
    file('gone', 1, { status: 'failed' }),
  ];
  expect(downloadedSongs(files)).toEqual([
    { productId: 'a', title: 'A', dateDownloaded: 7 },
    { productId: 'b', title: 'B', dateDownloaded: at('2026-01-05') },
    { productId: 'c', title: 'C', dateDownloaded: null },
  ]);
  expect([at('2026-06-05'), 0, null].map(formatSongListDate)).toEqual(['5 Jun 2026', '', '']);
});

test('the lists are saved where the operator says, each under a name of its own', async () => {
  const asked: string[] = [];
  const written: string[] = [];
  // Shared by all the saves below: the last case changes its path after the dialog fake has been
  // set up.
  const answer = { canceled: false, filePath: '/songs.csv' as string | null };
  const saver = createSongListSaver({
    files: { getCompleted: () => [file('b', at('2026-06-05'))] as never },
    async showSaveDialog({ defaultPath }) {
      asked.push(defaultPath);
      return answer;
    },
    async writeTextFile(_, text) {
      // Only the list with a song titled "full" hits this, which stands for a disk without room.
      if (text.includes('full')) throw new Error('ENOSPC');
      written.push(text);
    },
    nowMs: () => Date.UTC(2026, 6, 1),
    log: createRecordingLog(),
  });
  // The title has quotes and a comma, so its cell must be quoted with the quotes doubled. The
  // second row has neither title nor id and still gets its line, as two bare commas.
  const rows = [{ productId: 'b', title: 'Say "Amen", all', datePublished: at('2025-12-24') }, { title: null }];
  expect(await saver.saveStoreList(rows, 'Étoile & Main Store')).toEqual({ success: true, filePath: '/songs.csv' });
  await saver.saveDownloadedList();
  expect(asked).toEqual(['toile-main-store-songs-2026-07-01.csv', 'downloaded-songs-2026-07-01.csv']);
  expect(written).toEqual([
    'Product Title,Date Published,Date Downloaded\r\n"Say ""Amen"", all",24 Dec 2025,5 Jun 2026\r\n,,',
    'Product Title,Date Downloaded\r\nB,5 Jun 2026',
  ]);

  expect(await saver.saveStoreList([], 'Store')).toEqual({ success: false, empty: true });
  expect(await saver.saveStoreList([{ title: 'full' }], '…')).toEqual({ success: false, error: 'ENOSPC' });
  // A dialog that isn't cancelled but gives no path is answered as cancelled too.
  answer.filePath = null;
  expect(await saver.saveDownloadedList()).toEqual({ success: false, canceled: true });
});
