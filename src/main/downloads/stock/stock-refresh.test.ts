/*
 * Runs the stock refresh through a whole download manager and checks what ends up on the disk, in
 * the rows, in the pushed run and in the log. Three files are queued at version 1 before each
 * test; a test then renews the library, starts a refresh and moves the clock by hand. Where a
 * refresh needs timers to end, its promise is kept and awaited after the passes, because awaiting
 * it first would block them.
 */
import { beforeEach, expect, it } from 'vitest';
import { FOREIGN_ANSWER } from '../../../shared/network/failure-codes';
import { openDownloads } from '../testing/open-downloads';
import { changedFiles } from './changed-files';

/**
 * The address carries the version, and an address without an entry in `served` is answered with
 * itself as the text. So a file that holds "b-2" was fetched at version 2.
 */
const item = (id: string, updated_at: unknown) => ({
  id,
  title: id,
  extension: 'mp4',
  updated_at,
  file_size: 10,
  download_url: `${id}-${updated_at}`,
});

function openStock() {
  const state = { isServiceActive: false, items: ['a', 'b', 'c'].map((id) => item(id, 1)) };
  const downloads = openDownloads({
    // Reads `state` at each call, so a test can begin or end a service in the middle of a run.
    isServiceActive: () => state.isServiceActive,
    feeds: {
      loadStock: async () => ({ categories: [{ sub_folders: [{ items: state.items }] }] }),
      serviceMusic: { load: async () => undefined, getItems: () => [] },
    },
  });
  return {
    ...downloads,
    state,
    /** The stock library has a newer version of everything. */
    renew(version: number) {
      state.items = state.items.map(({ id }) => item(id, version));
    },
    /** How the runs ended, the oldest first. */
    ends: () =>
      downloads.log.lines
        .filter(({ name }) => name === 'downloads.stock-refresh.finished')
        .map(({ payload }) => payload),
    texts: () => state.items.map(({ id }) => downloads.text(downloads.row(`stock_${id}`).localPath)),
  };
}
let stock: ReturnType<typeof openStock>;
beforeEach(async () => {
  stock = openStock();
  for (const listed of stock.state.items) await stock.manager.queueStockDownload(listed);
  await stock.settled();
});

it('replaces what the library has changed, and what fails by itself keeps nothing from the others', async () => {
  expect(await stock.manager.refreshChangedStockMedia('launch')).toEqual([]);
  stock.renew(2);
  stock.served.set('a-2', new Error('Server returned 500'));
  const replacing = stock.manager.refreshChangedStockMedia('launch');
  await stock.settled();
  expect(stock.manager.getStatus().refreshRun?.landed).toEqual(['stock_b', 'stock_c']);
  // A server error is tried again after a delay, so the run stays open until the clock has gone
  // through the retries of a.
  for (let tries = 0; tries < 3; tries += 1) await stock.pass(5000);
  expect(await replacing).toEqual(['stock_b', 'stock_c']);
  expect(stock.texts()).toEqual(['a-1', 'b-2', 'c-2']);
  expect(stock.row('stock_b')).toMatchObject({ stockUpdatedAt: 2, status: 'completed' });
  expect(stock.pushesOf('stock-refresh-run').at(-1)).toEqual({ run: null });
  const failed = { stoppedAt: 'stock_a', stopReason: 'could-not-fetch' };
  // The first call found nothing changed and so logged no end, which leaves one entry here.
  expect(stock.ends()).toEqual([{ occasion: 'launch', changed: 3, replaced: 2, ...failed }]);

  // Only a newer version is worth another try.
  stock.served.clear();
  // The address of a would answer now, but its failure is remembered with version 2, which the
  // library still lists.
  expect(await stock.manager.refreshChangedStockMedia('launch')).toEqual([]);
  stock.renew(3);
  expect(await stock.manager.refreshChangedStockMedia('launch')).toHaveLength(3);
  expect(stock.ends().at(-1)).toMatchObject({ replaced: 3, stoppedAt: null, stopReason: null });
});

it('ends with the network, and finds all of it again the next time', async () => {
  stock.renew(2);
  for (const { id } of stock.state.items) stock.served.set(`${id}-2`, new Error(FOREIGN_ANSWER));
  const replacing = stock.manager.refreshChangedStockMedia('launch');
  for (let tries = 0; tries < 4; tries += 1) await stock.pass(5000);
  expect(await replacing).toEqual([]);
  expect(stock.texts()).toEqual(['a-1', 'b-1', 'c-1']);
  stock.served.clear();
  // A lost network isn't held against a file, so version 2 is tried again although it failed
  // before.
  expect(await stock.manager.refreshChangedStockMedia('launch')).toHaveLength(3);
});

it('gives way to a service within a second, and goes on after it', async () => {
  stock.renew(2);
  stock.hold('a-2', 'b-2', 'c-2');
  const replacing = stock.manager.refreshChangedStockMedia('launch');
  await stock.settled();
  stock.state.isServiceActive = true;
  await stock.pass(1000);
  expect(await replacing).toEqual([]);
  expect(stock.texts()).toEqual(['a-1', 'b-1', 'c-1']);
  expect(stock.statuses()).toEqual({ stock_a: 'completed', stock_b: 'completed', stock_c: 'completed' });
  expect(stock.ends()).toMatchObject([{ replaced: 0, stoppedAt: 'stock_a', stopReason: 'stopped' }]);

  await Promise.all(['a-2', 'b-2', 'c-2'].map(stock.letGo));
  // The run that gave way armed a check for the end of the service; this one still finds the
  // service active and arms the next.
  await stock.pass(60_000);
  expect(stock.texts()).toEqual(['a-1', 'b-1', 'c-1']);
  stock.state.isServiceActive = false;
  await stock.pass(60_000);
  expect(stock.texts()).toEqual(['a-2', 'b-2', 'c-2']);
});

// A row without a version takes the listed one as newer, while a fraction or a string isn't taken
// as a version even where it would compare as greater.
it.each([
  [2, 1, true],
  [1, null, true],
  [1, 1, false],
  [1.5, 0, false],
  ['2', 0, false],
])('a version of %s is newer than %s: %s', (listed, held, isNewer) => {
  const changed = changedFiles(new Map([['a', item('a', listed)]]), [{ fileId: 'stock_a', stockUpdatedAt: held }]);
  expect(changed).toHaveLength(isNewer ? 1 : 0);
});
