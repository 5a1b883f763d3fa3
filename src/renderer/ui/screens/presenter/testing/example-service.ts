/*
 * Builds the example data that stands in for the main process: pushed states, the playlist,
 * session snapshots, slides and a table of answers. Each builder fills in a plausible service and
 * lays the caller's changes over it last, so a test names only what matters to it. The test store
 * uses the answers as its defaults and sends the pushed state first, then the playlist when its
 * session is not yet known.
 */
import type { PlayableSlide, PreparedSlide, PreparedTransition } from '../../../../../shared/playback/prepared-slide';
import type {
  PlaybackPlaylistInfo,
  PlaybackPublicState,
  PlaybackSessionSnapshot,
} from '../../../../../shared/playback/session-records';
import { preparedSlide } from '../../../../../shared/testing/prepared-slide';
import { publicState } from '../../../../../shared/testing/public-state';
import type { Answers } from '../../../testing/test-bridge';

/** A service as the main process tells of it, for the presenter's tests and pictures. */

export const crossfade = (changes: Partial<PreparedTransition> = {}): PreparedTransition => ({
  type: 'crossfade',
  overlapDuration: 2,
  fadeOutDuration: null,
  fadeInDuration: null,
  autoPadConfig: null,
  ...changes,
});

/** The state that is pushed while `slides[currentIndex]` is on air. */
export function pushedState(
  slides: readonly PreparedSlide[],
  changes: Partial<PlaybackPublicState> = {},
): PlaybackPublicState {
  // Read from the changes because the current slide, the next one and the occupancy all follow
  // from it.
  const { currentIndex = 0 } = changes;
  // Null for an empty list or an index past its end; the id then becomes null and the volume falls
  // back to 1.
  const currentSlide = slides[currentIndex] ?? null;
  // With three slides and currentIndex 2, the last slide is current, nextSlide is null and
  // occupancyId is 3. The changes are spread last, so a test can give an occupancyId of its own,
  // as it must to show the same slide loaded again.
  return publicState({
    playlistId: 'sunday',
    playlistTitle: 'Sunday morning',
    totalSlides: slides.length,
    currentSlideId: currentSlide?.id ?? null,
    volume: currentSlide?.volume ?? 1,
    currentSlide,
    nextSlide: slides[currentIndex + 1] ?? null,
    occupancyId: currentIndex + 1,
    anchorSlideId: null,
    ...changes,
  });
}

/**
 * The id and title match those of pushedState, and the session id matches the one that the test
 * store falls back to, so the two describe one service unless a test changes them.
 */
export const playlistOf = (
  slides: readonly PreparedSlide[],
  changes: Partial<PlaybackPlaylistInfo> = {},
): PlaybackPlaylistInfo => ({
  id: 'sunday',
  title: 'Sunday morning',
  description: null,
  slideCount: slides.length,
  slides,
  sessionId: 'session-1',
  currentSlideId: null,
  anchorSlideId: null,
  total: { seconds: 0, indeterminate: true },
  ...changes,
});

/** What the main process answers of the session when it is asked. */
export const snapshotOf = (changes: Partial<PlaybackSessionSnapshot> = {}): PlaybackSessionSnapshot => ({
  sessionTag: 'playlist',
  singleSlideId: null,
  driverName: 'playlist',
  isActive: true,
  isPlaying: true,
  isPaused: false,
  currentIndex: 0,
  slideCount: 1,
  currentSlideId: null,
  slideDurationSec: 30,
  mediaDurationSec: null,
  mediaCurrentTimeSec: null,
  transitionState: 'idle',
  nowPlayingClaimed: true,
  rotation: null,
  endOfPlaylist: false,
  currentOccupancyId: '1',
  endOverride: 'none',
  ...changes,
});

/** A slideshow as its slides, which share one background. */
export function slideshow(groupId: string, count: number, shared: Partial<PlayableSlide> = {}): PlayableSlide[] {
  // Numbers start at 1: a group "g" of 3 gives g-1, g-2 and g-3, each with groupChildCount 3. What
  // is shared is laid over every slide last, so an id given there would be the same on all of
  // them.
  return Array.from({ length: count }, (_, index) =>
    preparedSlide({
      id: `${groupId}-${index + 1}`,
      slideType: 'media',
      title: `Picture ${index + 1}`,
      mediaType: 'image',
      isGroupChild: true,
      groupId,
      groupChildCount: count,
      groupChildNumber: index + 1,
      ...shared,
    }),
  );
}

/**
 * One constant for the commands that only need to succeed; a test overrides single channels by
 * spreading its own answers after these.
 */
const DONE = { success: true } as const;

/** A main process that does all it is asked, and has one projector. */
export const SERVICE_ANSWERS: Answers = {
  'playback:get-state': () => snapshotOf(),
  'playback:output-window-state': () => ({ open: true, state: 'open' }),
  'playback:play': () => DONE,
  'playback:pause': () => DONE,
  'playback:next': () => DONE,
  'playback:previous': () => DONE,
  'playback:advance': () => DONE,
  'playback:go-to-slide': () => DONE,
  'playback:seek': () => DONE,
  'playback:set-volume': () => DONE,
  'playback:stop': () => DONE,
  'playback:fade-out': () => undefined,
  'displays:get-all': () => [{ id: 2, label: 'Projector — 1920×1080' }],
  'displays:get-conflict': () => ({
    count: 2,
    wouldFallBack: false,
    forceDualOutput: false,
    selectedId: 2,
    outputHeld: false,
    nextPlayMode: 'dual',
  }),
  'store:get': () => undefined,
  'store:set': () => undefined,
  'window:set-fullscreen': () => undefined,
};
