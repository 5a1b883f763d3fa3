import type { Connection } from '../../db/connection';
import type { DownloadManager } from '../../downloads/manager';
import { timers } from '../../host/timers';
import { registerReconnectSync } from '../channels/reconnect-sync';
import { registerShellIpc } from '../channels/shell-channels';
import { runQuitTeardown } from '../quit-teardown';
import { composeAccount } from './account';
import type { Launch } from './before-ready';
import { composeCloud } from './cloud';
import { composeDatabase } from './database';
import { type ComposedDownloads, composeDownloads } from './downloads';
import { composeMediaRoute } from './media';
import { noOwedPacks, noUpdates } from './not-yet';
import { composeOnline, composeTransport, type Online } from './online';
import { composePictures } from './pictures';
import { type ComposedPlayback, composePlayback } from './playback';
import { type ComposedPlaylists, composePlaylists } from './playlists';
import { composeRepositories } from './repositories';
import { composeServiceMusic } from './service-music';
import { composeSongPackages } from './song-packages';
import { composeStore } from './store';

/** What the rest of the launch hands on to the modules. */
export interface Modules {
  /** Answers false when the link isn't the answer to a sign-in. */
  takeSignInCallback(link: string): Promise<boolean>;
  /** Begins what goes on by itself, once the controller is open. */
  start(): void;
}

/** Builds the modules, each after those it needs, and has them claim their channels: the first claim of one answers it. */
export function composeAfterReady(launch: Launch): Modules {
  const online = composeOnline(launch, composeTransport(launch), noUpdates);
  const database = composeDatabase(launch);
  const repositories = composeRepositories(database, launch.log);
  const songs = composeSongPackages(repositories);
  const pictures = composePictures(launch, online, repositories, database.db);
  const held = { songs, pictures, serviceMusic: composeServiceMusic(launch, online) };
  const downloads = composeDownloads(launch, online, repositories, database, held, () => playback.isServiceActive());
  const { manager } = downloads;
  composeMediaRoute(launch, repositories.filesInService, { ...manager, ...songs });
  composeShellChannels(launch, online);
  const playback = composePlayback(launch, online, repositories, database, manager, held, {
    updateSlide: (slideId, data) => playlists.service.updateSlide(slideId, data),
    songPadMissing: (key) => void playlists.pads.queueSongPad(key),
  });
  // The running service hears which mixes its songs have now.
  manager.onFileComplete((fileId) => {
    const arrived = songs.mixesNow(fileId);
    if (arrived) playback.takeMixes(arrived.packageFileId, arrived.mixes);
  });
  const store = composeStore(launch, online, repositories, downloads, pictures);
  const cloud = composeCloud(launch, online, repositories, database.db, manager, held, store);
  const playlists = composePlaylists(launch, online, repositories, database.db, playback, downloads, cloud, held);
  composeAccount(launch, online, repositories, database.db, downloads, playback, cloud, held);
  catchUpOnline(launch, playback, manager, playlists);
  endOnQuit(launch, playback, downloads, database);
  return { takeSignInCallback: online.signInFlow.handleCallback, start: downloads.start };
}

function composeShellChannels(
  { shell, channels, controller, logWriter, settingsFile, log }: Launch,
  { session }: Online,
): void {
  registerShellIpc({
    ipc: channels.ipc,
    isPackaged: shell.app.isPackaged,
    mainWindow: controller.current,
    logWriter,
    openPath: shell.system.openPath,
    store: settingsFile,
    getDeviceId: session.getDeviceId,
    log,
  });
}

function catchUpOnline(
  { channels, log }: Launch,
  playback: ComposedPlayback,
  downloads: DownloadManager,
  { pads }: ComposedPlaylists,
): void {
  registerReconnectSync({
    ipc: channels.ipc,
    flushReports: playback.flushReports,
    retryNetworkFailures: downloads.retryNetworkFailures,
    askOwedFullPacks: noOwedPacks,
    askOwedSongPads: pads.askOwedSongPads,
    after: timers.after,
    log,
  });
}

/** The play that ends with the session is still reported. Closing the database comes last: what ends before it may write. */
function endOnQuit(
  { shell, log }: Launch,
  playback: ComposedPlayback,
  downloads: ComposedDownloads,
  database: Connection,
): void {
  const steps = [
    { name: 'playback.dispose', run: playback.endSession },
    { name: 'play-reporting', run: playback.stopReporting },
    { name: 'output-window.close', run: playback.closeOutput },
    { name: 'downloads', run: downloads.stop },
  ];
  shell.app.on('will-quit', () => void runQuitTeardown({ log, steps, closeDatabase: database.close }));
}
