/*
 * Tests slideshows through the whole slide store, with a bridge that answers from two stored
 * slides and a fake clock. `open` gives the slideshow's row, the errand that the picker was sent
 * on and the music as stored. The tests check that the last choice of music wins, that a refused
 * setting falls back to the stored one, and that dropped files reach their slideshow after its
 * playlist was left.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { CHANGE_NOT_SAVED, SLIDE_AUDIO_COPY } from '../../../../../shared/customer-copy/playlists';
import { runningOrder } from '../../../../../shared/playlists/editor/running-order';
import type { SlideRow } from '../../../../../shared/playlists/editor/slide-row';
import { wireSlide } from '../../../../../shared/testing/slide-rows';
import type { Answers } from '../../../testing/test-bridge';
import { downloadedFile } from '../../../window/downloads/testing/downloaded-file';
import { createShellStore } from '../../../window/state/shell-store';
import { createRig, type StoredSlide } from '../../playlists/test-rig';
import { createSlideStore } from './slide-store';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * A picture with music and no slides of its own, which is what makes the slideshow count as a
 * single entry.
 */
const background = { visual: { type: 'image', file_id: 'sea' }, audio: { file_id: 'organ', volume: 0.6 } };

/**
 * The slideshow has to stay first in the list, because `storedBed` reads its settings from there.
 */
async function open(config: object = {}, answers: Answers = {}) {
  const slides: StoredSlide[] = [
    { id: 'show', slide_type: 'group', group_config: JSON.stringify(config) },
    { id: 'other', media_type: 'image' },
  ];
  const rig = createRig(
    { sunday: slides, evening: [] },
    {
      'pl:update-slide': ({ slideId, data }) =>
        wireSlide(Object.assign(slides.find(({ id }) => id === slideId) ?? { id: slideId }, data)),
      'store:get': () => null,
      ...answers,
    },
  );
  const { slideshows } = createSlideStore(rig.store, rig.bridge.api, createShellStore({ view: 'playlists' }));
  await rig.store.openEditor('sunday');
  // Reads the row anew at each call, so a test passes the slideshow as it stands at that moment.
  const row = (): SlideRow => {
    const found = runningOrder(rig.store.getState().slides).row('show');
    if (!found) throw new Error('The slideshow was not read');
    return found;
  };
  return {
    ...rig,
    slideshows,
    row,
    errand: () => rig.store.getState().picker?.errand,
    /** What it plays, as it is stored. */
    storedBed: () => JSON.parse(String(slides[0]?.group_config)).background?.audio,
  };
}

/**
 * A promise that the test ends by hand, to hold an answer back until something else has happened.
 */
function awaited() {
  let come: () => void = () => undefined;
  const end = new Promise<void>((resolve) => {
    come = resolve;
  });
  return { end, come: () => come() };
}

const track = (fileId: string) => ({ type: 'audio', fileId, title: fileId }) as const;
const slow = { theme: 'reflective', piano: false, christmas: false } as const;

// Each case gives the stored music that is expected and the choice that follows track 'a'. Tracks
// come to volume 1, while the package gets 0.2, as no level is stored in the settings.
it.each<[string, object, (rig: Awaited<ReturnType<typeof open>>) => void]>([
  ['a track', { file_id: 'b', volume: 1 }, ({ errand }) => errand()?.onSelect(track('b'))],
  [
    'a package, more softly than a track',
    { source: 'stock_pool', file_id: null, pool: slow, volume: 0.2 },
    ({ errand }) => errand()?.onServiceMusic?.(slow),
  ],
  ['nothing', { file_id: null, volume: 1 }, ({ slideshows, row }) => void slideshows.removeMusic(row())],
])('plays %s when that is what was chosen last', async (_, bed, choose) => {
  const rig = await open();
  // The first choice isn't awaited, so it may still be under way when the second is made; it must
  // not end up on top.
  rig.slideshows.pickMusic(rig.row());
  rig.errand()?.onSelect(track('a'));
  rig.slideshows.pickMusic(rig.row());
  choose(rig);
  await vi.advanceTimersByTimeAsync(1000);
  expect(rig.storedBed()).toMatchObject(bed);
});

it('makes a picture with music the picture again when its music is taken away', async () => {
  const { slideshows, row, bridge, told } = await open(
    { background },
    { 'pl:convert-group-entry-to-slide': () => null as never },
  );
  // The slideshow is turned back into a slide by its id, and the operator hears that the music is
  // gone.
  await slideshows.removeMusic(row());
  expect(bridge.calls('pl:convert-group-entry-to-slide')).toEqual([['show']]);
  expect(told()).toEqual([SLIDE_AUDIO_COPY.removed]);
});

it('says that a setting could not be stored, and shows what is', async () => {
  // An answer of null means that nothing was stored. The typed '12' is shown until then, and
  // afterwards the 8 seconds that empty settings come to.
  const { slideshows, row, told } = await open({}, { 'pl:update-slide': () => null });
  slideshows.change('show', { eachSeconds: '12' });
  expect(slideshows.shown(row(), slideshows.typed.getState().show).eachSeconds).toBe('12');
  await vi.advanceTimersByTimeAsync(1000);
  expect(told()).toEqual([CHANGE_NOT_SAVED]);
  expect(slideshows.shown(row(), slideshows.typed.getState().show).eachSeconds).toBe('8');
});

it('takes dropped files as slides and the first sound as its music, also after its playlist was left', async () => {
  const registering = awaited();
  const kinds = { jpg: 'image', mp3: 'audio' } as const;
  // Registering waits for `registering.come()`, so the files are ready only after `evening` has
  // been opened.
  const { slideshows, row, store, bridge, storedBed, told } = await open(
    {},
    {
      'user-media:register': async (paths) => {
        await registering.end;
        const registered = paths.map((path) =>
          downloadedFile({ file_id: path, filename: path, media_type: kinds[path.endsWith('jpg') ? 'jpg' : 'mp3'] }),
        );
        return { registered, errors: [] };
      },
      'pl:add-slide': ({ fileId }) => wireSlide({ id: fileId }),
    },
  );
  const files = ['sea.jpg', 'organ.mp3', 'flute.mp3'].map((name) => new File([], name));
  // Each file's name serves as its path and then as its file id, which is how the calls below can
  // be told apart.
  vi.spyOn(bridge.api.userMedia, 'pathForFile').mockImplementation(({ name }) => name);
  const dropped = slideshows.drop(row(), files);
  await store.openEditor('evening');
  registering.come();
  await dropped;
  // The picture still goes to `sunday` and into the slideshow, the first sound becomes its music,
  // and the second is turned away with a reason.
  expect(bridge.calls('pl:add-slide')).toMatchObject([[{ playlistId: 'sunday', fileId: 'sea.jpg', groupId: 'show' }]]);
  expect(storedBed()).toMatchObject({ file_id: 'organ.mp3' });
  expect(told()).toEqual(['Some files could not be imported:\nflute.mp3: the slideshow already has audio']);
});
