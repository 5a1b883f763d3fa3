import { contract, reports } from '../../../shared/ipc';
import { register } from '../../utils/register';
import { createLevels } from './levels';
import { createLiveEdits } from './live-edits';
import type { PlaybackChannelPorts } from './ports';
import { createPreviews } from './previews';
import { createWindowReports } from './reports/window-reports';
import { createQueuedSongs } from './songs/queued-songs';
import { createSongControls } from './songs/song-controls';
import { createStarts } from './starts/starts';
import { createTransport, createTransportVerbs } from './transport';

/** What a running service takes up of what was downloaded meanwhile. */
export interface DownloadsInService {
  /** A track of service music is here. */
  takeServiceMusic(fileId: string): void;
  /** Any file is here: a pad, a backdrop. */
  takeFile(fileId: string): void;
}

/**
 * Opens the session to the windows: every request and report of playback. What fails is answered, never thrown at a
 * window.
 */
export function registerPlaybackIpc(ports: PlaybackChannelPorts): DownloadsInService {
  const { ipc } = ports;
  const verbs = createTransportVerbs(ports);
  const songs = createQueuedSongs(ports);
  register(ipc, contract.playback, {
    ...createStarts(ports, songs),
    ...createPreviews(ports, songs),
    ...createTransport(ports, verbs),
    ...createSongControls(ports),
    ...createLevels(ports),
    ...createLiveEdits(ports),
  });
  register(ipc, reports, createWindowReports(ports, verbs));
  const { session, song, padAtEnd, bedTracks, log } = ports;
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
  };
}
