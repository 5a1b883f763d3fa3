/*
 * Fills the ports of the migration abort screen from the desktop shell, the tenant and the
 * settings file. The version and device id are read once, when the screen is composed.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { textOrNull } from '../../../shared/json';
import { createMigrationAbortScreen } from '../migration-abort/screens';
import type { Ground } from './ground';

export const composeMigrationAbortScreen = ({
  shell,
  tenant,
  logWriter,
  settingsFile,
  appVersion,
  openExternal,
  log,
}: Ground) =>
  createMigrationAbortScreen({
    whenReady: shell.app.whenReady,
    // With `ref: false` a pending wait doesn't keep the process alive by itself.
    wait: (ms) => wait(ms, undefined, { ref: false }),
    // Passes on just `response`, the index of the button pressed.
    showMessageBox: async (box) => (await shell.dialogs.showMessageBox(box)).response,
    openLogsFolder: async () => textOrNull(await shell.system.openPath(logWriter.getLogsPath())),
    openExternal,
    appVersion: appVersion(),
    deviceId: textOrNull(settingsFile.get('device_id')),
    brand: { displayName: tenant.app.appName, diagnosticsEmail: tenant.brand.diagnosticsEmail },
    log,
  });
