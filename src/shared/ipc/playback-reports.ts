import type { SongLiveLock, SongMixHeard, SongOrder, SongPadState } from '../playback/song-on-air';
import { type NamespaceRows, send } from './define';

/**
 * Which slide load a report speaks of: the occupancy, in decimal, that the reporting player was loaded under.
 * A stale stamp drops the report; null counts as current.
 */
export interface Stamped {
  readonly occupancyId: string | null;
}

/** Seconds on the sounding player's own clock. */
export interface MediaTimeReport extends Stamped {
  readonly currentTime: number;
  /** NaN until a media element knows it, Infinity for a slide without an end. */
  readonly duration: number;
}

export interface MediaErrorReport extends Stamped {
  readonly code: string | number | null;
  readonly message: string | null;
}

export interface MediaStallReport extends Stamped {
  readonly buffering: boolean;
}

/** The track that a slideshow's bed has begun. */
export interface BedTrackReport {
  readonly groupId: string;
  /** Empty when the bed has none. */
  readonly id: string;
  readonly key: string | null;
}

export type SongOrderReport = SongOrder & Stamped;
export type SongPadReport = SongPadState & Stamped;
export type SongLockReport = SongLiveLock & Stamped;
export type SongMixReport = SongMixHeard & Stamped;

export interface ClickOutputReport {
  /** The audible window's click has an output. */
  readonly plays: boolean;
}

/** Media that failed in the output window; never without both stamps. */
export interface OutputMediaErrorReport {
  readonly slideId: string;
  readonly occupancyId: string;
  readonly reason: string | null;
  readonly door: 'media-error' | 'crossfade-error';
}

export type MediaKey = 'play' | 'pause' | 'next' | 'previous';

/** What the playing windows report; only the audible one does. */
export const reports = {
  reportMediaTime: send<[report: MediaTimeReport]>()('playback:media-time'),
  reportMediaEnded: send<[report: MediaTimeReport]>()('playback:media-ended'),
  reportMediaError: send<[report: MediaErrorReport]>()('playback:media-error'),
  reportMediaStall: send<[report: MediaStallReport]>()('playback:media-stall'),
  reportBedTrack: send<[track: BedTrackReport]>()('playback:bed-track'),
  reportSongOrder: send<[report: SongOrderReport]>()('playback:song-order'),
  reportSongPad: send<[report: SongPadReport]>()('playback:song-pad'),
  reportSongLock: send<[report: SongLockReport]>()('playback:song-lock'),
  reportSongMix: send<[report: SongMixReport]>()('playback:song-mix'),
  reportClickOutput: send<[report: ClickOutputReport]>()('playback:click-output'),
  dispatchMediaKey: send<[action: MediaKey]>()('output:media-key'),
  reportOutputMediaError: send<[report: OutputMediaErrorReport]>()('output:media-error'),
} as const satisfies NamespaceRows;
