/*
 * Builds the records of a live session that the rest of the program sees: a full public state, a
 * compact snapshot, the playlist's info and a descriptor. They are read afresh from the session at
 * each call, and nothing here changes it. The public state also needs facts about the slide on air
 * that the session doesn't hold, and the descriptor encloses an info made beforehand. Just the
 * snapshot can be asked for without a session.
 */
import type { PreparedSlide } from '../../../shared/playback/prepared-slide';
import type {
  PlaybackPlaylistInfo,
  PlaybackPublicState,
  PlaybackSessionSnapshot,
  SessionDescriptor,
} from '../../../shared/playback/session-records';
import { anchorRealSlideId, nextLogicalSlide } from '../drivers/presenter-folding';
import { type HeldStart, type LiveSession, standsAtEnd, transitionStateOf } from '../session/state/live-session';
import { type ProbedLengthOf, playlistTotal } from './playlist-total';

/**
 * The running session as others are told of it. Nobody outside the session reads the session itself; these records are
 * plain data and cross to the windows as they are.
 */

/** What the session knows of the slide on air beside its own record. */
export interface OnAirFacts {
  /** In place of the session's length, where the transport shows another. */
  readonly shownLengthSec: number | null;
  /**
   * Tied to one occupancy, and told only while the session is still in it, so a start meant for an
   * earlier slide can't move a later one.
   */
  readonly pendingStartAt: HeldStart | null;
  readonly currentSlide: PreparedSlide | null;
  readonly lapIsSlideEnd: boolean;
  /**
   * Told only when true; otherwise the public state has no such key.
   */
  readonly isBlack: boolean;
}

/**
 * Optional keys are spread in by condition: a false or null condition spreads nothing, so the key
 * is absent and readers can test for its presence. A paused state also covers a session that
 * stands at its end.
 */
export function publicStateOf(live: LiveSession, facts: OnAirFacts): PlaybackPublicState {
  const { slides, currentIndex, currentTime, slideshowClock, song } = live;
  const { pendingStartAt } = facts;
  // The shown length replaces the session's both here and in the remaining time. At 60 seconds,
  // 200 leaves 140; without a shown length an endless slide has an endless remainder.
  const slideDuration = facts.shownLengthSec ?? live.slideDuration;
  return {
    sessionId: live.sessionId,
    playlistId: live.playlistId ?? '',
    playlistTitle: live.playlistTitle,
    totalSlides: slides.length,
    currentIndex,
    currentSlideId: live.currentSlideId,
    isPlaying: live.isPlaying,
    isPaused: live.isPaused || standsAtEnd(live),
    currentTime,
    slideDuration,
    mediaDuration: live.mediaDuration,
    mediaCurrentTime: live.mediaCurrentTime,
    ...(pendingStartAt?.occupancyId === live.occupancyId && { startAtSec: pendingStartAt.seconds }),
    transitionState: transitionStateOf(live),
    ...(facts.isBlack && { isBlack: true }),
    volume: live.volume,
    mode: live.mode,
    finalAction: live.finalAction,
    remaining: Math.max(0, slideDuration - currentTime),
    currentSlide: facts.currentSlide,
    nextSlide: slides[currentIndex + 1] ?? null,
    nextLogicalSlide: nextLogicalSlide(slides, currentIndex),
    occupancyId: live.occupancyId,
    groupRestartToken: live.groupRestartToken,
    ...(slideshowClock && { slideshowElapsedSec: slideshowClock.bankedSec + currentTime }),
    anchorSlideId: anchorRealSlideId(slides, currentIndex),
    songOrder: song.order,
    songPad: song.pad,
    songLock: song.lock,
    songMix: song.mix,
    songLive: song.live,
    songCapo: song.capo,
    songCountIn: live.tag === 'playlist' ? song.countIn : null,
    lapIsSlideEnd: facts.lapIsSlideEnd,
  };
}

/** Null while nothing is on air: the snapshot then says so. */
export function sessionSnapshotOf(
  live: LiveSession | null,
  { driverName, endOverride }: Pick<PlaybackSessionSnapshot, 'driverName' | 'endOverride'>,
): PlaybackSessionSnapshot {
  // The driver and end override passed in are ignored here in favour of the idle values.
  if (!live) return IDLE;
  // The duration is the session's own, not the one the transport shows, so it can differ from the
  // public state: Infinity here against 200 there. The occupancy is turned into text.
  return {
    sessionTag: live.tag,
    singleSlideId: live.singleSlideId,
    driverName,
    isActive: true,
    isPlaying: live.isPlaying,
    isPaused: live.isPaused || standsAtEnd(live),
    currentIndex: live.currentIndex,
    slideCount: live.slides.length,
    currentSlideId: live.currentSlideId,
    slideDurationSec: live.slideDuration,
    mediaDurationSec: live.mediaDuration,
    mediaCurrentTimeSec: live.mediaCurrentTime,
    transitionState: transitionStateOf(live),
    nowPlayingClaimed: claimsNowPlaying(live),
    rotation: live.rotation,
    endOfPlaylist: live.endedBy !== null,
    currentOccupancyId: String(live.occupancyId),
    endOverride,
  };
}

/**
 * Without a playlist the session's id stands in, where the public state gives an empty string and
 * the descriptor null. The total walks through the whole queue at each call.
 */
export function playlistInfoOf(live: LiveSession, probedLengthOf: ProbedLengthOf): PlaybackPlaylistInfo {
  return {
    id: live.playlistId ?? live.sessionId,
    title: live.playlistTitle,
    description: live.description,
    slideCount: live.slides.length,
    slides: live.slides,
    sessionId: live.sessionId,
    currentSlideId: live.currentSlideId,
    anchorSlideId: anchorRealSlideId(live.slides, live.currentIndex),
    total: playlistTotal(live.slides, probedLengthOf),
  };
}

/**
 * The info is taken as it is and not checked against the session. Make both from the same state,
 * or the ids inside and outside the snapshot may disagree.
 */
export function sessionDescriptorOf(live: LiveSession, snapshot: PlaybackPlaylistInfo): SessionDescriptor {
  // Undefined when the index is outside the queue; the group id is then null, as it is for a slide
  // that is no slideshow's child.
  const slide = live.slides[live.currentIndex];
  return {
    sessionId: live.sessionId,
    playlistId: live.playlistId,
    currentSlideId: live.currentSlideId,
    currentGroupId: (slide?.isGroupChild && slide.groupId) || null,
    currentIndex: live.currentIndex,
    transitionState: transitionStateOf(live),
    snapshot,
  };
}

/**
 * Every idle snapshot is this same object, so whoever receives it must not change it.
 */
const IDLE: PlaybackSessionSnapshot = {
  sessionTag: 'none',
  singleSlideId: null,
  driverName: 'inline',
  isActive: false,
  isPlaying: false,
  isPaused: false,
  currentIndex: 0,
  slideCount: 0,
  currentSlideId: null,
  slideDurationSec: 0,
  mediaDurationSec: null,
  mediaCurrentTimeSec: null,
  transitionState: 'idle',
  nowPlayingClaimed: false,
  rotation: null,
  endOfPlaylist: false,
  currentOccupancyId: null,
  endOverride: 'none',
};

/** Whether the operating system's media keys and its "now playing" belong to the session. A look at one slide takes neither. */
function claimsNowPlaying({ tag, singleSlideId }: LiveSession): boolean {
  // A preview fails both tests, and so does a single session that names a slide.
  return tag === 'playlist' || (tag === 'single' && singleSlideId === null);
}
