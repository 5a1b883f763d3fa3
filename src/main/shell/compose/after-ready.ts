import type { Connection } from '../../db/connection';
import { registerShellIpc } from '../channels/shell-channels';
import { runQuitTeardown } from '../quit-teardown';
import type { Launch } from './before-ready';
import { composeDatabase } from './database';
import { composeMediaRoute } from './media';
import { noHeldMedia, noUpdates } from './not-yet';
import { composeOnline, composeTransport, type Online } from './online';
import { type ComposedPlayback, composePlayback } from './playback';
import { composePlaylists } from './playlists';
import { composeRepositories } from './repositories';

/** What the rest of the launch hands on to the modules. */
export interface Modules {
  /** Answers false when the link isn't the answer to a sign-in. */
  takeSignInCallback(link: string): Promise<boolean>;
}

/** Builds the modules, each after those it needs, and has them claim their channels: the first claim of one answers it. */
export function composeAfterReady(launch: Launch): Modules {
  const online = composeOnline(launch, composeTransport(launch), noUpdates);
  const database = composeDatabase(launch);
  const repositories = composeRepositories(database, launch.log);
  composeMediaRoute(launch, repositories.filesInService, noHeldMedia);
  composeShellChannels(launch, online);
  const playback = composePlayback(launch, online, repositories, database);
  composePlaylists(launch, repositories, database.db, playback.songOnAir);
  endOnQuit(launch, playback, database);
  return { takeSignInCallback: online.signInFlow.handleCallback };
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

/** The play that ends with the session is still reported. Closing the database comes last: what ends before it may write. */
function endOnQuit({ shell, log }: Launch, playback: ComposedPlayback, database: Connection): void {
  const steps = [
    { name: 'playback.dispose', run: playback.endSession },
    { name: 'play-reporting', run: playback.stopReporting },
    { name: 'output-window.close', run: playback.closeOutput },
  ];
  shell.app.on('will-quit', () => void runQuitTeardown({ log, steps, closeDatabase: database.close }));
}
