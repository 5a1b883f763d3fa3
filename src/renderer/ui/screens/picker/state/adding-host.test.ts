import { afterEach, expect, it, vi } from 'vitest';
import { silentLog } from '../../../../../shared/log';
import { wireSlide } from '../../../../../shared/testing/slide-rows';
import type { Answers } from '../../../testing/test-bridge';
import { createSlideAddedPort } from '../../../window/ports/slide-added-port';
import { arrivingSlides, type InsertPlace } from '../../playlists/editor';
import { createRig } from '../../playlists/test-rig';
import { readStockFolders } from '../facts/stock/stock-folders';
import { createAddingHost } from './adding-host';

afterEach(() => arrivingSlides.setState([], true));

async function open(place: InsertPlace, answers: Answers = {}) {
  const stored = { sunday: [{ id: 'a' }, { id: 'show', slide_type: 'group' as const }], evening: [] };
  const rig = createRig(stored, {
    'pl:add-slide': ({ fileId, position }) => wireSlide({ id: fileId, position: position ?? 7 }),
    ...answers,
  });
  await rig.store.openEditor('sunday');
  rig.store.openPicker({ place });
  const request = rig.store.getState().picker;
  if (!request) throw new Error('The picker is closed');
  const slideAdded = createSlideAddedPort();
  const added = vi.fn();
  slideAdded.register(added);
  const music = { download: vi.fn(async () => undefined) };
  const ports = { api: rig.bridge.api, playlists: rig.store, music, slideAdded, log: silentLog };
  const host = createAddingHost({ ...ports, request, playlistId: 'sunday', place });
  const adds = () =>
    rig.bridge.calls('pl:add-slide').map(([{ fileId, position, options }]) => [fileId, position, options?.serviceRole]);
  return { ...rig, host, adds, added, music, isOpen: () => rig.store.getState().picker !== null };
}

const file = (fileId: string) => ({ fileId, title: fileId, kind: 'image' as const });
const [folder] = readStockFolders({ categories: [{ items: [{ id: 'sea', title: 'Sea' }] }] });
const sea = folder?.items[0];
if (!sea) throw new Error('No item');

it.each<[string, InsertPlace, unknown]>([
  [
    'after a card',
    { kind: 'after', cardIndex: 0 },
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
  const refuse = (refused: string): Answers => ({
    'pl:add-slide': ({ fileId }) => {
      if (fileId === refused) throw new Error('File not found');
      return wireSlide({ id: fileId });
    },
  });
  const half = await open({ kind: 'end' }, refuse('y'));
  await half.host.takeFiles([file('x'), file('y')]);
  expect([half.isOpen(), half.told()]).toEqual([false, ['Failed to add slide']]);
  const none = await open({ kind: 'end' }, refuse('x'));
  await none.host.takeFiles([file('x'), file('y')]);
  expect([none.isOpen(), none.told()]).toEqual([true, ['Failed to add slide']]);
});

it('adds stock media once it has landed, to the playlist that it was chosen for', async () => {
  const rig = await open(
    { kind: 'end' },
    { 'dm:queue-stock-download': () => ({ success: true, fileId: 'stock_sea' }) },
  );
  const taken = rig.host.takeStock(sea);
  await vi.waitFor(() => expect(rig.isOpen()).toBe(false));
  expect(arrivingSlides.getState()).toMatchObject([{ playlistId: 'sunday', fileId: 'stock_sea', title: 'Sea' }]);
  await rig.store.openEditor('evening');
  rig.bridge.push('download-manager:download-failed', { fileId: 'stock_sea', willRetry: true } as never);
  expect(rig.adds()).toEqual([]);
  rig.bridge.push('download-manager:download-complete', { fileId: 'stock_sea' } as never);
  await taken;
  expect(rig.adds()).toEqual([['stock_sea', null, null]]);
  expect(rig.added).toHaveBeenCalledWith('sunday');
  expect([arrivingSlides.getState(), rig.told()]).toEqual([[], ['Downloading "Sea"...', 'Slide added to playlist']]);
});

it('says what became of stock media that isn’t coming, unless the operator has stopped it', async () => {
  const answers: Answers = { 'dm:queue-stock-download': () => ({ success: true, fileId: 'stock_sea' }) };
  const { host, bridge, told, adds } = await open({ kind: 'end' }, answers);
  const endings = [
    () => bridge.push('download-manager:download-cancelled', { fileId: 'stock_sea' }),
    () => bridge.push('download-manager:download-failed', { fileId: 'stock_sea', contentRemoved: true } as never),
  ];
  for (const end of endings) {
    const taken = host.takeStock(sea);
    await vi.waitFor(() => expect(arrivingSlides.getState()).toHaveLength(1));
    end();
    await taken;
  }
  const asked = 'Downloading "Sea"...';
  expect([told(), adds(), arrivingSlides.getState()]).toEqual([[asked, asked, '"Sea" is no longer available'], [], []]);
});

it('leads back to the slideshow that slides were added to', async () => {
  const { host, store, bridge } = await open({ kind: 'slideshow', slideshowId: 'show' });
  expect([host.types, host.takeSong, host.takeMusic]).toEqual([['image', 'video', 'color'], undefined, undefined]);
  await host.takeFiles([file('x')]);
  expect(bridge.calls('pl:add-slide')[0]?.[0]).toMatchObject({ groupId: 'show', fileId: 'x' });
  expect(store.getState()).toMatchObject({ picker: null, selection: { kind: 'slide', id: 'show' } });
});

it('makes a slideshow of music alone whole, or not at all', async () => {
  const selection = { theme: 'reflective', piano: true, christmas: false } as const;
  const kept = { each_seconds: 12, text: { text_content: 'Welcome' } };
  const answers: Answers = {
    'pl:add-slideshow': () => wireSlide({ id: 'new', slide_type: 'group', group_config: JSON.stringify(kept) }),
    'pl:update-slide': () => null,
    'store:get': () => 35,
  };
  const well = await open({ kind: 'after', cardIndex: -1 }, answers);
  await well.host.takeMusic?.(selection);
  expect(well.bridge.calls('pl:add-slideshow')[0]?.[0].data).toEqual({ title: 'Pre-Service Music', position: 0 });
  const [write] = well.bridge.calls('pl:update-slide');
  expect(JSON.parse(String(write?.[0].data.group_config))).toMatchObject({
    ...kept,
    background: { audio: { source: 'stock_pool', pool: selection, volume: 0.35 } },
  });
  expect(well.music.download).toHaveBeenCalledWith(selection);

  const ill = await open(
    { kind: 'end' },
    { ...answers, 'pl:update-slide': async () => Promise.reject(new Error('Full')), 'pl:delete-slide': () => true },
  );
  await ill.host.takeMusic?.(selection);
  expect(ill.bridge.calls('pl:delete-slide')).toEqual([['new']]);
  expect([ill.isOpen(), ill.told(), ill.music.download.mock.calls]).toEqual([true, ['Failed to add slideshow'], []]);
});
