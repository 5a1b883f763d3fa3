import type { PlaylistThumbnail, SongSlideView } from './playlist-rows';

/** A song slide as its playlist's picture in the list; null when nothing of the song is known to draw. */
export function songThumbnail(song: SongSlideView): PlaylistThumbnail | null {
  const { title, keepsake, background } = song;
  return title === null && keepsake === null && background === null ? null : { kind: 'song', song };
}
