/*
 * Checks the three ways in which a playlist's references become downloads: items of the store,
 * stock media and the music of slideshows. Fakes stand in for the store, the feeds and the
 * download queue; they write each request into `asked`, and warnings land in the recording log.
 * Both are made anew before each test, so the expectations can compare whole lists, order
 * included. Much of it is about failure: one broken item must leave its neighbours alone.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import type { JsonRecord } from '../../../shared/values/json';
import type { DownloadReference } from '../references/download-reference';
import { createPullRig } from '../testing/pull-rig';
import { queueServiceMusicDownloads } from './service-music';
import { queueStockDownloads } from './stock-items';
import { queueStoreDownloads } from './store-items';

let log: ReturnType<typeof createRecordingLog>;
/** What the queue was asked for, in turn. */
let asked: unknown[];
beforeEach(() => {
  log = createRecordingLog();
  asked = [];
});
const ref = (given: object): DownloadReference => ({ slot: 'primary', position: 0, ...given });
/**
 * Throws at once; inside the async fakes that becomes a rejected promise.
 */
const fails = () => {
  throw new Error('offline');
};
const warnings = () => log.lines.map(({ name }) => name);

// References 1 and 3 share variant `v`, so they make one request, with the access type of the
// first. Reference 4 names neither product nor variant and is left out.
it('the store is asked once an item, and one item that fails keeps nothing from the next', async () => {
  const refs = [
    ref({ product_id: 'p', variant_id: 'v', access_type: 'free', file_id: '1' }),
    ref({ product_id: 'q', variant_id: '', file_id: '2' }),
    ref({ product_id: 'p', variant_id: 'v', access_type: 'subscription', file_id: '3' }),
    ref({ file_id: '4' }),
    ref({ product_id: 'r', file_id: '5' }),
  ];
  const store = {
    async queueItem({ refs: of, ...item }: { itemId: string; refs: readonly JsonRecord[] }) {
      // Noted before the failure, so the item that fails still shows up in the order of requests.
      asked.push({ ...item, files: of.map(({ file_id }) => file_id) });
      return item.itemId === 'q' ? fails() : { queued: 1, fileIds: ['shared', item.itemId] };
    },
  };
  expect(await queueStoreDownloads('playlist', refs, { store, log })).toEqual({
    queued: 2,
    fileIds: ['shared', 'v', 'r'],
  });
  const common = { playlistId: 'playlist', hydrateOnly: false };
  expect(asked).toEqual([
    { ...common, itemId: 'v', productId: 'p', variantId: 'v', accessType: 'free', files: ['1', '3'] },
    { ...common, itemId: 'q', productId: 'q', variantId: null, accessType: null, files: ['2'] },
    { ...common, itemId: 'r', productId: 'r', variantId: null, accessType: null, files: ['5'] },
  ]);
  expect(warnings()).toEqual(['cloud.pull.store-queue-failed']);
});

