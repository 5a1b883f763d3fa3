/*
 * Lays what the later modules stand on, in one synchronous run: the version, the tenant, the
 * profile, the log and the settings. The profile is opened first, and the folders for the log and
 * the settings are asked for only afterwards. No log exists while the profile is being opened, so
 * its move is returned as a value and told once the writer is there. The result is the input with
 * all of this added, so a composer needs only one argument.
 */
import { randomUUID } from 'node:crypto';
import { appendFileSync } from 'node:fs';
import { basename, join, resolve } from 'node:path';
import type { DesktopShell } from '../../../../desktop/types';
import type { Log } from '../../../../shared/log';
import { PROFILE_SETTINGS_FILENAME } from '../../../../shared/profile-names';
import { activeEnvironment, type TenantConfig } from '../../../../shared/tenant/config';
import type { BundlePaths } from '../../../bundle-paths';
import { createLogFiles } from '../../../host/disk/log-files';
import { readFileOrNull } from '../../../host/disk/one-file/read-file';
import { makePrivateFolder } from '../../../host/disk/private-folder';
import { createProfileFiles } from '../../../host/disk/profile-files';
import { createSettingsDisk } from '../../../host/disk/settings-disk';
import { createExternalOpener } from '../../../host/external-opener';
import { isAlive, runProbe, sleep } from '../../../host/programs';
import { installConsoleMirror } from '../../../log/console-mirror';
import { createLogWriter, type LogWriter } from '../../../log/writer';
import type { Product } from '../../../product';
import { createSettingsFile, type SettingsFile } from '../../../settings/settings-file';
import { createSettingsRepository, type SettingsRepository } from '../../../settings/settings-repository';
import { loadTenantConfig } from '../../../tenant/load-tenant-config';
import { createAppVersion } from '../../app-version';
import { profileMoveLogLine } from '../../profile/move-log-line';
import { openProfile } from '../../profile/open-profile';
import type { ProfileMove } from '../../profile/relocate-legacy-profile';

export interface LaunchInput {
  readonly shell: DesktopShell;
  readonly host: Host;
  readonly paths: BundlePaths;
  readonly product: Product;
}

/** What the launch takes of the process it runs in. */
export interface Host {
  /**
   * A module that needs more of the process through this port must have the member's name added
   * here.
   */
  readonly process: Pick<NodeJS.Process, 'platform' | 'argv' | 'execPath' | 'env' | 'pid' | 'on'>;
  readonly console: Console;
}

/** What every module stands on: who this application is, where its profile is, its log and its settings. */
export interface Ground extends LaunchInput {
  readonly isMac: boolean;
  readonly tenant: TenantConfig;
  readonly appVersion: () => string;
  readonly logWriter: LogWriter;
  /**
   * The same object as the log of logWriter, so both lead to the same files.
   */
  readonly log: Log;
  readonly settingsFile: SettingsFile;
  /** What the file holds under a declared name, read by its rule. */
  readonly settings: SettingsRepository;
  openExternal(url: string): Promise<void>;
}

/** Nothing here may read a path of the profile before it is opened, nor wait. */
export function layGround(input: LaunchInput): Ground {
  const { shell, host, paths, product } = input;
  const appVersion = createAppVersion({
    app: shell.app,
    packageJsonPath: paths.packageJson,
    readFile: readFileOrNull,
  });
  // The version is worked out before the profile is open, so createAppVersion may rest on the
  // application and its package file but on nothing kept in the profile.
  const { tenant, profileMove } = openThisProfile(input, appVersion());
  // An environment that nothing defines ends the launch here, not at the first request.
  activeEnvironment(tenant);

  // A folder that was chosen from outside may be one that others share.
  makePrivateFolder(shell.app.getPath('userData'), { own: !host.process.env.CORVANE_USER_DATA });
  // The handlers for uncaught errors are installed in here. A throw in the lines above comes
  // before them and doesn't reach the field log.
  const logWriter = startFieldLog(input);
  const { log } = logWriter;
  tellProfile(input, profileMove, log);

  const settingsPath = join(shell.app.getPath('userData'), PROFILE_SETTINGS_FILENAME);
  const settingsFile = createSettingsFile({ disk: createSettingsDisk(settingsPath, Date.now), log });
  const settings = createSettingsRepository(settingsFile);
  // The name of the variable comes from the product. When the variable isn't set, recorderPath is
  // undefined.
  const { openExternal } = createExternalOpener({
    openSystem: shell.system.openExternal,
    recorderPath: host.process.env[product.openExternalLogVar],
    appendFile: appendFileSync,
    log,
  });
  const isMac = host.process.platform === 'darwin';
  return { ...input, isMac, tenant, appVersion, logWriter, log, settingsFile, settings, openExternal };
}

