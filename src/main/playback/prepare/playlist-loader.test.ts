import { beforeEach, describe, expect, it } from 'vitest';
import type { LandedSong } from '../../../shared/playback/prepared-slide';
import { fullBandSong } from '../../../shared/songs/package/fixtures/full-band';
import { naturalContent } from '../../../shared/songs/slide/natural-content';
import { write } from '../../../shared/songs/slide/song-slot';
import { createFileRepository, type FileRepository } from '../../db/files/file-repository';
import { createPlaylistRepository, type PlaylistRepository } from '../../db/playlists/playlist-repository';
import { openTestDatabase, type TestDatabase } from '../../db/testing/open-test-database';
import { preparation } from '../testing/preparation';
import { createPlaylistLoader, type PlaylistLoader } from './playlist-loader';
import { createSongSource } from './songs/song-source';

let database: TestDatabase;
let playlists: PlaylistRepository;
let loader: PlaylistLoader;
let playlistId: string;
let licenceLine: string | null;

/** What lies in the folders of song packages. */
const landed: Record<string, LandedSong> = {
  '/songs/harbour': songOf(fullBandSong.id),
  '/songs/other': songOf('other'),
};

beforeEach(() => {
  database = openTestDatabase();
  playlists = createPlaylistRepository(database.ports);
  playlistId = playlists.create({ title: 'Sunday' }).id;
  licenceLine = null;
  const files: FileRepository = createFileRepository(database.ports);
  const { lyrics, songDownloads } = preparation();
  loader = createPlaylistLoader({
    playlists,
    files,
    keptCopy: () => null,
    // The list of packages comes from the file repository, but their folders are looked up in
    // `landed`, so a path that isn't there reads as no song.
    songSource: () => createSongSource({ ...files, readLandedSong: (folder) => landed[folder] ?? null }),
    licenceLine: () => licenceLine,
    creditsLogo: 'logo.svg',
    songSettings: () => ({ lyrics, songDownloads }),
    lyricSpelling: () => 'uk',
  });
  // 'gone' shares harbour's product but has failed and has no path, 'other' is complete but its
  // folder holds another song, and 'harbour 1' alone leads to the fixture's song. The space in its
  // id has to come out as %20 in the members' address.
  database.sqlite.exec(`
    INSERT INTO files (file_id, product_id, filename, media_type, status, local_path, access_type, serve_id, report_playback)
    VALUES ('film', 'film', 'film.mp4', 'video', 'completed', '/media/film.mp4', 'store', NULL, NULL),
      ('gone', 'harbour', 'gone-standard.zip', 'multitrack', 'failed', NULL, 'store', NULL, NULL),
      ('other', 'other', 'other-standard.zip', 'multitrack', 'completed', '/songs/other', 'store', NULL, NULL),
      ('harbour 1', 'harbour', 'harbour-standard.zip', 'multitrack', 'completed', '/songs/harbour', 'store', 'serve', 1)`);
});

/**
 * The packages differ by song id alone, which is what the song source matches on.
 */
function songOf(id: string): LandedSong {
  return { song: { ...fullBandSong, id }, mixes: { hasSimple: true, hasFull: false }, recordingEndSec: null };
}

const content = { ...naturalContent(fullBandSong, () => crypto.randomUUID()), songId: fullBandSong.id };
/**
 * The argument is spread last, so it wins over a fileId in the content or the changes.
 */
const addSong = (fileId: string | null, changes: Partial<typeof content> = {}) =>
  playlists.addSlide({ playlistId, layers: { song: write({ ...content, ...changes, fileId }) } }).id;
/**
 * Each call is a whole new load. A playlist that isn't found would also read as an empty list
 * here.
 */
const slides = () => loader.loadPlaylist(playlistId)?.slides ?? [];

it('prepares a playlist row by row, with its connectors', () => {
  const slideshow = playlists.addGroupSlide({ playlistId }).id;
  for (const _ of [1, 2, 3]) playlists.addSlide({ playlistId, fileId: 'film', groupId: slideshow });
  const film = playlists.addSlide({ playlistId, fileId: 'film' }).id;
  playlists.setTransition({ playlistId, fromSlideId: film, type: 'crossfade', fadeInDurationSeconds: 0 });

  expect(loader.loadPlaylist(playlistId)).toMatchObject({ id: playlistId, title: 'Sunday' });
  // The group's row carries its own id as groupId, so isGroupChild is what tells it from its three
  // children. The index runs on through them, which leaves the film at 4.
  expect(slides().map(({ index, isGroupChild, groupId }) => [index, isGroupChild, groupId])).toEqual([
    [0, false, slideshow],
    [1, true, slideshow],
    [2, true, slideshow],
    [3, true, slideshow],
    [4, false, null],
  ]);
  expect(slides()[0]).toMatchObject({ slideType: 'group', groupChildCount: 3, transition: null });
  // No overlap was passed to setTransition, yet 2 comes out; the fade-in of 0 has to survive as a
  // real value and not count as unset.
  expect(slides()[4]?.transition).toMatchObject({ type: 'crossfade', overlapDuration: 2, fadeInDuration: 0 });

  const [, child] = slides();
  // The loader works out the inputs of the whole playlist before it picks one slide, so index and
  // group agree with a full load.
  expect(loader.prepareOneSlide(child?.id)).toEqual(child);
});

