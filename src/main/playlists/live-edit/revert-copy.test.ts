/*
 * Stores edits in a playlist and checks what a Revert then brings back. Before each test a new rig
 * is captured as `atStart`; the Revert tests edit the rig, capture it again and hand both captures
 * to `revertCopy`, and where the outcome is read as titles, the result goes through
 * `restorePlaylist` first. The last two tests leave `revertCopy` out: they check the restoring
 * itself, and the functions that put a heard level or song into a copy.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import type { CapturedPlaylist } from '../../db/playlists/captured-playlist';
import { createPlaylistRig, type PlaylistRig } from '../testing/playlist-rig';
import { revertCopy, withBedVolume, withSongSlot, withVocalLevel } from './revert-copy';

let rig: PlaylistRig;
let atStart: CapturedPlaylist;
let ids: Record<string, string>;
const capture = () => {
  const captured = rig.playlists.capturePlaylist(rig.playlistId);
  if (!captured) throw new Error('no playlist');
  return captured;
};
beforeEach(() => {
  rig = createPlaylistRig();
  // A leading space marks a slide of the slideshow before it; lookups by `id` leave the space out,
  // as in `id('two')`.
  ids = rig.addCards('A', 'Show', ' one', ' two', 'On air', 'B', 'C', 'Next show', ' three', ' four', 'D');
  atStart = capture();
});
const id = (title: string) => ids[title] ?? '';
const place = (title: string) => rig.playlists.getSlides(rig.playlistId).findIndex((slide) => slide.id === id(title));

/** Applies all that is stored while a slide is on air, and reverts what is left; answers the titles then. */
function applyAndRevert(onAir: string, edit: () => void) {
  edit();
  const fresh = capture();
  // The slide on air must still be stored here: without it `place` gives -1, the slice starts at
  // 0, and the played slides would count as applied too.
  const anchorId = id(onAir);
  const slideIds = fresh.rows
    .slice(place(onAir) + 1)
    .filter(({ slide }) => slide.groupId !== anchorId)
    .map(({ slide }) => slide.id);
  rig.playlists.restorePlaylist(revertCopy(atStart, fresh, { anchorId, slideIds: new Set(slideIds) }));
  const positions = rig.playlists.getSlides(rig.playlistId).map(({ position }) => position);
  expect(positions).toEqual(positions.map((_, index) => index));
  return rig.titles();
}

