/*
 * Runs the operations on song slides against a fresh rig for each test and compares what is
 * stored, what the views say and what is announced. Tests set a slide up straight through the
 * repositories where no announcement is wanted, then act through `rig.slides`. What is read back
 * comes by two ways: the content in the slide's own song slot, or the view that joins it with the
 * saved arrangements. The clock, the settings, the store's answers and what is on air are plain
 * values of the rig that a test sets before it acts.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { read, type SongSlideContent } from '../../../shared/songs/slide/song-slot';
import { recordOf } from '../../../shared/values/json';
import type { KeptSlide } from '../../db/songs/song-upgrade-repository';
import { createSongRig, type SongRig } from '../testing/song-rig';

let rig: SongRig;
let playlistId: string;
beforeEach(() => {
  rig = createSongRig();
  playlistId = rig.playlistId;
  // Neither of these is a song's package: the film is what gets converted or refused, the picture
  // is a slide without a song.
  for (const [fileId, type] of [
    ['film', 'video'],
    ['hall', 'image'],
  ] as const) {
    rig.addFile(fileId, type);
  }
});

/**
 * Reads the stored slot and not the view. It throws where there is no song, so that a test stops
 * at the slide at fault.
 */
const songOf = (slideId: string): SongSlideContent => {
  const content = read(rig.playlists.getSlide(slideId)?.layers.song);
  if (!content) throw new Error('no song');
  return content;
};
/**
 * A null arrangement leaves the choice to `takeArrangement`, which falls back to the song's
 * default.
 */
const add = (arrangementId: string | null = null) =>
  rig.slides.addSongSlide(playlistId, rig.packs.harbour, arrangementId, null).id;
/**
 * Opens the views anew at each call, because one opening is meant for a single read and the tests
 * change things in between.
 */
const viewOf = (slideId: string) => rig.slides.openViews()(slideId);
const placement = { groupId: null, serviceRole: null, look: null };
/**
 * Arrangements go by the song's own id, `morning-harbour`, and not by the id of the file it came
 * in, `rig.packs.harbour`.
 */
const names = (songId = 'morning-harbour') => rig.arrangements.forSong(songId).map(({ name }) => name);

