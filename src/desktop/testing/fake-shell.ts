/*
 * Builds a whole shell in memory, one small factory for each part, so that code written for the
 * real one can run in a test. State lives in closures or on the returned objects, and a test
 * changes it through extra members such as `becomeReady`, `set` or `plugIn`, which raise the
 * events a system would. Answers of dialogs and network are plain properties, read at the moment
 * of the call, so they have to be set beforehand. What listeners throw is gathered in one list
 * that all event sources share.
 */
import { EventEmitter, once } from 'node:events';
import { Readable } from 'node:stream';
import { createEvents, type Events } from '../events';
import { createChannels } from '../messages/channels';
import type {
  AppEvents,
  DesktopApp,
  DesktopDialogs,
  DesktopDisplays,
  DesktopMedia,
  DesktopMenus,
  DesktopMessages,
  DesktopNetwork,
  DesktopPath,
  DesktopPower,
  DesktopShell,
  DesktopSound,
  DesktopSpelling,
  DesktopSystem,
  DesktopUpdater,
  Display,
  DisplayEvents,
  MediaRequest,
  MediaResponse,
  MenuItem,
  NetworkRequest,
  NetworkResponse,
  PowerEvents,
  SoundEvents,
  SoundOutput,
  UpdaterEvents,
  WindowOptions,
} from '../types';
import { createFakeWindow, type FakeWindow } from './fake-window';
import { type Call, recorded } from './recorded';

/** A shell without an operating system: it remembers every call, and a test plays the operator, the pages and the system. */
export interface FakeShell extends DesktopShell {
  /** Every method called, in order, for example `['app.setName', 'Some name']` or `['window1.show']`. */
  readonly calls: Call[];
  /** What listeners threw. */
  readonly errors: unknown[];
  readonly app: DesktopApp &
    Events<AppEvents> & {
      /** Ends the wait of `whenReady`. */
      becomeReady(): void;
      /** Whether another instance already holds the lock. */
      lockTaken: boolean;
    };
  readonly windows: {
    readonly pagesOrigin: string;
    create(options: WindowOptions): FakeWindow;
    all(): readonly FakeWindow[];
    focused(): FakeWindow | null;
  };
  /**
   * A popup is remembered with the id of its window, not the window itself.
   */
  readonly menus: DesktopMenus & {
    applicationMenu: readonly MenuItem[];
    popups: { window: number; template: readonly MenuItem[] }[];
  };
  /** The answers that the next dialogs give. */
  readonly dialogs: DesktopDialogs & { response: number; openedPaths: readonly string[]; savedPath: string | null };
  readonly displays: DesktopDisplays & {
    /** Replaces the list, then tells what changed. */
    set(displays: readonly Display[]): void;
  };
  readonly power: DesktopPower & Events<PowerEvents> & { setOnBattery(on: boolean): void };
  readonly sound: DesktopSound & {
    /** Another device sounds by default. */
    plugIn(output: SoundOutput | null): void;
  };
  readonly messages: DesktopMessages & {
    /** Asks as a page of the given role would: a channel that isn't for it is refused. */
    invoke(role: string, channel: string, ...args: unknown[]): Promise<unknown>;
    send(role: string, channel: string, ...args: unknown[]): void;
    sendSync(role: string, channel: string): unknown;
  };
  readonly media: DesktopMedia & { request(request: MediaRequest): Promise<MediaResponse> };
  /**
   * A test replaces this function to decide what requests get.
   */
  readonly network: DesktopNetwork & { answer: (request: NetworkRequest) => Promise<NetworkResponse> };
  readonly spelling: DesktopSpelling & { languages(): readonly string[] };
  readonly updater: DesktopUpdater & Events<UpdaterEvents>;
}

/**
 * The given fields replace the defaults whole: `bounds` has to come with all four numbers, since
 * nothing is merged inside it.
 */
