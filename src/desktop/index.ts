import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { createApplication } from './app/application';
import { createFolders } from './app/folders';
import { createGraphics, readGpuExit } from './app/graphics';
import { createBrowser } from './browser/browser';
import { type BrowserProcess, launchBrowser } from './browser/launch';
import { prepareProfile } from './browser/profile';
import { findBrowser } from './browser/program';
import { browserSwitches } from './browser/switches';
import { type Desktop, openHeadlessDesktop, openX11Desktop } from './displays/desktop';
import { createDisplays } from './displays/displays';
import { createMenus } from './menus/menus';
import { carryOutRole } from './menus/roles';
import { createChannels } from './messages/channels';
import { connectBus, sessionBusAddress, systemBusAddress } from './os/d-bus/bus';
import { createDialogs } from './os/dialogs/dialogs';
import { createLateNetwork } from './os/network/late-network';
import { createPower } from './os/power/power';
import { askScreenSaver } from './os/power/sleep-blocker';
import { createSchemeClient } from './os/scheme-client';
import { createSecrets } from './os/secrets/secrets';
import { createSingleInstance } from './os/single-instance';
import { createSystem } from './os/system';
import { createUpdater } from './os/updater/updater';
import { connectX11, type X11Connection } from './os/x11/connection';
import { holdScreenSaver } from './os/x11/screen-saver';
import { createMedia } from './server/media';
import { createPages } from './server/pages';
import { createLocalServer } from './server/server';
import { readSettings } from './settings';
import type { DesktopShell } from './types';
import { createWindows } from './windows/windows';

export type { DesktopShell } from './types';

export interface DesktopShellOptions {
  /** What the application is called until it names itself; its profile folder goes by the name. */
  readonly name: string;
  /** One word: the pages live at `http://<host>.localhost`, and keep their storage as long as it stays the same. */
  readonly host: string;
  readonly version: string;
  readonly isPackaged: boolean;
  readonly appPath: string;
  /** Holds the built application: the folder `pages`, and the shell's own page script in `preload`. */
  readonly builtFolder: string;
  /** The key that releases are signed with; without one there are no updates. */
  readonly updateKey: string | null;
  /** Takes what failed where nobody waits for an answer. */
  readonly report: (error: unknown) => void;
}