describe('a song on a playlist', () => {
  it('follows the arrangement that was asked for, else the one used last', () => {
    // The add has to come before `names()` is read: it is what makes the song's first arrangement,
    // at revision 1.
    const first = songOf(add());
    expect([names(), first.sourceRevision, first.fileId]).toEqual([['Motion background'], 1, rig.packs.harbour]);
    const { id: band } = rig.arrangements.create({ songId: first.songId, fileId: null, name: 'Band', content: first });
    // A minute passes so that Band is used later than the first arrangement, and an add that names
    // none then takes Band.
    rig.time.nowSec += 60;
    expect(songOf(add(band))).toMatchObject({ sourceId: band, fileId: rig.packs.harbour });
    // An arrangement of Lantern is none of Harbour's. Asking for it is no error: the slide gets
    // Harbour's default, which is Band by now.
    const ofAnother = songOf(rig.slides.addSongSlide(playlistId, rig.packs.lantern, null, null).id).sourceId;
    expect([songOf(add()).sourceId, songOf(add(ofAnother)).sourceId]).toEqual([band, band]);
    expect(rig.changes.at(-1)).toEqual({ kind: 'slide-added', playlistId });
    expect(rig.files.getById(rig.packs.harbour)?.lastUsedAt).toBe(rig.time.nowSec);
  });

  it('takes the arrangement named after the version that was added', () => {
    // The store's details have to be there before the add, since the background of the arrangement
    // is made from them. Here it comes out as the rig's standard colour, `#102030`.
    rig.details.item = { specifications: [{ key: 'background', value_key: 'standard' }] };
    const addLook = (title: string) => {
      const look = { productId: 'item', variantId: 'plain', title };
      return songOf(rig.slides.addSongDownload(playlistId, rig.packs.harbour, 0, { ...placement, look }).id);
    };
    const plain = addLook('Plain');
    expect(plain.background).toEqual({ type: 'color', id: '#102030' });
    // Case and outer spaces don't count in the title: ` plain ` finds the arrangement called
    // Plain, and no second one is made.
    expect([addLook(' plain ').sourceId, names()]).toEqual([plain.sourceId, ['Plain']]);
  });

  it('stands there while its package is on its way, and is the song once that is here', () => {
    const look = { productId: 'item', variantId: 'plain', title: 'Plain' };
    const pack = rig.packs.harbour;
    // The path is kept aside and then cleared, so that the library finds no landed song until the
    // test puts it back.
    const { localPath } = rig.files.getById(pack) ?? {};
    rig.files.update(pack, { localPath: null });
    rig.files.updateStatus(pack, 'downloading');
    const ids = [look, null].map(
      (asked) => rig.slides.addSongDownload(playlistId, pack, null, { ...placement, look: asked }).id,
    );
    // Notes written while the slide waits must outlive the arrival, which rewrites the song slot
    // alone.
    rig.playlists.updateSlideMeta(ids[0] ?? '', { presenterNotes: 'Softly' });
    expect(viewOf(ids[0] ?? '')).toMatchObject({ title: null, packageFileId: pack });
    // Taking songs too early is harmless: the package hasn't landed, so it is filtered out and the
    // slide goes on waiting.
    rig.slides.takeArrivedSongs(pack);
    expect(viewOf(ids[0] ?? '')?.title).toBeNull();

    rig.files.update(pack, { localPath: localPath ?? null });
    rig.files.updateStatus(pack, 'completed');
    // Null takes the songs of all downloads, not of one. The slide added without a version gets
    // the song's default, which by then is Plain, named after the other slide's version.
    rig.slides.takeArrivedSongs(null);
    expect(ids.map((id) => viewOf(id)?.arrangementName)).toEqual(['Plain', 'Plain']);
    expect(rig.playlists.getSlide(ids[0] ?? '')?.presenterNotes).toBe('Softly');
  });

  it('is refused where it can not stand or play, and leaves nothing behind', () => {
    const { id: show } = rig.playlists.addGroupSlide({ playlistId });
    // A child of a group slide. Neither it nor the group can be turned into a song.
    const child = rig.playlists.addSlide({ playlistId, fileId: 'hall', groupId: show }).id;
    const { harbour } = rig.packs;
    const refusals: [() => unknown, string][] = [
      [() => rig.slides.addSongSlide('gone', harbour, null, null), 'playlist-not-found'],
      [() => rig.slides.addSongSlide(playlistId, 'film', null, null), 'not-downloaded'],
      [() => rig.slides.addSongDownload(playlistId, harbour, null, { ...placement, groupId: show }), 'not-placeable'],
      [
        () => rig.slides.addSongDownload(playlistId, harbour, null, { ...placement, serviceRole: 'pre' }),
        'not-placeable',
      ],
      [() => rig.slides.replaceSong(child, harbour, null), 'not-placeable'],
      [() => rig.slides.replaceSong(show, harbour, null), 'not-placeable'],
      [() => rig.slides.replaceSong('gone', harbour, null), 'not-a-song-slide'],
    ];
    // The code is also the message, which is why other tests can match a refusal by its text.
    for (const [refused, code] of refusals) {
      expect(refused).toThrow(expect.objectContaining({ name: 'SongSlideError', code, message: code }));
    }
    // No arrangement was made and no change announced; the two slides are the group and its child
    // from the setup.
    expect([names(), rig.playlists.getSlides(playlistId), rig.changes]).toMatchObject([[], { length: 2 }, []]);
  });

  it('takes the place of a picture or a colour, and of another song, whose title stays', () => {
    const { id } = rig.playlists.addBackgroundSlide({
      playlistId,
      color: '#203040',
      text: { text_content: 'Hi' },
      customTitle: 'Hi',
    });
    // The slide starts out as missing, so the replacement has to make it available again while the
    // notes stay.
    rig.playlists.updateSlideMeta(id, { availabilityStatus: 'missing', presenterNotes: 'Softly' });
    expect(rig.slides.replaceSong(id, rig.packs.harbour, null)).toMatchObject({
      slide_type: 'song',
      availability_status: 'available',
      custom_title: null,
      presenter_notes: 'Softly',
      text_content: null,
      song: { title: 'Morning Harbour', playlistOnly: false },
    });
    expect(rig.log.lines.at(-1)?.payload).toMatchObject({ from: 'colour', to: 'song' });
    expect(rig.changes.map(({ kind }) => kind)).toEqual(['slide-rewritten', 'media-replaced']);

    // A title given to a song slide survives the next song, unlike the title of the colour slide
    // above, which was cleared. The timing stays as well.
    rig.playlists.updateSlideMeta(id, { customTitle: 'Opening' });
    const timing = { policy: 'hold', seconds: null, decided_by: null, rate: 1, authored: false };
    rig.playlists.patchSlideLayers(id, { timing });
    const replaced = rig.slides.replaceSong(id, rig.packs.lantern, null);
    expect(replaced).toMatchObject({ custom_title: 'Opening', song: { title: 'Lantern' }, layers: { timing } });
  });

  it('has no view of another slide', () => {
    // A slide without a song and a slide that doesn't exist both answer null here, where the
    // operations that change a song throw.
    const { id } = rig.playlists.addSlide({ playlistId, fileId: 'hall' });
    expect([viewOf(id), viewOf('gone')]).toEqual([null, null]);
    expect(viewOf(add())).toMatchObject({ title: 'Morning Harbour', needsReview: false });
  });
});