export const fakeDisplay = (display: Partial<Display> = {}): Display => ({
  id: 1,
  label: 'Built-in',
  bounds: { x: 0, y: 0, width: 1920, height: 1080 },
  scaleFactor: 1,
  rotation: 0,
  internal: true,
  ...display,
});

/**
 * Windows get the list of calls themselves, to record under their own names, such as
 * `window1.show`. Displays, sound, spelling, messages, media and secrets are passed neither the
 * list nor through `recorded`, so their calls don't appear in it.
 */
export function createFakeShell({
  isPackaged = true,
  version = '1.0.0',
  appData = '/home/operator/.config',
  displays = [fakeDisplay()],
}: {
  isPackaged?: boolean;
  version?: string;
  appData?: string;
  displays?: readonly Display[];
} = {}): FakeShell {
  const calls: Call[] = [];
  const errors: unknown[] = [];
  const report = (error: unknown) => void errors.push(error);
  // Made before the rest, since the windows raise focus and closing events on it.
  const app = createFakeApp({ isPackaged, version, appData, report });

  return {
    calls,
    errors,
    app: recorded('app', calls, app),
    windows: recorded('windows', calls, createFakeWindows({ calls, report, app })),
    menus: recorded('menus', calls, createFakeMenus()),
    dialogs: recorded('dialogs', calls, createFakeDialogs()),
    displays: createFakeDisplays(displays, report),
    power: recorded('power', calls, createFakePower(report)),
    sound: createFakeSound(report),
    system: recorded('system', calls, createFakeSystem()),
    spelling: createFakeSpelling(),
    messages: createFakeMessages(report),
    media: createFakeMedia(),
    network: recorded('network', calls, createFakeNetwork()),
    secrets: {
      ready: async () => undefined,
      keeper: () => 'keychain',
      isAvailable: () => true,
      // The text stays readable behind a mark: `abc` becomes the bytes of `sealed:abc`. That is
      // enough for a test to tell sealed from plain.
      encrypt: (text) => Buffer.from(`sealed:${text}`),
      decrypt(sealed) {
        const text = Buffer.from(sealed).toString();
        // Bytes without the mark fail as foreign ones, so a test can play a secret that can't be
        // opened.
        if (!text.startsWith('sealed:')) throw new Error('Not sealed here');
        return text.slice('sealed:'.length);
      },
    },
    updater: recorded('updater', calls, {
      ...createEvents<UpdaterEvents>(report),
      configure: () => undefined,
      // Finds nothing and raises no event; a test emits the updater's events itself.
      check: async () => undefined,
      download: async () => undefined,
      quitAndInstall: () => undefined,
    }),
  };
}

function createFakeSpelling(): FakeShell['spelling'] {
  // The function is kept rather than its result, so each look at `languages` asks anew and sees
  // later changes. Before `setLanguages` the list is empty.
  let languages: () => readonly string[] = () => [];
  return {
    setLanguages(next) {
      languages = next;
    },
    languages: () => languages(),
  };
}

