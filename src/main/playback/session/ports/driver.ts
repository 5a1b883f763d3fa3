import type { PreparedTransition } from '../../../../shared/playback/prepared-slide';
import type { PlaybackSessionSnapshot } from '../../../../shared/playback/session-records';

/** What each transport request means for one kind of session. Each session has its own. */
export interface SessionDriver {
  readonly driverName: Exclude<PlaybackSessionSnapshot['driverName'], 'inline'>;
  play(): void;
  pause(): void;
  /** `auto` when the session steps by itself. */
  next(auto: boolean): void;
  previous(): void;
  goToSlide(index: number, paused: boolean): void;
  /** Seconds of the slide on air. */
  seek(slideElapsedSec: number): void;
  /** Releases a hold. */
  advance(): void;
  slideEnded(by: SlideEnd): void;
  /** The position was moved by anything but play. */
  playheadMoved(): void;
}

/** Ended by the session's plan, or by the window's word where no plan was armed. */
export type SlideEnd = 'plan' | 'media';

export type SessionTag = Exclude<PlaybackSessionSnapshot['sessionTag'], 'none'>;

/** The steps that a driver chooses from. */
export type DriverBody = Pick<SessionDriver, 'play' | 'pause' | 'next' | 'previous' | 'goToSlide' | 'seek' | 'advance'>;

/** What a driver may read and ask of the session. */
export interface DriverAccess {
  isPlaying(): boolean;
  /** For an item with nothing after it. */
  endItem(by: SlideEnd): void;
  /** Before a Play: an item whose play was closed begins a new one. */
  reopenPlay(fromTop: boolean): void;
}

/** Where a step out of a slideshow lands, and on which connector. */
export interface GroupExit {
  readonly index: number;
  readonly transition: PreparedTransition | null;
}

export type DriverFactory = (tag: SessionTag, body: DriverBody, access: DriverAccess) => SessionDriver;
