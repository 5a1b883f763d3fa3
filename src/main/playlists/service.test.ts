/*
 * Runs the playlists service against a rig that holds the playlists, files, time, log and told
 * changes in one place. Tests set up slides through the service or straight through the rig's
 * repository, then check the answers, the titles in order and what was told. A test that needs
 * another port makes a second service from the same rig, which sees the same playlist. Since
 * changes and log lines pile up in the rig, the order of the calls within a test matters.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import type { PlaylistsService } from './service';
import { createPlaylistRig, keysOf, type PlaylistRig } from './testing/playlist-rig';

let rig: PlaylistRig;
let service: PlaylistsService;
let playlistId: string;
beforeEach(() => {
  rig = createPlaylistRig();
  service = rig.createService();
  playlistId = rig.playlistId;
});

/**
 * Empties the list as it reads, so each call answers what was told since the one before.
 */
const kinds = () => rig.changes.splice(0).map(({ kind }) => kind);

describe('a playlist', () => {
  it('is made with a title, and engaged with at once', async () => {
    // The title is trimmed and a blank description becomes null; the time is in whole seconds.
    expect(service.create({ title: ' Easter ', description: '  ' })).toMatchObject({
      title: 'Easter',
      description: null,
      first_download_at: expect.stringMatching(/\.000Z$/),
    });
    expect(() => service.create({ title: '  ' })).toThrow('Playlist title is required');
    expect((await service.getAll()).map((playlist) => [playlist.title, playlist.first_slide_thumbnail])).toContainEqual(
      ['Easter', null],
    );
  });

  it('that is gone answers null to reads, and false to a delete', () => {
    const answers = [service.getById('x'), service.getWithSlides('x'), service.update('x', { title: 'X' })];
    expect(answers).toEqual([null, null, null]);
    // The same id twice: the first call deletes the playlist and the second finds none.
    expect([service.delete(playlistId), service.delete(playlistId)]).toEqual([true, false]);
  });

  it('is copied with all that its slides are, under new ids', () => {
    // A leading space marks a slide inside the slideshow before it; its id is kept under the name
    // without the space.
    const ids = rig.addCards('walk-in', 'show', ' one', ' two', 'last');
    const { playlists } = rig;
    playlists.addBackgroundSlide({ playlistId, customTitle: 'pre', serviceRole: 'pre' });
    playlists.setTransition({ playlistId, fromSlideId: ids.show ?? '', type: 'crossfade', overlapDurationSeconds: 5 });
    // The final action has to reach the copy, while the two ids belong to the original and must
    // come out null.
    playlists.update(playlistId, { finalAction: 'loop', serverId: 'cloud', defaultId: 'included' });
    const validated: unknown[] = [];
    service = rig.createService({ validatePlaylist: (...asked) => validated.push(asked) });

    const copy = service.duplicatePlaylist(playlistId, { title: ' ', description: '' });
    expect(copy).toMatchObject({ title: 'Sunday (copy)', final_action: 'loop', server_id: null, default_id: null });
    // Six slides are copied but four are counted: the two inside the slideshow don't add to the
    // number. The copy is handed to validation once.
    expect([copy.slide_count, validated]).toEqual([4, [[copy.id, true]]]);
    expect(rig.titles(copy.id)).toEqual(['pre', 'walk-in', 'show', ' one', ' two', 'last']);
    const slides = service.getWithSlides(copy.id)?.slides ?? [];
    // The connector was set on `show`, which is third once the opening slide stands in front, and
    // so its 5 seconds are found at the third place.
    expect(slides.map(({ transition }) => transition?.overlap_duration_seconds ?? null)).toEqual([
      null,
      null,
      5,
      null,
      null,
      null,
    ]);
    expect(slides[0]?.service_role).toBe('pre');
    expect(slides.some(({ id }) => Object.values(ids).includes(id))).toBe(false);
  });
});

