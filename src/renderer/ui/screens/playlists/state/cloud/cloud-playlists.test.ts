/*
 * Checks the account's playlists at the level of the store, without a screen. `openSunday` builds
 * a rig with scripted answers, starts its store and opens a local playlist; tests then call the
 * cloud actions and compare the state, the toasts and the calls on the bridge. Time is faked, so
 * an answer that takes 50 milliseconds comes only when a test moves the clock. `answerAll` stands
 * in for the operator wherever the store asks a question.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { NO_ROOM_COPY } from '../../../../../../shared/customer-copy/files';
import { CLOUD_PLAYLISTS_COPY } from '../../../../../../shared/customer-copy/playlists';
import { stills } from '../../../../kit/stills/stills';
import { NOTICES, PERMISSIONS_REQUIRED, REPLACE_IN_CLOUD, STUB_COPY } from '../../copy';
import { createRig } from '../../testing/rig';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

type Answers = NonNullable<Parameters<typeof createRig>[1]>;

const EASTER = { id: '7', name: 'Easter vigil', updated_at: 1 };
const FILES = { expiredMedia: [], storeFileRefs: [], stockFileRefs: [], resolvedStoreRefs: [] };
/**
 * The answer to a finished pull. It names `easter`, which the rig already stores, so the editor
 * finds a playlist to open afterwards.
 */
const pulled = (queuedFileIds: readonly string[] = []) => ({
  ...FILES,
  success: true as const,
  playlistId: 'easter',
  queuedFileIds,
});
const PICTURE = { user_media: true, media_type: 'image', file_id: 'hall', local_path: '/hall.jpg' };
const LOCAL = { id: 'sunday', title: 'Sunday', description: 'Ten o’clock', serverId: '7', changedHere: false };
const refused = { success: false, error: '', code: 'insufficient_scope' } as const;
const broken = () => Promise.reject(new Error('offline'));
/**
 * Moving the clock by nothing still lets waiting promises run, so steps that need no time get
 * done.
 */
const settled = () => vi.advanceTimersByTimeAsync(0);

/**
 * The playlist has the id `7` in the account but `easter` on this computer. A test's own answers
 * come last and replace the ones given here.
 */
async function openSunday(answers: Answers = {}) {
  const rig = createRig(
    { sunday: [{ id: 'a' }], easter: [{ id: 'b', ...PICTURE }] },
    {
      'cloud:list': () => ({ success: true, playlists: [EASTER] }),
      'cloud:find-local': () => null,
      'cloud:pull': () => pulled(),
      'dm:check-files-status': () => ({ film: { status: 'downloading' } }) as never,
      ...answers,
    },
  );
  const stop = rig.store.start();
  await rig.store.openEditor('sunday');
  const { cloud } = rig.store;
  return Object.assign(rig, { stop, cloud, state: () => cloud.state.getState() });
}

/** Answers all that is asked from now on, and tells what that was. */
function answerAll({ store }: Awaited<ReturnType<typeof openSunday>>, yes = true) {
  const asked: unknown[] = [];
  store.question.state.subscribe((question) => {
    // The subscription also hears when a question is taken away, and that is nothing to answer.
    if (!question) return;
    asked.push(question);
    // The answer waits for a microtask, so that the change which put the question has reached its
    // other listeners first.
    queueMicrotask(() => store.question.answer(yes));
  });
  return asked;
}

it.each<[string, Answers['cloud:list'], object | null]>([
  ['what is there', undefined, { is: 'read', playlists: [EASTER] }],
  ['a refusal', () => ({ success: false, error: 'Busy', playlists: [] }), { is: 'failed', failure: 'Busy' }],
  ['no connection', broken, { is: 'failed', failure: NOTICES.noConnection }],
  ['nothing, where a permission is missing that is asked for', () => ({ ...refused, playlists: [] }), null],
])('lists the account’s playlists: %s', async (_, list, shown) => {
  // A row without an answer of its own passes undefined here, which leaves the working list of
  // `openSunday` in place.
  const rig = await openSunday(list && { 'cloud:list': list });
  const asked = answerAll(rig);
  await rig.cloud.openList();
  await settled();
  expect(rig.state().list).toEqual(shown);
  // Only the row with the missing permission raises a question. Agreeing to it must lead to
  // exactly one request to sign in, and to none in the other rows.
  const isMissing = asked.length > 0;
  expect([asked, rig.shell.requestSignIn.mock.calls.length]).toEqual([
    isMissing ? [PERMISSIONS_REQUIRED] : [],
    +isMissing,
  ]);
});

