import type { LandedSong } from '../../../shared/playback/prepared-slide';
import { fullBandSong } from '../../../shared/songs/package/fixtures/full-band';
import type { SongPackage } from '../../../shared/songs/package/manifest';
import { createArrangementRepository } from '../../db/songs/arrangement-repository';
import { projectSlide } from '../../playlists/rows/slide-row';
import { createPlaylistRig } from '../../playlists/testing/playlist-rig';
import { createSongLibrary } from '../library/song-library';
import type { SongOnAir, SongSlidePorts } from '../slides/ports';
import { createSongSlides } from '../slides/song-slides';

export type SongRig = ReturnType<typeof createSongRig>;

/** The songs of a computer that has downloaded two, over the profile's real database. */
export function createSongRig() {
  const rig = createPlaylistRig();
  const arrangements = createArrangementRepository(rig.ports);
  const landedAs = (song: SongPackage): LandedSong => ({
    song,
    mixes: { hasSimple: true, hasFull: false },
    recordingEndSec: null,
  });
  /** What lies in the folders of songs. */
  const folders: Record<string, LandedSong | null> = {
    '/songs/harbour': landedAs(fullBandSong),
    '/songs/lantern': landedAs({ ...fullBandSong, id: 'lantern', title: 'Lantern' }),
  };
  // The path is the key into `folders`, and that is how the library gets from a file to its song.
  const packOf = (name: string) =>
    rig.addFile(name, 'multitrack', { filename: `${name}-standard.zip`, localPath: `/songs/${name}` });
  // Lantern is Harbour's song under another id and title, so the two differ in nothing else.
  const packs = { harbour: packOf('harbour'), lantern: packOf('lantern') };

  /** The song that plays: the slide, whether in a service, and what was stored of it meanwhile. */
  const air = { slideId: '', inService: true, saved: [] as [slideId: string, heard: boolean][] };
  const onAir: SongOnAir = {
    isOnAir: (slideId) => slideId === air.slideId,
    // Being on air is not enough: a test can end the service and leave the song playing.
    inService: (slideId) => slideId === air.slideId && air.inService,
    saved: (slideId, { heard }) => void air.saved.push([slideId, heard]),
  };

  /** The store's documents of its items, by product. */
  const details: Record<string, object> = {};
  const library = createSongLibrary({
    files: rig.files,
    // A folder that isn't listed reads as no song.
    readLandedSong: (folder) => folders[folder] ?? null,
    itemDetail: (productId) => details[productId],
    fileExists: (path) => !path.includes('gone'),
  });
  let minted = 0;
  const settings = { songDownloads: 'light' as 'light' | 'full' | null, standardColour: '#102030' as string | null };
  const ports = {
    arrangements,
    library,
    // Goes from a song's id to the first pack that has landed with it, so `morning-harbour` gives
    // the harbour file. With its path cleared, the answer is null.
    openSongs: () => (content) => {
      const fileId = Object.values(packs).find((pack) => library.landedSong(pack)?.song.id === content.songId);
      const landed = fileId && library.landedSong(fileId);
      return landed ? { fileId, ...landed } : null;
    },
    settings: {
      lyricDisplay: () => ({ linesPerPage: 2, chords: 'off', musiciansView: 'pages' }),
      songDownloads: () => settings.songDownloads,
      standardColour: () => settings.standardColour,
    },
    // Counts up within one rig, so the ids are distinct and the same in each run: the first ends
    // in `000000000001`.
    mintId: () => `0f8fad5b-d9cb-469f-a165-${String(++minted).padStart(12, '0')}`,
  } satisfies Partial<SongSlidePorts>;

  return {
    ...rig,
    ...ports,
    packs,
    air,
    details,
    folders,
    /** This computer's, as a test may change them. */
    chosen: settings,
    projectSlide,
    slides: createSongSlides({
      ...rig,
      ...rig.order,
      ...ports,
      onAir,
      projectSlide,
    }),
  };
}
