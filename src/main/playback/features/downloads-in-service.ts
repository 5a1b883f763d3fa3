import type { Log } from '../../../shared/log';
import type { PlaybackSession } from '../session/session';
import type { PlaybackFeatures } from './playback-features';

/** What a running service takes up of what was downloaded meanwhile. */
export interface DownloadsInService {
  /** A track of service music is here. */
  takeServiceMusic(fileId: string): void;
  /** Any file is here: a pad, a backdrop. */
  takeFile(fileId: string): void;
  /** All that a landed file changes of its slides is stored. */
  takeSlides(): void;
}

export interface DownloadsInServicePorts
  extends Pick<PlaybackFeatures, 'song' | 'padAtEnd' | 'bedTracks' | 'liveEdit'> {
  readonly session: Pick<PlaybackSession, 'backdropLanded'>;
  readonly log: Log;
}

export function createDownloadsInService({
  session,
  song,
  padAtEnd,
  bedTracks,
  liveEdit,
  log,
}: DownloadsInServicePorts): DownloadsInService {
  return {
    takeServiceMusic(fileId) {
      const { refreshed, count = 0 } = bedTracks.refresh(null);
      if (refreshed) log.event('playback.bed.refreshed-on-download', { fileId, count });
    },
    takeFile(fileId) {
      padAtEnd.fileLanded();
      song.padLanded();
      session.backdropLanded(fileId);
    },
    takeSlides: liveEdit.takeLanded,
  };
}
