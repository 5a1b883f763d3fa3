import type { PreparedSlide } from './prepared-slide';
import type { SongLive, SongLiveLock, SongMixHeard, SongOrder, SongPadState } from './song-on-air';

export type TransitionState = 'idle' | 'transitioning' | 'waiting_advance' | 'waiting_final';
export type FinalAction = 'pause' | 'exit' | 'loop';

/**
 * What both windows are told of the session. Times are seconds, counted over the slide's trimmed length unless
 * they are media time. An occupancy, the number of one slide load, is never used twice.
 */
export interface PlaybackPublicState {
  readonly sessionId: string;
  /** Empty for a session without a playlist. */
  readonly playlistId: string;
  readonly playlistTitle: string | null;
  readonly totalSlides: number;
  readonly currentIndex: number;
  readonly currentSlideId: string | null;
  readonly isPlaying: boolean;
  readonly isPaused: boolean;
  readonly currentTime: number;
  /** Infinity for a slide without an end. */
  readonly slideDuration: number;
  /** Media time, both; null before the slide's first report. */
  readonly mediaDuration: number | null;
  readonly mediaCurrentTime: number | null;
  /** Present while the slide on air is still to open at this media second. */
  readonly startAtSec?: number;
  readonly transitionState: TransitionState;
  /** Present once the slide on air has begun to fade to black: a window that opens now shows nothing of it. */
  readonly isBlack?: true;
  readonly volume: number;
  readonly mode: 'dual' | 'single';
  readonly finalAction: FinalAction;
  /** Infinity when the slide's length is. */
  readonly remaining: number;
  readonly currentSlide: PreparedSlide | null;
  readonly nextSlide: PreparedSlide | null;
  /** The slide after the whole slideshow on air, else the next one. */
  readonly nextLogicalSlide: PreparedSlide | null;
  readonly occupancyId: number;
  /** Raised when a slideshow begins anew. */
  readonly groupRestartToken: number;
  /** Present while a slideshow plays. */
  readonly slideshowElapsedSec?: number;
  /** The stored slide that the position stands for. */
  readonly anchorSlideId: string | null;
  /** Null while the song on air plays its own order. */
  readonly songOrder: SongOrder | null;
  readonly songPad: SongPadState | null;
  readonly songLock: SongLiveLock | null;
  readonly songMix: SongMixHeard | null;
  readonly songLive: SongLive | null;
  /** Null keeps the arrangement's. */
  readonly songCapo: number | null;
  readonly songCountIn: { readonly slideId: string; readonly bars: number } | null;
  /** The lap playing is a looping slide's last. */
  readonly lapIsSlideEnd: boolean;
}

/** The running order. */
export interface PlaybackPlaylistInfo {
  /** The session's id where there is no playlist. */
  readonly id: string;
  readonly title: string | null;
  readonly description: string | null;
  readonly slideCount: number;
  readonly slides: readonly PreparedSlide[];
  readonly sessionId: string;
  readonly currentSlideId: string | null;
  readonly anchorSlideId: string | null;
  /** Indeterminate when some slide has no length of its own. */
  readonly total: { readonly seconds: number; readonly indeterminate: boolean };
}

/** The session as the main process reads it for itself. */
export interface PlaybackSessionSnapshot {
  readonly sessionTag: 'playlist' | 'single' | 'preview' | 'none';
  readonly singleSlideId: string | null;
  readonly driverName: 'inline' | 'playlist' | 'single-file' | 'slide-preview';
  readonly isActive: boolean;
  readonly isPlaying: boolean;
  readonly isPaused: boolean;
  readonly currentIndex: number;
  readonly slideCount: number;
  readonly currentSlideId: string | null;
  readonly slideDurationSec: number;
  readonly mediaDurationSec: number | null;
  readonly mediaCurrentTimeSec: number | null;
  readonly transitionState: TransitionState;
  readonly nowPlayingClaimed: boolean;
  readonly rotation: 'auto-advance' | 'loop-back' | null;
  readonly endOfPlaylist: boolean;
  /** In decimal. */
  readonly currentOccupancyId: string | null;
  readonly endOverride: 'none' | 'pauseAtEnd' | 'padAtEnd';
}

/** The running service as other screens ask for it. */
export interface SessionDescriptor {
  readonly sessionId: string;
  /** Null for an item played on its own. */
  readonly playlistId: string | null;
  readonly currentSlideId: string | null;
  /** The slideshow on air. */
  readonly currentGroupId: string | null;
  readonly currentIndex: number;
  readonly transitionState: TransitionState;
  readonly snapshot: PlaybackPlaylistInfo;
}

/** The edits of the running playlist that the service hasn't taken yet. */
export interface LiveDiff {
  readonly entries: readonly LiveDiffEntry[];
  readonly counts: LiveDiffCounts;
  readonly anchorSlideId: string | null;
  readonly currentSlideId: string | null;
  readonly currentDeleted: boolean;
}

export type LiveDiffBucket = 'past' | 'current' | 'upcoming';

export interface LiveDiffEntry {
  readonly type: 'insert' | 'delete' | 'edit' | 'move';
  readonly slideId: string;
  readonly bucket: LiveDiffBucket;
  readonly persistedBucket?: LiveDiffBucket;
  readonly transitionOnly?: boolean;
}

export interface LiveDiffCounts {
  readonly total: number;
  readonly upcoming: number;
  readonly current: number;
  readonly past: number;
  readonly notApplicable: number;
}

/** A deferred Apply runs once the crossfade has landed, and says nothing more now. */
export interface LiveApplyOutcome {
  readonly deferred: boolean;
  readonly counts?: LiveDiffCounts;
  /** The sentence that the editor shows. */
  readonly summary?: string;
  readonly currentDeleted?: boolean;
}
