import type { PlaylistRepository } from '../../db/playlists/playlist-repository';
import type { SlideRecord } from '../../db/slides/slide-reads';
import type { DownloadReference } from '../references/download-reference';

/** The slide that a reference's file is for, wherever it stands by now; null when it has gone. */
export function referencedSlide(
  playlists: Pick<PlaylistRepository, 'getSlide' | 'getSlides'>,
  playlistId: string,
  { slideId, position }: DownloadReference,
): SlideRecord | null {
  if (slideId !== undefined) {
    const slide = playlists.getSlide(slideId);
    return slide?.playlistId === playlistId ? slide : null;
  }
  return playlists.getSlides(playlistId).find((slide) => slide.position === position) ?? null;
}
