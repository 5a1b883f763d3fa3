import type { PlaylistIssues } from '../channels/ports';
import { createDownloadMissing, type DownloadMissingPorts } from './download-missing';
import { findLackingFiles, type LackingFiles } from './lacking-files';
import { createMissingBackgrounds } from './missing-backgrounds';
import { createValidation, type ValidationPorts } from './validate-playlist';

export interface FoundIssues extends PlaylistIssues {
  /** What a press on "Download missing files" would ask for now. */
  lackingFiles(playlistId: string): LackingFiles;
}

/** What a playlist can't play on this computer, and the way to mend it. */
export function createPlaylistIssues(ports: ValidationPorts & DownloadMissingPorts): FoundIssues {
  return {
    validatePlaylist: createValidation(ports),
    getMissingBackgroundIssues: createMissingBackgrounds(ports),
    downloadMissing: createDownloadMissing(ports),
    lackingFiles: (playlistId) => findLackingFiles(ports, playlistId),
  };
}