describe('a new slide', () => {
  it('plays a file, with its vocals as the settings have them', () => {
    // With the right channel at 0, a new video has to be split at once, or the level would have
    // nowhere to be kept.
    service = rig.createService({ defaultRightChannelLevel: () => 0 });
    rig.addFile('film', 'video');
    expect(service.addSlide(playlistId, 'film')).toMatchObject({
      split_track_enabled: 1,
      split_track_right_volume: 0,
    });
    expect(rig.files.getById('film')?.lastUsedAt).toBe(rig.time.nowSec);
    // Setting the split rewrites the slide, and this is told before the addition.
    expect(kinds()).toEqual(['slide-rewritten', 'slide-added']);
    rig.addFile('pad', 'audio', { accessType: 'stock' });
    // The same setting leaves a stock track whole.
    expect(service.addSlide(playlistId, 'pad')).toMatchObject({ split_track_enabled: 0 });
    expect(() => service.addSlide(playlistId, 'gone')).toThrow('File not found');
    expect(() => service.addSlide('gone', 'film')).toThrow('Playlist not found');
  });

  it('of a slideshow is timed as one, and leaves the order alone', () => {
    const ids = rig.addCards('show', ' one', 'last');
    // Skipping the role rules leaves this opening slide at the end, out of its place, so that any
    // repair of the order shows.
    const marked = rig.playlists.addSlide({ playlistId, serviceRole: 'pre', skipRoleRules: true, customTitle: 'pre' });
    const child = service.addSlide(playlistId, rig.addFile('hall', 'image'), null, ids.show);
    expect(child).toMatchObject({ frame_duration_seconds: 8, hold_until_advanced: 0, group_id: ids.show });
    // Adding a picture to the slideshow has not moved the opening slide to the front.
    expect(rig.playlists.getSlide(marked.id)?.position).toBeGreaterThan(0);
    service.addSlideshow(playlistId, { title: 'new' });
    // A slide at the top level does put the order right. The picture was given no title and so
    // reads ` null`.
    expect(rig.titles()).toEqual(['pre', 'show', ' one', ' null', 'last', 'new']);
  });

  it('is a card with a length, and a text only with words', () => {
    const look = { text_font_size: 40 };
    // No length is given, so the card gets 30 seconds, and these count as typed by the operator.
    expect(service.addBackgroundSlide(playlistId, { color: '#102030', ...look })).toMatchObject({
      slide_type: 'background',
      background_color: '#102030',
      frame_duration_seconds: 30,
      layers: { timing: { authored: true } },
    });
    // A font size alone makes no text: there must be words for it to style.
    expect(service.addBackgroundSlide(playlistId, look).layers).not.toHaveProperty('text');
    expect(service.addBackgroundSlide(playlistId, { text_content: 'Hi', ...look })).toMatchObject({
      text_content: 'Hi',
      text_font_size: 40,
    });
  });

  it('of a song goes to the songs', () => {
    const asked: unknown[] = [];
    // Records what it is asked and then throws. No file `pack` exists in the rig, so an attempt to
    // add it as an ordinary file would fail with another message.
    const songs = {
      withViews: (rows: never) => rows,
      openViews: () => () => null,
      isSongDownload: (fileId: string) => fileId === 'pack',
      addSongDownload(...placement: unknown[]): never {
        asked.push(placement);
        throw new Error('not-placeable');
      },
    };
    service = rig.createService({ songs });
    expect(() => service.addSlide(playlistId, 'pack', 2, 'show', { serviceRole: 'pre' })).toThrow('not-placeable');
    // The position stays an argument of its own, while group and role travel together; the look is
    // null as none was given.
    expect(asked).toEqual([[playlistId, 'pack', 2, { groupId: 'show', serviceRole: 'pre', look: null }]]);
  });
});

describe("a slide's settings", () => {
  it('are stored and told, together with what was left out', () => {
    const { id } = service.addSlide(playlistId, rig.addFile('film', 'video'));
    // Drops what adding the slide told, so that the next call shows the save alone.
    kinds();
    // The film fills the picture and the slide is no slideshow, so the backdrop's fit and the
    // group settings are left out while the key offset and title are stored.
    const data = { key_offset: 2, audio_background_image_fit: 'cover', group_config: '{}', custom_title: 'Advent' };
    expect(service.updateSlide(id, data)).toMatchObject({ key_offset: 2, custom_title: 'Advent' });
    expect(kinds()).toEqual(['key-offset-saved', 'slide-rewritten']);
    expect(rig.log.lines.map(({ name, payload }) => [name, payload])).toEqual([
      ['playlists.save.fit-collision', { slideId: id, ignored: 'audio_background_image_fit' }],
      ['playlists.save.group-config-ignored', { slideId: id }],
    ]);
    expect(() => service.updateSlide('gone', {})).toThrow('Slide not found');
  });
});

