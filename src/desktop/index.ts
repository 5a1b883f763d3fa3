/*
 * Wires the parts of the desktop shell together and carries it from preparation to exit.
 * `createDesktopShell` builds the parts, which reach each other through functions because several
 * are declared after those that need them. `prepare` then finds the browser's program and fills in
 * the port and the desktop, which `launch` needs when it starts the browser process. `end` closes
 * things down in a fixed order, starts a successor if there is one, and exits the process. The
 * state they share lives in variables of the enclosing function: the program, the port, the
 * desktop and the X11 connection.
 */
import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { createApplication } from './app/application';
import { createEnding } from './app/ending';
import { createFolders } from './app/folders';
import { createGraphics, readGpuExit } from './app/graphics';
import { PlainFailure } from './app/plain-failure';
import { refuseUnusableProfile } from './app/unusable-profile';
import { createBrowser } from './browser/browser';
import { createLastLines } from './browser/last-lines';
import { type BrowserProcess, launchBrowser } from './browser/launch';
import { prepareProfile } from './browser/profile';
import { findBrowser } from './browser/program';
import { browserSwitches, linkBrowserSwitches } from './browser/switches';
import { type Desktop, openHeadlessDesktop, openX11Desktop } from './displays/desktop';
import { createDisplays } from './displays/displays';
import { createMenus } from './menus/menus';
import { carryOutRole } from './menus/roles';
import { createChannels } from './messages/channels';
import { connectBus, sessionBusAddress, systemBusAddress } from './os/d-bus/bus';
import { createDialogs } from './os/dialogs/dialogs';
import { createLinkBrowser } from './os/link-browser';
import { createLateNetwork } from './os/network/late-network';
import { createPower } from './os/power/power';
import { askScreenSaver } from './os/power/sleep-blocker';
import { createSchemeClient } from './os/scheme-client';
import { createSecrets } from './os/secrets/secrets';
import { createSingleInstance } from './os/single-instance';
import { createSound } from './os/sound/sound';
import { createSpelling } from './os/spelling/spelling';
import { createSystem } from './os/system';
import { openInstallation } from './os/updater/installation';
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
  /** Of a run from source files; a packaged application has its own. */
  readonly version: string;
  /** The application's folder, where a packaged one describes its installation. */
  readonly appPath: string;
  /** Holds the built application: the folder `pages`, the shell's own page script in `preload`, and maybe `spelling`. */
  readonly builtFolder: string;
  /** Takes what failed where nobody waits for an answer. */
  readonly report: (error: unknown) => void;
  /** Takes why the application ends that should go on: a sentence, or a failure that nobody expected. */
  readonly logEnd: (reason: unknown) => void;
}

