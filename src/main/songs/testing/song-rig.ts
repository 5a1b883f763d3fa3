import { fullBandSong } from '../../../shared/songs/package/fixtures/full-band';
import type { SongPackage } from '../../../shared/songs/package/manifest';
import { createArrangementRepository } from '../../db/songs/arrangement-repository';
import { projectSlide } from '../../playlists/rows/slide-row';
import { createPlaylistRig } from '../../playlists/testing/playlist-rig';
import { createSongLibrary } from '../library/song-library';
import type { SongOnAir } from '../slides/ports';
import { createSongSlides } from '../slides/song-slides';

export type SongRig = ReturnType<typeof createSongRig>;

/** The songs of a computer that has downloaded two, over the profile's real database. */
export function createSongRig() {
  const rig = createPlaylistRig();
  const arrangements = createArrangementRepository(rig.ports);
  const songs: Readonly<Record<string, SongPackage>> = {
    '/songs/harbour': fullBandSong,
    '/songs/lantern': { ...fullBandSong, id: 'lantern', title: 'Lantern' },
  };
  const packOf = (name: string) =>
    rig.addFile(name, 'multitrack', { filename: `${name}-standard.zip`, localPath: `/songs/${name}` });
  const packs = { harbour: packOf('harbour'), lantern: packOf('lantern') };

  /** The song that plays: the slide, whether in a service, and what was stored of it meanwhile. */
  const air = { slideId: '', inService: true, saved: [] as [slideId: string, heard: boolean][] };
  const onAir: SongOnAir = {
    isOnAir: (slideId) => slideId === air.slideId,
    inService: (slideId) => slideId === air.slideId && air.inService,
    saved: (slideId, { heard }) => void air.saved.push([slideId, heard]),
  };

  /** The store's documents of its items, by product. */
  const details: Record<string, object> = {};
  const library = createSongLibrary({
    files: rig.files,
    readLandedSong: (folder) => (songs[folder] ? { song: songs[folder] } : null),
    itemDetail: (productId) => details[productId],
    fileExists: (path) => !path.includes('gone'),
  });
  let minted = 0;

  return {
    ...rig,
    arrangements,
    packs,
    air,
    details,
    library,
    slides: createSongSlides({
      ...rig,
      ...rig.order,
      arrangements,
      library,
      onAir,
      projectSlide,
      markFileUsed: rig.files.markUsed,
      openSongs:
        () =>
        ({ songId }) => {
          const fileId = Object.values(packs).find((pack) => library.songOf(pack)?.id === songId);
          const song = fileId && library.songOf(fileId);
          return song ? { fileId, song, recordingEndSec: null, mixes: { hasSimple: true, hasFull: false } } : null;
        },
      settings: {
        lyricDisplay: () => ({ linesPerPage: 2, chords: 'off', musiciansView: 'pages' }),
        songDownloads: () => 'light',
        standardColour: () => '#102030',
      },
      mintId: () => `0f8fad5b-d9cb-469f-a165-${String(++minted).padStart(12, '0')}`,
    }),
  };
}
