/*
 * Drives the product list against a test bridge, with fake timers and a network that is switched
 * by hand. Each page request stays open until the test answers it by its place in the order of
 * asking, which lets answers arrive late or out of order. The helper starts the list and lets the
 * store be read, so place 0 is normally the first page, already asked for when a test begins.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { BrowseQuery, CatalogueAnswer, StoreProductPage } from '../../../../../shared/ipc/catalogue';
import { silentLog } from '../../../../../shared/log';
import { type Answers, createTestBridge } from '../../../testing/test-bridge';
import { createNetworkStatus } from '../../../window/network/network-status';
import { dismissToast, toasts } from '../../../window/toasts/toasts';
import { listed, ok, selling, store } from '../testing/example-store';
import { createProductList } from './product-list';

beforeEach(() => void vi.useFakeTimers());
// The toasts outlive a single test, so what is left of them is dismissed before the next one
// counts them.
afterEach(() => {
  vi.useRealTimers();
  for (const { id } of toasts.getState()) dismissToast(id);
});

/**
 * Moves no time on, but lets settled promises and timers that are already due run.
 */
const settle = () => vi.advanceTimersByTimeAsync(0);
/**
 * The cursor is the last id, so page('a', 'b') goes on from 'b'; hasMore is true whatever the ids.
 */
const page = (...ids: readonly string[]): CatalogueAnswer<StoreProductPage> =>
  ok({ products: ids.map((id) => listed(id)), hasMore: true, cursor: ids.at(-1) ?? null });

/** A list whose pages wait until they are answered, by their place among all that were asked for. */
async function open({ answers = {}, storeId = 'store' }: { answers?: Answers; storeId?: string | null } = {}) {
  const pages: ((answer: CatalogueAnswer<StoreProductPage>) => void)[] = [];
  const bridge = createTestBridge({
    answers: {
      ...selling(),
      'catalogue:list-products': () => new Promise((resolve) => pages.push(resolve)),
      ...answers,
    },
  });
  // Changed by the tests while the list runs; `tell` does nothing until the list subscribes.
  const network: { isOnline: boolean; tell: () => void } = { isOnline: true, tell: () => undefined };
  const list = createProductList({
    api: bridge.api,
    storeId,
    network: {
      ...createNetworkStatus(),
      getStatus: () => ({ isOnline: network.isOnline, hasActivity: false }),
      subscribe(listener) {
        network.tell = listener;
        return () => undefined;
      },
    },
    log: silentLog,
  });
  const stop = list.start();
  await settle();
  return {
    ...{ bridge, list, network, stop },
    queries: (): BrowseQuery[] => bridge.calls('catalogue:list-products').map(([query]) => query),
    // A place that hasn't been asked for yet is passed over silently, so the order of requests has
    // to be right.
    async answer(place: number, answer: CatalogueAnswer<StoreProductPage>) {
      pages[place]?.(answer);
      await settle();
    },
    shown: () => list.state.getState().products.map(({ id }) => id),
  };
}

it('begins in the store’s own order, and searches once the typing pauses or Enter is pressed', async () => {
  const { list, queries, answer } = await open();
  await answer(0, page('a'));
  // Each call starts the 300 ms pause afresh, so only 'lor' is left to be asked for.
  for (const search of ['l', 'lo', 'lor']) list.setSearch(search);
  // The next page would be one of the old list.
  await list.loadMore();
  await vi.advanceTimersByTimeAsync(299);
  expect(queries()).toEqual([{ storeId: 'store', limit: 24, cursor: null, search: '', categories: [], sort: 'az' }]);
  await vi.advanceTimersByTimeAsync(1);
  list.setSearch('lord');
  list.flushSearch();
  // Long enough for a leftover timer to fire: flushing must have cancelled the one of 'lord', or
  // it would be asked for twice.
  await vi.advanceTimersByTimeAsync(1000);
  expect(queries().map(({ search }) => search)).toEqual(['', 'lor', 'lord']);
});

it('shows the latest list only, whatever comes late, and nothing once it has ended', async () => {
  const { list, answer, shown, stop } = await open();
  // The first page is still open here, so the category becomes place 1 and the order place 2. They
  // are answered backwards, and only place 2 may be shown.
  list.toggleCategoryValue('advent');
  list.setSort('popular');
  await answer(2, page('popular'));
  await answer(1, page('advent'));
  await answer(0, page('first'));
  expect(shown()).toEqual(['popular']);
  list.setSort('latest');
  stop();
  await answer(3, page('latest'));
  expect(shown()).toEqual(['popular']);
});

