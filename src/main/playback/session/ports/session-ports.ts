/*
 * Types for what a session gets from outside: time, timers, files, displays, the log, and the
 * makers of its driver and diagnostics. Since they are all handed in, a test can supply its own
 * and move the time by hand.
 */
import type { Log } from '../../../../shared/log';
import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';
import type { CountIn } from '../../../../shared/settings/count-in';
import type { Push } from '../../../utils/push-service';
import type { LiveSession } from '../state/live-session';
import type { PlaybackDiagnostics } from './diagnostics';
import type { DriverFactory } from './driver';
import type { LibraryMediaItem } from './start';

export interface SessionPorts {
  readonly push: Push;
  /** Milliseconds. */
  readonly clock: () => number;
  readonly timers: Timers;
  readonly log: Log;
  /**
   * Each answer carries its `fileId`: the type promises neither the order asked for nor a file for
   * each id.
   */
  readonly files: { getByIds(fileIds: readonly string[]): readonly SessionFile[] };
  /** Runs the expansion chain over the slides. */
  readonly expand: (slides: readonly PreparedSlide[]) => readonly PreparedSlide[];
  readonly prepareSingle: (item: LibraryMediaItem) => PreparedSlide;
  readonly display: SessionDisplay;
  /** The count-in in force. */
  readonly countIn: () => CountIn;
  readonly driverFor: DriverFactory;
  /**
   * Takes a function because the diagnostics are made once, while sessions come and go.
   */
  readonly diagnosticsFor: (session: () => LiveSession | null) => PlaybackDiagnostics;
}

/** Each arms a timer and answers how to stop it. */
export interface Timers {
  after(ms: number, run: () => void): () => void;
  /**
   * Repeats until the function it returned is called.
   */
  every(ms: number, run: () => void): () => void;
}

export interface SessionFile {
  readonly fileId: string;
  readonly status: string | null;
  readonly durationSeconds: number | null;
}

/** Keeps the displays awake and watched while a session runs. */
export interface SessionDisplay {
  hasExternalDisplay(): boolean;
  hold(): void;
  watch(session: {
    readonly context: 'playlist-start' | 'single-media-start';
    readonly mode: LiveSession['mode'];
    readonly onTopologyChanged: () => void;
  }): void;
  /**
   * Called whenever a session is taken off air, by Stop or by disposal.
   */
  release(): void;
}
