import type { LegacySlideRow, LegacySlideWithTransition } from '../../../shared/playlists/playlist-rows';
import type { NamedFiles } from '../../db/files/reads/named-files';
import type { PlaylistRepository } from '../../db/playlists/playlist-repository';
import { withBedKeys } from './bed-keys';
import { attachTransitions } from './connector-row';
import { projectSlide } from './slide-row';

/** A playlist's slides as the windows read them, in their order; each step tells more of them. */
export interface PlaylistRows {
  rowsWithFiles(playlistId: string): LegacySlideRow[];
  /** With what the song slides play. */
  rowsWithSongs(playlistId: string): readonly LegacySlideRow[];
  /** With the connectors too. */
  rowsWithTransitions(playlistId: string): LegacySlideWithTransition[];
}

export interface PlaylistRowsPorts {
  readonly playlists: Pick<PlaylistRepository, 'getSlidesWithFiles' | 'getTransitionsByPlaylist'>;
  readonly files: Pick<NamedFiles, 'getNamedFiles'>;
  readonly songs: SongViews;
}

export interface SongViews {
  /** The rows, each song slide with the song that it plays. */
  withViews(rows: readonly LegacySlideRow[]): readonly LegacySlideRow[];
}

export function createPlaylistRows({ playlists, files, songs }: PlaylistRowsPorts): PlaylistRows {
  const rowsWithFiles = (playlistId: string) =>
    withBedKeys(playlists.getSlidesWithFiles(playlistId).map(projectSlide), files);
  const rowsWithSongs = (playlistId: string) => songs.withViews(rowsWithFiles(playlistId));

  return {
    rowsWithFiles,
    rowsWithSongs,
    rowsWithTransitions: (playlistId) =>
      attachTransitions(rowsWithSongs(playlistId), playlists.getTransitionsByPlaylist(playlistId)),
  };
}