function createFakeApp({
  isPackaged,
  version,
  appData,
  report,
}: {
  isPackaged: boolean;
  version: string;
  appData: string;
  report: (error: unknown) => void;
}): FakeShell['app'] {
  const events = createEvents<AppEvents>(report);
  const paths: Partial<Record<DesktopPath, string>> = {};
  let name = 'application';
  let ready = false;
  const readiness = new EventEmitter();
  // Listening starts here and not in `whenReady`, so a `becomeReady` that comes before anybody
  // waits isn't lost. All callers share this one promise.
  const whenReady = once(readiness, 'ready').then(() => undefined);

  return {
    ...events,
    isPackaged,
    version,
    appPath: '/opt/application',
    lockTaken: false,
    get name() {
      return name;
    },
    setName: (next) => {
      name = next;
    },
    // The first question for anything but `appData` fixes the user's folder and the logs under it.
    // With the name `A`, `logs` gives `/home/operator/.config/A/logs`, and a later `setName('B')`
    // no longer moves it. So names and paths must be set before the first question. A path that
    // was never set falls back to the user's folder.
    getPath(path) {
      if (path === 'appData') return paths.appData ?? appData;
      const folder = paths.userData ?? `${paths.appData ?? appData}/${name}`;
      paths.userData = folder;
      paths.logs ??= `${folder}/logs`;
      return paths[path] ?? folder;
    },
    setPath: (path, folder) => {
      paths[path] = folder;
    },
    appendSwitch: () => undefined,
    disableHardwareAcceleration: () => undefined,
    whenReady: () => whenReady,
    isReady: () => ready,
    becomeReady() {
      ready = true;
      readiness.emit('ready');
    },
    // Looks at `lockTaken` when asked, so a test has to set it before the application starts.
    requestSingleInstanceLock() {
      return !this.lockTaken;
    },
    setAsDefaultProtocolClient: () => true,
    focus: () => undefined,
    // Only raises the two events, in this order. No window closes, and `isQuitting` stays false.
    quit() {
      events.emit('before-quit');
      events.emit('will-quit');
    },
    isQuitting: () => false,
    endWith: () => undefined,
    relaunch: () => undefined,
    getGPUFeatureStatus: () => ({ gpu_compositing: 'enabled' }),
    getGPUInfo: async () => ({}),
  };
}

function createFakeWindows({
  calls,
  report,
  app,
}: {
  calls: Call[];
  report: (error: unknown) => void;
  app: Events<AppEvents>;
}): FakeShell['windows'] {
  const open = new Set<FakeWindow>();
  // Ids count up from 1 and aren't used again after a window closes, so names such as `window2` in
  // the calls stay unambiguous.
  let made = 0;
  let focused: FakeWindow | null = null;

  return {
    pagesOrigin: 'http://application.localhost',
    create(options) {
      made += 1;
      const window = createFakeWindow({
        id: made,
        options,
        calls,
        report,
        onFocus(gained) {
          // Set before the event, so a listener that asks `focused` gets the window it was told
          // about.
          focused = gained;
          app.emit('browser-window-focus', gained);
        },
        onClosed(closed) {
          // The window leaves the set before anybody is told, so a listener finds `all` empty at
          // `window-all-closed`. Closing the focused window leaves none focused; no other one
          // takes over.
          open.delete(closed);
          if (focused === closed) focused = null;
          if (open.size === 0) app.emit('window-all-closed');
        },
      });
      open.add(window);
      return window;
    },
    all: () => [...open],
    focused: () => focused,
  };
}

function createFakeMenus(): FakeShell['menus'] {
  return {
    applicationMenu: [],
    popups: [],
    setApplicationMenu(template) {
      // Kept on the object itself, where a test reads it; the method therefore needs its `this`.
      this.applicationMenu = template;
    },
    popup(window, template) {
      this.popups.push({ window: window.id, template });
    },
  };
}

function createFakeDialogs(): FakeShell['dialogs'] {
  return {
    response: 0,
    openedPaths: [],
    savedPath: null,
    async showMessageBox() {
      return { response: this.response };
    },
    async showOpenDialog() {
      // An empty list of paths plays an operator who cancels, which is also what happens until a
      // test sets some.
      return { canceled: this.openedPaths.length === 0, filePaths: this.openedPaths };
    },
    async showSaveDialog() {
      return { canceled: this.savedPath === null, filePath: this.savedPath };
    },
  };
}