describe('stock media', () => {
  const items = [{ id: 'one' }, { id: 'broken' }];
  // The item with the key sits in a subfolder, so finding it also proves that nested folders are
  // searched.
  const feed = { categories: [{ items, sub_folders: [{ items: [{ id: 'new', key: 'C' }] }] }] };
  const ports = (load: () => Promise<unknown> = async () => feed) => ({
    store: {
      async createStockStub({
        ref: { file_id },
        catalogueItem,
      }: {
        ref: JsonRecord;
        catalogueItem: JsonRecord | null;
      }) {
        asked.push(`stub ${file_id} as ${catalogueItem?.id}`);
        return String(file_id);
      },
      link: ({ ref: { file_id }, fileId }: { ref: JsonRecord; fileId: string }) =>
        asked.push(`${file_id} is ${fileId}`),
    },
    stock: { load },
    downloads: {
      queueStockDownload: async ({ id }: JsonRecord) => (id === 'broken' ? fails() : { fileId: `stock_${id}` }),
    },
    log,
  });
  // The third reference has a key but no id: with the feed at hand it is passed over, without the
  // feed it still gets a row.
  const refs = [
    ...[ref({ file_id: 'stock_one' }), ref({ file_id: 'stock_old', stock_key: 'C' }), ref({ stock_key: 'C' })],
    ...[ref({ file_id: 'stock_broken' }), ref({ file_id: 'stock_gone' })],
  ];

  it('is found by its key once its id has changed, and has a row where it can not be fetched', async () => {
    expect(await queueStockDownloads('playlist', refs, ports())).toEqual({
      queued: 2,
      fileIds: ['stock_one', 'stock_new'],
    });
    // `stock_old` is linked to the file of the item that shares its key. The broken item is known
    // and goes along with its row, whereas the one absent from the feed has null for its item,
    // which prints as undefined.
    expect(asked).toEqual([
      ...['stock_one is stock_one', 'stock_old is stock_new'],
      ...['stub stock_broken as broken', 'stub stock_gone as undefined'],
    ]);
    expect(warnings()).toEqual(['cloud.pull.stock-queue-failed', 'cloud.pull.stock-not-found']);
  });

  it('gets rows alone when only its look is asked for, or without the feed', async () => {
    // Nothing is queued, yet the ids of the new rows come back to be waited for. `stock_gone` gets
    // a row too, but isn't among them because no item was found for it.
    const { queued, fileIds } = await queueStockDownloads('playlist', refs, ports(), { hydrateOnly: true });
    expect([queued, fileIds]).toEqual([0, ['stock_one', 'stock_old', 'stock_broken']]);
    asked = [];
    expect(
      (
        await queueStockDownloads(
          null,
          refs,
          ports(async () => fails()),
        )
      ).fileIds,
    ).toEqual([]);
    expect(asked).toHaveLength(refs.length);
    // No references means the feed is never loaded; this loader would throw if it were called.
    expect(await queueStockDownloads(null, [], ports(fails))).toEqual({ queued: 0, fileIds: [] });
  });
});

describe('the music of slideshows', () => {
  const track = (id: string, ...tags: string[]) => ({ id: `service_${id}`, tags, thumbnail_url: 'x' });
  const feed = [track('a', 'upbeat'), track('b', 'upbeat', 'piano'), track('c', 'ambient'), track('d', 'upbeat')];
  // Makes one slide for each bed, so a test can repeat a package across slides. The tracks come
  // from `items` whatever `load` does.
  const queueFor = (beds: readonly JsonRecord[], items = feed, load = async () => undefined) => {
    const { playlists, playlistId } = createPullRig();
    for (const pool of beds) playlists.addGroupSlide({ playlistId, bed: { source: 'pool', pool } });
    return queueServiceMusicDownloads(playlistId, {
      playlists,
      serviceMusic: { hasItems: () => items.length > 0, load, getItems: () => items },
      downloads: {
        async queueStockDownload(item) {
          asked.push(item);
          if (item.id === 'service_c') fails();
          return { fileId: '', alreadyDownloaded: item.id === 'service_a' };
        },
      },
      log,
    });
  };

  it('is fetched once a track, and what is here is not waited for', async () => {
    const beds = [{ theme: 'upbeat' }, { theme: 'all' }, { theme: 'ambient' }, { theme: 'upbeat', later: 1 }];
    // The four beds come to three packages. Of the tracks asked for, `service_a` is here already
    // and `service_c` fails, which leaves `service_d`. `service_b` would count as queued if it
    // were asked for, so the 1 also shows that it was filtered out.
    expect(await queueFor(beds)).toEqual({ queued: 1, fileIds: ['stock_service_d'], packages: 3 });
    expect(asked).toHaveLength(3);
    expect(asked[0]).toEqual({ id: 'service_a', tags: ['upbeat'], category_id: 'service_music' });
  });

  it('of a later version, or without a feed, is not fetched', async () => {
    expect(await queueFor([{ theme: 'jazz' }])).toMatchObject({ packages: 0 });
    // A failed load is swallowed: the package still counts, though no track can be found for it.
    expect(await queueFor([{ theme: 'all' }], [], async () => fails())).toEqual({
      queued: 0,
      fileIds: [],
      packages: 1,
    });
    expect(asked).toEqual([]);
  });
});
