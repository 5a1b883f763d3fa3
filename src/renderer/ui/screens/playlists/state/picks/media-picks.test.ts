/*
 * Tries the choice of media for a slide through the whole store, with a rig answering for the main
 * process. Waits for a download are kept in a map of callbacks, so a test decides when, and in
 * which order, files land or fail. The waits in mediaWaits belong to the module and not to a
 * store, so whatever one test leaves standing there is still there for the next.
 */
import { expect, it, vi } from 'vitest';
import { NOTICES } from '../../copy';
import { createRig } from '../../testing/rig';
import { mediaWaits } from './slot-waits';

const away = { status: null, isDownloaded: false } as never;
const here = { status: 'completed', isDownloaded: true } as never;

async function openSunday(status: never) {
  const landing = new Map<string, { land: () => void; fail: () => void }>();
  const rig = createRig(
    { sunday: [{ id: 'a' }] },
    {
      'dm:check-files-status': ([fileId = '']) => ({ [fileId]: status }),
      'dm:wait-for-download': (fileId) =>
        new Promise((resolve, reject) => {
          // Stays open until the test calls land or fail. A second wait for the same file takes
          // the place of the first in the map.
          landing.set(fileId, { land: () => resolve({ success: true, fileId }), fail: () => reject(new Error()) });
        }),
      'pl:rearrange-slide-to-audio': () => ({}) as never,
      'pl:change-slide-media': () => ({}) as never,
    },
  );
  await rig.store.openEditor('sunday');
  return Object.assign(rig, { landing });
}

it('waits for a file that has to come, and lets only the last choice for a slide through', async () => {
  const { store, bridge, landing } = await openSunday(away);
  const download = vi.fn(async () => undefined);
  const first = store.addAudio('a', { fileId: 'psalm', title: 'Psalm', download });
  await vi.waitFor(() => expect(landing.has('psalm')).toBe(true));
  expect(mediaWaits.held.getState().a).toMatchObject({ title: 'Psalm' });
  const second = store.changeMedia('a', { fileId: 'hymn', title: 'Hymn', download });
  await vi.waitFor(() => expect(landing.has('hymn')).toBe(true));
  // The later choice lands first. When the psalm follows, its wait has been replaced, so addAudio
  // returns without writing anything.
  landing.get('hymn')?.land();
  await second;
  landing.get('psalm')?.land();
  await first;
  expect(download).toHaveBeenCalledTimes(2);
  expect(bridge.calls('pl:rearrange-slide-to-audio')).toEqual([]);
  expect(bridge.calls('pl:change-slide-media')).toEqual([[{ slideId: 'a', pick: { kind: 'file', fileId: 'hymn' } }]]);
  expect(mediaWaits.held.getState().a).toBeUndefined();
});

it('says of a file that didn’t come, unless something else was chosen meanwhile', async () => {
  const { store, landing, told } = await openSunday(away);
  const download = async () => undefined;
  const add = async () => {
    const added = store.addAudio('a', { fileId: 'psalm', title: null, download });
    await vi.waitFor(() => expect(landing.has('psalm')).toBe(true));
    return added;
  };
  // Not awaited, since it can't end before the psalm is made to fail further down.
  void add().catch(() => undefined);
  await vi.waitFor(() => expect(landing.has('psalm')).toBe(true));
  // A colour needs no download, yet it ends the wait for the psalm, so the failure that follows
  // isn't told.
  await store.changeMedia('a', { colour: '#000000' });
  landing.get('psalm')?.fail();
  await vi.waitFor(() => expect(told()).toEqual([NOTICES.mediaChanged]));
  // Otherwise the entry of the first attempt would satisfy the next waitFor before the second
  // attempt has begun to wait.
  landing.clear();
  const failing = add();
  await vi.waitFor(() => expect(landing.has('psalm')).toBe(true));
  landing.get('psalm')?.fail();
  await failing;
  expect(told()).toContain(NOTICES.audioDownloadFailed);
});

it('takes a file that is here at once', async () => {
  const { store, bridge } = await openSunday(here);
  await store.addAudio('a', { fileId: 'psalm', title: null });
  expect(bridge.calls('pl:rearrange-slide-to-audio')).toEqual([[{ slideId: 'a', audioFileId: 'psalm' }]]);
  expect(bridge.calls('dm:wait-for-download')).toEqual([]);
});
