import { createSongEdits, type SongEdits } from './edit-songs';
import { createSongPlaces, type SongPlaces } from './place-songs';
import type { SongSlidePorts } from './ports';
import { createStoredSongs, type StoredSongs } from './stored-songs';

/**
 * The slides that play a multitrack song. Each holds its own copy of an arrangement and follows the saved one, until it is
 * changed for its playlist alone. An operation stores all of it or nothing, and refuses with a `SongSlideError`.
 */
export type SongSlides = SongPlaces & SongEdits & Pick<StoredSongs, 'withViews' | 'openViews'>;

export function createSongSlides(ports: SongSlidePorts): SongSlides {
  const songs = createStoredSongs(ports);
  const { withViews, openViews } = songs;
  return { withViews, openViews, ...createSongPlaces(ports, songs), ...createSongEdits(ports, songs) };
}