function createFakeDisplays(first: readonly Display[], report: (error: unknown) => void): FakeShell['displays'] {
  const events = createEvents<DisplayEvents>(report);
  let displays = first;
  return {
    on: events.on,
    all: () => displays,
    primary: () => displays[0] ?? fakeDisplay(),
    // Only the top left corner counts, not the overlap. The far edges are excluded: with a display
    // 1920 wide at 0, x 1919 is on it and x 1920 belongs to a neighbour. A corner outside every
    // display gives the first one.
    matching: (rect) =>
      displays.find(
        ({ bounds }) =>
          rect.x >= bounds.x &&
          rect.x < bounds.x + bounds.width &&
          rect.y >= bounds.y &&
          rect.y < bounds.y + bounds.height,
      ) ??
      displays[0] ??
      fakeDisplay(),
    set(next) {
      // What is left in this map after the loop is what the new list lacks. Going from displays 1
      // and 2 to 2 and 3 tells of 3 as added, then of 1 as removed.
      const before = new Map(displays.map((display) => [display.id, display]));
      displays = next;
      for (const display of next) {
        const old = before.get(display.id);
        before.delete(display.id);
        if (!old) events.emit('added', display);
        else if (JSON.stringify(old) !== JSON.stringify(display)) events.emit('metrics-changed', display);
      }
      for (const gone of before.values()) events.emit('removed', gone);
    },
  };
}

function createFakePower(report: (error: unknown) => void): FakeShell['power'] {
  const events = createEvents<PowerEvents>(report);
  const blockers = new Set<number>();
  let onBattery = false;
  let started = 0;
  return {
    ...events,
    onBattery: () => onBattery,
    setOnBattery(on) {
      onBattery = on;
      // Raised at every call, also when the state was the same before.
      events.emit(on ? 'battery' : 'mains');
    },
    sleepBlocker: {
      start() {
        started += 1;
        // Each start gets its own number, from 1 up, so several blockers can hold at once and each
        // is stopped by itself. Stopping an unknown one does nothing.
        blockers.add(started);
        return started;
      },
      isStarted: (id) => blockers.has(id),
      stop: (id) => void blockers.delete(id),
    },
  };
}

function createFakeSound(report: (error: unknown) => void): FakeShell['sound'] {
  const events = createEvents<SoundEvents>(report);
  let current: SoundOutput | null = null;
  return {
    on: events.on,
    output: async () => current,
    // The name shows in the result which output was current: one called `Speakers` gives `All of
    // Speakers`. Without an output it is null.
    openOutputs: async () => current && `All of ${current.name}`,
    plugIn(output) {
      current = output;
      events.emit('changed', output);
    },
  };
}

const createFakeSystem = (): DesktopSystem => ({
  openExternal: async () => undefined,
  openPath: async () => '',
});

function createFakeMessages(report: (error: unknown) => void): FakeShell['messages'] {
  // The channels are the shell's own, so handlers and roles follow the same rules as outside of
  // tests. Only the three that play a page are taken out, to accept their arguments one by one
  // instead of as a list.
  const { invoke, send, sendSync, ...channels } = createChannels(report);
  return {
    ...channels,
    invoke: (role, channel, ...args) => invoke(role, channel, args),
    send: (role, channel, ...args) => send(role, channel, args),
    sendSync,
  };
}

function createFakeMedia(): FakeShell['media'] {
  const handlers = new Map<string, (request: MediaRequest) => Promise<MediaResponse>>();
  return {
    registerScheme: () => undefined,
    handle: (scheme, answer) => void handlers.set(scheme, answer),
    // The body is the path itself, so a test can tell which file was asked for without there being
    // one.
    file: async (path) => ({ status: 200, headers: {}, body: Buffer.from(path) }),
    isOpen: () => false,
    async request(request) {
      const answer = handlers.get(request.url.slice(0, request.url.indexOf(':')));
      if (!answer) throw new Error(`No handler for ${request.url}`);
      return answer(request);
    },
  };
}

const createFakeNetwork = (): FakeShell['network'] => ({
  answer: async () => ({ status: 404, headers: {}, body: Readable.from([]) }),
  request(request) {
    // Looked up on the object at each request, so an `answer` that a test puts there later takes
    // effect. Until then everything is a 404 with an empty body.
    return this.answer(request);
  },
  resolveHost: async () => ['127.0.0.1'],
});
