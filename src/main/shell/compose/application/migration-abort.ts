/*
 * Gives the two screens about the database the same ports for dialogs, logs and support. They need
 * nothing beyond the ground, so a screen can be composed before any of the modules exist.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { textOrNull } from '../../../../shared/values/json';
import {
  createDatabaseIncompleteScreen,
  createMigrationAbortScreen,
  type SupportPorts,
} from '../../migration-abort/screens';
import type { Ground } from './ground';

export const composeMigrationAbortScreen = (ground: Ground) => createMigrationAbortScreen(composeSupport(ground));

export const composeDatabaseIncompleteScreen = (ground: Ground) =>
  createDatabaseIncompleteScreen(composeSupport(ground));

/**
 * Stands below its two users, which works because they call it only when they run, after this
 * const has its value.
 */
const composeSupport = ({
  shell,
  tenant,
  logWriter,
  settingsFile,
  appVersion,
  openExternal,
  log,
}: Ground): SupportPorts => ({
  whenReady: shell.app.whenReady,
  // A pending wait doesn't keep the process alive, so the application can end meanwhile.
  wait: (ms) => wait(ms, undefined, { ref: false }),
  showMessageBox: async (box) => (await shell.dialogs.showMessageBox(box)).response,
  openLogsFolder: async () => textOrNull(await shell.system.openPath(logWriter.getLogsPath())),
  openExternal,
  appVersion: appVersion(),
  deviceId: textOrNull(settingsFile.get('device_id')),
  brand: { displayName: tenant.app.appName, diagnosticsEmail: tenant.brand.diagnosticsEmail },
  log,
});