it('goes on where a page ends, one page at a time and no product twice', async () => {
  const { list, answer, shown, queries } = await open();
  // Does nothing: the first page is still loading and there is no cursor yet.
  void list.loadMore();
  await answer(0, page('a', 'b'));
  void list.loadMore();
  // The call before has already set `loading` to 'more', so this one asks for nothing.
  void list.loadMore();
  expect(queries().map(({ cursor }) => cursor)).toEqual([null, 'b']);
  // 'b' comes a second time, as when a new product pushes the end of one page into the next, and
  // is dropped.
  await answer(1, page('b', 'c'));
  expect(shown()).toEqual(['a', 'b', 'c']);
  void list.loadMore();
  // A failed page leaves the products that are shown and only sets the problem.
  await answer(2, { ok: false, status: 500 });
  expect([shown(), list.state.getState().problem]).toEqual([['a', 'b', 'c'], 'ERR_SERVICE_DOWN']);
});

it('keeps a search that was typed while the store was being read', async () => {
  const { list, queries, answer } = await open({
    answers: {
      'catalogue:get-store': () => new Promise((resolve) => setTimeout(resolve, 1000, ok(store))),
    },
  });
  // The pause ends at 300 ms, before the store is there, so this search is place 0 with the order
  // of the first query. The store lands at 1000 ms and asks again as place 1, with its own order
  // and the search kept.
  list.setSearch('lord');
  await vi.advanceTimersByTimeAsync(1000);
  expect(queries().at(-1)).toMatchObject({ search: 'lord', sort: 'az' });
  await answer(1, page('a'));
  expect(list.state.getState()).toMatchObject({ store, loading: null });
});

it('comes back by itself with the network', async () => {
  let reads = 0;
  const { list, network } = await open({
    answers: {
      'catalogue:get-store': () => {
        reads += 1;
        return reads === 1 ? { ok: false, status: 0, error: 'getaddrinfo ENOTFOUND api' } : ok(store);
      },
    },
  });
  // The network says it is online; the text of the error alone makes this 'offline'.
  expect(list.state.getState().problem).toBe('offline');
  // Being told of a network that was online all along is no return, and neither is going offline,
  // so the store has still been read once.
  network.tell();
  network.isOnline = false;
  network.tell();
  expect(reads).toBe(1);
  network.isOnline = true;
  network.tell();
  await settle();
  expect([reads, list.state.getState().problem]).toEqual([2, null]);
});

it('asks nothing for a brand without a store', async () => {
  const { list, bridge } = await open({ storeId: null });
  await list.reload();
  expect([list.state.getState().problem, bridge.calls('catalogue:get-store')]).toEqual(['no-store', []]);
});

it('marks products as they land, by the last that is known of each', async () => {
  const answers: (() => void)[] = [];
  const held = { downloadedFiles: 1, totalFiles: 2, isComplete: false, hasDownloads: true };
  const { list, bridge, answer } = await open({
    answers: {
      'dm:get-products-status': (ids) => {
        // True for the first two reads and false from a third on, so a superfluous read would show
        // in the marks.
        const isPartial = answers.length < 2;
        return new Promise((resolve) =>
          answers.push(() => resolve(Object.fromEntries(ids.map((id) => [id, { ...held, isPartial }])))),
        );
      },
    },
  });
  await answer(0, page('a', 'b'));
  const land = (productId: string) =>
    bridge.push('download-manager:download-complete', { fileId: 'f', productId, variantId: null, itemId: productId });
  // All four land while the read of 'a' and 'b' is open. They gather in a set, so one more read
  // asks for 'a' and 'c' once each.
  for (const id of ['a', 'a', 'c', 'a']) land(id);
  for (let place = 0; place < 3; place += 1) {
    answers[place]?.();
    await settle();
  }
  expect(bridge.calls('dm:get-products-status')).toEqual([[['a', 'b']], [['a', 'c']]]);
  expect(list.state.getState().marks).toMatchObject({ a: { isPartial: true }, c: { isPartial: true } });
});

/**
 * Each case gives the toast that is left, the rows the service answers (null is a failure) and the
 * outcome of saving. Calling off the save leaves no toast at all.
 */
const rows = [{ productId: 'a', title: 'Abide with Me', datePublished: null }];
it.each([
  ['No products in this store to export', [], { success: true }],
  ['Song list saved', rows, { success: true }],
  ['Could not save the song list', rows, { success: false }],
  ['Could not build the song list — check your connection', null, { success: true }],
  [undefined, rows, { success: false, canceled: true }],
])('tells of the song list: %s', async (sentence, songs, saved) => {
  const { list, bridge } = await open({
    answers: {
      'catalogue:song-list-rows': () => (songs ? ok(songs) : { ok: false, status: 500 }),
      'download:save-song-list-csv': () => saved,
    },
  });
  const done = list.exportSongList();
  // Ignored, because the first call has set `exporting` before its first wait; otherwise there
  // would be more than one toast or save.
  void list.exportSongList();
  expect(toasts.getState()).toMatchObject([{ message: 'Building song list…', duration: 0 }]);
  await done;
  expect(toasts.getState().map(({ message }) => message)).toEqual(sentence ? [sentence] : []);
  // An empty or failed list never gets as far as saving. The name passed along is the title of the
  // store that `open` has read.
  expect(bridge.calls('download:save-song-list-csv')).toEqual(songs?.length ? [[rows, 'Lumaret Songs']] : []);
});
