import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';
import type {
  FinalAction,
  PlaybackPublicState,
  PlaybackSessionSnapshot,
  TransitionState,
} from '../../../../shared/playback/session-records';
import type { SessionTag } from '../ports/driver';

/**
 * The running session. Made whole as a session opens, and gone when it ends. Neither its queue nor a slide of it is ever
 * changed in place: a changed copy takes its place, so what was told of it before stays true.
 */
export interface LiveSession {
  readonly tag: SessionTag;
  readonly sessionId: string;
  readonly playlistId: string | null;
  playlistTitle: string | null;
  readonly description: string | null;
  finalAction: FinalAction;
  slides: readonly PreparedSlide[];
  currentIndex: number;
  currentSlideId: string | null;
  isPlaying: boolean;
  /** By the operator: a transport that has come to rest by itself plays on with the next slide that they ask for. */
  isPaused: boolean;
  /** Seconds of the slide on air, from its trim start and at its tempo. */
  currentTime: number;
  /** Infinity for a slide without an end. */
  slideDuration: number;
  /** Its landing timer runs exactly as long as it is here. */
  crossfade: RunningCrossfade | null;
  /** Null while the service goes on by itself. Only `slide/holds.ts` writes it. */
  hold: Hold | null;
  volume: number;
  /** Whether there was a second display as the session opened. */
  readonly mode: 'dual' | 'single';
  /** The number of the slide load; none is ever used twice. */
  occupancyId: number;
  groupRestartToken: number;
  /** Media seconds as last reported, both; null before the slide's first report. */
  mediaCurrentTime: number | null;
  mediaDuration: number | null;
  lastReportedMediaTime: number;
  /** The final action that has ended the playlist, until another slide is loaded. */
  endedBy: Exclude<FinalAction, 'loop'> | null;
  rotation: PlaybackSessionSnapshot['rotation'];
  /** The slide that a single was opened from; null for an item of the library. */
  readonly singleSlideId: string | null;
  slideshowClock: SlideshowClock | null;
  /** Replaced whole at every change. */
  song: SongOnAirRecord;
}

/**
 * Why the slide on air stays there until the operator goes on. On black, it has ended as its connector or the operator
 * wanted, or had no end and has faded to pause; the last pad after a slide sounds on.
 */
export type Hold = 'connector' | 'faded' | 'pad';

/** Counts one run of a slideshow across its slides. */
export interface SlideshowClock {
  readonly groupId: string;
  readonly restartToken: number;
  readonly bankedSec: number;
}

/** What the engine and the operator have made of the song on air. */
export interface SongOnAirRecord {
  readonly order: PlaybackPublicState['songOrder'];
  readonly pad: PlaybackPublicState['songPad'];
  readonly lock: PlaybackPublicState['songLock'];
  readonly mix: PlaybackPublicState['songMix'];
  readonly live: PlaybackPublicState['songLive'];
  readonly capo: PlaybackPublicState['songCapo'];
  readonly countIn: PlaybackPublicState['songCountIn'];
}

export const NO_SONG_ON_AIR: SongOnAirRecord = {
  order: null,
  pad: null,
  lock: null,
  mix: null,
  live: null,
  capo: null,
  countIn: null,
};

/** A crossfade on its way: the slide that arrives is loaded when it lands. */
export interface RunningCrossfade {
  readonly targetIndex: number;
  readonly startedAtMs: number;
  /** The occupancy that the target will be loaded under. */
  readonly incomingOccupancyId: number;
  readonly runSec: number;
  /** `slide-end` for the slide's own fade, `own-timer` for an operator's and for a counted one. */
  readonly landing: 'own-timer' | 'slide-end';
  /** 0 for a fade without a count. */
  readonly countInBars: number;
  /** What the incoming slide's clock leaves out of the run. */
  readonly uncarriedSec: number;
  /** Where the clock of the slideshow stood that the slide on air belongs to. */
  readonly slideshowSec: number;
}

/** A resume point, in media seconds, for a player that is still to open. */
export interface HeldStart {
  readonly occupancyId: number;
  readonly seconds: number;
}

export type SessionOpening = Pick<LiveSession, 'tag' | 'sessionId' | 'mode' | 'occupancyId'> &
  Partial<Pick<LiveSession, 'playlistId' | 'playlistTitle' | 'description' | 'finalAction' | 'singleSlideId'>> & {
    readonly slides: readonly PreparedSlide[];
  };

/** A session before its first slide is loaded. */
export function newLiveSession({ slides, ...opening }: SessionOpening): LiveSession {
  return {
    playlistId: null,
    playlistTitle: null,
    description: null,
    finalAction: 'pause',
    singleSlideId: null,
    ...opening,
    slides: inPlace(slides),
    currentIndex: 0,
    currentSlideId: slides[0]?.id ?? null,
    isPlaying: false,
    isPaused: false,
    currentTime: 0,
    slideDuration: 0,
    crossfade: null,
    hold: null,
    volume: slides[0]?.volume ?? 1,
    groupRestartToken: 0,
    mediaCurrentTime: null,
    mediaDuration: null,
    lastReportedMediaTime: 0,
    endedBy: null,
    rotation: null,
    slideshowClock: null,
    song: NO_SONG_ON_AIR,
  };
}

/** How the windows are told of it. */
export function transitionStateOf({ crossfade, hold, endedBy }: LiveSession): TransitionState {
  if (crossfade) return 'transitioning';
  if (hold) return 'waiting_advance';
  return endedBy === 'pause' ? 'waiting_final' : 'idle';
}

/** The playlist has ended, and its last slide stands. */
export function standsAtEnd(live: LiveSession): boolean {
  return transitionStateOf(live) === 'waiting_final' && !live.isPlaying;
}

/**
 * The queue with each slide numbered by its place, and frozen: a push then tells an unchanged slide without new work.
 */
export function inPlace(slides: readonly PreparedSlide[]): PreparedSlide[] {
  return slides.map((slide, index) => Object.freeze(slide.index === index ? slide : { ...slide, index }));
}