// The empty object also stands for a playlist without an id: prepareLivePlaylist reads playlistId,
// then id, and gets undefined from both.
it.each([undefined, null, 7, '', 'unknown', {}])('finds nothing under %j', (id) => {
  expect([loader.loadPlaylist(id), loader.prepareLivePlaylist(id), loader.prepareOneSlide(id)]).toEqual([
    null,
    null,
    null,
  ]);
});

it('reads a running playlist again by its id alone', () => {
  const stored = loader.loadPlaylist(playlistId);
  expect(stored?.slides).toEqual([]);
  // In the last one playlistId wins over id, so 'other' is not looked up. The slide inside the
  // second is ignored, since the stored playlist has none.
  for (const running of [playlistId, { id: playlistId, slides: [{}] }, { playlistId, id: 'other' }]) {
    expect(loader.prepareLivePlaylist(running)).toEqual(stored);
  }
});

it('shows a licence number from the next load on', () => {
  playlists.addSlide({ playlistId, fileId: 'film' });
  expect(slides()[0]?.ccliOverlayText).toBeNull();
  // The loader isn't rebuilt: it calls the licenceLine port again for each load.
  licenceLine = 'CCLI # 1';
  expect(slides()[0]?.ccliOverlayText).toBe('CCLI # 1');
});

describe('a song', () => {
  // Each case has to end at 'harbour 1'. The source takes the named package only if its song id
  // matches the slide's, and otherwise goes through the packages until one does.
  it.each([
    ['the package that its slide names', 'harbour 1'],
    ["this computer's copy, where the named one is gone", 'gone'],
    ["this computer's copy, where the named one holds another song", 'other'],
    ["this computer's copy, where none is named", null],
  ])('plays %s', (_package, fileId) => {
    addSong(fileId);
    expect(slides()).toMatchObject([
      {
        slideType: 'song',
        mediaType: 'stems',
        fileId: 'harbour 1',
        title: fullBandSong.title,
        musicKey: fullBandSong.key,
        serveId: 'serve',
        reportPlayback: true,
        audioBackdrop: { kind: 'video', fileId: `stock_${fullBandSong.defaultBackground.motion.background}` },
        song: { download: { membersUrl: 'qxmedia://song/harbour%201/' }, credits: { logoImage: 'logo.svg' } },
      },
    ]);
    // The length is that of the planned arrangement; a plan of zero seconds would have come out as
    // null.
    expect(slides()[0]?.fileDurationSeconds).toBeGreaterThan(0);
  });

  it('that is not here stays a song without a download', () => {
    // The slot reads well, but no package holds this song. So the content is kept, while the
    // length is 0 in the song and null on the slide.
    addSong('gone', { songId: 'unknown' });
    expect(slides()).toMatchObject([
      { slideType: 'song', title: 'Untitled', fileId: null, fileDurationSeconds: null, audioBackdrop: null },
    ]);
    expect(slides()[0]?.song).toMatchObject({ content: { songId: 'unknown' }, download: null, durationSec: 0 });
  });

  it('whose slot does not read plays nothing', () => {
    // The slot is an object with something in it, so the slide still counts as a song, and without
    // content its rate is that of tempo 0, which is 1.
    playlists.addSlide({ playlistId, layers: { song: { songId: fullBandSong.id } } });
    expect(slides()[0]).toMatchObject({ slideType: 'song', playbackRate: 1, song: { content: null, download: null } });
  });

  it("has the licence in its credits, and its slide's choices over the settings", () => {
    licenceLine = 'CCLI # 1';
    // A tempo of -5 percent gives the rate 0.95. Two lines per page is the slide's own choice, and
    // the nulls leave chords and musiciansView to the settings.
    addSong(null, { tempoPercent: -5, lyrics: { linesPerPage: 2, chords: null, musiciansView: null } });
    expect(slides()[0]).toMatchObject({
      ccliOverlayText: null,
      playbackRate: 0.95,
      song: {
        credits: { licenceLine: 'CCLI # 1' },
        display: { linesPerPage: 2, chords: 'off', musiciansView: 'pages' },
      },
    });
  });

  it('is previewed with an edit that nothing stores', () => {
    const id = addSong(null);
    const before = slides();
    // The edit is laid over the content read from the slot, so 10 percent more tempo gives the
    // rate 1.1; the load after it shows the stored row unchanged.
    expect(loader.prepareSongPreview(id, { keyOffset: 2, tempoPercent: 10 })).toMatchObject({
      id,
      keyOffset: 2,
      playbackRate: 1.1,
    });
    expect(slides()).toEqual(before);
    const film = playlists.addSlide({ playlistId, fileId: 'film' });
    expect(loader.prepareSongPreview(film.id, { keyOffset: 2 })).toBeNull();
  });

  it('plays without a playlist as it would in one', () => {
    addSong(null);
    const alone = loader.prepareStandaloneSong(content, 'arrangement_1');
    // The song is the playlist's only slide, so both have index 0 and the id is all that may
    // differ.
    expect(alone).toEqual({ ...slides()[0], id: 'arrangement_1' });
  });
});
