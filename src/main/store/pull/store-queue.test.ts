/*
 * Runs the store queue and the stub restamp against a store opened for tests, whose service
 * answers each test sets beforehand. The queue's outer ends are replaced by recorders: links and
 * permanent failures land in arrays, and the song videos answer from a changeable object. Most
 * tests send one request through the ask helper and compare its answer with what was recorded,
 * while the last one leaves untitled rows behind and then restamps them.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { failureOf, openStore } from '../testing/open-store';
import { createStubRestamp } from './restamp-stubs';
import { createStoreQueue } from './store-queue';

type Reference = Readonly<Record<string, unknown>>;

function openQueue() {
  const store = openStore();
  const links: string[] = [];
  const failed: string[] = [];
  // Read through closures at each call, so a test can change the answers after the queue is built.
  const videos = { routed: new Set<string>(), packages: null as readonly string[] | null };
  const queue = createStoreQueue<Reference>({
    ...store,
    downloads: {
      queueDownload: store.queueDownload,
      // Only the file and the problem's title are kept, which is enough to see who was told what,
      // and how often.
      reportPermanentFailure: ({ fileId }, problem) => void failed.push(`${fileId}: ${problem?.title}`),
    },
    songVideos: { routedVideos: () => videos.routed, queuePackage: async () => videos.packages },
    // The row's status is read at the moment of linking, so a link made before its row exists
    // would show as undefined.
    link: ({ fileId }) => void links.push(`${fileId} (${store.files.getById(fileId)?.status})`),
  });
  return { ...store, queue, links, failed, videos };
}
let store: ReturnType<typeof openQueue>;
// The recorders only grow, so each test needs its own store for its exact comparisons to hold.
beforeEach(() => {
  store = openQueue();
});

/**
 * Changes are spread last and so override any default, such as hydrateOnly or the null variant.
 */
const ask = (fileIds: readonly string[], changes = {}) =>
  store.queue.queueItem({
    playlistId: 'list',
    itemId: 'prod',
    productId: 'prod',
    variantId: null,
    accessType: 'free',
    refs: fileIds.map((file_id) => ({ file_id })),
    hydrateOnly: false,
    ...changes,
  });

it('fetches what a playlist names, and links it, each file by its present id', async () => {
  store.service.content = { ...store.service.content, file_aliases: { old: 'b.mp4' } };
  // The alias turns old into b.mp4 before the files are matched against the item's list;
  // unresolved, it would be taken for a withdrawn file.
  expect(await ask(['a.mp4', 'old', ''])).toEqual({ queued: 2, fileIds: ['a.mp4', 'b.mp4'] });
  expect(store.applied).toEqual([{ old: 'b.mp4' }]);
  expect(store.queued).toEqual([{ title: 'Harbour', files: ['a.mp4', 'b.mp4'] }]);
  // Rows made for linking start as failed, the status from which a file can be asked for again.
  expect(store.links).toEqual(['a.mp4 (failed)', 'b.mp4 (failed)']);
  expect(store.failed).toEqual([]);
});

it('asks for a package and a film of one item apart, so that both come', async () => {
  const { file } = store;
  const pack = { ...file('song-standard.zip') };
  store.service.content = { files: [pack, file('a.mp4')] };
  expect(await ask(['song-standard.zip', 'a.mp4'])).toMatchObject({ queued: 2 });
  // Two calls, the package first; the answer's 2 is the sum of one download from each.
  expect(store.queued.map(({ files }) => files)).toEqual([['song-standard.zip'], ['a.mp4']]);
});

it('only shows an item where nothing is to be fetched', async () => {
  store.service.content = {
    product: { title: 'Harbour' },
    files: [{ ...store.file('a.mp4'), preview: { images: ['poster'] } }],
  };
  // The file gone isn't in the item's list, yet it comes back among the ids and no failure is
  // told, since showing an item skips both fetching and refusing.
  expect(await ask(['a.mp4', 'gone'], { hydrateOnly: true })).toEqual({ queued: 0, fileIds: ['a.mp4', 'gone'] });
  expect([store.queued, store.failed]).toEqual([[], []]);
  expect(store.files.getById('a.mp4')).toMatchObject({
    productTitle: 'Harbour',
    lapses: 1,
    mediaType: 'video',
    previewImagePath: '/cache/poster',
    status: 'failed',
  });
});

