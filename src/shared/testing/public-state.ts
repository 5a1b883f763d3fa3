/*
 * Builds a complete playback state for tests, in which a playlist of one 30-second slide has just
 * begun. A test passes the fields it cares about, and they are laid over the defaults last.
 */
import type { PlaybackPublicState } from '../playback/session-records';

/** What the windows are told of a session that plays its first slide. */
export function publicState(changes: Partial<PlaybackPublicState> = {}): PlaybackPublicState {
  // No field follows from another: with `currentTime` set to 10, `remaining` is still 30 unless
  // the test changes it too.
  return {
    sessionId: 'session-1',
    playlistId: 'playlist-1',
    playlistTitle: 'Sunday',
    totalSlides: 1,
    currentIndex: 0,
    currentSlideId: 'slide-1',
    isPlaying: true,
    isPaused: false,
    currentTime: 0,
    slideDuration: 30,
    mediaDuration: null,
    mediaCurrentTime: null,
    transitionState: 'idle',
    volume: 1,
    mode: 'dual',
    finalAction: 'pause',
    remaining: 30,
    currentSlide: null,
    nextSlide: null,
    nextLogicalSlide: null,
    occupancyId: 1,
    groupRestartToken: 0,
    anchorSlideId: 'slide-1',
    songOrder: null,
    songPad: null,
    songLock: null,
    songMix: null,
    songLive: null,
    songCapo: null,
    songCountIn: null,
    lapIsSlideEnd: false,
    ...changes,
  };
}
