import type { Launch } from './launch';

/** The last stretch of a launch that goes on: its window is open and every channel is claimed. */
export function composeStarted(launch: Launch): void {
  tellDuplicateClaims(launch);
}

function tellDuplicateClaims({ channels, log }: Launch): void {
  const refused = channels.refused();
  if (refused.length > 0) log.warn('composition.ipc.duplicates', { channels: refused });
}

/** On macOS an application goes on without windows, and its icon opens a new one. */
export function quitOnLastWindow({ shell, isMac }: Launch): void {
  if (!isMac) shell.app.on('window-all-closed', shell.app.quit);
}
