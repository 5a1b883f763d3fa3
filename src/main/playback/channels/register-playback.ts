/*
 * Gathers the handlers of all playback requests into one table and registers it against the
 * contract, then does the same for the reports that windows send without awaiting an answer. The
 * groups of handlers share no state here beyond the ports, the verbs and the song helpers made
 * first.
 */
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

/**
 * Opens the session to the windows: every request and report of playback. What fails is answered, never thrown at a
 * window.
 */
export function registerPlaybackIpc(ports: PlaybackChannelPorts): void {
  const { ipc } = ports;
  // One set of verbs serves both the operator's buttons and the media keys, which keeps the two
  // from drifting apart.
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
}
