/*
 * Checks the slide operations of a playlist repository through its public calls, on a database
 * opened for each test. The setup stores three files and one empty playlist, and the helpers read
 * the stored state back, so that an answer can be compared with what was written. The clock stands
 * still unless a test moves it, which makes `updatedAt` show exactly which write touched the
 * playlist. Raw SQL appears where a test needs a state that it doesn't reach through the
 * repository, such as a changed duration or a file's row that has gone.
 */
import fc from 'fast-check';
import { beforeEach, describe, expect, it } from 'vitest';
import { normalise } from '../../../shared/slides/normalise';
import { createPlaylistRepository, type PlaylistRepository } from '../playlists/playlist-repository';
import { openTestDatabase, type TestDatabase } from '../testing/open-test-database';

let database: TestDatabase;
let repository: PlaylistRepository;
let playlistId: string;
beforeEach(() => {
  database = openTestDatabase();
  // The durations 120 and 60 return as expected lengths below. A photo has none, and ids such as
  // 'away' and 'gone' must stay out of this table.
  database.sqlite.exec(`
    INSERT INTO files (file_id, product_id, media_type, duration_seconds) VALUES
      ('film', 'p', 'video', 120), ('tune', 'p', 'audio', 60), ('photo', 'p', 'image', NULL);
  `);
  repository = createPlaylistRepository(database.ports);
  playlistId = repository.create({ title: 'Sunday' }).id;
  // Sets the clock past the playlist's creation, so that the stamp of a later write differs from
  // the first one.
  database.time.nowSec += 60;
});

const playlist = () => repository.getById(playlistId);
/**
 * `getSlides` sorts by position, so this is the playing order, with the slides inside slideshows
 * included.
 */
const order = () => repository.getSlides(playlistId).map(({ id }) => id);

