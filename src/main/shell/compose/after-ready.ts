import { registerShellIpc } from '../channels/shell-channels';
import { composeDatabase } from './database';
import type { Launch } from './launch';
import { composeMediaRoute } from './media';
import { noHeldMedia } from './not-yet';
import { composePlayback } from './playback';
import { composeRepositories } from './repositories';

/** Builds the modules, each after those it needs, and has them claim their channels: the first claim of one answers it. */
export function composeAfterReady(launch: Launch): void {
  const repositories = composeRepositories(composeDatabase(launch), launch.log);
  composeMediaRoute(launch, repositories.files, noHeldMedia);
  composeShellChannels(launch);
  composePlayback(launch, repositories);
}

function composeShellChannels({ shell, channels, controller, logWriter, settingsFile, log }: Launch): void {
  registerShellIpc({
    ipc: channels.ipc,
    isPackaged: shell.app.isPackaged,
    mainWindow: controller.current,
    logWriter,
    openPath: shell.system.openPath,
    store: settingsFile,
    log,
  });
}
