/*
 * Checks the ports between screens when the side that answers comes late, is replaced or throws.
 * Each test makes its own port, so no registration carries over from one to the next.
 */
import { expect, it, vi } from 'vitest';
import { type AddToPlaylistRequest, createAddToPlaylistPort } from './add-to-playlist-port';
import { createSlideAddedPort } from './slide-added-port';

const request = (fileId: string): AddToPlaylistRequest => ({
  fileId,
  title: fileId,
  mediaType: 'video',
  extension: 'mp4',
  item: {
    kind: 'download',
    productId: 'p',
    variantId: null,
    variantTitle: null,
    productTitle: null,
    thumbnail: null,
    filename: null,
  },
});

it('keeps the last request for a chooser that comes later', async () => {
  const port = createAddToPlaylistPort();
  const first = port.request(request('a'));
  // Releases the first request with no opener, so the chooser is never opened for 'a'.
  const second = port.request(request('b'));
  const open = vi.fn(async () => true);
  port.register(open);
  expect(await Promise.all([first, second])).toEqual(['superseded', true]);
  expect(open).toHaveBeenCalledExactlyOnceWith(request('b'));
});

it('answers a request that a newer one has overtaken, and one that failed', async () => {
  const port = createAddToPlaylistPort();
  port.register(async ({ fileId }) => {
    if (fileId === 'broken') throw new Error('No chooser');
    return true;
  });
  // Both are asked before either is awaited: the chooser answers true for 'a', but 'broken' has
  // come by then, so that answer is dropped.
  expect(await Promise.all([port.request(request('a')), port.request(request('broken'))])).toEqual([
    'superseded',
    false,
  ]);
});

it('tells only the screen that is there, whatever it does with the news', () => {
  const port = createSlideAddedPort();
  const heard = vi.fn();
  const leave = port.register(() => {
    throw new Error('No editor');
  });
  port.notify('a');
  port.register(heard);
  // The first screen leaves after the second has registered, which must not take the second one
  // away.
  leave();
  port.notify('b');
  expect(heard.mock.calls).toEqual([['b']]);
});
