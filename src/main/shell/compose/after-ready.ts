import { registerShellIpc } from '../channels/shell-channels';
import { composeDatabase } from './database';
import type { Launch } from './launch';

/** Builds the modules, each after those it needs, and has them claim their channels: the first claim of one answers it. */
export function composeAfterReady(launch: Launch): void {
  composeDatabase(launch);
  composeShellChannels(launch);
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
