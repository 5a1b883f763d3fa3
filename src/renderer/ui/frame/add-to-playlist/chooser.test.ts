import { afterEach, expect, it, vi } from 'vitest';
import { playlistRow } from '../../../../shared/testing/playlist-row';
import { type Answers, createTestBridge } from '../../testing/test-bridge';
import { allDownloads, downloadedFile } from '../../window/downloads/testing/downloaded-file';
import { createSlideAddedPort } from '../../window/ports/slide-added-port';
import { dismissToast, toasts } from '../../window/toasts/toasts';
import { addRequest } from '../testing/add-request';
import { createPlaylistChooser } from './chooser';
import { nullAddToPlaylistApi } from './playlists-api';
import { queuePayload } from './queue-payload';

const transfer = { fileId: 'film', productId: 'p', variantId: null, itemId: 'p' };
const failure = { ...transfer, error: '', problemDetail: null, willRetry: false, contentRemoved: false, silent: false };
const film = downloadedFile({ file_id: 'film' });

const said = () => toasts.getState().map(({ kind, message }) => `${kind}: ${message}`);
const settled = () => new Promise(setImmediate);

function open(answers: Answers) {
  const bridge = createTestBridge({
    answers: { 'pl:get-all': () => [], 'pl:add-slide': () => ({}) as never, ...answers },
  });
  const slideAdded = createSlideAddedPort();
  const heard = vi.fn();
  slideAdded.register(heard);
  const chooser = createPlaylistChooser({ api: bridge.api, slideAdded });
  chooser.follow();
  async function add(title: string, request = addRequest()) {
    await chooser.open(request);
    await chooser.choose({ id: title, title, slideCount: 0 });
  }
  return { bridge, chooser, heard, add, added: () => bridge.calls('pl:add-slide').map(([slide]) => slide.playlistId) };
}

afterEach(() => {
  for (const { id } of toasts.getState()) dismissToast(id);
});

it('adds a file that is here at once, and tells the open editor', async () => {
  const { add, added, heard } = open({ 'dm:get-all-downloads': () => allDownloads({ completed: [film] }) });
  await add('Sunday');
  expect([added(), heard.mock.calls, said()]).toEqual([['Sunday'], [['Sunday']], ['success: Added to Sunday']]);
});

it('adds a file that comes later to each playlist that waits for it, and once', async () => {
  let bucket: 'downloading' | 'paused' = 'downloading';
  const { add, added, bridge } = open({ 'dm:get-all-downloads': () => allDownloads({ [bucket]: [film] }) });
  await add('Sunday');
  bucket = 'paused';
  await add('Harvest');
  expect(said()).toEqual([
    'info: Will be added to Sunday when download finishes',
    'info: Paused — will be added to Harvest when download finishes',
  ]);
  bridge.push('download-manager:download-failed', { ...failure, willRetry: true });
  bridge.push('download-manager:download-complete', transfer);
  bridge.push('download-manager:download-complete', transfer);
  await settled();
  expect(added()).toEqual(['Sunday', 'Harvest']);
});

it.each([
  [{ contentRemoved: true }, 'error: "Harvest film" is no longer available'],
  [{}, 'error: Failed to download "Harvest film"'],
])('says what became of a download that failed for good with %o', async (how, sentence) => {
  const { add, added, bridge } = open({ 'dm:get-all-downloads': () => allDownloads({ pending: [film] }) });
  await add('Sunday');
  bridge.push('download-manager:download-failed', { ...failure, ...how });
  bridge.push('download-manager:download-complete', transfer);
  await settled();
  expect(said().at(-1)).toBe(sentence);
  expect(added()).toEqual([]);
});

it.each([
  ['starts', { success: true, addedCount: 1 }, 'info: Downloading — will be added to Sunday', ['Sunday']],
  [
    'takes nothing',
    { success: true, addedCount: 0 },
    'error: Failed to add to playlist: this file cannot be downloaded right now.',
    [],
  ],
  [
    'is refused',
    { success: false, error: 'No files to download' },
    'error: Failed to add to playlist: No files to download',
    [],
  ],
])('downloads a file that isn’t here, and the queue %s', async (_, answer, sentence, expected) => {
  const { add, added, bridge } = open({
    'dm:get-all-downloads': () => allDownloads({ failed: [film] }),
    'dm:queue-download': () => answer,
  });
  await add('Sunday');
  expect(said()).toEqual([sentence]);
  bridge.push('download-manager:download-complete', transfer);
  await settled();
  expect(added()).toEqual(expected);
});

it('lists the playlists that changed last first, and none without a bridge', async () => {
  const { chooser } = open({
    'pl:get-all': () => [playlistRow({ id: 'a', updated_at: 5 }), playlistRow({ id: 'b', title: '', updated_at: 9 })],
  });
  await chooser.open(addRequest());
  expect(chooser.state.getState().playlists?.map(({ title }) => title)).toEqual(['Untitled', 'a']);
  const lost = createPlaylistChooser({ api: nullAddToPlaylistApi(), slideAdded: createSlideAddedPort() });
  await lost.open(addRequest());
  expect(lost.state.getState().playlists).toEqual([]);
});

it('asks the queue for the file under its own id, and for a variant only where there is one', () => {
  const { item } = addRequest();
  const payload = queuePayload(
    addRequest({ queueFile: { id: 'other', size: 5 }, access: null, item: { ...item, variantId: item.productId } }),
  );
  expect(payload).toEqual({
    item: {
      productId: 'product',
      variantId: null,
      type: 'product',
      title: 'Harvest',
      variantTitle: null,
      thumbnail: null,
    },
    files: [{ filename: 'harvest.mp4', extension: 'mp4', media: { type: 'video' }, size: 5, id: 'film', access: null }],
    priority: 0,
  });
  expect(queuePayload(addRequest({ item: { ...item, variantId: 'choir', variantTitle: 'Choir' } })).item).toMatchObject(
    {
      type: 'variant',
      variantId: 'choir',
      variantTitle: 'Choir',
    },
  );
});