describe('a Revert after an Apply', () => {
  const all = ['A', 'Show', ' one', ' two', 'On air', 'B', 'C', 'Next show', ' three', ' four', 'D'];
  const without = (...titles: string[]) => all.filter((title) => !titles.includes(title.trim()));

  it.each<[string, string, () => void, () => string[]]>([
    [
      'brings back what was deleted of the played slides',
      'On air',
      () => rig.playlists.deleteSlide(id('A')),
      () => all,
    ],
    ['keeps what was deleted ahead', 'On air', () => rig.playlists.deleteSlide(id('C')), () => without('C')],
    [
      'plays a slide once that was moved ahead',
      'On air',
      () => rig.playlists.move(id('A'), place('C')),
      () => ['Show', ' one', ' two', 'On air', 'B', 'C', 'A', 'Next show', ' three', ' four', 'D'],
    ],
    [
      'puts a slide back that was moved up among the played ones, after the one that it followed',
      'On air',
      () => {
        // C now lies before the slide on air, so it isn't among the applied ids. In `atStart` it
        // followed B, so it goes back behind B; D is no longer stored, so it stays away.
        rig.playlists.move(id('C'), 0);
        rig.playlists.deleteSlide(id('D'));
      },
      () => without('D'),
    ],
    ['holds the slideshow on air together', 'Show', () => rig.playlists.deleteSlide(id('two')), () => all],
    [
      'never parts a slideshow',
      'On air',
      () => {
        // D goes back after ' four', which it followed at the start, and so lands between ' four'
        // and ' three' in their new order. Gathering the slideshow's slides behind it then moves D
        // past both.
        rig.playlists.move(id('D'), 0);
        rig.playlists.move(id('three'), place('four'));
      },
      () => ['A', 'Show', ' one', ' two', 'On air', 'B', 'C', 'Next show', ' four', ' three', 'D'],
    ],
  ])('%s', (_, onAir, edit, expected) => expect(applyAndRevert(onAir, edit)).toEqual(expected()));

  it('keeps the edits that were heard, undoes the others, and takes the new way out of the slide on air', () => {
    const rename = (title: string) => rig.playlists.updateSlideMeta(id(title), { customTitle: `${title}!` });
    const leave = (title: string) =>
      rig.playlists.setTransition({ playlistId: rig.playlistId, fromSlideId: id(title), type: 'crossfade' });
    // A was played, so it loses both its new title and its transition. On air gets its old title
    // back but keeps the stored transition, which is still to come; B lies ahead and keeps both.
    const titles = applyAndRevert('On air', () => {
      for (const title of ['A', 'On air', 'B']) {
        rename(title);
        leave(title);
      }
    });
    expect(titles).toEqual(['A', 'Show', ' one', ' two', 'On air', 'B!', 'C', 'Next show', ' three', ' four', 'D']);
    const leaving = rig.playlists.getTransitionsByPlaylist(rig.playlistId).map(({ fromSlideId }) => fromSlideId);
    expect(leaving.toSorted()).toEqual([id('On air'), id('B')].toSorted());
  });

  it('brings the slide on air back that was removed, with its way out', () => {
    const { playlistId, playlists } = rig;
    playlists.setTransition({ playlistId, fromSlideId: id('On air'), type: 'crossfade' });
    // Captured again so that it holds the transition: once the slide is deleted, the fresh capture
    // has no row to take it from.
    atStart = capture();
    playlists.deleteSlide(id('On air'));
    playlists.deleteSlide(id('C'));
    const ahead = ['B', 'Next show', 'three', 'four', 'D'].map(id);
    playlists.restorePlaylist(revertCopy(atStart, capture(), { anchorId: id('On air'), slideIds: new Set(ahead) }));
    expect(rig.titles()).toEqual(without('C'));
    expect(playlists.getTransitionsByPlaylist(playlistId)).toMatchObject([{ fromSlideId: id('On air') }]);
  });

  it('undoes everything that was stored where the service had lost its place', () => {
    rig.playlists.update(rig.playlistId, { title: 'Evening' });
    rig.playlists.deleteSlide(id('On air'));
    // Without a place only the rows go back; the title comes from the fresh capture.
    expect(revertCopy(atStart, capture(), null)).toEqual({ ...atStart, title: 'Evening' });
    // An anchor that `atStart` doesn't have gives the fresh capture unchanged, so On air stays
    // deleted.
    const gone = { anchorId: 'gone', slideIds: new Set<string>() };
    expect(revertCopy(atStart, capture(), gone)).toEqual(capture());
  });
});

it('puts back the title and the final action, and a description if there was one', () => {
  rig.playlists.update(rig.playlistId, { title: 'Evening', description: 'Later', finalAction: 'loop' });
  rig.playlists.restorePlaylist(atStart);
  // The new description survives, since `atStart` had none to put in its place.
  expect(capture()).toEqual({ ...atStart, description: 'Later' });
  expect(rig.playlists.capturePlaylist('gone')).toBeNull();
});

it('keeps the levels and the song that were heard', () => {
  const { playlistId, playlists } = rig;
  const bed = { source: 'file', file_id: 'bed', volume: 0.2 };
  const show = playlists.addGroupSlide({ playlistId, bed }).id;
  const film = playlists.addSlide({
    playlistId,
    layers: { visual: { kind: 'video', file_id: 'film' }, audio: { primary: { source: 'visual' } } },
  }).id;
  const song = playlists.addSlide({ playlistId, layers: { song: { songId: 'grace' } } }).id;
  const before = capture();
  const layersIn = (copy: CapturedPlaylist, slideId: string) =>
    copy.rows.find(({ slide }) => slide.id === slideId)?.slide.layers;

  expect(layersIn(withBedVolume(before, show, 0.7), show)).toMatchObject({
    audio: { background: { ...bed, volume: 0.7 } },
  });
  expect(layersIn(withVocalLevel(before, film, 0.4), film)).toMatchObject({
    audio: { primary: { split: { enabled: true, right: 0.4 } } },
  });
  expect(layersIn(withSongSlot(before, song, { songId: 'hope' }), song)).toMatchObject({ song: { songId: 'hope' } });
  // `toBe` asks for the very same object: a slide without a bed, or an id that isn't in the copy,
  // leaves it untouched.
  expect(withBedVolume(before, film, 0.7)).toBe(before);
  expect(withSongSlot(before, 'gone', { songId: 'hope' })).toBe(before);
  expect(capture()).toEqual(before);
});
