/*
 * Tests the arrangement editor together with the list, the made arrangements and the announcing
 * wrapper, all on one song rig. Each test starts from a new rig on which the harbour song was
 * listed once, which stores the arrangement that `firstId` names. `heard` and `told` record the
 * side effects. Editor and list write through the wrapper; a test that writes to
 * `rig.arrangements` goes past it and adds nothing to `told`.
 */
import { beforeEach, expect, it } from 'vitest';
import type { SongSaveChoice } from '../../../shared/ipc/songs';
import { announcedArrangements } from '../arrangements/announced-arrangements';
import { createArrangementList } from '../arrangements/arrangement-list';
import { createMadeArrangements } from '../arrangements/made-arrangements';
import { createSongRig, type SongRig } from '../testing/song-rig';
import { createArrangementEditor } from './arrangement-editor';

let rig: SongRig;
let editor: ReturnType<typeof createArrangementEditor>;
let list: ReturnType<typeof createArrangementList>;
let firstId: string;
/** What a song on air was handed, and the songs whose arrangements changed. */
let heard: unknown[];
let told: string[];
beforeEach(() => {
  rig = createSongRig();
  heard = [];
  told = [];
  const arrangements = announcedArrangements(rig.arrangements, (songId) => told.push(songId));
  // The wrapped arrangements take the place of the rig's own for both the editor and the list.
  const ports = { ...rig, arrangements };
  editor = createArrangementEditor({
    ...ports,
    savedOnAir: (editedId, { id }) => heard.push([editedId, id]),
    fullMixerSetOnAir: (arrangementId, on) => heard.push([arrangementId, on]),
  });
  list = createArrangementList(ports);
  // This listing makes the song's default, so it also puts the first entry into `told`.
  firstId = list(rig.packs.harbour)?.arrangements[0]?.id ?? '';
});
const names = () => rig.arrangements.forSong('morning-harbour').map(({ name }) => name);

it('lists the arrangements of a song, which always has one', () => {
  expect(list(rig.packs.harbour)).toMatchObject({
    songId: 'morning-harbour',
    offersFullMixer: true,
    arrangements: [{ name: 'Motion background', lastUsedAt: null, fullMixer: false, background: { type: 'stock' } }],
  });
  expect(list(rig.packs.harbour)?.arrangements[0]?.durationSec).toBeGreaterThan(10);
  // The song has been listed three times by now but is told of once, because only the listing that
  // made the default stored anything.
  expect([list('hall'), told]).toEqual([null, ['morning-harbour']]);
});

it('opens a saved arrangement, and the song as recorded for a new one', () => {
  rig.arrangements.rename(firstId, 'Band');
  rig.arrangements.update(firstId, { ...editor.opening(firstId).content, keyOffset: 2 });
  expect(editor.opening(firstId)).toMatchObject({
    id: `arrangement_${firstId}`,
    target: { kind: 'arrangement', arrangement: { id: firstId, name: 'Band' } },
    packageFileId: rig.packs.harbour,
    content: { keyOffset: 2 },
  });
  // Starts from the song as recorded, so the offset is 0 although the saved arrangement has 2.
  expect(editor.newOpening('morning-harbour')).toMatchObject({
    id: 'new_morning-harbour',
    target: { kind: 'newArrangement' },
    content: { keyOffset: 0 },
  });
  // Nothing is saved under this id, so there is no arrangement to name a download.
  expect(() => editor.newOpening('lantern')).toThrow('arrangement-not-found');
  // The arrangement is still stored but its song can't be opened any more, which gives the other
  // refusal.
  rig.folders['/songs/harbour'] = null;
  expect(() => editor.opening(firstId)).toThrow('not-downloaded');
});

// An update raises the revision of the same arrangement to 2, while saving as new starts another
// at 1. The last two choices make sense only for a slide in a playlist and are refused.
it.each<[SongSaveChoice, object | string]>([
  [{ kind: 'updateSource' }, { revision: 2, name: 'Motion background' }],
  [
    { kind: 'saveAsNew', name: 'Band' },
    { revision: 1, name: 'Band' },
  ],
  [{ kind: 'saveAsNew', name: '  ' }, 'empty-name'],
  [{ kind: 'thisPlaylist' }, 'not-a-song-slide'],
  [{ kind: 'revertToSource' }, 'not-a-song-slide'],
])('saves an edit as %j', (choice, outcome) => {
  const { content } = editor.opening(firstId);
  // Kept as a function because `toThrow` has to make the call itself.
  const save = () => editor.save(firstId, { ...content, capoFret: 3 }, choice, true);
  if (typeof outcome === 'string') {
    expect(save).toThrow(outcome);
    // The song on air is told after the arrangement is stored, so a refused save never reaches it.
    expect(heard).toEqual([]);
  } else {
    const saved = save();
    expect(saved).toMatchObject({ ...outcome, fileId: rig.packs.harbour, content: { capoFret: 3 } });
    // The edited id comes first and the saved one second: equal after an update, different after
    // saving as new.
    expect(heard).toEqual([[firstId, saved.id]]);
  }
});

