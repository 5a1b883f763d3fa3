/*
 * Covers what windows read of playlists and slides, and what they may write, against a rig that is
 * built anew for each test. Slides are read through the repository and projected one by one, or
 * through the playlist's rows, which add bed keys and connectors. Several tests store a value and
 * compare it with what is shown, because the two may differ.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { createPlaylistRig, type PlaylistRig } from '../testing/playlist-rig';
import { playlistUpdateInput, projectPlaylist } from './playlist-row';
import { createPlaylistRows } from './playlist-rows';
import { projectSlide } from './slide-row';

/**
 * Set only once a test starts, so the describe blocks may use it inside their tests but not while
 * they are being set up.
 */
let rig: PlaylistRig;
beforeEach(() => {
  rig = createPlaylistRig();
});

describe('an update of a playlist', () => {
  it.each([
    [{ final_action: 'loop', finalAction: 'exit' }, { finalAction: 'exit' }],
    [
      { title: 'Easter', description: null, thumbnailFileId: 'f' },
      { title: 'Easter', description: null, thumbnailFileId: 'f' },
    ],
    [{ created_at: 1, default_kind: 'x', serverId: undefined }, {}],
  ])('reads %j', (data, patch) => {
    expect(playlistUpdateInput(data)).toEqual(patch);
  });

  // A title must be a string, and an ending must be one of the known ones; neither falls back to a
  // default on writing.
  it.each([{ title: null }, { final_action: 'stop' }])('refuses %j', (data) => {
    expect(() => playlistUpdateInput(data)).toThrow();
  });
});

describe('a slide', () => {
  it('tells of its file only when it was read with it', () => {
    const fileId = rig.addFile('stock_pad', 'audio', { accessType: null, productId: 'stock_pad', stockKey: 'G' });
    const slide = rig.playlists.addSlide({ playlistId: rig.playlistId, fileId });
    // Projected without its file's row, the slide can't know that the file is stock, so both flags
    // are false here and true once joined.
    const alone = projectSlide(slide);
    expect(alone).toMatchObject({ file_id: fileId, slide_type: 'media', stock: false, vocal_gated: false });
    expect(alone).not.toHaveProperty('file_title');

    const [joined] = rig.playlists.getSlidesWithFiles(rig.playlistId).map(projectSlide);
    expect(joined).toMatchObject({ stock_key: 'G', stock: true, vocal_gated: true, catalogue_song: false });
    // The two flags come after the spread and override it; every other field must be the same in
    // both readings.
    expect(joined).toMatchObject({ ...alone, stock: true, vocal_gated: true });
  });

  it('tells the key and tempo that its media plays in', () => {
    const layers = { visual: { kind: 'video', file_id: 'film' }, timing: { policy: 'media', rate: 0.9 } };
    rig.addFile('film', 'video', { accessType: 'store' });
    rig.playlists.addSlide({ playlistId: rig.playlistId, layers });
    // A function, so that the slide is read again after the file has changed.
    const rate = () => rig.playlists.getSlidesWithFiles(rig.playlistId).map(projectSlide)[0]?.playback_rate;
    expect(rate()).toBe(0.9);
    // Only the file's access type changes. The slide still stores 0.9, but the operator's own
    // media is shown at 1.
    rig.files.update('film', { accessType: 'user_media' });
    expect(rate()).toBe(1);
  });

  it('is drawn as the sound or the picture that it waits for', () => {
    // No file is added: the media type can come only from what the slide awaits.
    const layers = { v: 1, awaited: { primary: { type: 'user_file', media_type: 'audio' } } };
    rig.playlists.addSlide({ playlistId: rig.playlistId, layers });
    const [waiting] = rig.playlists.getSlidesWithFiles(rig.playlistId).map(projectSlide);
    expect(waiting?.media_type).toBe('audio');
  });
});

describe("a playlist's rows", () => {
  // Songs are passed through untouched, so the rows show only what slides, files and connectors
  // give.
  const rowsOf = ({ playlists, files }: PlaylistRig) =>
    createPlaylistRows({ playlists, files, songs: { withViews: (rows) => rows } });

  it('give slideshows the key of their bed, and nothing else one', () => {
    const { playlists, playlistId } = rig;
    const bed = (fileId: string) => ({ source: 'file', file_id: fileId });
    rig.addFile('keyed', 'audio', { stockKey: 'Dm' });
    rig.addFile('keyless', 'audio', { stockKey: '' });
    playlists.addGroupSlide({ playlistId, bed: bed('keyed') });
    playlists.addGroupSlide({ playlistId, bed: bed('keyless') });
    playlists.addGroupSlide({ playlistId, bed: bed('gone') });
    // A bed drawn from a pool names no file, and 'gone' names one that was never added; both give
    // null.
    playlists.addGroupSlide({ playlistId, bed: { source: 'pool', pool: { theme: 'all' } } });
    playlists.addSlide({ playlistId, fileId: 'keyed' });
    const rows = rowsOf(rig).rowsWithFiles(playlistId);
    expect(rows.map((row) => row.bed_key)).toEqual(['Dm', null, null, null, undefined]);
    // The undefined above would look the same if the key were there without a value, so its
    // absence is checked apart.
    expect(rows[4]).not.toHaveProperty('bed_key');
  });

  it('carry the connector that leaves each slide, but for the last', () => {
    const { playlists, playlistId } = rig;
    // The middle slide is skipped over and gets no connector.
    const [first, , last] = [1, 2, 3].map(() => playlists.addBackgroundSlide({ playlistId }));
    for (const slide of [first, last]) {
      playlists.setTransition({ playlistId, fromSlideId: slide?.id ?? '', type: 'crossfade' });
    }
    const connectors = rowsOf(rig)
      .rowsWithTransitions(playlistId)
      .map(({ transition }) => transition?.type ?? null);
    // The two nulls differ in cause: the middle slide has nothing stored, while the last has a
    // crossfade that isn't shown.
    expect(connectors).toEqual(['crossfade', null, null]);
  });

  it('what only another version chose reads as the plainest, and stays stored', () => {
    const { playlists, playlistId } = rig;
    // Two slides are needed, as the connector of a last one is never shown.
    const [first] = [1, 2].map(() => playlists.addBackgroundSlide({ playlistId }));
    playlists.setTransition({ playlistId, fromSlideId: first?.id ?? '', type: 'wipe' });
    const shown = (finalAction: string) => {
      const playlist = playlists.update(playlistId, { finalAction });
      return playlist && projectPlaylist(playlist).final_action;
    };
    // Each value is stored over the one before, so 'fade to black' is what remains for the check
    // of the store below.
    expect(['stop', 'loop', 'fade to black'].map(shown)).toEqual(['exit', 'loop', 'pause']);
    expect(rowsOf(rig).rowsWithTransitions(playlistId)[0]?.transition?.type).toBe('cut');
    expect([
      playlists.getById(playlistId)?.finalAction,
      playlists.getTransitionsByPlaylist(playlistId)[0]?.type,
    ]).toEqual(['fade to black', 'wipe']);
  });
});

// A playlist that was given no slides or ending still reads with a count of 0 and 'pause'.
it('a playlist has every column', () => {
  const playlist = rig.playlists.getById(rig.playlistId);
  expect(playlist && projectPlaylist(playlist)).toMatchObject({
    id: rig.playlistId,
    title: 'Sunday',
    final_action: 'pause',
    slide_count: 0,
    default_kind: null,
  });
});
