/*
 * Composes the song slides from the repositories, the landed songs and the settings, together with
 * what the playlists lend. A slide's song is found through `openSongs`, which is also handed out
 * so that others look songs up in the same way.
 */
import { randomUUID } from 'node:crypto';
import { standardColour } from '../../../shared/songs/look/standard-look';
import { createNodeFsPort } from '../../host/disk/node-ports';
import { createSongSource } from '../../playback/prepare/song-source';
import { lyricDisplaySettings, type SettingsRepository } from '../../settings/settings-repository';
import type { LandedSongs } from '../../song-packages/landed-songs';
import { createSongLibrary } from '../../songs/library/song-library';
import type { SongSlidePorts } from '../../songs/slides/ports';
import { createSongSlides, type SongSlides } from '../../songs/slides/song-slides';
import type { Ground } from './ground';
import type { Repositories } from './repositories';

/** What the playlists lend to their song slides. */
type FromPlaylists = Omit<
  SongSlidePorts,
  'playlists' | 'library' | 'openSongs' | 'arrangements' | 'settings' | 'mintId'
>;

export interface ComposedSongs {
  readonly slides: SongSlides;
  readonly openSongs: SongSlidePorts['openSongs'];
}

export function composeSongs(
  { tenant }: Pick<Ground, 'tenant'>,
  { playlists, files, arrangements, catalogueCache }: Repositories,
  settings: SettingsRepository,
  { readLandedSong }: LandedSongs,
  fromPlaylists: FromPlaylists,
): ComposedSongs {
  // Each call makes a new song source, and the function it returns keeps to that one for all its
  // lookups. A caller with many contents can therefore open once and ask repeatedly.
  const openSongs = () => {
    const songFor = createSongSource({ getLandedSongs: files.getLandedSongs, readLandedSong });
    // Content for which no song is found gives null.
    return (content: Parameters<typeof songFor>[0]) => songFor(content)?.download ?? null;
  };
  const slides = createSongSlides({
    ...fromPlaylists,
    playlists,
    arrangements,
    library: createSongLibrary({
      files,
      readLandedSong,
      // An item that the catalogue cache does not hold gives undefined, not an error.
      itemDetail: (productId, variantId) => catalogueCache.getItemByVariant(productId, variantId)?.detail,
      fileExists: createNodeFsPort().exists,
    }),
    openSongs,
    settings: {
      // These are functions so that each use reads the setting as it is then; a changed setting
      // needs no new composition.
      lyricDisplay: () => lyricDisplaySettings(settings),
      songDownloads: () => settings.get('songs.downloads'),
      standardColour: () =>
        standardColour(settings.get('songs.standardBackgroundColor'), tenant.brand.standardBackgroundColor),
    },
    mintId: randomUUID,
  });
  return { slides, openSongs };
}
