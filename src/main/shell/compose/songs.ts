import { randomUUID } from 'node:crypto';
import { standardColour } from '../../../shared/songs/look/standard-look';
import { createNodeFsPort } from '../../host/disk/node-ports';
import { createSongSource } from '../../playback/prepare/song-source';
import { lyricDisplaySettings, type SettingsRepository } from '../../settings/settings-repository';
import { createSongLibrary } from '../../songs/library/song-library';
import type { SongSlidePorts } from '../../songs/slides/ports';
import { createSongSlides, type SongSlides } from '../../songs/slides/song-slides';
import type { Ground } from './ground';
import { noLandedSong } from './not-yet';
import type { Repositories } from './repositories';

/** What the playlists lend to their song slides. */
type FromPlaylists = Omit<
  SongSlidePorts,
  'playlists' | 'library' | 'openSongs' | 'arrangements' | 'settings' | 'mintId'
>;

export function composeSongSlides(
  { tenant }: Pick<Ground, 'tenant'>,
  { playlists, files, arrangements, catalogueCache }: Repositories,
  settings: SettingsRepository,
  fromPlaylists: FromPlaylists,
): SongSlides {
  return createSongSlides({
    ...fromPlaylists,
    playlists,
    arrangements,
    library: createSongLibrary({
      files,
      readLandedSong: noLandedSong,
      itemDetail: (productId, variantId) => catalogueCache.getItemByVariant(productId, variantId)?.detail,
      fileExists: createNodeFsPort().exists,
    }),
    openSongs() {
      const songFor = createSongSource({ getLandedSongs: files.getLandedSongs, readLandedSong: noLandedSong });
      return (content) => songFor(content)?.download ?? null;
    },
    settings: {
      lyricDisplay: () => lyricDisplaySettings(settings),
      songDownloads: () => settings.get('songs.downloads'),
      standardColour: () =>
        standardColour(settings.get('songs.standardBackgroundColor'), tenant.brand.standardBackgroundColor),
    },
    mintId: randomUUID,
  });
}