describe('the running order', () => {
  it('keeps its ends and names its music, whatever moves', () => {
    const bed = { source: 'pool', pool: { theme: 'all' } };
    const { playlists } = rig;
    const walkOut = playlists.addGroupSlide({ playlistId, bed, customTitle: 'Post-Service Music' });
    const { a = '' } = rig.addCards('a', 'b');
    // The music is second after this and keeps its title; it is renamed once the slide before it
    // is deleted and it comes first.
    expect(service.moveSlide(a, 0)).toBe(true);
    expect(rig.titles()).toEqual(['a', 'Post-Service Music', 'b']);
    service.deleteSlide(a);
    expect(rig.titles()).toEqual(['Pre-Service Music', 'b']);
    expect([service.moveSlide('gone', 0), service.deleteSlide('gone')]).toEqual([true, false]);

    playlists.addBackgroundSlide({
      playlistId,
      customTitle: 'post',
      serviceRole: 'post',
      skipRoleRules: true,
      position: 0,
    });
    // The closing slide was forced to the front, so putting it last shifts all three slides.
    expect(rig.order.reconcilePlaylistOrder(playlistId)).toMatchObject({ repaired: 3 });
    expect(rig.titles()).toEqual(['Pre-Service Music', 'b', 'post']);
    const logged = rig.log.lines.length;
    // A second run finds nothing to do and must not log either.
    expect(rig.order.reconcilePlaylistOrder(playlistId)).toEqual({ repaired: 0, retitled: 0, reshaped: 0 });
    // The music that now opens the service is still the slide added as `walkOut`: it was renamed,
    // not replaced.
    expect([rig.log.lines.length, walkOut.id]).toEqual([logged, playlists.getSlides(playlistId)[0]?.id]);
  });

  it('takes a copy just after its slide, a slideshow whole', () => {
    const ids = rig.addCards('show', ' one', ' two', 'last');
    // The slideshow is copied before `one` is, so its copy holds a single ` one` and stands after
    // the last slide of the original.
    service.duplicateSlide(ids.show ?? '');
    service.duplicateSlide(ids.one ?? '');
    expect(rig.titles()).toEqual(['show', ' one', ' one', ' two', 'show', ' one', ' two', 'last']);
    const opening = rig.playlists.addBackgroundSlide({ playlistId, serviceRole: 'pre' });
    // The copy of an opening slide gives up the role and comes right behind it.
    expect(service.duplicateSlide(opening.id)).toMatchObject({ service_role: null, position: 1 });
  });
});

describe('a connector', () => {
  it('keeps what a change does not name', () => {
    const { a = '' } = rig.addCards('a', 'b');
    // The first change makes the connector, and what it doesn't name is filled in: a cut with 2
    // seconds.
    expect(service.setTransition(a, { presenter_notes: 'Wait' })).toMatchObject({
      type: 'cut',
      overlap_duration_seconds: 2,
      presenter_notes: 'Wait',
    });
    service.setTransition(a, { type: 'crossfade', overlap_duration_seconds: 4 });
    // Null is a value here and clears the notes, whereas the type and overlap are not named and
    // stay.
    expect(service.setTransition(a, { presenter_notes: null })).toMatchObject({
      type: 'crossfade',
      overlap_duration_seconds: 4,
      presenter_notes: null,
    });
    expect(rig.changes.at(-1)).toEqual({ kind: 'connector-set', playlistId, type: 'crossfade' });
    expect(() => service.setTransition(a, { type: 'wipe' })).toThrow();
  });

  it('is told with the keys on both sides, also where one can not be read', async () => {
    const { a = '', b = '', c = '' } = rig.addCards('a', 'b', 'c');
    for (const slideId of [a, b, c]) service.setTransition(slideId, { type: 'auto_pad' });
    const heard: unknown[] = [];
    const keys = {
      ...keysOf({ [a]: 'C' }),
      // Reading the key of `b` fails outright, while `c` merely has none; both must reach the
      // provider as null.
      ensureSlideKey: (slideId: string) =>
        slideId === b ? Promise.reject(new Error('offline')) : keysOf({ [a]: 'C' }).ensureSlideKey(slideId),
    };
    const provider = {
      transitionType: 'auto_pad' as const,
      facts: ({ outgoingKey, incomingKey }: { outgoingKey: string | null; incomingKey: string | null }) => {
        heard.push([outgoingKey, incomingKey]);
        return null;
      },
    };
    service = rig.createService({ keys, transitionFacts: [provider] });
    // The provider answers null as well, so these answers alone can't show whether it was asked;
    // `heard` does.
    for (const slideId of [a, b, c, 'gone']) await expect(service.getTransitionFacts(slideId)).resolves.toBeNull();
    // From `a` to `b` one key is known, from `b` to `c` none. The last slide has nothing after it
    // and `gone` doesn't exist, so neither reaches the provider.
    expect(heard).toEqual([
      ['C', null],
      [null, null],
    ]);
  });
});
