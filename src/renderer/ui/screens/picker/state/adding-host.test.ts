/*
 * Checks what the adding host asks of the bridge, and what the user is told, when files, stock
 * media, songs and music are chosen at different places. The helper open() fills a rig with two
 * small playlists, opens the editor and then the picker, and builds a host on the request that the
 * store holds. The tests call the host's methods and read back the recorded calls, the toasts and
 * whether the picker is still open. Some swap an answer halfway to bring about a failure or a
 * different reply.
 */
import { expect, it, vi } from 'vitest';
import { silentLog } from '../../../../../shared/log';
import { wireSlide } from '../../../../../shared/testing/slide-rows';
import type { Answers } from '../../../testing/test-bridge';
import type { InsertPlace } from '../../playlists/editor';
import { createRig, type StoredSlide } from '../../playlists/test-rig';
import { readStockFolders } from '../facts/stock/stock-folders';
import { createAddingHost } from './adding-host';

async function open(place: InsertPlace, answers: Answers = {}) {
  // Card a is at position 0 and the slideshow at 1, which the expected positions below build on.
  // The object is handed back to the tests, so that one can change what is stored after the picker
  // was opened.
  const stored: Record<string, StoredSlide[]> = {
    sunday: [{ id: 'a' }, { id: 'show', slide_type: 'group' }],
    evening: [],
  };
  // The stored slide echoes the position it was asked for, and reports 7 when that was null. A
  // following file at 8 therefore shows that the host counted on from the answer.
  const rig = createRig(stored, {
    'pl:add-slide': ({ fileId, position }) => wireSlide({ id: fileId, position: position ?? 7 }),
    ...answers,
  });
  await rig.store.openEditor('sunday');
  rig.store.openPicker({ place });
  // The host compares this very object with the store's picker before it closes anything, so a
  // copy with the same content would leave the picker open.
  const request = rig.store.getState().picker;
  if (!request) throw new Error('The picker is closed');
  const music = { download: vi.fn(async () => undefined) };
  const ports = { api: rig.bridge.api, playlists: rig.store, music, log: silentLog };
  const host = createAddingHost({ ...ports, request, playlistId: 'sunday', place });
  // Each call is cut down to file, position and service role, in the order in which the calls were
  // made.
  const adds = () =>
    rig.bridge.calls('pl:add-slide').map(([{ fileId, position, options }]) => [fileId, position, options?.serviceRole]);
  return { ...rig, stored, host, adds, music, isOpen: () => rig.store.getState().picker !== null };
}

const file = (fileId: string) => ({ fileId, title: fileId, type: 'image' as const });
const [folder] = readStockFolders({ categories: [{ items: [{ id: 'sea', title: 'Sea' }] }] });
/**
 * Taken through the real reader, so the item has the file id stock_sea that the host will pass on.
 * The check after it also narrows the type for the tests.
 */
const sea = folder?.items[0];
if (!sea) throw new Error('No item');

// Before the service, x goes in without a position but with the role, is stored at 7, and y and z
// follow at 8 and 9 without a role. After the service, z goes first because it carries the role,
// and x and y are then added without a position.
it.each<[string, InsertPlace, unknown]>([
  [
    'after a card',
    { kind: 'after', slideId: 'a' },
    [
      ['x', 1, null],
      ['y', 2, null],
      ['z', 3, null],
    ],
  ],
  [
    'before the service',
    { kind: 'pre' },
    [
      ['x', null, 'pre'],
      ['y', 8, null],
      ['z', 9, null],
    ],
  ],
  [
    'after the service',
    { kind: 'post' },
    [
      ['z', null, 'post'],
      ['x', null, null],
      ['y', null, null],
    ],
  ],
])('adds several files in their order %s', async (_, place, expected) => {
  const { host, adds, isOpen, told } = await open(place);
  await host.takeFiles([file('x'), file('y'), file('z')]);
  expect(adds()).toEqual(expected);
  expect([isOpen(), told()]).toEqual([false, ['3 files added to playlist']]);
});

it('keeps what was added before a failure, and stays open when nothing was', async () => {
  // Refuses one file by its id, so the place of that file in the list decides how much was stored
  // before the failure.
  const refuse = (refused: string): Answers => ({
    'pl:add-slide': ({ fileId }) => {
      if (fileId === refused) throw new Error('File not found');
      return wireSlide({ id: fileId });
    },
  });
  // Here x is stored before y fails, so the picker closes and the error is told all the same. With
  // x refused, y is not even tried and the picker stays open for another attempt.
  const half = await open({ kind: 'end' }, refuse('y'));
  await half.host.takeFiles([file('x'), file('y')]);
  expect([half.isOpen(), half.told()]).toEqual([false, ['Failed to add slide']]);
  const none = await open({ kind: 'end' }, refuse('x'));
  await none.host.takeFiles([file('x'), file('y')]);
  expect([none.isOpen(), none.told()]).toEqual([true, ['Failed to add slide']]);
});

it('adds stock media at once, whether it is here or still on its way', async () => {
  const queued = { success: true, fileId: 'stock_sea' } as const;
  const { host, bridge, adds, told, isOpen, store } = await open(
    { kind: 'after', slideId: 'a' },
    { 'dm:queue-stock-download': () => queued },
  );
  await host.takeStock(sea);
  // The first answer lacked alreadyDownloaded, which counts as still on its way. Only the toast
  // differs between the two; the slide is added in the same manner.
  bridge.answer({ 'dm:queue-stock-download': () => ({ ...queued, alreadyDownloaded: true }) });
  await host.takeStock(sea);
  expect([adds(), isOpen()]).toEqual([[...Array(2).fill(['stock_sea', 1, null])], false]);
  expect(told()).toEqual(['Downloading "Sea"...', 'Stock media added to playlist']);

  // The queue refuses before a slide is asked for, so the count of adds stays at 2. The picker had
  // closed after the first success and is opened again to show that a failure leaves it open.
  bridge.answer({ 'dm:queue-stock-download': () => Promise.reject(new Error('Offline')) });
  store.openPicker({ place: { kind: 'end' } });
  await host.takeStock(sea);
  expect([adds().length, isOpen(), told().at(-1)]).toEqual([2, true, 'Failed to add stock media']);
});

