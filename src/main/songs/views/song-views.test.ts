/*
 * Feeds playlist rows through `withSongViews` and checks what is added to them. Lookups start out
 * as `nothingHere`, and a test overrides just the answers that it is about, so a fact in the
 * result can be traced to one lookup or one field of the row. Song slides are checked for the view
 * that replaces their `song`, video slides for the notice or flag that they gain.
 */
import { describe, expect, it, vi } from 'vitest';
import type { LegacySlideRow } from '../../../shared/playlists/playlist-rows';
import type { SavedArrangement } from '../../../shared/songs/arrangement/saved-arrangement';
import { fullBandSong } from '../../../shared/songs/package/fixtures/full-band';
import { naturalContent } from '../../../shared/songs/slide/natural-content';
import { type SongSlideContent, write } from '../../../shared/songs/slide/song-slot';
import { type SongViewLookups, withSongViews } from './with-song-views';

/**
 * A fixed id keeps the content the same from run to run.
 */
const mintId = () => '0F5E3A52-9C4D-4B1E-8A77-1D2C3B4A5F60';
const content = naturalContent(fullBandSong, mintId);
/**
 * The revision is what a slide's `sourceRevision` is held against to tell whether it has fallen
 * behind.
 */
const saved = (id: string, revision = 1): SavedArrangement => ({
  id,
  songId: fullBandSong.id,
  fileId: 'pack',
  name: `Saved ${id}`,
  revision,
  basedOn: null,
  createdAt: 1,
  updatedAt: 1,
  lastUsedAt: null,
  content,
});

/**
 * Answers as a computer without any songs would, so a test that forgets a lookup sees empty facts.
 */
const nothingHere: SongViewLookups = {
  songFor: () => null,
  arrangement: () => null,
  keepsakeOf: () => null,
  artworkOf: () => null,
  listsSongPackage: () => false,
  songPackageComing: () => false,
};
/**
 * Has no full mix, which is why the view of a song that is here still says `fullMixHere: false`.
 */
const held = { fileId: 'pack', song: fullBandSong, recordingEndSec: null, mixes: { hasSimple: true, hasFull: false } };

/**
 * The cast lets a row carry just the fields that the views read.
 */
const row = (changes: object) =>
  ({ layers: {}, slide_type: 'media', song_reset_at: null, ...changes }) as LegacySlideRow;
/**
 * `slot` changes the song's stored content, while `changes` alters the row around it and is
 * applied last.
 */
const songRow = (slot: Partial<SongSlideContent> = {}, changes: object = {}) =>
  row({ slide_type: 'song', layers: { song: write({ ...content, songId: fullBandSong.id, ...slot }) }, ...changes });
const viewOf = (slide: LegacySlideRow, lookups: Partial<SongViewLookups>) =>
  withSongViews([slide], { ...nothingHere, ...lookups })[0]?.song;

