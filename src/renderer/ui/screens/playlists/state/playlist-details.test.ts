/*
 * Tries the dialogs and the deletion of playlists through the whole store, with answers of the
 * main process that are exchanged halfway through a test. The same action can so be refused first
 * and succeed afterwards, which shows that a refusal leaves the state fit for another try.
 */
import { expect, it, vi } from 'vitest';
import { playlistRow } from '../../../../../shared/testing/playlist-row';
import { NOTICES } from '../copy';
import { createRig } from '../testing/rig';

it('keeps what was typed when a playlist can’t be made, and opens the one that was', async () => {
  const { store, stored, bridge, told } = createRig({}, { 'pl:create': () => Promise.reject(new Error('disk full')) });
  store.openNewPlaylistDialog();
  const submit = () => store.getState().details?.submit({ title: 'Harvest', description: null });
  expect(await submit()).toBe(false);
  expect(told()).toEqual([`${NOTICES.createFailed}: disk full`]);
  bridge.answer({
    'pl:create': ({ title }) => {
      stored.harvest = [];
      return playlistRow({ id: 'harvest', title });
    },
  });
  expect(await submit()).toBe(true);
  // submit answers before the list is loaded and the new playlist is opened, as it awaits neither.
  await vi.waitFor(() => expect(store.getState()).toMatchObject({ playlist: { id: 'harvest' }, playlists: [{}] }));
});

it('proposes the title of a copy', async () => {
  const { store } = createRig({ sunday: [] });
  await store.openEditor('sunday');
  store.openDuplicateDialog();
  expect(store.getState().details).toMatchObject({ title: 'sunday (copy)', description: '' });
});

it('deletes a playlist that isn’t on air, and says so when it couldn’t', async () => {
  const { store, bridge, told } = createRig({ sunday: [] }, { 'pl:delete': () => false });
  await store.openEditor('sunday');
  const onAir = { playlistId: 'sunday', currentSlideId: null, currentGroupId: null };
  store.setState({ onAir });
  // No answer is given to a question here: a playlist on air is turned down before one is asked.
  await store.confirmDeletePlaylist();
  expect(told()).toEqual([NOTICES.isOnAir]);

  store.setState({ onAir: null });
  const confirmed = async () => {
    // Runs as far as the question before it gives back its promise, so the question already stands
    // when the next line answers it.
    const deleted = store.confirmDeletePlaylist();
    store.question.answer(true);
    await deleted;
    return store.getState().playlist?.id ?? null;
  };
  expect(await confirmed()).toBe('sunday');
  expect(told()).toContain(NOTICES.deleteFailed);
  bridge.answer({ 'pl:delete': () => true });
  expect(await confirmed()).toBeNull();
});