/** The desktop shell of this process. It begins nothing that others see before the application is ready. */
export function createDesktopShell(options: DesktopShellOptions): DesktopShell {
  const { host, builtFolder, report } = options;
  const environment = process.env;
  const settings = readSettings(environment);
  const installation = openInstallation(options.appPath, environment);
  // `getuid` is missing on Windows, where the comparison gives false.
  const isRoot = process.getuid?.() === 0;
  let port = 0;
  let browserProgram = '';
  let desktop: Desktop | null = null;
  let x11: Promise<X11Connection> | null = null;
  // One connection serves all callers: the first call starts it and later ones get the same
  // promise. A failed attempt is kept too, so later calls reject with the same `PlainFailure` and
  // don't try again.
  const connectToX11 = () => {
    x11 ??= connectX11().catch(() => {
      throw new PlainFailure('There is no display to open a window on');
    });
    return x11;
  };
  const browserLines = createLastLines();

  const dialogs = createDialogs(environment);
  const ending = createEnding({
    // `app` is a constant declared far below, so it can be named inside a function but not read
    // here: reading it before its declaration has run throws a ReferenceError. The same holds for
    // the other functions that name `app`, `windows`, `menus` or `browser` ahead of their
    // declaration.
    applicationName: () => app.name,
    log: options.logEnd,
    browserLines: browserLines.all,
    // With headless screens the answer is yes without touching X11; otherwise a failed connection
    // becomes false instead of a rejection.
    canShowBox: async () =>
      settings.headlessScreens !== null ||
      connectToX11().then(
        () => true,
        () => false,
      ),
    showMessageBox: dialogs.showMessageBox,
    report,
  });
  const displays = createDisplays(report);
  const channels = createChannels(report);
  const media = createMedia();
  const pages = createPages(join(builtFolder, 'pages'));
  const browserProfile = () => join(app.getPath('userData'), 'browser');
  const spelling = createSpelling({ folder: join(builtFolder, 'spelling'), browserProfile, report });
  const server = createLocalServer({
    host: `${host}.localhost`,
    pages,
    media,
    linkOf: (key) => windows.findByKey(key)?.link,
    onNoCookie: () => browser.renewCookie(),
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
    // The desktop exists only after `prepare`, so it is looked up when asked for; an earlier call
    // throws.
    native: () => requireDesktop().nativeWindows,
    hasPage: pages.has,
    spelling,
    primaryBounds: () => displays.primary().bounds,
    pressKey: (window, input) => void menus.pressKey(window, input),
    onFocus: (window) => app.emit('browser-window-focus', window),
    // While the application quits, the closing of the last window isn't announced, as `||` stops
    // at the true answer.
    onAllClosed: () => app.isQuitting() || app.emit('window-all-closed'),
    quit: () => app.quit(),
    onOpenFailed(error) {
      // A failure with just one window listed ends the application, since no other is there to go
      // on with. With two or more, the error is only reported.
      if (windows.all().length === 1) app.endWith(error);
      else report(error);
    },
    report,
  });
  const menus = createMenus({
    isMac: false,
    // A window that `find` doesn't know gives null, which counts as nothing chosen.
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
      if (app.isQuitting()) {
        // The first two entries are cut off, as they are for `args` below: of `[program, script,
        // --flag]` only `--flag` remains.
        app.relaunch({ args: commandLine.slice(2) });
        ending.hurry();
      } else app.emit('second-instance', commandLine);
    },
  });
  const schemeClient = createSchemeClient({ environment, applicationName: () => app.name, installation, report });
  const secrets = createSecrets({
    folder: () => app.getPath('userData'),
    application: () => app.name,
    environment,
    report,
  });
  const network = createLateNetwork(environment);
  const linkBrowser = createLinkBrowser({
    program: () => browserProgram,
    switches: linkBrowserSwitches({ isRoot, extra: settings.switches }),
    folder: () => join(app.getPath('userData'), 'link-browser'),
    environment,
  });
  // Without a screen nobody would see it.
  const system = createSystem(environment, settings.headlessScreens === null ? linkBrowser : null);
  const sound = createSound({
    environment,
    applicationName: () => app.name,
    onServerBack: browser.renewSound,
    report,
  });
  const updater = createUpdater({
    installation,
    request: network.request,
    quit: () => app.quit(),
    relaunch: () => app.relaunch({ args: [] }),
    report,
  });

  const app = createApplication({
    name: options.name,
    version: installation?.version ?? options.version,
    isPackaged: installation !== null,
    appPath: options.appPath,
    folders: (name) => createFolders(environment, name),
    requestLock() {
      // The check comes first: if it throws, no lock is requested.
      refuseUnusableProfile(app.getPath('userData'));
      return singleInstance.request();
    },
    fail: ending.because,
    registerScheme(scheme, command) {
      linkBrowser.leadBack(scheme, command);
      return schemeClient.register(scheme, command);
    },
    program: installation
      ? [installation.program]
      : [process.execPath, ...process.execArgv, ...process.argv.slice(1, 2)],
    args: process.argv.slice(2),
    prepare,
    closeWindows: windows.closeAll,
    destroyWindows: () => windows.all().forEach((window) => void window.destroy()),
    focusWindow: () => (windows.focused() ?? windows.all()[0])?.focus(),
    onQuit: updater.installOnQuit,
    graphics,
    end: (successor) => void end(successor),
    report,
  });
  // By default each of these signals would end a Node process at once; with a listener the
  // application goes through its own quitting instead.
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) {
    process.on(signal, () => {
      ending.hurry();
      app.quitSoon();
    });
  }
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
    // Both are awaited together and assigned in one step: if either fails, `port` and `desktop`
    // keep their starting values and `prepare` rejects.
    [port, desktop] = await Promise.all([server.takePort(), opening]);
  }

  function requireDesktop(): Desktop {
    if (!desktop) throw new Error('Windows open once the application is ready');
    return desktop;
  }

  async function launch(startAddress: string): Promise<BrowserProcess> {
    const profileFolder = browserProfile();
    // The browser starts on this folder, so the launch waits until it is prepared; if that fails,
    // no process is started.
    await prepareProfile(profileFolder, spelling.layDictionaries(profileFolder));
    // Drops the lines of an earlier browser process, so that those `ending` can read belong to
    // this one.
    browserLines.clear();
    // Hides the outer `browser` of the same name: this one is the process, the outer one the
    // object that was given `launch`.
    const browser = launchBrowser({
      program: browserProgram,
      switches: browserSwitches({
        profileFolder,
        startAddress,
        host: server.host,
        port,
        windowClass: app.name,
        headlessScreens: settings.headlessScreens,
        scaleFactor: requireDesktop().scaleFactor,
        isRoot,
        extra: [...app.switches, ...settings.switches],
      }),
      onLogLine(line) {
        browserLines.add(line);
        // The line has been kept by now in either case; one that `readGpuExit` recognises is also
        // announced as an event.
        const exit = readGpuExit(line);
        if (exit) app.emit('child-process-gone', exit);
      },
      report,
    });
    server.expectPages();
    return browser;
  }

  async function end(successor: () => readonly string[] | null): Promise<void> {
    const [, handedOver] = await Promise.all([browser.end(), singleInstance.handedOver()]);
    if (!handedOver) {
      ending.because("It is already running, but doesn't answer. Wait a moment; if it stays so, restart the computer.");
    }
    // A failure to close the sound is reported and the ending goes on, so it can't keep the lock
    // from being released.
    await sound.close().catch(report);
    await ending.tell();
    // The lock goes before the successor starts; the other way round, the new process could find
    // it still held.
    singleInstance.release();
    // A null successor leaves `program` undefined, and nothing is started; otherwise `['app',
    // '--x']` splits into the program and one argument.
    const [program, ...args] = successor() ?? [];
    // Detached and unreferenced, the new process can outlive this one, and it writes to the same
    // output.
    if (program !== undefined) spawn(program, args, { detached: true, stdio: 'inherit' }).unref();
    // `process.exit` doesn't wait for pending work, so whatever must finish is awaited above it.
    process.exit(ending.exitCode);
  }

  return {
    app,
    windows,
    menus,
    dialogs,
    displays,
    power: createPower({
      suppliesFolder: '/sys/class/power_supply',
      zonesFolder: '/sys/class/thermal',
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
    sound,
    system,
    spelling,
    messages: channels,
    media,
    network,
    secrets,
    updater,
  };
}
