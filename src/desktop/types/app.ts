import type { Subscribable } from './events';
import type { DesktopWindow } from './windows';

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
