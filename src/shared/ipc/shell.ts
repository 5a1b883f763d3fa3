import type { Result } from '../values/result';
import { invoke, type Namespaces, push, pushTable, send, sendSync } from './define';

/** One line that a window hands to the field log. */
export interface LogEntry {
  /** "info" when absent. */
  readonly level?: 'event' | 'warn' | 'error';
  readonly tag?: string;
  /** The facts, encoded. */
  readonly msg?: string;
  readonly stack?: string;
}

/** One display that the operator may choose for the output. */
export interface DisplayInfo {
  readonly id: number;
  /** Shown as it stands. */
  readonly label: string;
  readonly bounds?: { readonly x: number; readonly y: number; readonly width: number; readonly height: number };
  readonly scaleFactor?: number;
  readonly internal?: boolean;
  /** The output waits for this display to come back. */
  readonly disconnected?: true;
}

/** Whether the next play would share the operator's own display. */
export interface DisplayConflictInfo {
  readonly count: number;
  readonly wouldFallBack: boolean;
  readonly forceDualOutput: boolean;
  readonly selectedId: number | null;
  readonly outputHeld: boolean;
  readonly nextPlayMode: 'dual' | 'single';
}

/** What the operator sends with an upload of the logs. */
export interface DiagnosticsReport {
  readonly message: string;
  readonly replyTo?: string;
  /** Added by the feature that opened the report. */
  readonly addedFacts?: {
    readonly title: string;
    readonly facts: readonly { readonly label: string; readonly value: string }[];
  };
}

export interface DiagUploadProgress {
  readonly phase: 'preparing' | 'uploading' | 'finalising' | 'done' | 'failed';
  readonly bytesSent?: number;
  readonly bytesTotal?: number;
  readonly progressId: string;
}

export interface DiagUploadAnswer extends Result {
  /** The service's id of the stored bundle. */
  readonly bundleId?: string | number;
  readonly errorCode?: string;
  readonly progressId: string;
}

/** The device that sounds by default, as the operating system tells it. */
export interface SoundOutput {
  /** As the browser lists it. */
  readonly name: string;
  readonly outputs: number;
}

/** How many outputs a sound of the browser reaches: a graph's own, and one that leaves through a media element. */
export type SoundWidth = 2 | 8;

/** The macOS output device's speaker layout. */
export interface SpeakerLayoutReading {
  readonly uid: string;
  readonly name: string;
  readonly outputs: number;
  /** The label of each channel that the layout describes; null without a layout. */
  readonly labels: readonly number[] | null;
  /** The device is a display's own sound, which plays in stereo whatever it reports. */
  readonly display: boolean;
  readonly hasLayout: boolean;
  /** A layout that this application replaced is kept for the device. */
  readonly saved: boolean;
}

export type MenuAction =
  | { readonly action: 'navigate'; readonly section: string }
  | { readonly action: 'new-playlist' }
  | { readonly action: 'sign-out' };

export const shellNamespaces = {
  store: {
    get: invoke<[key: string], unknown>()('store:get'),
    set: invoke<[key: string, value: unknown]>()('store:set'),
    delete: invoke<[key: string]>()('store:delete'),
  },
  device: {
    getId: invoke<[], string>()('device:get-id'),
  },
  window: {
    minimize: invoke()('window:minimize'),
    maximize: invoke()('window:maximize'),
    close: invoke()('window:close'),
    isMaximized: invoke<[], boolean>()('window:is-maximized'),
    setFullscreen: invoke<[fullscreen: boolean]>()('window:set-fullscreen'),
    isFullscreen: invoke<[], boolean>()('window:is-fullscreen'),
  },
  displays: {
    getAll: invoke<[], readonly DisplayInfo[]>()('displays:get-all'),
    setOutput: invoke<[displayId: number], Result>()('displays:set-output'),
    getConflict: invoke<[], DisplayConflictInfo>()('displays:get-conflict'),
  },
  network: {
    online: send()('shell:network-online'),
    offline: send()('shell:network-offline'),
  },
  diagnostics: {
    log: send<[entry: LogEntry]>()('diag:log'),
    openLogsFolder: invoke<[], Result>()('diag:open-logs-folder'),
    uploadNow: invoke<[report: DiagnosticsReport], DiagUploadAnswer>()('diag:upload-now'),
  },
  speakerLayout: {
    get: invoke<[], SpeakerLayoutReading | null>()('speaker-layout:get'),
    useAllOutputs: invoke<[uid: string], Result>()('speaker-layout:use-all-outputs'),
    putBack: invoke<[uid: string], Result>()('speaker-layout:put-back'),
    restart: invoke<[], Result>()('speaker-layout:restart'),
  },
  sound: {
    /** Null where the system can't tell. */
    getSoundOutput: invoke<[], SoundOutput | null>()('sound:get-output'),
    /** Answers the name under which the browser lists the device's first outputs one by one; null when they can't be had. */
    openSoundOutputs: invoke<[count: SoundWidth], string | null>()('sound:open-outputs'),
  },
  app: {
    /** The one call that a page waits for: it decides how much the page logs from its first line on. */
    isPackaged: sendSync<boolean>()('app:is-packaged'),
  },
} as const satisfies Namespaces;

export const shellPushes = pushTable({
  'menu:action': push<MenuAction>()('menu:action', 'controller'),
  'window:fullscreen-changed': push<boolean>()('window:fullscreen-changed', 'controller'),
  /** The window was to close, and its page has held it; `quits` where the whole application was to end. */
  'window:close-held': push<{ readonly quits: boolean }>()('window:close-held', 'controller'),
  /** An activation link, or a sign-in callback that no waiting sign-in claimed. */
  'deep-link': push<string>()('deep-link', 'controller'),
  'displays:changed': push()('displays:changed', 'controller'),
  'sound:output-changed': push<SoundOutput | null>()('sound:output-changed', 'both'),
  'diag:upload-progress': push<DiagUploadProgress>()('diag:upload-progress', 'controller'),
  'network:activity': push<{ active: boolean }>()('network:activity', 'controller'),
});
