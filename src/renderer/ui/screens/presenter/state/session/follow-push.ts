/*
 * Turns one push from the session into the changes it makes to the presenter's state, without
 * touching the state itself. It first settles whether the session, the slide or the slideshow's
 * music is new, since that decides what is reset. Records are then compared with the held ones and
 * keep their identity where they say the same. Values the operator is just moving are left out
 * while isAhead says so, so that an older push doesn't pull a control back.
 */
import { shallow } from 'zustand/shallow';
import type { PreparedSlide } from '../../../../../../shared/playback/prepared-slide';
import type { PlaybackPublicState } from '../../../../../../shared/playback/session-records';
import { sameSongLive } from '../../../../../../shared/songs/live/same-live';
import { sameSongOnAir, songOnAirOf } from '../../../../../../shared/songs/on-air/slide-on-air';
import { sameSongPadState } from '../../../../../../shared/songs/on-air/song-reports';
import {
  KEY_OFFSET_MAX,
  KEY_OFFSET_MIN,
  TEMPO_PERCENT_MAX,
  TEMPO_PERCENT_MIN,
  tempoPercentOf,
} from '../../../../../../shared/timing/key-tempo';
import { sameList } from '../../../../../../shared/values/lists/same-list';
import type { OwnMoves } from '../controls/own-moves';
import type { PlaybackState, SessionSnapshot } from '../state';

/**
 * What the session's latest state changes of the presenter's. It comes ten times a second: a record that says the same as
 * the one held is left as it is, so that nothing is drawn anew.
 */
export function followPush(
  state: PlaybackState,
  push: PlaybackPublicState,
  isAhead: OwnMoves['isAhead'],
): Partial<PlaybackState> {
  const { snapshot: before } = state;
  const isNewSession = before?.sessionId !== push.sessionId;
  // Goes by occupancyId and not by the slide's id, so a slide that is entered again also counts as
  // new, and its pause and pad at the end are cleared.
  const isNewSlide = isNewSession || before?.occupancyId !== push.occupancyId;
  const slideId = push.currentSlide?.id ?? null;
  const bed = bedOf(push.currentSlide);
  // From one picture to the next in a slideshow with music this is true, and premuteVolume stays.
  // Two slides without such music are null on both sides and don't count as the same.
  const isSameBed = !isNewSession && bed !== null && bed === bedOf(state.currentSlide);
  // Stamps a fact with the slide it belongs to, so that equal facts of two slides aren't taken for
  // one. Without a slide or a fact it is null.
  const inSlide = <Fact extends object>(fact: Fact | null) => (slideId && fact ? { slideId, ...fact } : null);

  // A spread of false adds no key, and a key that is missing leaves the held value alone; that
  // differs from a null, which clears it.
  return {
    ...(isNewSession && {
      playlist: state.playlist?.sessionId === push.sessionId ? state.playlist : null,
      lockedMessage: null,
      songControlsOpen: false,
      endPlaylistAsked: false,
    }),
    ...(isNewSlide && { pauseAtEnd: false, padAtEnd: false, transition: null }),
    ...(isNewSlide && !isSameBed && { premuteVolume: null }),
    snapshot: keep(before, snapshotOf(push, isNewSession ? undefined : before?.singleSlideId), shallow),
    currentSlide: isNewSlide ? push.currentSlide : withNews(state.currentSlide, push.currentSlide),
    elapsedSec: Math.max(0, push.currentTime),
    slideshowElapsedSec: push.slideshowElapsedSec ?? null,
    songOrder: keep(state.songOrder, inSlide(push.songOrder && { order: push.songOrder }), sameOrder),
    songPad: keep(state.songPad, inSlide(push.songPad && { pad: push.songPad }), samePad),
    songOnAir: keep(state.songOnAir, songOnAirOf(push), sameSongOnAir),
    songMix: keep(state.songMix, push.songMix, (a, b) => a.heard === b.heard && a.onPlay === b.onPlay),
    songCountIn: keep(state.songCountIn, push.songCountIn, (a, b) => a.slideId === b.slideId && a.bars === b.bars),
    ...(!isAhead('song') && {
      songLive: keep(state.songLive, push.songLive, sameSongLive),
      songCapo: push.songCapo,
    }),
    ...(!isAhead('volume') && levelOf(push)),
    ...(!isAhead('vocals') && { vocalPercent: Math.round((push.currentSlide?.rightVolume ?? 1) * 100) }),
    ...(!isAhead('keyTempo') && keyTempoOf(push.currentSlide)),
  };
}