describe('adding a slide', () => {
  // Each row gives a file, the part of the document that must match, and the resolved length. The
  // photo resolves to null although its document holds it for 30 seconds.
  it.each([
    ['film', { visual: { kind: 'video', fit: 'contain' }, audio: { primary: { source: 'visual', volume: 1 } } }, 120],
    ['tune', { audio: { primary: { source: 'file', file_id: 'tune', seam_crossfade_seconds: 0 } } }, 60],
    ['photo', { visual: { kind: 'image', file_id: 'photo' }, timing: { policy: 'hold', seconds: 30 } }, null],
  ])('plays the file %s as what it is', (fileId, layers, seconds) => {
    const slide = repository.addSlide({ playlistId, fileId });
    expect(slide).toMatchObject({ layers, primaryFileId: fileId, timingResolvedSeconds: seconds });
    // The answer of a write must equal a fresh read, so a value that the database changes or drops
    // would show here.
    expect(repository.getSlide(slide.id)).toEqual(slide);
    expect(playlist()).toMatchObject({ slideCount: 1, updatedAt: database.time.nowSec });
  });

  it('keeps the name of a file that is not here, as a picture', () => {
    // Without a row in `files` the media type is unknown. The document still names the file, while
    // `primaryFileId` stays null.
    expect(repository.addSlide({ playlistId, fileId: 'away' })).toMatchObject({
      layers: { visual: { kind: 'image', file_id: 'away' } },
      primaryFileId: null,
    });
    expect(repository.addSlide({ playlistId }).layers).toEqual(normalise({}));
  });

  it('makes a slideshow, and counts it as one slide', () => {
    const bed = { source: 'file', file_id: 'tune' };
    const show = repository.addGroupSlide({ playlistId, customTitle: 'Notices', bed });
    expect(show).toMatchObject({
      customTitle: 'Notices',
      layers: {
        visual: { rotation: { each_seconds: 8, crossfade_seconds: 1.5, end_mode: 'loop', total_seconds: null } },
        audio: { background: bed },
        timing: { policy: 'rotation' },
      },
    });
    // Both are added before the comparison, so the first record also has to keep its position when
    // the second one arrives.
    const slides = ['film', 'photo'].map((fileId) => repository.addSlide({ playlistId, fileId, groupId: show.id }));
    expect(repository.getGroupChildren(show.id)).toEqual(slides);
    // Two children, but a `slideCount` of 1: the slides inside a slideshow don't count for the
    // playlist.
    expect([repository.countGroupChildren(show.id), playlist()?.slideCount]).toEqual([2, 1]);
  });

  it('makes a card of a colour and words, as long as it is given', () => {
    const text = { text_content: 'Welcome', text_font_size: 80 };
    const card = repository.addBackgroundSlide({ playlistId, color: '#102030', text, frameDurationSeconds: 12 });
    // Compared with `toEqual`, so an extra slot would fail. The given 12 seconds become a hold
    // that is marked as authored.
    expect(card.layers).toEqual({
      v: 1,
      visual: { kind: 'color', color: '#102030' },
      text,
      timing: { policy: 'hold', seconds: 12, decided_by: null, rate: 1, authored: true },
    });
    // With no colour and an empty text, neither a visual nor a text slot is written. No length is
    // given either, so the timing is 8 seconds and not authored.
    const groupId = repository.addGroupSlide({ playlistId }).id;
    expect(repository.addBackgroundSlide({ playlistId, groupId, text: { text_content: '' } }).layers).toEqual({
      v: 1,
      timing: { policy: 'fixed', seconds: 8, decided_by: null, rate: 1, authored: false },
    });
  });

  it('refuses what a playlist cannot hold, and stores nothing of it', () => {
    const other = repository.create({ title: 'Evening' }).id;
    // Serves two refusals: it takes the playlist's one 'pre' role, and it is the slideshow that
    // the nested cases name as parent.
    const show = repository.addGroupSlide({ playlistId, serviceRole: 'pre' }).id;
    // A role that isn't known doesn't make the add fail. The card then stands for a parent that
    // exists but is no slideshow.
    const card = repository.addBackgroundSlide({ playlistId, serviceRole: 'sometime' }).id;
    const before = [repository.getSlides(playlistId), playlist()];
    // Without this step a refused add that still stamped the playlist would go unnoticed, since
    // `updatedAt` would keep the same value.
    database.time.nowSec += 60;

    // Pairs each slide with its reason. `toThrow` looks for the text within the message, so a
    // message may say more than is written here.
    const refused: [Parameters<PlaylistRepository['addSlide']>[0], string][] = [
      [{ playlistId, serviceRole: 'pre' }, 'This playlist already has a pre-service element'],
      [
        { playlistId, serviceRole: 'post', groupId: show },
        'A slide inside a slideshow cannot be a pre/post-service element',
      ],
      [{ playlistId, groupId: 'gone' }, 'Slideshow parent not found'],
      [{ playlistId, groupId: card }, 'group_id must reference a slideshow parent'],
      [{ playlistId: other, groupId: show }, 'group_id must reference a slideshow parent'],
      [
        { playlistId, groupId: show, layers: { visual: { kind: 'children' } } },
        'A slideshow cannot be nested inside another slideshow',
      ],
      [{ playlistId, layers: { visual: { kind: 'hologram' } } }, 'Invalid slide layers document — visual.kind'],
    ];
    for (const [slide, reason] of refused) expect(() => repository.addSlide(slide)).toThrow(reason);
    expect([repository.getSlides(playlistId), playlist()]).toEqual(before);
    expect(repository.getSlides(other)).toEqual([]);

    expect(repository.addSlide({ playlistId, serviceRole: 'pre', skipRoleRules: true }).serviceRole).toBe('pre');
  });

  it('adds many at once as it would one by one', () => {
    // Positions run from 0 to 12 or are null, so they often lie beyond the slides placed so far.
    // Null stands twice among the roles to make half of the draws plain slides.
    const add = fc.record({
      position: fc.option(fc.nat(12)),
      isChild: fc.boolean(),
      serviceRole: fc.constantFrom(null, null, 'pre', 'post'),
    });
    // The ids differ between the two playlists, so slides are matched by title, position and
    // whether they have a parent.
    const placed = (id: string) =>
      repository.getSlides(id).map(({ customTitle, position, groupId }) => [customTitle, position, groupId !== null]);
    fc.assert(
      fc.property(fc.array(add, { maxLength: 12 }), (adds) => {
        // Every run makes its own pair of playlists, because all runs of the property share the
        // one database of this test.
        const [atOnce, oneByOne] = ['At once', 'One by one'].map((title) => repository.create({ title }).id);
        if (!atOnce || !oneByOne) return;
        // A child gets no role, since that would be refused. Other slides skip the role rules when
        // they have one, because random draws can repeat 'pre' or 'post'.
        const slides = (show: string) =>
          adds.map(({ position, isChild, serviceRole }, index) => ({
            position,
            customTitle: `slide ${index}`,
            ...(isChild ? { groupId: show } : { serviceRole, skipRoleRules: serviceRole !== null }),
          }));

        // `into` answers the slide at once, so the slideshow's id can serve as parent for the adds
        // that follow in the same call.
        repository.addSlides(atOnce, (into) => {
          const show = into({ layers: { visual: { kind: 'children' } }, position: 2 }).id;
          for (const slide of slides(show)) into(slide);
        });
        const show = repository.addGroupSlide({ playlistId: oneByOne, position: 2 }).id;
        for (const slide of slides(show)) repository.addSlide({ playlistId: oneByOne, ...slide });

        expect(placed(atOnce)).toEqual(placed(oneByOne));
        expect(repository.getById(atOnce)?.slideCount).toBe(repository.getById(oneByOne)?.slideCount);
      }),
    );
    // The first add is sound and the second is not, so the empty order below proves that the first
    // one is undone as well.
    const fails = (into: (slide: object) => unknown) => {
      into({});
      into({ groupId: 'gone' });
    };
    expect(() => repository.addSlides(playlistId, fails)).toThrow('Slideshow parent not found');
    expect(order()).toEqual([]);
  });

  it('copies a slide, with the files of this computer', () => {
    const show = repository.addGroupSlide({ playlistId }).id;
    const source = repository.addSlide({ playlistId, groupId: show, fileId: 'film', customTitle: 'Advent' });
    // `source` was read before this and keeps the old values. The copy must equal it but for the
    // listed members, so it gets the new 90 seconds and not 'cloud'.
    database.sqlite.exec("UPDATE files SET duration_seconds = 90; UPDATE playlist_slides SET server_id = 'cloud'");
    const copy = repository.cloneSlide(source.id, { targetPlaylistId: playlistId, groupIdOverride: null });
    // The slideshow is at 0 and the source at 1, so the copy lands at the end, at 2, outside the
    // slideshow.
    expect(copy).toEqual({ ...source, id: copy.id, groupId: null, position: 2, timingResolvedSeconds: 90 });

    const opening = repository.addSlide({ playlistId, serviceRole: 'pre' });
    // A copy keeps its role unless told otherwise, which clashes with the opening slide itself.
    // Overriding the role with null lets it through.
    const clone = (options: object) => repository.cloneSlide(opening.id, { targetPlaylistId: playlistId, ...options });
    expect(() => clone({})).toThrow('already has a pre-service element');
    expect(clone({ serviceRoleOverride: null, availabilityOverride: 'missing' })).toMatchObject({
      serviceRole: null,
      availabilityStatus: 'missing',
    });
    expect(() => repository.cloneSlide('gone', { targetPlaylistId: playlistId })).toThrow('Source slide not found');
  });
});

