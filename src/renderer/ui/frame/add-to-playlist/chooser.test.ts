/*
 * Tests the chooser against a fake bridge, without rendering the dialog. `open` wires a chooser to
 * canned answers and a listening port, and its `add` walks the user's path: open with a request,
 * then choose a playlist. What came of it is read from the bridge's recorded calls, the port's
 * listener and the toasts. The payload for the download queue is checked on its own at the end.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { playlistRow } from '../../../../shared/testing/playlist-row';
import { type Answers, createTestBridge } from '../../testing/test-bridge';
import { createSlideAddedPort } from '../../window/ports/slide-added-port';
import { dismissToast, toasts } from '../../window/toasts/toasts';
import { addRequest } from '../testing/add-request';
import { createPlaylistChooser } from './chooser';
import { nullAddToPlaylistApi } from './playlists-api';
import { queuePayload } from './queue-payload';

const said = () => toasts.getState().map(({ kind, message }) => `${kind}: ${message}`);

/**
 * The caller's answers are spread last, so they replace the defaults of no playlists and an add
 * that succeeds.
 */
function open(answers: Answers) {
  const bridge = createTestBridge({
    answers: { 'pl:get-all': () => [], 'pl:add-slide': () => ({}) as never, ...answers },
  });
  const slideAdded = createSlideAddedPort();
  const heard = vi.fn();
  slideAdded.register(heard);
  const chooser = createPlaylistChooser({ api: bridge.api, slideAdded });
  // `choose` takes its request from the chooser's state, so `open` has to come first.
  async function add(title: string, request = addRequest()) {
    await chooser.open(request);
    await chooser.choose({ id: title, title, slideCount: 0 });
  }
  return { bridge, chooser, heard, add, added: () => bridge.calls('pl:add-slide').map(([slide]) => slide.playlistId) };
}

// The toasts live in a store that the whole module shares; left over, they would show up in the
// next test's `said()`.
afterEach(() => {
  for (const { id } of toasts.getState()) dismissToast(id);
});

/**
 * Answers the status lookup under the key `film`, the file id that the request carries.
 */
const status = (at: string | null) => () => ({ film: { status: at, isDownloaded: at === 'completed' } }) as never;

it.each([
  ['completed', 'success: Added to Sunday'],
  ['downloading', 'info: Added to Sunday — downloading'],
  ['paused', 'info: Added to Sunday — its download is paused'],
])('adds a file that is %s at once, and tells the open editor', async (at, sentence) => {
  const { add, added, heard, bridge } = open({ 'dm:check-files-status': status(at) });
  await add('Sunday');
  expect([added(), heard.mock.calls, said()]).toEqual([['Sunday'], [['Sunday']], [sentence]]);
  // A file that is here or on its way, paused included, goes on the playlist without another
  // request to the queue.
  expect(bridge.calls('dm:queue-download')).toEqual([]);
});

it.each([
  ['starts', { success: true, addedCount: 1 }, 'info: Added to Sunday — downloading', ['Sunday']],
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
])('asks for a file that isn’t here, and the queue %s', async (_, answer, sentence, expected) => {
  // `failed` counts neither as completed nor as in flight, so the queue is asked first, and the
  // slide is added only if the download starts.
  const { add, added } = open({ 'dm:check-files-status': status('failed'), 'dm:queue-download': () => answer });
  await add('Sunday');
  expect([said(), added()]).toEqual([[sentence], expected]);
});

it('lists the playlists that changed last first, and none without a bridge', async () => {
  // 9 is later than 5, so `b` comes first, and its empty title is shown as Untitled.
  const { chooser } = open({
    'pl:get-all': () => [playlistRow({ id: 'a', updated_at: 5 }), playlistRow({ id: 'b', title: '', updated_at: 9 })],
  });
  await chooser.open(addRequest());
  expect(chooser.state.getState().playlists?.map(({ title }) => title)).toEqual(['Untitled', 'a']);
  // Each call of the null bridge rejects; `open` turns that into an empty list instead of failing.
  const lost = createPlaylistChooser({ api: nullAddToPlaylistApi(), slideAdded: createSlideAddedPort() });
  await lost.open(addRequest());
  expect(lost.state.getState().playlists).toEqual([]);
});

it('asks the queue for the file under its own id, and for a variant only where there is one', () => {
  const { item } = addRequest();
  // A variant id equal to the product id counts as no variant. Of `queueFile` the size is taken
  // but the id `other` gives way to `film`, and a null `access` is kept.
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
  // With an id that differs from the product's, the same item is asked for as a variant.
  expect(queuePayload(addRequest({ item: { ...item, variantId: 'choir', variantTitle: 'Choir' } })).item).toMatchObject(
    {
      type: 'variant',
      variantId: 'choir',
      variantTitle: 'Choir',
    },
  );
});