/**
 * The push doesn't tell singleSlideId, so it is carried over from the held snapshot. In a new
 * session it is undefined, which isLibraryItem keeps apart from null. The fields stay flat because
 * the caller compares them with `shallow`.
 */
function snapshotOf(push: PlaybackPublicState, singleSlideId: string | null | undefined): SessionSnapshot {
  return {
    sessionId: push.sessionId,
    occupancyId: push.occupancyId,
    sessionTag: push.playlistId ? 'playlist' : 'single',
    singleSlideId,
    isPlaying: push.isPlaying,
    currentIndex: push.currentIndex,
    slideCount: push.totalSlides,
    slideDurationSec: push.slideDuration,
    mediaDurationSec: push.mediaDuration,
    mediaCurrentTimeSec: push.mediaCurrentTime,
    transitionState: push.transitionState,
  };
}

/** The slideshow whose music the slide plays under: the level is that music's, and a mute outlasts its pictures. */
function bedOf(slide: PreparedSlide | null): string | null {
  return slide?.groupBackground?.audio ? slide.groupId : null;
}

function levelOf({ volume }: PlaybackPublicState): Partial<PlaybackState> {
  // 0.35 becomes 35 and clears premuteVolume; 0.004 rounds to 0 and leaves it.
  const volumePercent = Math.round(volume * 100);
  return { volumePercent, ...(volumePercent > 0 && { premuteVolume: null }) };
}

/** Where the controls of a slide's key and tempo stand. */
function keyTempoOf(slide: PreparedSlide | null): Pick<PlaybackState, 'keyOffset' | 'tempoPercent'> {
  // 2.7 becomes 2, and a NaN falls to 0 before the range is applied.
  const offset = Math.trunc(slide?.keyOffset ?? 0) || 0;
  // Without a slide, or with a rate that isn't finite, the tempo is that of rate 1.
  const percent = tempoPercentOf(slide && Number.isFinite(slide.playbackRate) ? slide.playbackRate : 1);
  return {
    keyOffset: Math.min(KEY_OFFSET_MAX, Math.max(KEY_OFFSET_MIN, offset)),
    tempoPercent: Math.min(TEMPO_PERCENT_MAX, Math.max(TEMPO_PERCENT_MIN, percent)),
  };
}

/**
 * A fact that can change while its slide is on air has to be named here, or the controls won't
 * learn of it before the next slide.
 */
const NEWS = ['padAtEndOffered', 'padAtEndReady', 'keyOffset', 'playbackRate'] as const;

/** The slide on air is a new record in each push. Only these of its facts change while it plays. */
function withNews(held: PreparedSlide | null, pushed: PreparedSlide | null): PreparedSlide | null {
  if (!held || !pushed || held.id !== pushed.id) return pushed;
  if (NEWS.every((fact) => held[fact] === pushed[fact])) return held;
  // Laid over the held slide and not replaced by the pushed one, so a song or pad that
  // withSavedSong or withSongPad put there survives the next push.
  return { ...held, ...Object.fromEntries(NEWS.map((fact) => [fact, pushed[fact]])) };
}

/**
 * A null on either side takes what was told, so a fact can appear and go; `same` only ever sees
 * two real values.
 */
function keep<Value>(held: Value | null, told: Value | null, same: (a: Value, b: Value) => boolean): Value | null {
  return held !== null && told !== null && same(held, told) ? held : told;
}

/**
 * Only the ids of the items and their sequence count; another change within an item keeps the held
 * order.
 */
const sameOrder = (a: NonNullable<PlaybackState['songOrder']>, b: NonNullable<PlaybackState['songOrder']>) =>
  a.slideId === b.slideId &&
  sameList(
    a.order.items.map(({ id }) => id),
    b.order.items.map(({ id }) => id),
  );

const samePad = (a: NonNullable<PlaybackState['songPad']>, b: NonNullable<PlaybackState['songPad']>) =>
  a.slideId === b.slideId && sameSongPadState(a.pad, b.pad);