describe('a video that becomes its song', () => {
  // The settings go through the playlist service, so they are stored as an operator's would be.
  // The request at 5 is there to show that converting clears it.
  const film = (settings: object = {}) => {
    const { id } = rig.playlists.addSlide({ playlistId, fileId: 'film', customTitle: 'Opening' });
    rig.createService().updateSlide(id, { ...settings });
    rig.playlists.setSongUpgradeRequested(id, 5);
    return id;
  };
  // The last argument is the time of the conversion, which turns up as `songResetAt` on a slide
  // that needs review.
  const convert = (id: string, reason: 'requested' | 'upgraded' = 'upgraded') =>
    rig.slides.convertToSong(id, rig.packs.harbour, reason, () => null, 700);

  // A volume of 0.8 differs from the saved arrangement's master of 1, so that song is its
  // playlist's alone and can revert. Holding and looping go into the slide's timing instead, so
  // those songs go on following.
  it.each([
    [{}, { playlistOnly: false, master: 1 }, 'media'],
    [{ volume: 0.8 }, { playlistOnly: true, master: 0.8, revertsTo: { name: 'Motion background' } }, 'media'],
    [{ hold_until_advanced: 1 }, { playlistOnly: false }, 'hold'],
    [{ loop_media: 1 }, { playlistOnly: false }, 'loop'],
  ])('with %j is the song %j', (settings, view, policy) => {
    const id = film(settings);
    expect(convert(id)).toMatchObject({ dropped: [] });
    expect(viewOf(id)).toMatchObject({ ...view, needsReview: false });
    expect(rig.playlists.getSlide(id)).toMatchObject({
      customTitle: 'Opening',
      songUpgradeRequestedAt: null,
      layers: { timing: { policy } },
    });
  });

  it('asks to be reviewed where a setting was lost that nobody gave up', () => {
    // Two equal slides lose the same start time and differ only in the reason: `requested` leaves
    // no mark, `upgraded` marks the slide at 700.
    const [asked, upgraded] = [film({ start_time_seconds: 10 }), film({ start_time_seconds: 10 })];
    convert(asked, 'requested');
    convert(upgraded);
    const marks = () => [asked, upgraded].map((id) => rig.playlists.getSlide(id)?.songResetAt);
    expect(marks()).toEqual([null, 700]);
    rig.slides.songReviewed(upgraded);
    expect(marks()).toEqual([null, null]);
  });

  it('becomes the video again, unless the operator has put something else there', () => {
    // After converting, the first slide is left alone, the second becomes a colour and the third
    // plays another song. Only the first may go back.
    const ids = [film({ volume: 0.8 }), film(), film()];
    // The records have to be read before the conversion, since they are what `restoreSlide` puts
    // back.
    const kept = ids.flatMap((id) => rig.playlists.getSlide(id) ?? []);
    for (const id of ids) convert(id);
    rig.createService().changeSlideMedia(ids[1] ?? '', { kind: 'colour', colour: '#102030' });
    rig.slides.replaceSong(ids[2] ?? '', rig.packs.lantern, null);
    const restore = (slide: KeptSlide) => rig.slides.restoreSlide(slide, rig.packs.harbour);
    expect(kept.map(restore)).toEqual([true, false, false]);
    expect(ids.map((id) => rig.playlists.getSlide(id)?.layers)).toMatchObject([
      kept[0]?.layers,
      { visual: { kind: 'color' } },
      { song: { songId: 'lantern' } },
    ]);
    // A slide that is gone, or that plays no video, is passed over with false or null and doesn't
    // throw.
    const gone = { id: 'gone', layers: {}, availabilityStatus: null };
    expect([restore(gone), convert('gone')]).toEqual([false, null]);
    expect(convert(rig.playlists.addBackgroundSlide({ playlistId }).id)).toBeNull();
  });
});

