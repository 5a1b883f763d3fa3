import type { PlaylistIssues } from '../channels/ports';
import { createDownloadMissing, type DownloadMissingPorts } from './download-missing';
import { createMissingBackgrounds } from './missing-backgrounds';
import { createValidation, type ValidationPorts } from './validate-playlist';

/** What a playlist can't play on this computer, and the way to mend it. */
export function createPlaylistIssues(ports: ValidationPorts & DownloadMissingPorts): PlaylistIssues {
  return {
    validatePlaylist: createValidation(ports),
    getMissingBackgroundIssues: createMissingBackgrounds(ports),
    downloadMissing: createDownloadMissing(ports),
  };
}