describe('a song slide', () => {
  it('tells of a song that is here', () => {
    // A reset time of 0 still asks for a review, because the view tests for null and not for a
    // falsy value.
    const view = viewOf(songRow({}, { song_reset_at: 0 }), { songFor: () => held, artworkOf: (id) => `/${id}.jpg` });
    expect(view).toMatchObject({
      title: 'Morning Harbour',
      packageFileId: 'pack',
      artworkUrl: '/pack.jpg',
      keepsake: null,
      key: 'G',
      simpleControls: true,
      hasVocals: true,
      fullMixAsked: false,
      fullMixHere: false,
      needsReview: true,
      playlistOnly: true,
      vocalLevel: 1,
      background: { type: 'stock', id: 'stock-sunrise' },
    });
    expect(view?.durationSec).toBeGreaterThan(10);
  });

  it('tells what is kept of a song that is not', () => {
    const keepsake = { title: 'Harbour', posterUrl: null };
    const lookups = { keepsakeOf: () => keepsake };
    // What the view says without a package, whatever the keepsake holds: its title stays in
    // `keepsake` and doesn't become the view's own.
    const away = { title: null, durationSec: 0, simpleControls: false, hasVocals: false, background: null };
    expect(viewOf(songRow({ fileId: 'gone' }), lookups)).toMatchObject({ ...away, packageFileId: 'gone', keepsake });
    // The lookup would answer here as well, but this slide names no file, so it isn't asked and
    // the keepsake stays null.
    expect(viewOf(songRow(), lookups)).toMatchObject({ ...away, packageFileId: null, keepsake: null });
  });

  // The number is the revision of the saved arrangement `a`. A slide at revision 1 is behind when
  // that is 2, and up to date when it is at 2 itself.
  it.each([
    ['follows one', { sourceId: 'a', sourceRevision: 2 }, 2, { arrangementName: 'Saved a', newerArrangement: null }],
    ['is behind it', { sourceId: 'a', sourceRevision: 1 }, 2, { newerArrangement: 'Saved a', playlistOnly: false }],
    [
      'follows one that has gone',
      { sourceId: 'x', sourceName: 'Carried' },
      1,
      { arrangementName: 'Carried', newerArrangement: null, playlistOnly: false },
    ],
    ['has come from one', { basedOn: 'a' }, 1, { revertsTo: { id: 'a', name: 'Saved a' }, playlistOnly: true }],
    ['came from one that has gone', { basedOn: 'x' }, 1, { revertsTo: null }],
  ])('names its arrangement: %s', (_, slot, revision, told) => {
    // Any id but `a` counts as deleted, which is how `x` becomes an arrangement that has gone.
    const arrangement = (id: string) => (id === 'a' ? saved(id, revision) : null);
    expect(viewOf(songRow(slot), { arrangement })).toMatchObject(told);
  });

  it('shares its lookups with others of the same song', () => {
    const songFor = vi.fn(() => null);
    const rows = [songRow({ fileId: 'a' }), songRow({ fileId: 'a' }), songRow({ fileId: 'b' })];
    withSongViews(rows, { ...nothingHere, songFor });
    // Three rows make two lookups: the first two share both song and file, and the third names
    // another file.
    expect(songFor).toHaveBeenCalledTimes(2);
  });
});

describe('a video slide', () => {
  const video = {
    layers: { visual: { kind: 'video', file_id: 'film' } },
    product_id: 'item',
    variant_id: 'piano',
    catalogue_song: true,
    file_status: null,
  };
  // A trim alone keeps the slide from waiting for its song and earns it a notice instead.
  const trimmed = { ...video, start_time_seconds: 4 };
  // Still trimmed, so when no package is coming the request has no effect on the notice, which
  // goes back to `older-format`.
  const asked = { ...trimmed, song_upgrade_requested_at: 5 };
  const listed = { listsSongPackage: () => true };
  // The store lists the package and it is also on its way; `listed` alone means that nobody has
  // fetched it.
  const coming = { ...listed, songPackageComing: () => true };

  // The last column holds the fields that the row gains; null means that it gains none.
  it.each<[string, object, Partial<SongViewLookups>, object | null]>([
    ['waits for its song', video, listed, { awaits_song: true }],
    ['whose file is coming stays one', { ...video, file_status: 'paused' }, listed, null],
    ['that the store sells no song of', video, {}, null],
    ['of the operator', { ...video, catalogue_song: false }, listed, null],
    ['in a slideshow', { ...trimmed, group_id: 'show' }, listed, null],
    ['before the service', { ...video, service_role: 'pre' }, listed, null],
    ['read without its file', { ...video, product_id: undefined }, listed, null],
    ['with a trim', trimmed, coming, { video_song_notice: 'older-format' }],
    ['asked to update', asked, coming, { video_song_notice: 'updating' }],
    ['asked to update in vain', asked, listed, { video_song_notice: 'older-format' }],
  ])('%s', (_, changes, lookups, facts) => {
    const slide = row(changes);
    const [told] = withSongViews([slide], { ...nothingHere, ...lookups });
    // `toEqual` on the whole row shows that nothing else was added. Without facts the very same
    // object has to come back, not a copy.
    if (facts) expect(told).toEqual({ ...slide, ...facts });
    else expect(told).toBe(slide);
  });
});