describe("an operator's change of a song", () => {
  let id: string;
  beforeEach(() => {
    id = add();
    // Drops the announcement of the add, so that a test sees only its own changes.
    rig.changes.length = 0;
  });
  const source = () => songOf(id).sourceId ?? '';
  // Gives the whole content as it is at the time of the call, changes included, because
  // `saveSongEdit` takes all of it and `changeSong` only the parts that change.
  const edit = (changes: Partial<SongSlideContent>) => ({ ...songOf(id), ...changes });

  it('is for its playlist alone until it is saved or taken back', () => {
    // Read before the change: afterwards the slide follows nothing and has no source id to give.
    const followed = source();
    expect(rig.slides.changeSong(id, { vocalLevel: 0.5 })).toMatchObject({
      song: { playlistOnly: true, vocalLevel: 0.5, revertsTo: { id: followed } },
    });
    expect(rig.slides.editorOpening(id)).toMatchObject({
      target: { follows: null, cameFrom: { id: followed, name: 'Motion background' } },
      packageFileId: rig.packs.harbour,
      standardColour: '#102030',
    });
    expect(rig.slides.revertToSource(id).song).toMatchObject({ playlistOnly: false, vocalLevel: 1 });
    // The slide follows its arrangement again, so there is nothing left to revert to.
    expect(() => rig.slides.revertToSource(id)).toThrow('arrangement-not-found');
    expect(rig.air.saved).toEqual([[id, true]]);
  });

  it('that moves nothing stores nothing', () => {
    const before = rig.playlists.getSlide(id);
    // Both values are what the song has already, so neither a write nor an announcement may come
    // of them.
    rig.slides.changeSong(id, { master: 1, keyOffset: 0 });
    rig.slides.useUpdatedArrangement(id);
    expect([rig.playlists.getSlide(id), rig.changes, rig.air.saved]).toEqual([before, [], []]);
    // This play's own changes end with a save all the same.
    rig.slides.saveSongEdit(id, edit({}), { kind: 'thisPlaylist' });
    expect([rig.playlists.getSlide(id), rig.changes, rig.air.saved]).toEqual([before, [], [[id, true]]]);
  });

  it('goes into the saved arrangement, which other slides can take', () => {
    const other = add();
    rig.slides.changeSong(id, { master: 0.5 });
    // The edit carries the master of 0.5 set just before, so revision 2 holds both changes. The
    // other slide keeps its copy at 1 until it takes the update.
    rig.slides.saveSongEdit(id, edit({ capoFret: 3 }), { kind: 'updateSource' });
    expect(songOf(id)).toMatchObject({ sourceRevision: 2, capoFret: 3, basedOn: null });
    expect(viewOf(other)).toMatchObject({ newerArrangement: 'Motion background', master: 1 });
    expect(rig.slides.useUpdatedArrangement(other).song).toMatchObject({ newerArrangement: null, master: 0.5 });
  });

  it('makes a new arrangement under a name, or nothing at all', () => {
    const followed = source();
    const save = (name: string) => rig.slides.saveSongEdit(id, edit({ keyOffset: 2 }), { kind: 'saveAsNew', name });
    expect(() => save(' ')).toThrow('empty-name');
    save('Band');
    // `source()` now answers the new arrangement, which the slide follows at revision 1 and which
    // remembers the one it was made from.
    expect([rig.arrangements.get(source())?.basedOn, songOf(id).sourceRevision, songOf(id).keyOffset]).toEqual([
      followed,
      1,
      2,
    ]);
  });

  it('leaves what the room hears as it is', () => {
    // Changed before it goes on air, so that `revertToSource` has something to take back and is
    // refused for being on air.
    rig.slides.changeSong(id, { master: 0.9 });
    rig.air.slideId = id;
    rig.air.saved.length = 0;
    for (const refused of [
      () => rig.slides.changeSong(id, { tempoPercent: 5 }),
      () => rig.slides.useUpdatedArrangement(id),
      () => rig.slides.revertToSource(id),
    ]) {
      expect(refused).toThrow('on-air');
    }
    rig.slides.changeSong(id, { vocalLevel: 0.2 });
    rig.slides.saveSongEdit(id, edit({ keyOffset: 2, capoFret: 1 }), { kind: 'updateSource' });
    // The capo reaches the slide, but the key stays at 0 while the song plays in a service.
    expect([songOf(id).keyOffset, songOf(id).capoFret, rig.air.saved]).toEqual([
      0,
      1,
      [
        [id, false],
        [id, true],
      ],
    ]);

    // Still on air but outside a service, the tempo change that was refused above goes through.
    rig.air.inService = false;
    expect(rig.slides.changeSong(id, { tempoPercent: 5 }).song?.tempoPercent).toBe(5);
  });

  it("keeps what a later version says of the song, until it is another's", () => {
    const stored = () => rig.playlists.getSlide(id)?.layers.song;
    // Written past the song operations, as they would not store a field they don't know.
    // `carryOver` has to keep it for as long as the song is the same.
    rig.playlists.patchSlideLayers(id, { song: { ...recordOf(stored()), chordMode: 'numbers', later: 1 } });
    rig.slides.changeSong(id, { master: 0.5 });
    expect(stored()).toMatchObject({ later: 1, chordMode: 'numbers', arrangement: { master: 0.5 } });
    rig.slides.replaceSong(id, rig.packs.lantern, null);
    expect(stored()).not.toHaveProperty('later');
  });

  it('needs a song that is here', () => {
    // The slide still holds its song here; only the package is gone, which is a different refusal
    // from a slide without a song.
    rig.files.softDelete(rig.packs.harbour);
    expect(() => rig.slides.editorOpening(id)).toThrow('not-downloaded');
    const { id: picture } = rig.playlists.addSlide({ playlistId, fileId: 'hall' });
    expect(() => rig.slides.editorOpening(picture)).toThrow('not-a-song-slide');
    expect(() => rig.slides.changeSong(picture, {})).toThrow('not-a-song-slide');
  });
});