describe('changing a document', () => {
  // The keys are paths of slots, not nested objects: a patch replaces what stands at the path and
  // leaves the rest.
  const bed = { 'audio.background': { source: 'file', file_id: 'tune' } };
  const typed = { policy: 'media', seconds: null, decided_by: null, rate: 1, authored: true };

  // Each row lists a title, members laid over the film's document, the patch, the timing to expect
  // and the resolved seconds. The film lasts 120 seconds, so a rate of 2 gives 60, while a loop
  // gives null.
  it.each([
    ['decides the length anew with other slots', {}, bed, { policy: 'loop', decided_by: 'visual' }, null],
    [
      'lets go of an older length with it',
      { legacy: { frame_duration_seconds: 30 } },
      bed,
      { policy: 'loop', seconds: null },
      null,
    ],
    ['keeps a length that the operator chose', { timing: typed }, bed, typed, 120],
    [
      'forgets one whose slot has gone',
      { timing: { ...typed, decided_by: 'visual' } },
      { visual: null, 'audio.primary': null, text: { text_content: 'Hi' } },
      { policy: 'hold', authored: false },
      null,
    ],
    ['takes a length that it is given', {}, { ...bed, 'timing.rate': 2 }, { policy: 'media', rate: 2 }, 60],
    ['keeps the length with the same slots', {}, { 'visual.fit': 'cover' }, { policy: 'media' }, 120],
  ])('%s', (_, given, patch, timing, seconds) => {
    const { id, layers } = repository.addSlide({ playlistId, fileId: 'film' });
    repository.replaceSlideDocument(id, { ...layers, ...given });
    // Only the patch comes after this step, so the stamp checked below can't stem from the add or
    // the replacement.
    database.time.nowSec += 60;
    const slide = repository.patchSlideLayers(id, patch);
    expect(slide).toMatchObject({ layers: { timing }, timingResolvedSeconds: seconds });
    expect(repository.getSlide(id)).toEqual(slide);
    expect(playlist()?.updatedAt).toBe(database.time.nowSec);
  });

  it('writes slots only, and only sound ones', () => {
    const slide = repository.addSlide({ playlistId, fileId: 'film' });
    // Answers a function, because `toThrow` has to make the call itself to catch the error.
    const patch = (slots: object) => () => repository.patchSlideLayers(slide.id, { ...slots });
    expect(patch({})).toThrow('A layers patch names at least one slot');
    // One wrong path refuses the whole patch, even beside a sound slot such as `text`.
    expect(patch({ text: null, 'layers.visual': {} })).toThrow(
      '"layers.visual" is not a patchable slot — the document is written slot by slot, never whole (visual, audio, text, timing, song)',
    );
    expect(patch({ 'visual.kind': 'hologram' })).toThrow('Invalid slide layers document');
    expect(repository.getSlide(slide.id)).toEqual(slide);
    expect(repository.patchSlideLayers('gone', bed)).toBeNull();
  });

  it('follows the file that the slide plays now', () => {
    const { id } = repository.addSlide({ playlistId, fileId: 'film' });
    repository.replaceSlideDocument(id, { visual: { kind: 'image', file_id: 'photo' } });
    // This search goes by the `primary_file_id` column, so replacing a document has to rewrite
    // that column too.
    expect(repository.getSlidesPlaying('film')).toEqual([]);
    expect(repository.getSlidesPlaying('photo').map((slide) => slide.id)).toEqual([id]);
  });
});

