import type { Subscribable } from './events';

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
