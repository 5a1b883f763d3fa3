import type { ItemSongs } from '../../../downloads/channels/delete-item';
import type { SongPackages } from '../../../downloads/ports';
import { createLandedFolders, createLandingDisk } from '../../../host/disk/package-disk';
import { createSongSource, type SongSource } from '../../../playback/prepare/songs/song-source';
import { createLandedSongs, type LandedSongs } from '../../../song-packages/landed-songs';
import { createPackLanding } from '../../../song-packages/landing/land-packs';
import { SongPackRefusal } from '../../../song-packages/landing/refusal';
import { stemsFolderIn } from '../../../song-packages/package-folder';
import { inTurns } from '../../../utils/in-turns';
import type { Repositories } from '../application/repositories';

/** The songs that are here as packages, and what makes them of what the store delivers. */
export interface ComposedSongPackages extends LandedSongs {
  readonly landing: SongPackages;
  /** For one read: which package plays a slide's song. */
  readonly songSource: () => SongSource;
  /** The same for who only asks whether a song is here. */
  readonly songsHere: () => (songId: string) => boolean;
  /** For a launch: the first read of a song takes long, and whoever looks for one that isn't here reads them all. */
  readAll(): Promise<unknown>;
  /** For whoever deletes downloads. */
  readonly itemSongs: ItemSongs;
}

export function composeSongPackages({
  files,
  arrangements,
}: Pick<Repositories, 'files' | 'arrangements'>): ComposedSongPackages {
  const landed = createLandedSongs(createLandedFolders());
  const songSource = () => createSongSource({ ...files, ...landed });
  const songsHere = () => {
    const source = songSource();
    return (songId: string) => source({ songId, fileId: null }) !== null;
  };
  return {
    ...landed,
    songSource,
    songsHere,
    readAll: () => inTurns(files.getLandedSongs(), ({ localPath }) => localPath && landed.readLandedSong(localPath)),
    landing: {
      ...createPackLanding(createLandingDisk()),
      stemsFolderIn,
      refusalOf: (failure) => (failure instanceof SongPackRefusal ? failure : null),
    },
    itemSongs: {
      songOf(fileId) {
        const folder = files.getById(fileId)?.localPath;
        return folder ? (landed.readLandedSong(folder)?.song.id ?? null) : null;
      },
      holdsSong: (songId) => songsHere()(songId),
      deleteArrangements: (songId) => void arrangements.deleteForSong(songId),
    },
  };
}