describe('marks beside the document', () => {
  it('touch the playlist only for what syncs', () => {
    const { id } = repository.addSlide({ playlistId, serviceRole: 'pre', customTitle: 'Old', presenterNotes: 'Dim' });
    const made = database.time.nowSec;
    database.time.nowSec += 60;
    const now = database.time.nowSec;

    // None of these five calls may move `updatedAt`. The first changes nothing, and the others
    // write marks that are read back further down.
    repository.updateSlideMeta(id, {});
    repository.clearServiceRole(id);
    repository.setSongReset(id, 7);
    repository.setSongUpgradeRequested(id, 8);
    repository.updateAvailability(id, 'missing');
    expect(playlist()?.updatedAt).toBe(made);

    // A null clears the title, whereas notes that aren't named stay as they are.
    expect(repository.updateSlideMeta(id, { customTitle: null })).toMatchObject({
      customTitle: null,
      presenterNotes: 'Dim',
      serviceRole: null,
      songResetAt: 7,
      songUpgradeRequestedAt: 8,
      availabilityStatus: 'missing',
      lastAvailabilityCheck: now,
    });
    expect(playlist()?.updatedAt).toBe(now);
    expect(repository.updateSlideMeta('gone', { customTitle: null })).toBeNull();
  });

  it('are taken from another slide without its place and its document', () => {
    const slide = repository.addSlide({ playlistId, fileId: 'film' });
    const other = repository.addSlide({ playlistId, fileId: 'photo', customTitle: 'Choir' });
    // The whole record of the other slide is passed, yet its id, position and layers are ignored.
    expect(repository.updateSlideMeta(slide.id, other)).toEqual({ ...slide, customTitle: 'Choir' });
  });

  it('reads a document that is none as the empty one', () => {
    const { id } = repository.addSlide({ playlistId, fileId: 'photo' });
    // The text is valid JSON but no object, so parsing alone wouldn't reveal it.
    database.sqlite.exec("UPDATE playlist_slides SET layers = '7'");
    expect(repository.getSlide(id)?.layers).toEqual(normalise({}));
  });
});