it('has the pictures of a playlist that has come tried: they may have been damaged before', async () => {
  const tried = vi.spyOn(stills, 'request').mockResolvedValue('cut');
  const rig = await openSunday();
  await rig.cloud.download(EASTER);
  // The picture is asked for once, with its local path turned into a file address.
  expect(tried.mock.calls).toEqual([['picture', 'hall', 'file:///hall.jpg']]);
  // `stills` is shared by the whole module, so the spy would otherwise stay in place for the tests
  // that follow.
  tried.mockRestore();
});

it('downloads a playlist once, opens it over whatever was open, and fetches its files', async () => {
  const rig = await openSunday({
    'cloud:pull': () => new Promise((resolve) => setTimeout(resolve, 50, pulled(['film']))),
  });
  await rig.cloud.openList();
  // Both presses come before any answer, so the second one meets a download that is still being
  // prepared. The single pull checked below shows that it was dropped.
  for (const _press of 'ab') void rig.cloud.download(EASTER);
  // At 20 of the 50 milliseconds the pull is still under way: the list has closed and the title is
  // shown.
  await vi.advanceTimersByTimeAsync(20);
  expect(rig.state()).toMatchObject({ list: null, downloading: { title: 'Easter vigil' } });
  // The local id is known only from the answer, so the server's id marks what is being opened
  // until then.
  expect(rig.store.getState().openingId).toBe('7');
  // A reading of the playlist on screen isn't what is awaited.
  await rig.store.refreshEditor();
  expect(rig.store.getState().openingId).toBe('7');
  await vi.advanceTimersByTimeAsync(50);
  expect(rig.bridge.calls('cloud:pull')).toEqual([[{ serverPlaylistId: '7', mode: 'new' }]]);
  // The batch is still there because the status of `film` remains at downloading.
  expect(rig.store.getState()).toMatchObject({
    playlist: { id: 'easter' },
    openingId: null,
    batch: { playlistId: 'easter', fileIds: ['film'] },
  });
  expect([rig.state().downloading, rig.told()]).toEqual([null, [NOTICES.cloudPulled]]);
});

it('lets the operator open another playlist while one is being downloaded', async () => {
  // This pull never ends, so whatever changes afterwards is the doing of the operator, not of a
  // finished download.
  const rig = await openSunday({ 'cloud:pull': () => new Promise(() => undefined) });
  void rig.cloud.download(EASTER);
  await settled();
  await rig.store.openEditor('sunday');
  // Opening a local playlist clears the mark of what is being opened, while the download itself
  // goes on.
  expect([rig.store.getState().openingId, rig.state().downloading?.title]).toEqual([null, 'Easter vigil']);
});

it('asks what becomes of a playlist that is here, and replaces none on air', async () => {
  const rig = await openSunday({ 'cloud:find-local': () => LOCAL });
  const choose = async (choice: 'replace' | 'duplicate' | null) => {
    await rig.cloud.download(EASTER);
    expect(rig.state().choice).toEqual({ serverId: '7', local: LOCAL });
    rig.cloud.answerChoice(choice);
  };
  await rig.cloud.openList();
  await choose(null);
  rig.store.setState({ onAir: { playlistId: 'sunday', currentSlideId: null, currentGroupId: null } });
  await choose('replace');
  // Replacing the playlist on air ends in a notice without a pull. The list stays open too, since
  // it closes only when a pull begins.
  expect(rig.told()).toEqual([NOTICES.replaceOnAir]);
  expect(rig.bridge.calls('cloud:pull')).toEqual([]);
  expect(rig.state().list).not.toBeNull();

  rig.store.setState({ onAir: null });
  await choose('replace');
  await vi.runAllTimersAsync();
  await choose('duplicate');
  const { details } = rig.store.getState();
  // A duplicate opens the details dialog, filled from the local copy. What is then submitted, here
  // Evening without a description, goes into the pull in place of those proposals.
  expect(details).toMatchObject({ title: 'Sunday (Copy)', description: 'Ten o’clock' });
  await details?.submit({ title: 'Evening', description: null });
  await vi.runAllTimersAsync();
  expect(rig.bridge.calls('cloud:pull')).toMatchObject([
    [{ mode: 'replace' }],
    [{ mode: 'duplicate', title: 'Evening', description: null }],
  ]);
});

