import { runningOrder } from '../../../../../shared/playlists/editor/running-order';
import type { SlideRow } from '../../../../../shared/playlists/editor/slide-row';
import type { PlaylistThumbnail } from '../../../../../shared/playlists/playlist-rows';
import { songThumbnail } from '../../../../../shared/playlists/song-thumbnail';
import type { ListedPlaylist } from '../state/state';
import { playlistTotal } from './playlist-length';

/** The open playlist in the list, as its slides stand now: the list isn't read anew for each change. */
export const listedAsOpen = (listed: ListedPlaylist, slides: readonly SlideRow[]): ListedPlaylist => ({
  ...listed,
  slide_count: runningOrder(slides).cards.length,
  total_duration_seconds: playlistTotal(slides).seconds,
  first_slide_thumbnail: thumbnailOf(slides, listed.first_slide_thumbnail),
});

/** The main process also knows pictures that the rows don't tell: what it has found stays, unless it was a song's. */
function thumbnailOf(slides: readonly SlideRow[], known: PlaylistThumbnail | null): PlaylistThumbnail | null {
  const first = slides.find(({ slide_type }) => slide_type === 'media' || slide_type === 'song');
  if (first?.song) return songThumbnail(first.song);
  if (first?.preview_image_path) return { kind: 'image', url: first.preview_image_path };
  return slides.length === 0 || known?.kind === 'song' ? null : known;
}

/** The latest change first; equal ones keep their order. */
export const orderedPlaylists = (playlists: readonly ListedPlaylist[]): readonly ListedPlaylist[] =>
  playlists.toSorted((a, b) => b.updated_at - a.updated_at);

/** A handful needs no search. */
export const playlistSearchOffered = (count: number): boolean => count > 5;

/** Whether one of the texts holds what is searched for. */
export const matchesSearch = (query: string, ...texts: readonly (string | null)[]): boolean =>
  texts.some((text) => text?.toLowerCase().includes(query.trim().toLowerCase()));
