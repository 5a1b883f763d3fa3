import type { SlideRow } from '../../../../../../shared/playlists/editor/slide-row';
import type { LegacyPlaylistRow } from '../../../../../../shared/playlists/playlist-rows';
import type { PlaylistsData } from '../state';

/** The open playlist, as writes change it between two readings. */
export interface OpenRows {
  patch(change: (row: SlideRow) => SlideRow): void;
  patchPlaylist(change: Partial<LegacyPlaylistRow>): void;
  /** Something is stored that a reading under way may have missed. */
  touch(): void;
  /** Grows with each of these: a reading during which it has grown is made again. */
  readonly changes: number;
}

export function createOpenRows({ getState, setState }: PlaylistsData): OpenRows {
  let changes = 0;
  return {
    patch(change) {
      changes += 1;
      const { slides } = getState();
      const changed = slides.map(change);
      if (changed.some((row, index) => row !== slides[index])) setState({ slides: changed });
    },
    patchPlaylist(change) {
      changes += 1;
      const { playlist } = getState();
      if (playlist) setState({ playlist: { ...playlist, ...change } });
    },
    touch() {
      changes += 1;
    },
    get changes() {
      return changes;
    },
  };
}