// An empty list of messages marks the row where a permission is missing: there the operator is
// asked to sign in again and sees no toast.
it.each<[string, Answers['cloud:pull'], string[]]>([
  ['it can’t be reached', broken, [CLOUD_PLAYLISTS_COPY.pullFailed]],
  ['there is no room for it', () => ({ success: false, error: '', code: 'disk-full' }), [NO_ROOM_COPY.files]],
  ['a permission is missing', () => refused, []],
  [
    'only a newer version opens it',
    () => ({ ...pulled(), gated: true, minAppVersion: '9.0', playlistId: null }),
    [NOTICES.cloudPlaylistTooNew],
  ],
])('leaves the open playlist on screen when %s', async (_, pull = broken, told) => {
  const rig = await openSunday({ 'cloud:pull': pull });
  const asked = answerAll(rig, false);
  await rig.cloud.download(EASTER);
  expect(rig.told()).toEqual(told);
  expect(asked).toEqual(told.length === 0 ? [PERMISSIONS_REQUIRED] : []);
  // A pull that fails must leave Sunday open and clear both marks, or the screen would go on
  // waiting.
  expect(rig.store.getState()).toMatchObject({ playlist: { id: 'sunday' }, openingId: null });
  expect(rig.state().downloading).toBeNull();
});

it('saves the open playlist as it is stored, and shows how far that is', async () => {
  const rig = await openSunday({
    'cloud:push': () => new Promise((resolve) => setTimeout(resolve, 50, { success: true, serverId: '8' })),
  });
  const asked = answerAll(rig);
  // The check inside `flush` makes sure that pending edits are stored before the push, so the
  // account gets the playlist as it now stands.
  const flush = vi.fn(async () => expect(rig.bridge.calls('cloud:push')).toEqual([]));
  rig.store.holdEdits({ holds: () => true, flush, drop: vi.fn() });
  const progress = (stage: 'saving' | 'done') => rig.bridge.push('cloud:push-progress', { stage });

  // Progress that arrives while nothing is being saved is ignored.
  progress('saving');
  expect(rig.state().saving).toBeNull();
  const saved = rig.cloud.save();
  await vi.advanceTimersByTimeAsync(10);
  expect([flush.mock.calls.length, rig.state().saving?.message]).toEqual([1, CLOUD_PLAYLISTS_COPY.preparing]);
  progress('saving');
  expect(rig.state().saving?.message).toBe('Saving playlist...');
  // Once the save is reported done, a late message of an earlier stage must not bring the progress
  // back.
  progress('done');
  progress('saving');
  expect(rig.state().saving).toBeNull();
  await vi.advanceTimersByTimeAsync(50);
  await saved;
  expect(rig.told()).toEqual([NOTICES.cloudSaved]);
  // The server's id is kept on the open playlist, which is why the second save below asks to
  // update rather than to save.
  expect(rig.store.getState().playlist?.server_id).toBe('8');

  void rig.cloud.save();
  await settled();
  expect(asked).toMatchObject([{ confirmText: 'Save' }, { confirmText: 'Update' }]);
});

