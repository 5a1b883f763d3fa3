import type { Log } from '../../../shared/log';
import type { PlaybackPublicState } from '../../../shared/playback/session-records';
import type { StoredRigs } from '../../../shared/settings/rigs';
import type { SpeakersSetting } from '../../../shared/settings/speakers';
import type { Result } from '../../../shared/values/result';
import type { PushTo } from '../../utils/push-service';
import type { Timers } from '../session/ports/session-ports';
import type { Bounds, DisplayRecord } from './displays/display';

/**
 * The window on the projector: what is on air, and the room's sound with it. It never decides that it should be there.
 */
export interface OutputWindow<Page> {
  /** Opens the window on the display, or takes over the one that is there. Of several calls that wait, the last counts. */
  open(display: DisplayRecord): Promise<void>;
  /** Settles when the window is gone. */
  close(): Promise<void>;
  /** Closes the window in a while, unless a session runs by then: the next one often begins at once. */
  scheduleDeferredClose(): void;
  /** Brings the window to the top, never over the operator's controls. */
  raise(): void;
  /** The operator's pick: moves a window that is there, and opens none. */
  setDisplay(displayId: number): Result;

  /** A display was removed: a window without its display plays on unseen. */
  holdIfDisplayGone(): void;
  /** A display was added: a window that is away from its own goes back. */
  returnToDisplay(): void;
  refitToDisplay(display: DisplayRecord): void;

  /** The whole browser has crashed: another window can be opened at once. */
  browserGone(): void;

  /** Null without a window, and once its page has crashed. */
  page(): Page | null;
  displayId(): number | null;
  /** The display that an unseen window waits for. */
  heldDisplay(): DisplayRecord | null;
}

export interface OutputWindowPorts<Window extends NativeOutputWindow> {
  readonly createWindow: (options: OutputWindowOptions) => Window;
  /** Its lines tell of the displays too. */
  readonly log: Log;
  readonly isMac: boolean;
  /** The output's page by its file name. */
  readonly pageName: string;
  /** An empty page: the browser would show the room its own words about a page that has crashed. */
  readonly blackPageName: string;
  readonly timers: Pick<Timers, 'after'>;
  /** Asked at every use. */
  readonly settings: () => OutputWindowSettings;
  readonly listDisplays: () => readonly DisplayRecord[];
  /** Answers false when it can't be saved. */
  readonly saveDisplayChoice: (display: DisplayRecord) => boolean;
  /** The display had this id until now: a choice of it follows. */
  readonly renumberDisplayChoice: (formerId: number, display: DisplayRecord) => void;
  /** Null when it can't be told. */
  readonly controllerDisplayId: () => number | null;
  /** The display that holds most of a window at these bounds. */
  readonly displayIdOf: (bounds: Bounds) => number;
  readonly focusController: () => void;
  readonly pushTo: PushTo;
  /** Null while no session runs. */
  readonly publicState: () => PlaybackPublicState | null;
  /** The window has crashed, or somebody else has closed it: it shows and sounds nothing any more. */
  readonly onLost: () => void;
  /** The window waits unseen for its display, or no longer. */
  readonly onHeldChanged: () => void;
}

export interface OutputWindowSettings {
  readonly windowedMode: boolean;
  readonly forceDualOutput: boolean;
  readonly extraBuffering: boolean;
  readonly speakers: SpeakersSetting;
  readonly audioRigs: StoredRigs;
}

export interface OutputWindowOptions {
  readonly bounds: Bounds;
  readonly fullscreen: boolean;
  /** False: it never takes the keyboard from the controller. */
  readonly focusable: boolean;
  readonly backgroundColor: string;
}

/** What is used of the desktop shell's window. */
export interface NativeOutputWindow {
  readonly page: NativeOutputPage;
  close(): void;
  destroy(): void;
  getBounds(): Bounds;
  setBounds(bounds: Bounds): void;
  setFullScreen(on: boolean): void;
  setOpacity(opacity: number): void;
  setClickThrough(on: boolean): void;
  setAlwaysOnTop(on: boolean): void;
  moveTop(): void;
  on(event: 'closed' | 'unresponsive' | 'leave-full-screen', listener: () => void): () => void;
}

interface NativeOutputPage {
  load(page: string, query?: Readonly<Record<string, string>>): Promise<void>;
  on(event: 'load-finished', listener: () => void): () => void;
  on(event: 'gone', listener: (details: { reason: string; exitCode: number | null }) => void): () => void;
}
