import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { spellingOfStoredCustomer } from '../../../shared/account/stored-customer';
import { NEW_DB_FILENAME } from '../../../shared/profile-names';
import { runDetached } from '../../host/programs';
import { createSingleClaimIpc } from '../../utils/single-claim-ipc';
import { disableBackgroundThrottling } from '../boot/background-throttling';
import { bootstrap } from '../boot/bootstrap';
import { createDeepLinkRouter, registerProtocolHandler, withRegisteredScheme } from '../boot/protocol';
import { handleSquirrelHook } from '../boot/squirrel-hooks';
import type { Modules } from './after-ready';
import { composeController } from './application/controller';
import { composeGpuGuard, guardedGate } from './application/gpu-guard';
import { type LaunchInput, layGround } from './application/ground';
import type { Launch } from './application/launch';
import { composeMigrationAbortScreen } from './application/migration-abort';

/**
 * The whole launch, in the order in which things happen. Here is only what the browser's start needs, since it takes longest:
 * its switches and schemes, the profile and its lock. The database and the modules are loaded while it starts.
 */
export async function composeLaunch(input: LaunchInput): Promise<void> {
  if (isInstallerLaunch(input)) return;
  const ground = layGround(input);
  const channels = createSingleClaimIpc(ground.shell.messages, ground.log);
  const gpuGuard = composeGpuGuard(ground);
  const controller = composeController(ground, gpuGuard.windowShown);
  const launch: Launch = { ...ground, channels, gpuGuard, controller };

  disableBackgroundThrottling({ appendSwitch: launch.shell.app.appendSwitch, log: launch.log });
  launch.shell.media.registerScheme(launch.product.mediaScheme);
  checkSpelling(launch);
  quitOnLastWindow(launch);
  const started = await boot(launch);
  if (started) tellDuplicateClaims(launch);
}

function isInstallerLaunch({ shell, host }: LaunchInput): boolean {
  const { platform, argv, execPath } = host.process;
  return handleSquirrelHook({ platform, argv, execPath, runDetached, quit: shell.app.quit });
}

/** Answers false when this launch ends here: another instance has the profile, or its database can't be used. */
async function boot(launch: Launch): Promise<boolean> {
  const { shell, host, product, tenant, isMac, controller, log } = launch;
  const { argv, execPath } = host.process;
  const { urlScheme } = tenant.app;
  registerProtocolHandler({ app: shell.app, execPath, argv, log }, urlScheme);
  launch.gpuGuard.begin();

  const acceptedSchemes = withRegisteredScheme(product.acceptedSchemes, urlScheme);
  let modules: Modules | null = null;
  const toController = (url: string) => controller.push('deep-link', url);
  async function toSignIn(url: string): Promise<void> {
    if (!(await modules?.takeSignInCallback(url))) toController(url);
  }
  const startModules = () => modules?.start();
  const sinks = { activation: toController, oauthCallback: (url: string) => void toSignIn(url) };
  const links = createDeepLinkRouter(sinks, log, acceptedSchemes);

  const started = await bootstrap({
    app: shell.app,
    isMac,
    acceptedSchemes,
    routeLink: links.route,
    ownProfile: launch.gpuGuard.armSentinel,
    gate: {
      isLong: () => !existsSync(join(shell.app.getPath('userData'), NEW_DB_FILENAME)),
      async pass() {
        // The browser starts first, and takes longer than all that follows here.
        await nextTurn();
        const { composeDatabaseGate } = await import('./application/database');
        return guardedGate(launch.gpuGuard, composeDatabaseGate(launch))();
      },
    },
    showMigrationAbort: composeMigrationAbortScreen(launch),
    async afterReady() {
      await launch.shell.secrets.ready();
      const { composeAfterReady } = await import('./after-ready');
      modules = composeAfterReady(launch);
    },
    controllerWindow: controller.current,
    createControllerWindow: controller.open,
    installMenu: controller.installMenu,
    log,
  });
  if (!started) return false;
  startModules();
  log.event('shell.bootstrap.ready', { environment: tenant.environment });
  return true;
}

/** Operators write as their account's country does; before anybody is known, either way is right. */
function checkSpelling({ shell, settingsFile }: Launch): void {
  shell.spelling.setLanguages(() => {
    const locale = spellingOfStoredCustomer(settingsFile.get('customer'));
    if (locale === null) return ['en-US', 'en-GB'];
    return locale === 'uk' ? ['en-GB'] : ['en-US'];
  });
}

/** On macOS an application goes on without windows, and its icon opens a new one. */
function quitOnLastWindow({ shell, isMac }: Launch): void {
  if (!isMac) shell.app.on('window-all-closed', shell.app.quit);
}

function tellDuplicateClaims({ channels, log }: Launch): void {
  const refused = channels.refused();
  if (refused.length > 0) log.warn('composition.ipc.duplicates', { channels: refused });
}