// A null failure marks the row with the missing permission. It shows no reason for the failure and
// leads to one request to sign in instead.
it.each<[string, Answers['cloud:push'], string | null]>([
  ['in the service’s words', () => ({ success: false, error: 'Too large' }), 'Too large'],
  ['in our own', () => ({ success: false, error: '' }), NOTICES.cloudSaveFailed],
  ['by asking for the permission', () => refused, null],
])('says why a playlist isn’t saved, %s', async (_, push = broken, failure) => {
  const rig = await openSunday({ 'cloud:push': push });
  answerAll(rig);
  await rig.cloud.save();
  await settled();
  expect(rig.state()).toMatchObject({ saving: null, saveFailure: failure });
  expect(rig.shell.requestSignIn).toHaveBeenCalledTimes(failure === null ? 1 : 0);
  expect(rig.store.getState().playlist?.server_id).toBeNull();
});

it('replaces what another device has saved only once the operator agrees', async () => {
  // The first push doesn't replace anything and learns that the account's copy has changed. Only
  // after the second question is the push repeated with `replaces` set.
  const rig = await openSunday({
    'cloud:push': ({ replaces }) =>
      replaces ? { success: true, serverId: '8' } : { success: false, changedElsewhere: true },
  });
  const asked = answerAll(rig);
  await rig.cloud.save();
  expect(asked).toMatchObject([{ confirmText: 'Save' }, REPLACE_IN_CLOUD]);
  expect(rig.bridge.calls('cloud:push')).toMatchObject([[{ replaces: false }], [{ replaces: true }]]);
  expect([rig.told(), rig.state().saveFailure]).toEqual([[NOTICES.cloudSaved], null]);
});

it('deletes from the account alone, and leaves the notice of a playlist that has gone', async () => {
  const rig = await openSunday({ 'cloud:delete': () => ({ success: true }) });
  const asked = answerAll(rig);
  rig.store.setState({ stubs: [stub] });
  rig.store.openStub('7');
  await rig.cloud.openList();
  await rig.cloud.remove({ ...EASTER, name: 'Colour' });
  // The name is a part of its own in the message, apart from the words around it, so a playlist
  // called Colour is named just as it is.
  expect(asked).toMatchObject([{ message: [{}, { name: 'Colour' }, {}] }]);
  // The notice for server id 7 closes along with the deletion, while both local playlists stay.
  expect(rig.store.getState()).toMatchObject({ currentStub: null, playlists: [{ id: 'sunday' }, { id: 'easter' }] });
  // The list is read once when it opens and again after the deletion.
  expect(rig.bridge.calls('cloud:list')).toHaveLength(2);
  rig.bridge.answer({ 'cloud:delete': broken });
  await rig.cloud.remove(EASTER);
  expect(rig.told()).toEqual([NOTICES.cloudDeleted, `${NOTICES.cloudDeleteFailed}offline`]);
});

/**
 * Used by the test above as well, which works because test bodies run only after the whole module
 * has been evaluated.
 */
const stub = { server_id: '7', title: null, min_app_version: '9.0.0', cloud_updated_at: null, stored_at: 0 };

it.each<[Answers['cloud:remove-stub'], string | null]>([
  [() => ({ success: true }), null],
  [() => ({ success: false, reason: 'local-copy-exists' }), STUB_COPY.hasCopy],
  [() => ({ success: false, reason: 'no-id' }), STUB_COPY.removeFailed],
  [broken, STUB_COPY.removeFailed],
])('takes a playlist that needs a newer version off the list, or says why not', async (remove = broken, said) => {
  const rig = await openSunday({ 'cloud:remove-stub': remove });
  rig.store.setState({ stubs: [stub] });
  rig.store.openStub('7');
  expect(await rig.cloud.removeStub()).toBe(said);
  // The notice closes only when there is nothing to say, so a refusal stays beside the playlist it
  // is about.
  expect(rig.store.getState().currentStub === null).toBe(said === null);
});

// An unknown state is told as a check that failed, not as there being no update.
it.each([
  ['downloaded', STUB_COPY.updateWaits],
  ['up-to-date', STUB_COPY.noUpdate],
  ['unknown', STUB_COPY.checkFailed],
] as const)('says whether a newer version is there: %s', async (state, said) => {
  const rig = await openSunday({ 'update:check-now': () => ({ state }) as never });
  expect(await rig.cloud.checkForNewerVersion()).toBe(said);
});