it('makes an arrangement of the download that plays the song, also once the one that it opened on is replaced', () => {
  const { content } = editor.newOpening('morning-harbour');
  const edit = { songId: 'morning-harbour', content, name: 'Band' };
  const made = { fileId: rig.packs.harbour, name: 'Band', basedOn: null };
  // The editor takes the file id from the song that it could open, not from the request, so
  // 'replaced' is stored as the harbour package too. Both are named 'Band': creating doesn't
  // refuse a name that is taken.
  for (const fileId of [rig.packs.harbour, 'replaced']) expect(editor.create({ ...edit, fileId })).toMatchObject(made);
  expect(editor.duplicate(firstId, ' Copy ')).toMatchObject({ name: 'Copy', basedOn: firstId, revision: 1 });
  rig.folders['/songs/harbour'] = null;
  expect(() => editor.create({ ...edit, fileId: rig.packs.harbour })).toThrow('not-downloaded');
  // The first one, two named 'Band' and the copy; the refused one left nothing behind.
  expect(names()).toHaveLength(4);
});

it('turns the Full mixer off and on with its levels kept', () => {
  const { content } = editor.opening(firstId);
  const stems = { bass: { level: 0.5, muted: false, soloed: false } };
  rig.arrangements.update(firstId, { ...content, arrangement: { ...content.arrangement, stems } });
  // Each turn is an update of its own: revision 1 when made, 2 with the levels above, 3 for off
  // and 4 for on.
  for (const on of [false, true]) editor.setFullMixer(firstId, on);
  expect(rig.arrangements.get(firstId)).toMatchObject({
    revision: 4,
    content: { arrangement: { fullMixer: true, stems } },
  });
  expect(heard).toEqual([
    [firstId, false],
    [firstId, true],
  ]);
  // The failure is both logged and thrown again, and the song on air hears nothing.
  expect(() => editor.setFullMixer('gone', true)).toThrow('arrangement-not-found');
  expect(rig.log.lines.at(-1)).toMatchObject({ name: 'songs.full-mixer.not-set', payload: { arrangementId: 'gone' } });
});

it('names an arrangement after the version that was bought', () => {
  const made = createMadeArrangements(rig);
  // Makes this item count as the standard look, whose background is a plain colour.
  rig.details.item = { specifications: [{ key: 'background', value_key: 'standard' }] };
  const look = (title: string) => ({ productId: 'item', variantId: 'plain', title });
  expect(made.first(rig.packs.lantern, look(' Live '))).toMatchObject({
    name: 'Live',
    content: { background: { type: 'color', id: '#102030' } },
  });
  // The song has its default by now, so that one is answered and the new title is ignored.
  expect(made.first(rig.packs.lantern, look('Again'))?.name).toBe('Live');
  // Names are compared without regard to case, so 'live' counts as taken and gets a number.
  expect(made.addLook(rig.packs.lantern, 'live', false)).toMatchObject({
    name: 'live 2',
    content: { background: null },
  });
  expect(made.ofLook(rig.packs.lantern, look('LIVE'))?.name).toBe('Live');
  // A blank title falls back to the usual name, and as no arrangement has it yet, one is made.
  expect(made.ofLook(rig.packs.lantern, look(''))?.name).toBe('Motion background');
  expect(made.addLook('hall', 'Live', false)).toBeNull();
});

it('tells of every change that was stored, and of none that was refused', () => {
  // A second wrapper on the same repository with the same array. Each write goes through just one
  // of the two, so it is counted once.
  const arrangements = announcedArrangements(rig.arrangements, (songId) => told.push(songId));
  // Drops the entry from the setup, so that only what follows is counted.
  told.length = 0;
  // The three that store nothing: a refusal that throws before the call, an unknown arrangement,
  // and a song without any.
  expect(() => arrangements.delete(firstId)).toThrow('last-arrangement');
  arrangements.delete('gone');
  arrangements.deleteForSong('unknown');
  expect(told).toEqual([]);
  const { id } = editor.duplicate(firstId, 'Copy');
  arrangements.rename(id, 'Other');
  arrangements.markUsed(id);
  arrangements.delete(id);
  arrangements.deleteForSong('morning-harbour');
  // One each for the copy, the rename, the use and the delete, and one for the whole song, however
  // many arrangements go with it.
  expect(told).toHaveLength(5);
});
