/**
 * What the desktop shell offers an application: one record of modules, handed over by the entry point.
 * Another shell can take this one's place by offering the same record.
 */
export interface DesktopShell {
  readonly app: DesktopApp;
  readonly windows: DesktopWindows;
  readonly menus: DesktopMenus;
  readonly dialogs: DesktopDialogs;
  readonly displays: DesktopDisplays;
  readonly power: DesktopPower;
  readonly sound: DesktopSound;
  readonly system: DesktopSystem;
  readonly spelling: DesktopSpelling;
  readonly messages: DesktopMessages;
  readonly media: DesktopMedia;
  readonly network: DesktopNetwork;
  readonly secrets: DesktopSecrets;
  readonly updater: DesktopUpdater;
}

/** Takes back the one subscription that answered it; a second call does nothing. */
export type Unsubscribe = () => void;

/** Events by name, each with its listener's arguments. A listener that throws doesn't stop the others. */
export interface Subscribable<Events extends Record<string, readonly unknown[]>> {
  on<Name extends keyof Events>(name: Name, listener: (...args: Events[Name]) => void): Unsubscribe;
}

export interface Rect {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

// The application

export type DesktopPath = 'appData' | 'userData' | 'logs';

export type AppEvents = {
  /** The command line of a second start that found this instance's lock held. */
  'second-instance': [argv: readonly string[]];
  'open-url': [url: string];
  activate: [];
  'window-all-closed': [];
  /** Quitting has begun; windows are still open, and a page may hold its own, which calls the quit off. */
  'before-quit': [];
  /** The last event of a quit: the process ends when its listeners have returned. */
  'will-quit': [];
  'browser-window-focus': [window: DesktopWindow];
  'child-process-gone': [details: { type: string; reason: string; exitCode: number | null }];
};

export interface DesktopApp extends Subscribable<AppEvents> {
  readonly isPackaged: boolean;
  readonly version: string;
  readonly appPath: string;
  readonly name: string;
  setName(name: string): void;
  /** The first read of `userData` or `logs` fixes both from the name in force; reading `appData` doesn't. */
  getPath(path: DesktopPath): string;
  setPath(path: DesktopPath, folder: string): void;
  /** Before ready only. */
  appendSwitch(name: string, value?: string): void;
  /** Before ready only. */
  disableHardwareAcceleration(): void;
  /** Never settles before the first turn of the event loop has ended, nor when the application ends before it is ready. */
  whenReady(): Promise<void>;
  isReady(): boolean;
  /** Answers at once whether this process is the profile's one instance; a refused one hands over its command line. */
  requestSingleInstanceLock(): boolean;
  setAsDefaultProtocolClient(scheme: string, execPath?: string, args?: readonly string[]): boolean;
  focus(): void;
  quit(): void;
  /** From the first moment of a quit, until a page calls it off. */
  isQuitting(): boolean;
  /**
   * Quits as a failure, since the application can't go on: the log and the operator learn why, unless the operator has
   * been told. A text is a sentence for the operator, anything else a failure that nobody expected.
   */
  endWith(reason: unknown, options?: { isTold?: boolean }): void;
  /** Starts a successor, which finds the single-instance lock free; takes effect when this process ends. */
  relaunch(options?: { args?: readonly string[] }): void;
  getGPUFeatureStatus(): Readonly<Record<string, string>>;
  getGPUInfo(level: 'basic'): Promise<unknown>;
}

// Windows

export interface WindowOptions {
  readonly title: string;
  readonly bounds?: Partial<Rect>;
  readonly minWidth?: number;
  readonly minHeight?: number;
  readonly show?: boolean;
  readonly backgroundColor?: string;
  readonly fullscreen?: boolean;
  readonly focusable?: boolean;
  readonly skipTaskbar?: boolean;
  /** Whose messages this window may send: the roles that `messages` declares channels for. */
  readonly role: string;
  /** A built script, by its path, that runs before the page's own, with the `desktopBridge` of page/bridge.ts in its scope. */
  readonly bridge: string;
  /** The page it will be asked to load first, when that is known by now: the window has it sooner. */
  readonly firstPage?: string;
  /** What that page will ask first: it comes with the answers that are there in time. */
  readonly firstQuestions?: readonly Question[];
  /** Whether an answer to them says only that it couldn't be found out: then it is kept for nobody. */
  readonly isFailedAnswer?: (answer: unknown) => boolean;
  /** Texts that the bridge script can read, and the page can't. */
  readonly startArguments?: readonly string[];
}

/** A channel and what it is asked. */
export type Question = readonly [channel: string, ...args: readonly unknown[]];

export interface DesktopWindows {
  /** Where the application's own pages live, for example `http://player.localhost`. */
  readonly pagesOrigin: string;
  create(options: WindowOptions): DesktopWindow;
  all(): readonly DesktopWindow[];
  focused(): DesktopWindow | null;
}

export type WindowEvents = {
  'ready-to-show': [];
  'page-title-updated': [title: string];
  'enter-full-screen': [];
  'leave-full-screen': [];
  /** It has another place or another size, whoever gave it. */
  moved: [];
  focus: [];
  close: [];
  /** The window was to close, by whomever, and its page held it back (`beforeunload`): the page closes it when it can. */
  'close-held': [];
  closed: [];
  unresponsive: [];
  responsive: [];
};

export interface DesktopWindow extends Subscribable<WindowEvents> {
  readonly id: number;
  readonly page: DesktopPage;
  show(): void;
  showInactive(): void;
  hide(): void;
  focus(): void;
  minimize(): void;
  restore(): void;
  maximize(): void;
  unmaximize(): void;
  close(): void;
  /** Ends the window without asking its page. */
  destroy(): void;
  isDestroyed(): boolean;
  isVisible(): boolean;
  isFocused(): boolean;
  isMinimized(): boolean;
  isMaximized(): boolean;
  isFullScreen(): boolean;
  setFullScreen(on: boolean): void;
  setTitle(title: string): void;
  getBounds(): Rect;
  getNormalBounds(): Rect;
  setBounds(bounds: Rect): void;
  moveTop(): void;
  setAlwaysOnTop(on: boolean): void;
  setOpacity(opacity: number): void;
  setClickThrough(on: boolean): void;
}

export interface ContextMenuRequest {
  readonly isEditable: boolean;
  readonly selectionText: string;
  readonly misspelledWord: string;
  readonly suggestions: readonly string[];
  readonly editFlags: {
    readonly canCut: boolean;
    readonly canCopy: boolean;
    readonly canPaste: boolean;
    readonly canSelectAll: boolean;
  };
}

export interface KeyInput {
  readonly type: 'keyDown' | 'keyUp';
  readonly key: string;
  readonly control: boolean;
  readonly shift: boolean;
  readonly alt: boolean;
  readonly meta: boolean;
}

export type PageEvents = {
  'load-finished': [];
  'load-failed': [failure: { errorCode: number; errorDescription: string }];
  gone: [details: { reason: string; exitCode: number | null }];
  'before-input-event': [input: KeyInput];
  'context-menu': [request: ContextMenuRequest];
};

/** What a window shows, and the way to its scripts. */
export interface DesktopPage extends Subscribable<PageEvents> {
  /** Loads a page of the application by its file name, or `about:blank`; rejects when it can't be loaded. */
  load(page: string, query?: Readonly<Record<string, string>>): Promise<void>;
  reload(): void;
  /** True once the window or its page process is gone: a push then goes nowhere. */
  isDestroyed(): boolean;
  isCrashed(): boolean;
  push(channel: string, payload: unknown): void;
  /** Whether a window that the page asks for may open; none may until this is set. */
  setWindowOpenPolicy(allow: (url: string) => boolean): void;
  /** Whether the page may leave for another address; it may not until this is set. */
  setNavigationPolicy(allow: (url: string) => boolean): void;
  openDevTools(): void;
  toggleDevTools(): void;
  /** Writes another word for the one that the last right-click was on. */
  replaceMisspelling(word: string): void;
  addWordToDictionary(word: string): void;
}

// Menus and dialogs

export type MenuRole =
  | 'about'
  | 'services'
  | 'hide'
  | 'hideOthers'
  | 'unhide'
  | 'quit'
  | 'undo'
  | 'redo'
  | 'cut'
  | 'copy'
  | 'paste'
  | 'pasteAndMatchStyle'
  | 'delete'
  | 'selectAll'
  | 'reload'
  | 'forceReload'
  | 'toggleDevTools'
  | 'resetZoom'
  | 'zoomIn'
  | 'zoomOut'
  | 'togglefullscreen'
  | 'minimize'
  | 'zoom'
  | 'front'
  | 'close'
  | 'help';

export interface MenuItem {
  readonly type?: 'separator';
  readonly role?: MenuRole;
  readonly label?: string;
  /** Keys joined by "+", for example "Mod+Shift+N"; Mod is Command on macOS and Control elsewhere. */
  readonly accelerator?: string;
  readonly enabled?: boolean;
  readonly submenu?: readonly MenuItem[];
  click?(): void;
}

export interface DesktopMenus {
  /** Installs the application menu: its accelerators work in every window that takes the keyboard. */
  setApplicationMenu(template: readonly MenuItem[]): void;
  /** Draws the menu over the window at the pointer, or at a point of the page. */
  popup(window: DesktopWindow, template: readonly MenuItem[], at?: { x: number; y: number }): void;
}

export interface MessageBoxOptions {
  readonly type?: 'none' | 'info' | 'warning' | 'error' | 'question';
  readonly title: string;
  readonly message: string;
  readonly detail?: string;
  readonly buttons: readonly string[];
  readonly defaultId?: number;
  readonly cancelId?: number;
}

export interface FileFilter {
  readonly name: string;
  /** Without dots; "*" admits every file. */
  readonly extensions: readonly string[];
}

export interface DesktopDialogs {
  /** Works before any window exists too; `response` is the index of the pressed button. */
  showMessageBox(options: MessageBoxOptions): Promise<{ response: number }>;
  showOpenDialog(options: {
    title?: string;
    defaultPath?: string;
    filters?: readonly FileFilter[];
    multiple?: boolean;
    folder?: boolean;
  }): Promise<{ canceled: boolean; filePaths: readonly string[] }>;
  showSaveDialog(options: {
    title?: string;
    defaultPath?: string;
    filters?: readonly FileFilter[];
  }): Promise<{ canceled: boolean; filePath: string | null }>;
}

// Displays, power and the operating system

export interface Display {
  readonly id: number;
  readonly label: string;
  readonly bounds: Rect;
  readonly scaleFactor: number;
  readonly rotation: number;
  readonly internal: boolean;
}

export type DisplayEvents = {
  added: [display: Display];
  removed: [display: Display];
  'metrics-changed': [display: Display];
};

/** The list is already updated when an event fires. */
export interface DesktopDisplays extends Subscribable<DisplayEvents> {
  all(): readonly Display[];
  primary(): Display;
  /** The display that holds most of the rectangle. */
  matching(rect: Rect): Display;
}

/** How hot the computer is: "serious" is slower than usual, "critical" about to end. */
export type ThermalState = 'nominal' | 'fair' | 'serious' | 'critical';

/** `heat` tells the present state to its first listener, and then each change; never where nothing measures it. */
export type PowerEvents = { battery: []; mains: []; suspend: []; resume: []; heat: [state: ThermalState] };

export interface DesktopPower extends Subscribable<PowerEvents> {
  onBattery(): boolean;
  /** Keeps the displays awake from `start` until `stop`. */
  readonly sleepBlocker: {
    start(): number;
    isStarted(id: number): boolean;
    stop(id: number): void;
  };
}

export interface SoundOutput {
  /** As the browser lists it. */
  readonly name: string;
  /** How many outputs the device has. */
  readonly outputs: number;
}

/** A stereo sound, and the widest one that a page can play. */
export type SoundWidth = 2 | 8;

export type SoundEvents = { changed: [output: SoundOutput | null] };

/** The device that sounds by default. A page can't learn how many outputs it has, and reaches only two of them by itself. */
export interface DesktopSound extends Subscribable<SoundEvents> {
  /** Null where nobody can tell. */
  output(): Promise<SoundOutput | null>;
  /**
   * Makes the first outputs of a larger device reachable one by one, and keeps the others silent: eight of them as front, rear
   * and side, left and right each, then the low effects and the centre. Answers the name under which the browser lists them, or
   * null when they can't be had.
   */
  openOutputs(count: SoundWidth): Promise<string | null>;
}

export interface DesktopSystem {
  /** Opens a link with the operating system's own program for it; rejects when that fails. */
  openExternal(url: string): Promise<void>;
  /** Opens a folder or a file; answers the empty text, or what went wrong. */
  openPath(path: string): Promise<string>;
}

export interface DesktopSpelling {
  /**
   * The languages of what operators write, as `en-GB`; a word is right that one of them knows. Asked at each use: menus go
   * by it at once, the marks under wrong words from the browser's next start on.
   */
  setLanguages(languages: () => readonly string[]): void;
}

// Messages between the main process and the pages

export interface DesktopMessages {
  /** Answers a page's request; a throw or a rejection fails the page's call with its message. */
  handle(channel: string, answer: (...args: unknown[]) => unknown, roles?: readonly string[]): void;
  on(channel: string, listener: (...args: unknown[]) => void, roles?: readonly string[]): void;
  /** Answers a page that waits, so the answer must be at hand. */
  handleSync(channel: string, answer: () => unknown, roles?: readonly string[]): void;
}

// Media, network and secrets

export interface MediaRequest {
  readonly url: string;
  /** Names in lower case. */
  readonly headers: Readonly<Record<string, string>>;
}

export interface MediaResponse {
  readonly status: number;
  readonly headers: Readonly<Record<string, string>>;
  /** Read as the page takes it, and destroyed when the page stops asking. */
  readonly body: NodeJS.ReadableStream | Uint8Array | null;
}

export interface DesktopMedia {
  /** Before ready: the pages may use this scheme where they set a source. */
  registerScheme(scheme: string): void;
  handle(scheme: string, answer: (request: MediaRequest) => Promise<MediaResponse>): void;
  /** Answers with a file, or with the part of it that the request asks for; 404 when there is no such file. */
  file(path: string, request: MediaRequest): Promise<MediaResponse>;
  /** Whether a page has played the file lately: it is still open then, and can be played on though it may be gone. */
  isOpen(path: string): boolean;
}

export interface NetworkRequest {
  readonly method: string;
  readonly url: string;
  readonly headers?: Readonly<Record<string, string>>;
  readonly body?: string | Uint8Array | NodeJS.ReadableStream;
  readonly redirect?: 'follow' | 'manual';
  readonly signal?: AbortSignal;
}

export interface NetworkResponse {
  readonly status: number;
  /** Names in lower case. */
  readonly headers: Readonly<Record<string, string>>;
  readonly body: NodeJS.ReadableStream;
}

/** Requests over the operating system's certificates and proxy settings, without cookies or a cache. */
export interface DesktopNetwork {
  request(request: NetworkRequest): Promise<NetworkResponse>;
  resolveHost(host: string): Promise<readonly string[]>;
}

export interface DesktopSecrets {
  /** Settles when the keeper is known, which may take a few seconds: a keychain is asked. Until then nothing can be sealed. */
  ready(): Promise<void>;
  /** Whether sealed texts are kept by the system's keychain, or by a key file that only this user can read. */
  readonly keeper: () => 'keychain' | 'key-file' | 'none';
  isAvailable(): boolean;
  encrypt(text: string): Uint8Array;
  decrypt(sealed: Uint8Array): string;
}

export type UpdaterEvents = {
  checking: [];
  available: [version: string];
  'not-available': [];
  progress: [percent: number];
  downloaded: [version: string];
  error: [error: Error];
};

export interface DesktopUpdater extends Subscribable<UpdaterEvents> {
  configure(options: { feedUrl: string; autoDownload: boolean; installOnQuit: boolean; allowDowngrade: boolean }): void;
  check(): Promise<void>;
  download(): Promise<void>;
  quitAndInstall(): void;
}