/** The desktop shell of this process. It begins nothing that others see before the application is ready. */
export function createDesktopShell(options: DesktopShellOptions): DesktopShell {
  const { host, builtFolder, report } = options;
  const environment = process.env;
  const settings = readSettings(environment);
  let port = 0;
  let browserProgram = '';
  let desktop: Desktop | null = null;
  let x11: Promise<X11Connection> | null = null;
  const connectToX11 = () => {
    x11 ??= connectX11();
    return x11;
  };

  const dialogs = createDialogs(environment);
  const displays = createDisplays(report);
  const channels = createChannels(report);
  const media = createMedia();
  const pages = createPages(join(builtFolder, 'pages'));
  const server = createLocalServer({
    host: `${host}.localhost`,
    pages,
    media,
    linkOf: (key) => windows.findByKey(key)?.link,
    report,
  });
  const browser = createBrowser({ origin: server.origin, cookie: server.cookie, launch, report });
  const graphics = createGraphics(() => browser.devTools);
  const windows = createWindows({
    browser,
    server,
    channels,
    schemes: media.schemes,
    desktopScript: join(builtFolder, 'preload/desktop.js'),
    native: () => requireDesktop().nativeWindows,
    hasPage: pages.has,
    primaryBounds: () => displays.primary().bounds,
    pressKey: (window, input) => void menus.pressKey(window, input),
    onFocus: (window) => app.emit('browser-window-focus', window),
    onAllClosed: () => app.isQuitting() || app.emit('window-all-closed'),
    quit: () => app.quit(),
    async onOpenFailed(error) {
      report(error);
      if (!app.isQuitting() && windows.all().length === 1) await tellNoWindow(error);
    },
    report,
  });
  const menus = createMenus({
    isMac: false,
    showMenu: async (window, model, at) => windows.find(window)?.showMenu(model, at) ?? null,
    performRole(window, role) {
      const target = windows.find(window)?.roleTarget;
      if (target) carryOutRole(role, target);
    },
    report,
  });

  const singleInstance = createSingleInstance({
    profileFolder: () => app.getPath('userData'),
    commandLine: process.argv,
    environment,
    onSecondInstance(commandLine) {
      // Somebody who starts it again while it still quits wants it open.
      if (app.isQuitting()) app.relaunch({ args: commandLine.slice(1) });
      else app.emit('second-instance', commandLine);
    },
  });
  const schemeClient = createSchemeClient({ environment, applicationName: () => app.name, report });
  const secrets = createSecrets({
    folder: () => app.getPath('userData'),
    application: () => app.name,
    environment,
    report,
  });
  const network = createLateNetwork(environment);
  const system = createSystem(environment);
  const updater = createUpdater({
    version: options.version,
    publicKey: options.updateKey,
    folder: () => join(app.getPath('userData'), 'updates'),
    request: network.request,
    // The computer's own installer takes it from here.
    install: (file) => void system.openPath(file),
    quit: () => app.quit(),
    report,
  });

  const app = createApplication({
    name: options.name,
    version: options.version,
    isPackaged: options.isPackaged,
    appPath: options.appPath,
    folders: (name) => createFolders(environment, name),
    requestLock: singleInstance.request,
    registerScheme: schemeClient.register,
    program: [process.execPath, ...process.execArgv],
    args: process.argv.slice(1),
    prepare: () =>
      prepare().catch(async (error) => {
        await tellNoWindow(error);
        throw error;
      }),
    closeWindows: windows.closeAll,
    focusWindow: () => (windows.focused() ?? windows.all()[0])?.focus(),
    onQuit: updater.installOnQuit,
    graphics,
    end: (code, successor) => void end(code, successor),
    report,
  });
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, app.quit);
  // Windows outlive whoever reads the output; a line that fails then would end them, or be told in the next one for ever.
  for (const output of [process.stdout, process.stderr]) output.on('error', () => undefined);

  async function prepare(): Promise<void> {
    // Without it no window could open, and the application would seem to end as it should.
    browserProgram = findBrowser({ setting: settings.browser, searchPath: environment.PATH ?? '' });
    const { headlessScreens } = settings;
    const opening =
      headlessScreens === null
        ? connectToX11().then((connection) => openX11Desktop(connection, displays, report))
        : openHeadlessDesktop(headlessScreens, displays, () => browser.devTools);
    [port, desktop] = await Promise.all([server.listen(), opening]);
  }

  function requireDesktop(): Desktop {
    if (!desktop) throw new Error('Windows open once the application is ready');
    return desktop;
  }

  /** Without it nobody would see why the application ends, nor that it has failed. */
  async function tellNoWindow(error: unknown): Promise<void> {
    process.exitCode = 1;
    const detail = error instanceof Error ? error.message : String(error);
    const message = `${app.name} can't open its window`;
    await dialogs.showMessageBox({ type: 'error', title: app.name, message, detail, buttons: ['Quit'] }).catch(report);
  }

  async function launch(startAddress: string): Promise<BrowserProcess> {
    const profileFolder = join(app.getPath('userData'), 'browser');
    await prepareProfile(profileFolder);
    return launchBrowser({
      program: browserProgram,
      switches: browserSwitches({
        profileFolder,
        startAddress,
        host: server.host,
        port,
        windowClass: app.name,
        headlessScreens: settings.headlessScreens,
        scaleFactor: requireDesktop().scaleFactor,
        isRoot: process.getuid?.() === 0,
        extra: [...app.switches, ...settings.switches],
      }),
      onLogLine(line) {
        const exit = readGpuExit(line);
        if (exit) app.emit('child-process-gone', exit);
      },
      report,
    });
  }

  async function end(code: number, successor: () => readonly string[] | null): Promise<void> {
    await Promise.allSettled([browser.end(), singleInstance.handedOver()]);
    singleInstance.release();
    const [program, ...args] = successor() ?? [];
    if (program !== undefined) spawn(program, args, { detached: true, stdio: 'inherit' }).unref();
    process.exit(code || process.exitCode);
  }

  return {
    app,
    windows,
    menus,
    dialogs,
    displays,
    power: createPower({
      suppliesFolder: '/sys/class/power_supply',
      systemBus: () => connectBus(systemBusAddress(environment)),
      keepAwake: [
        askScreenSaver(
          () => connectBus(sessionBusAddress(environment)),
          () => app.name,
        ),
        holdScreenSaver(connectToX11),
      ],
      report,
    }),
    system,
    messages: channels,
    media,
    network,
    secrets,
    updater,
  };
}
