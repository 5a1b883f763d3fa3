import type { RepositoryPorts } from '../repository-ports';
import type { PlaylistRow, TransitionRow } from '../schema';
import type { CapturedSlide, SlideRemovals } from '../slides/remove-slides';
import type { SlideReads } from '../slides/slide-reads';
import type { PlaylistPart } from './playlist-part';
import type { TransitionPart } from './transition-part';

/** A playlist as it was stored at one moment. It is kept in memory alone. */
export interface CapturedPlaylist extends Pick<PlaylistRow, 'title' | 'description' | 'finalAction'> {
  readonly playlistId: string;
  /** By position. */
  readonly rows: readonly CapturedSlide[];
}

export interface PlaylistCaptures {
  /** Null for a playlist that isn't there. */
  capturePlaylist(playlistId: string): CapturedPlaylist | null;
  /** Puts it back as it was captured, ids included; fails and changes nothing where a slide's own file has gone since. */
  restorePlaylist(captured: CapturedPlaylist): void;
}

type Parts = Pick<PlaylistPart, 'getById' | 'update'> &
  Pick<SlideReads, 'getSlides'> &
  Pick<SlideRemovals, 'replaceSlides'> &
  Pick<TransitionPart, 'getTransitionsByPlaylist'>;

export function createPlaylistCaptures({ db }: Pick<RepositoryPorts, 'db'>, playlists: Parts): PlaylistCaptures {
  return {
    capturePlaylist(playlistId) {
      const playlist = playlists.getById(playlistId);
      if (!playlist) return null;
      const { title, description, finalAction } = playlist;
      const leaving = new Map<string, TransitionRow>(
        playlists.getTransitionsByPlaylist(playlistId).map((transition) => [transition.fromSlideId, transition]),
      );
      const rows = playlists
        .getSlides(playlistId)
        .map((slide) => ({ slide, transition: leaving.get(slide.id) ?? null }));
      return { playlistId, title, description, finalAction, rows };
    },
    restorePlaylist: ({ playlistId, title, description, finalAction, rows }) =>
      db.transaction(() => {
        playlists.replaceSlides(playlistId, rows);
        // What the playlist didn't have then stays as it is now.
        playlists.update(playlistId, {
          title,
          ...(description !== null && { description }),
          ...(finalAction !== null && { finalAction }),
        });
      }),
  };
}