function openThisProfile({ shell, host, paths, product }: LaunchInput, appVersion: string) {
  const { env, argv, platform, pid } = host.process;
  return openProfile({
    app: shell.app,
    env,
    // Passed as a function, so openProfile settles when the tenant is read. The same env that
    // steers the profile also supplies the override of the API base.
    loadTenant: () =>
      loadTenantConfig({
        env,
        readFile: readFileOrNull,
        packagedPath: paths.packagedTenant,
        activeConfigPath: paths.activeTenant,
        defaultEnvironments: product.environments,
        apiBaseOverride: env.CORVANE_API_BASE,
      }),
    argv,
    platform,
    pid,
    appVersion,
    now: Date.now,
    isAlive,
    sleep,
    runProbe,
    // The arrow drops its arguments. Passed bare, randomUUID would take a caller's first argument
    // as its options.
    randomId: () => randomUUID(),
    files: createProfileFiles(),
  });
}

function startFieldLog({ shell, host, product }: LaunchInput): LogWriter {
  const writer = createLogWriter({
    logsDir: shell.app.getPath('logs'),
    filePrefix: product.logFilePrefix,
    now: Date.now,
    fs: createLogFiles(),
  });
  // Pruned before the mirror is installed, so old files are dealt with before console output
  // starts to arrive.
  writer.pruneOldLogs();
  installConsoleMirror({
    console: host.console,
    write: writer.write,
    // A listener for this event replaces Node's default of printing the error and ending the
    // process, so what happens next is up to the handler.
    onUncaughtException: (handler) => host.process.on('uncaughtException', handler),
    // With a listener here, Node no longer raises an unhandled rejection as an uncaught exception,
    // so the two handlers don't both get it.
    onUnhandledRejection: (handler) => host.process.on('unhandledRejection', handler),
  });
  return writer;
}

/** Only last path segments reach the log. */
function tellProfile({ shell, host }: LaunchInput, move: ProfileMove, log: Log): void {
  // The level is used as the name of a method on the log, so profileMoveLogLine must answer with
  // one that the log has.
  const { level, name, payload } = profileMoveLogLine(move);
  log[level](name, payload);

  const { app } = shell;
  const override = host.process.env.CORVANE_USER_DATA;
  // Both sides go through resolve, so a relative override compares rightly: data, in the working
  // folder /work, becomes /work/data and doesn't count as a mismatch.
  const actual = resolve(app.getPath('userData'));
  // A deferred move names the folder itself and wins over the override. Otherwise the override
  // counts, and without one the application's name under appData: /home/a/.config and Player give
  // /home/a/.config/Player. An empty override counts as none, because of the || operator.
  const expected = resolve(
    move.kind === 'deferred' ? move.userData : override || join(app.getPath('appData'), app.name),
  );
  // A mismatch is only logged. The launch goes on with the actual folder.
  if (actual !== expected) {
    log.warn('shell.profile-move.path-mismatch', { profile: basename(actual), expected: basename(expected) });
  }
  if (override) log.event('shell.user-data.overridden', { profile: basename(override) });
}
