import type { PlaylistThumbnail, SongSlideView } from '../../../shared/playlists/playlist-rows';
import { songThumbnail } from '../../../shared/playlists/song-thumbnail';
import type { SlideFiles } from '../../db/slides/files/slide-files';

export interface ListThumbnailPorts {
  readonly playlists: Pick<SlideFiles, 'getFirstThumbnailSlide'>;
  readonly songs: {
    /** Null for a slide that holds no song. */
    viewOf(slideId: string): SongSlideView | null;
  };
}

/** A playlist's picture in the list: its first media or song slide's, and no other's where that has none. */
export function listThumbnail(playlistId: string, { playlists, songs }: ListThumbnailPorts): PlaylistThumbnail | null {
  const slide = playlists.getFirstThumbnailSlide(playlistId);
  if (!slide) return null;
  if (slide.kind === 'media') return slide.preview === null ? null : { kind: 'image', url: slide.preview };
  const song = songs.viewOf(slide.slideId);
  return song && songThumbnail(song);
}
