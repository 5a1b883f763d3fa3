/*
 * Checks what the slide panel's doors do to the picker, the selection, the bridge and the notices,
 * without rendering anything. `open` builds a playlist with one slide under test, loads it in the
 * editor and hands back its row and the doors. The tests then call the picker's errand directly,
 * as the picker itself would on a choice. Media changes are caught by a spy, while adding service
 * music and recovering a file run through to the answers of the test bridge.
 */
import { expect, it, vi } from 'vitest';
import { runningOrder } from '../../../../../shared/playlists/editor/running-order';
import type { SlideRow } from '../../../../../shared/playlists/editor/slide-row';
import { BACKGROUND_NONE } from '../../../../../shared/slides/look/background-value';
import type { Answers } from '../../../testing/test-bridge';
import { createShellStore } from '../../../window/state/shell-store';
import { createRig, type StoredSlide } from '../../playlists/test-rig';
import type { SlideDoors } from './slide-doors';
import { createSlideStore } from './slide-store';

const ORGAN: StoredSlide = { id: 'organ', media_type: 'audio', file_id: 'organ' };

/**
 * The editor must be open before the row can be read. The spy goes onto the very store that the
 * doors hold, and they look `changeMedia` up at each call, so it is met although the doors were
 * made earlier. `picker` is a function because the state is replaced as the test goes on.
 */
async function open(slide: StoredSlide = ORGAN, answers: Answers = {}) {
  const rig = createRig({ sunday: [slide, { id: 'other' }] }, answers);
  const { doors } = createSlideStore(rig.store, rig.bridge.api, createShellStore({ view: 'playlists' }));
  await rig.store.openEditor('sunday');
  const row = runningOrder(rig.store.getState().slides).row(slide.id);
  if (!row) throw new Error('The slide was not read');
  const changeMedia = vi.spyOn(rig.store, 'changeMedia').mockResolvedValue();
  return { ...rig, doors, row, changeMedia, picker: () => rig.store.getState().picker };
}

// Each row gives the picker's title, the kinds of media it offers and the door that opens it. A
// replacement offers all four kinds, as this slide is in no group; a backdrop can't be audio.
it.each<[string, readonly string[], (doors: SlideDoors, row: SlideRow) => void]>([
  ['Choose Audio', ['audio'], (doors, row) => doors.changeAudio(row)],
  ['Choose Replacement', ['image', 'video', 'audio', 'color'], (doors, row) => doors.changeMedia(row)],
  ['Change background', ['image', 'video', 'color'], (doors, row) => doors.changeBackdrop(row, BACKGROUND_NONE)],
])('opens the picker to "%s", and comes back to the slide without a choice', async (title, types, press) => {
  const { store, doors, row, picker } = await open();
  press(doors, row);
  expect(picker()).toMatchObject({ place: null, title, errand: { types } });
  // Closing without a choice runs the errand's `onClose`, which selects the slide again.
  store.closePicker();
  expect(store.getState()).toMatchObject({ picker: null, selection: { kind: 'slide', id: 'organ' } });
});

it('replaces a slide’s file by a colour, or by a song where one may stand', async () => {
  const { doors, row, picker, changeMedia } = await open();
  doors.changeMedia(row);
  expect(picker()?.errand?.onSong).toBeDefined();
  // The colour reaches `changeMedia` without the words that came with the choice.
  picker()?.errand?.onSelect({ type: 'color', colour: '#1A1A2E', text: null });
  expect(changeMedia).toHaveBeenCalledExactlyOnceWith('organ', { colour: '#1A1A2E' });

  // The same slide with a `service_role` is offered no song.
  const welcome = await open({ ...ORGAN, service_role: 'pre' });
  welcome.doors.changeMedia(welcome.row);
  expect(welcome.picker()?.errand?.onSong).toBeUndefined();
});

it('puts service music under a slide as loud as it usually is', async () => {
  // The level is stored in per cent and the slot takes a fraction: 35 becomes 0.35. Other keys are
  // answered with null.
  const { bridge, store, doors, row, picker } = await open(ORGAN, {
    'store:get': (key) => (key === 'audio.defaultServiceMusicLevel' ? 35 : null),
    'pl:convert-slide-to-group-entry': () => ({}) as never,
  });
  doors.addAudio(row);
  picker()?.errand?.onServiceMusic?.({ theme: 'all', piano: true, christmas: false } as never);
  // The slide is selected once the conversion is over, so by then the call can be checked.
  await vi.waitFor(() => expect(store.getState().selection).toEqual({ kind: 'slide', id: 'organ' }));
  expect(bridge.calls('pl:convert-slide-to-group-entry')).toMatchObject([
    [{ slideId: 'organ', audioSlot: { source: 'stock_pool', file_id: null, volume: 0.35 } }],
  ]);
});

it('says why a slide can’t play, or its file can’t come', async () => {
  // Nothing is queued for the file itself, so the request moves on to the whole playlist, which
  // has nothing to queue either. That leads to the second notice.
  const { doors, row, told } = await open(ORGAN, {
    'playback:start-preview': () => ({ success: false, error: 'The audio setup is held' }) as never,
    'pl:requeue-file': () => ({ queuedCount: 0 }) as never,
    'pl:download-missing': () => ({ success: true, queuedCount: 0, fileIds: [] }),
  });
  await doors.play('organ');
  await doors.recover(row, 'store');
  expect(told()).toEqual(['The audio setup is held', expect.stringMatching(/available/)]);
});