describe('taking slides away', () => {
  it('takes a slideshow with its slides, and says so once that is stored', () => {
    const show = repository.addGroupSlide({ playlistId }).id;
    for (const fileId of ['film', 'tune', 'photo']) repository.addSlide({ playlistId, fileId, groupId: show });
    const last = repository.addSlide({ playlistId });

    // The delete runs inside an outer transaction, and its log entry has to wait until that one is
    // stored.
    database.db.transaction(() => {
      expect(repository.deleteSlide(show)).toBe(true);
      expect(database.log.lines).toEqual([]);
    });
    expect(database.log.lines).toEqual([
      {
        level: 'event',
        name: 'playlist.slideshow.deleted',
        payload: { slideId: show, playlistId, childCount: 3 },
      },
    ]);
    // The last slide moves from position 4 to 0, which closes the gap left by the slideshow and
    // its three children.
    expect(repository.getSlides(playlistId)).toEqual([{ ...last, position: 0 }]);
    expect([playlist()?.slideCount, repository.deleteSlide(show)]).toEqual([1, false]);
  });

  it('takes the slides of what was a slideshow', () => {
    const show = repository.addGroupSlide({ playlistId }).id;
    repository.addSlide({ playlistId, groupId: show });
    // The slide is no slideshow by its document now, but its child still names it as parent, and
    // deleting has to go by that.
    repository.patchSlideLayers(show, { visual: { kind: 'color', color: '#102030' } });
    repository.deleteSlide(show);
    expect(order()).toEqual([]);
  });

  it('puts captured slides back as they were, all or none', () => {
    const film = repository.addSlide({ playlistId, fileId: 'film', position: 3 });
    const card = repository.addSlide({ playlistId });
    const transition = repository.setTransition({ playlistId, fromSlideId: film.id, type: 'crossfade' });
    repository.setSongReset(card.id, 5);
    const captured = repository
      .getSlides(playlistId)
      .map((slide) => ({ slide, transition: slide.id === film.id ? transition : null }));

    // One captured slide is missing and the other one changed, so putting them back has to restore
    // both kinds of difference, with the ids and the transition.
    repository.deleteSlide(film.id);
    repository.patchSlideLayers(card.id, { text: { text_content: 'Changed' } });
    repository.replaceSlides(playlistId, captured);
    expect(repository.getSlides(playlistId)).toEqual(captured.map(({ slide }) => slide));
    expect(repository.getTransitionsByPlaylist(playlistId)).toEqual([transition]);

    // The film's slide goes along with the row of its file, which leaves the card alone.
    database.sqlite.exec("DELETE FROM files WHERE file_id = 'film'");
    expect(order()).toEqual([card.id]);
    // A captured slide still refers to the missing file. The failure must not cost the card that
    // is stored.
    expect(() => repository.replaceSlides(playlistId, captured)).toThrow(/FOREIGN KEY/);
    expect(order()).toEqual([card.id]);
  });
});