it('adds behind the slide that it was opened at, wherever that is by then, and whatever playlist is open', async () => {
  const { host, bridge, adds, store, stored } = await open({ kind: 'after', slideId: 'show' });
  stored.sunday?.unshift({ id: 'new' });
  bridge.answer({
    async 'dm:queue-stock-download'() {
      // The order changes while the download is being queued: new, a, show now have positions 0, 1
      // and 2. A place worked out before the wait would have been 2 instead of 3.
      await store.refreshEditor();
      return { success: true, fileId: 'stock_sea' };
    },
  });
  await host.takeStock(sea);
  // With another playlist in the editor the host has to read sunday from storage, and arrives at 3
  // again.
  await store.openEditor('evening');
  await host.takeFiles([file('x')]);
  expect(adds()).toEqual([
    ['stock_sea', 3, null],
    ['x', 3, null],
  ]);
});

// A song carries no service role, so its place is told by position alone: 0 before the service,
// and null both at the end and after the service.
it.each<[InsertPlace, number | null]>([
  [{ kind: 'pre' }, 0],
  [{ kind: 'after', slideId: 'a' }, 1],
  [{ kind: 'end' }, null],
  [{ kind: 'post' }, null],
])('adds a song as a slide like any other: %j', async (place, position) => {
  const { host, bridge, isOpen } = await open(place, { 'pl:add-song-slide': () => wireSlide({ id: 'new' }) });
  await host.takeSong?.('lanterns', 'evening');
  const song = { playlistId: 'sunday', fileId: 'lanterns', arrangementId: 'evening', position };
  expect([bridge.calls('pl:add-song-slide'), isOpen()]).toEqual([[[song]], false]);
});

it('leads back to the slideshow that slides were added to', async () => {
  const { host, store, bridge } = await open({ kind: 'slideshow', slideshowId: 'show' });
  // Inside a slideshow the methods for songs and music are absent, not merely idle, which is how
  // the views can tell.
  expect([host.types, host.takeSong, host.takeMusic]).toEqual([['image', 'video', 'color'], undefined, undefined]);
  await host.takeFiles([file('x')]);
  expect(bridge.calls('pl:add-slide')[0]?.[0]).toMatchObject({ groupId: 'show', fileId: 'x' });
  expect(store.getState()).toMatchObject({ picker: null, selection: { kind: 'slide', id: 'show' } });
});

// After a means position 1, which is not beyond the last card at 1, so the music counts as coming
// before the service. After show means 2, which is beyond it, and the end has no position at all;
// both count as last.
it.each<[InsertPlace, string]>([
  [{ kind: 'after', slideId: null }, 'Pre-Service Music'],
  [{ kind: 'after', slideId: 'a' }, 'Pre-Service Music'],
  [{ kind: 'after', slideId: 'show' }, 'Post-Service Music'],
  [{ kind: 'end' }, 'Post-Service Music'],
])('names music by its place, as music after the service only at the end: %j', async (place, title) => {
  const { host, bridge } = await open(place, {
    'pl:add-slideshow': () => wireSlide({ id: 'new', slide_type: 'group' }),
    'pl:update-slide': () => null,
    'store:get': () => 35,
  });
  await host.takeMusic?.({ theme: 'all', piano: false, christmas: false });
  expect(bridge.calls('pl:add-slideshow')[0]?.[0].data).toMatchObject({ title });
});

it('makes a slideshow of music alone whole, or not at all', async () => {
  const selection = { theme: 'reflective', piano: true, christmas: false } as const;
  // Settings that the new slideshow already has; they must survive when the music is written into
  // them.
  const kept = { each_seconds: 12, text: { text_content: 'Welcome' } };
  const answers: Answers = {
    'pl:add-slideshow': () => wireSlide({ id: 'new', slide_type: 'group', group_config: JSON.stringify(kept) }),
    'pl:update-slide': () => null,
    'store:get': () => 35,
  };
  const well = await open({ kind: 'after', slideId: null }, answers);
  await well.host.takeMusic?.(selection);
  expect(well.bridge.calls('pl:add-slideshow')[0]?.[0].data).toEqual({ title: 'Pre-Service Music', position: 0 });
  const [write] = well.bridge.calls('pl:update-slide');
  // The stored volume of 35 ends up as 0.35, next to the settings that were kept.
  expect(JSON.parse(String(write?.[0].data.group_config))).toMatchObject({
    ...kept,
    background: { audio: { source: 'stock_pool', pool: selection, volume: 0.35 } },
  });
  expect(well.music.download).toHaveBeenCalledWith(selection);

  // The slideshow is made but its settings cannot be written, so it must be deleted again, with no
  // download started and the picker still open.
  const ill = await open(
    { kind: 'end' },
    { ...answers, 'pl:update-slide': async () => Promise.reject(new Error('Full')), 'pl:delete-slide': () => true },
  );
  await ill.host.takeMusic?.(selection);
  expect(ill.bridge.calls('pl:delete-slide')).toEqual([['new']]);
  expect([ill.isOpen(), ill.told(), ill.music.download.mock.calls]).toEqual([true, ['Failed to add slideshow'], []]);
});