describe('what can not be fetched has a row and its link all the same, and', () => {
  const refusal = { has_access: false, reason: { code: 'expired', title: 'Your subscription has ended' } };
  // Each row gives the content answer, the access answer and the failures expected. A refusal is
  // told for the first listed file only, while withdrawn files are told one by one. In the fourth
  // row a.mp4 is unlisted and so told as withdrawn, under the refusal's own title, and b.mp4 then
  // carries the refusal itself. A 410 for the content marks the item as gone; a 500 proves
  // nothing, so nobody is told.
  it.each([
    ['a refusal is told once', {}, refusal, ['a.mp4: Your subscription has ended']],
    ['no answer is no refusal', {}, failureOf(500), []],
    [
      'a withdrawn file is told',
      { files: [] },
      {},
      ['a.mp4: File No Longer Available', 'b.mp4: File No Longer Available'],
    ],
    [
      'a withdrawn file is told beside a refusal',
      { files: [{ id: 'b.mp4' }] },
      refusal,
      ['a.mp4: Your subscription has ended', 'b.mp4: Your subscription has ended'],
    ],
    ['a withdrawn item is told', failureOf(410), {}, ['a.mp4: Content Removed', 'b.mp4: Content Removed']],
    ['a list that can not be read is no withdrawal', failureOf(500), {}, []],
  ])('%s', async (_, content, access, failed) => {
    const { service } = store;
    // An error stands in for the whole answer, while an object is laid over the default one, so {}
    // leaves the default as it is.
    service.content = content instanceof Error ? content : { ...service.content, ...content };
    service.access = access instanceof Error ? access : { ...service.access, ...access };
    expect(await ask(['a.mp4', 'b.mp4'])).toEqual({ queued: 0, fileIds: ['a.mp4', 'b.mp4'] });
    expect(store.failed).toEqual(failed);
    expect(store.links).toEqual(['a.mp4 (failed)', 'b.mp4 (failed)']);
  });
});

it("fetches a song's package in place of its film, and the film where there is none", async () => {
  store.videos.routed = new Set(['a.mp4']);
  store.videos.packages = ['song'];
  // A song needs a variant id, from the content or else from the request, whose default here is
  // null.
  const variant = { variantId: 'var' };
  // The 1 counts the package, not the film: a.mp4 is still named and linked, but no download of it
  // is queued.
  expect(await ask(['a.mp4'], variant)).toEqual({ queued: 1, fileIds: ['a.mp4', 'song'] });
  expect(store.queued).toEqual([]);
  // Null says that the package can't be had, which sends the film through the ordinary download
  // after all.
  store.videos.packages = null;
  expect(await ask(['a.mp4'], variant)).toEqual({ queued: 1, fileIds: ['a.mp4'] });
  expect(store.queued).toHaveLength(1);
});

it('shows a file of the stock library by what its feed says, else by what the playlist does', async () => {
  const stub = (ref: Reference, catalogueItem: Record<string, unknown> | null) =>
    store.queue.createStockStub({ playlistId: 'list', ref, catalogueItem });
  // Without a file id there is neither row nor link, which is why only two links are counted at
  // the end.
  expect(await stub({ title: 'No id' }, null)).toBeNull();
  // Both sources have a title here, and the feed's Waves wins over the playlist's Old.
  await stub({ file_id: 'stock_1', title: 'Old' }, { title: 'Waves', thumbnail_url: 'waves', updated_at: 5 });
  await stub({ file_id: 'stock_2', title: 'Hills', stock_key: 'hills' }, null);
  expect(store.files.getById('stock_1')).toMatchObject({
    productTitle: 'Waves',
    previewImagePath: '/cache/waves',
    stockUpdatedAt: 5,
  });
  expect(store.files.getById('stock_2')).toMatchObject({ filename: 'Hills', stockKey: 'hills', accessType: 'stock' });
  expect(store.links).toHaveLength(2);
});

it('what came without a title gets it later, and keeps what was measured', async () => {
  store.service.content = failureOf(500);
  await ask(['a.mp4', 'b.mp4']);
  expect(store.files.getById('a.mp4')).toMatchObject({ productTitle: 'prod', filename: 'a.mp4', fileSize: 0 });
  // The completed status is what protects the size below; the duration would be kept without it.
  store.files.updateStatus('b.mp4', 'completed', {});
  store.files.update('b.mp4', { durationSeconds: 7, fileSize: 3 });

  const { restampStubTitles } = createStubRestamp(store);
  const media = { type: 'video', duration: { seconds: 9 } };
  const preview = { endpoint: '/preview' };
  const files = ['a.mp4', 'b.mp4'].map((id) => ({ ...store.file(id), media, preview }));
  // The service still fails, so the item is counted but no row changes. The id none has no row and
  // adds no item.
  expect(await restampStubTitles(['a.mp4', 'b.mp4', 'none'])).toEqual({ items: 1, restamped: 0 });
  store.service.content = { product: { title: 'Harbour' }, files };
  expect(await restampStubTitles(['a.mp4', 'b.mp4', 'none'])).toEqual({ items: 1, restamped: 2 });
  const named = { productTitle: 'Harbour', previewEndpoint: '/preview' };
  // Nothing was measured for a.mp4, so it takes the listed size and duration, whereas b.mp4 keeps
  // its 3 and 7.
  expect(store.files.getById('a.mp4')).toMatchObject({ ...named, fileSize: 10, durationSeconds: 9 });
  expect(store.files.getById('b.mp4')).toMatchObject({ ...named, fileSize: 3, durationSeconds: 7 });
  // Both titles now differ from the product's id, so no item is left to ask about.
  expect(await restampStubTitles(['a.mp4', 'b.mp4'])).toEqual({ items: 0, restamped: 0 });
});
