import type { SlideKeys } from '../ports';
import type { PlaylistRows } from '../rows/playlist-rows';
import { type MediaCoverageProvider, mediaCoverageFor } from './media-coverage';

/** Which media the slides of a playlist could play with, and don't have. */
export interface PlaylistCoverage<Item> {
  /** Looks the slides' keys up first. */
  getMediaCoverage(playlistId: string): Promise<{ readonly uncoveredSlideIds: readonly string[] }>;
  /** What would cover the playlist as it is stored now. */
  queueableItems(playlistId: string): readonly Item[];
}

export function createPlaylistCoverage<Item>({
  rows,
  keys,
  providers,
}: {
  readonly rows: Pick<PlaylistRows, 'rowsWithTransitions'>;
  readonly keys: Pick<SlideKeys, 'ensureKeysForPlaylist'>;
  readonly providers: readonly MediaCoverageProvider<Item>[];
}): PlaylistCoverage<Item> {
  const coverageOf = (playlistId: string) => mediaCoverageFor(rows.rowsWithTransitions(playlistId), providers);
  return {
    async getMediaCoverage(playlistId) {
      await keys.ensureKeysForPlaylist(playlistId);
      return { uncoveredSlideIds: coverageOf(playlistId).uncoveredSlideIds };
    },
    queueableItems: (playlistId) => coverageOf(playlistId).queueableItems,
  };
}
