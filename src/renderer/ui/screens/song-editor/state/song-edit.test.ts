/*
 * Checks how a song edit is left, saved and held to what the room has heard, with mocks for `save`
 * and `close`, and then how `openSong` stores and fails over a test bridge. `leave` settles only
 * once it is answered, so the tests keep its promise, act, and await it at the end. `open` makes
 * fresh mocks for each test, while `content` is shared and serves as the state without changes.
 */
import { expect, it, vi } from 'vitest';
import type { SongSaveOutcome } from '../../../../../shared/ipc/songs';
import { fullBandSong } from '../../../../../shared/songs/package/fixtures/full-band';
import { naturalContent } from '../../../../../shared/songs/slide/natural-content';
import { createTestBridge } from '../../../testing/test-bridge';
import { openSong } from './doors';
import { createSongEdit } from './song-edit';

let minted = 0;
const content = naturalContent(fullBandSong, () => `item-${++minted}`);
/**
 * The default only satisfies the type, for a list that could be empty.
 */
const [first = { id: '', sectionId: '', padAfter: false }, ...others] = content.arrangement.items;
/**
 * The first row is both fixed and playing, so an edit that moves or drops it has to be taken back.
 */
const lock = { fixedItemIds: [first.id], playingItemId: first.id, holdingPad: false, nextFixed: false };

function open(outcome: SongSaveOutcome = { kind: 'saved' }) {
  const close = vi.fn();
  const save = vi.fn(async () => outcome);
  return { close, save, edit: createSongEdit({ opening: { content }, onAir: null, save, close }) };
}

it('closes at once without changes, and asks before it loses any', async () => {
  const { edit, close } = open();
  edit.change({ capoFret: 2 });
  const first = edit.leave();
  expect([edit.state.getState().asking, close.mock.calls.length]).toEqual(['leave', 0]);
  edit.keepEditing();
  // Back at capo 0 the edit equals what was opened, so the second `leave` closes without asking:
  // changes are told by comparing, not by counting edits.
  edit.change({ capoFret: 0 });
  expect([await first, await edit.leave(), close.mock.calls.length]).toEqual([false, true, 1]);
});

it('tells who has asked it to make way, once its changes are stored', async () => {
  const { edit, close } = open();
  edit.change({ capoFret: 2 });
  const isLeft = edit.leave();
  // Moving on from 'leave' to 'save' doesn't answer the promise; the stored save does, with true.
  edit.askHowToSave();
  await edit.save({ kind: 'thisPlaylist' });
  expect([await isLeft, close.mock.calls.length]).toEqual([true, 1]);
});

it('stays open with what was edited when it can’t be stored, and tells who wanted it gone', async () => {
  const { edit, close } = open({ kind: 'refused', reason: 'notStored' });
  edit.change({ capoFret: 2 });
  const isLeft = edit.leave();
  await edit.save({ kind: 'thisPlaylist' });
  expect(edit.state.getState()).toMatchObject({ asking: null, refusal: 'notStored', edit: { capoFret: 2 } });
  // The refused save has already answered false. Discarding closes the editor, but a settled
  // promise keeps its first answer.
  edit.discard();
  expect([await isLeft, close.mock.calls.length]).toEqual([false, 1]);
});

it('takes rows back to where the room has heard them, and stores them so', async () => {
  const { edit, save } = open();
  // The first row is moved to the end; `follow` brings it back to the front and drops the question
  // about reverting, as the song is now on air.
  edit.changeArrangement({ items: [...others, first] });
  edit.askToRevert();
  edit.follow({ lock, inService: true });
  expect(edit.state.getState()).toMatchObject({ asking: null, edit: { arrangement: { items: [first, ...others] } } });
  // No `follow` comes after these two changes, so it is `save` itself that holds the edit to the
  // lock: the dropped row is back and `keyOffset` is 0 again.
  edit.changeArrangement({ items: others });
  edit.change({ keyOffset: 2 });
  await edit.save({ kind: 'thisPlaylist' });
  expect(save).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ keyOffset: 0, arrangement: { ...content.arrangement, items: [first, ...others] } }),
    { kind: 'thisPlaylist' },
  );
});

const opening = { packageFileId: 'file', content };

it.each([
  ['slide', { kind: 'slide', slideId: 's' }, 'pl:song-save-edit', { slideId: 's' }],
  ['saved arrangement', { kind: 'edit', arrangementId: 'a' }, 'songs:save-edit', { arrangementId: 'a', onAir: true }],
  ['new arrangement', { kind: 'create', songId: 'g' }, 'songs:create-arrangement', { songId: 'g', fileId: 'file' }],
] as const)(
  'stores the edit of a %s where it belongs, and tells a Save that fails',
  async (_what, song, channel, told) => {
    // All three save channels fail alike, so the outcome can't tell them apart; the calls recorded
    // for `channel` show which one was used.
    const fails = () => Promise.reject(new Error('gone'));
    const { api, calls } = createTestBridge({
      answers: {
        'pl:song-editor-open': () => opening as never,
        'songs:editor-open': () => opening as never,
        'songs:new-arrangement-open': () => opening as never,
        'pl:song-save-edit': fails,
        'songs:save-edit': fails,
        'songs:create-arrangement': fails,
      },
    });
    const opened = await openSong(api, song, true);
    const outcome = await opened?.save(content, { kind: 'saveAsNew', name: 'Quiet' });
    // The rejection doesn't reach the caller: it comes back as a refusal.
    expect(outcome).toEqual({ kind: 'refused', reason: 'notStored' });
    expect(calls(channel)).toEqual([[expect.objectContaining(told)]]);
  },
);

it('opens nothing that can’t be read', async () => {
  const { api } = createTestBridge({ answers: { 'songs:editor-open': () => Promise.reject(new Error('gone')) } });
  expect(await openSong(api, { kind: 'edit', arrangementId: 'a' }, false)).toBeNull();
});
