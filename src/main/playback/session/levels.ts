/*
 * Takes the levels that the operator sets, bounds them, and hands them to the running session, to
 * the windows and, where they are kept, to the features that store them. Volume, key and tempo
 * need a session; the other controls push to the windows without one too. A slide is replaced and
 * never altered, as the features may still hold the one they read before. Changes reach the
 * session ahead of the broadcast, so that the state sent out has them.
 */
import type { PadPurpose, PreparedSlide } from '../../../shared/playback/prepared-slide';
import { isSongEditPreviewSlideId } from '../../../shared/songs/slide/unstored-slide-ids';
import { KEY_OFFSET_MAX, KEY_OFFSET_MIN, PLAYBACK_RATE_MAX, PLAYBACK_RATE_MIN } from '../../../shared/timing/key-tempo';
import { rateOf } from '../../../shared/timing/media-time';
import { clampLevel } from '../../../shared/values/clamp-level';
import { isPseudoSlideId } from '../drivers/presenter-folding';
import type { PlaybackSession } from './session';
import type { Retiming } from './slide/retiming';
import type { SessionCore } from './state/core';
import { inPlace } from './state/live-session';
import type { Publishing } from './state/publishing';
import { changeSlideOnAir, type RunningSession, slideOnAir } from './state/running-session';

/** The operator's levels. Those of the audio setup go to the windows whether or not a session runs. */
export type LevelControls = Pick<
  PlaybackSession,
  | 'setVolume'
  | 'setKeyTempo'
  | 'setSplitTrackVolumes'
  | 'setVocalLevel'
  | 'setSpeakers'
  | 'setAudioRigs'
  | 'setPadLevel'
>;

export function createLevelControls(core: SessionCore, publishing: Publishing, retiming: Retiming): LevelControls {
  const { ports, features } = core;

  return {
    setVolume(asked) {
      const { live } = core;
      if (!live) return;
      const volume = clampLevel(asked);
      live.volume = volume;
      features.levels.setBedVolume(volume);
      publishing.broadcast();
      ports.push('playback:volume-change', { volume });
    },
    setKeyTempo(askedOffset, askedRate) {
      const { live } = core;
      // Playlists and previews end here, before anything is changed or pushed.
      if (live?.tag !== 'single') return;
      // Cuts towards zero, so 2.7 becomes 2. `|| 0` has to come before the limits, because
      // `Math.min` and `Math.max` would pass NaN on.
      const keyOffset = Math.min(KEY_OFFSET_MAX, Math.max(KEY_OFFSET_MIN, Math.trunc(askedOffset) || 0));
      const playbackRate = Math.min(PLAYBACK_RATE_MAX, Math.max(PLAYBACK_RATE_MIN, positiveOrOne(askedRate)));
      // Compared before `changeRate` runs, after which the two would no longer differ.
      const rateChanges = playbackRate !== rateOf(slideOnAir(live));
      changeSlideOnAir(live, { keyOffset });
      if (rateChanges) {
        // The rate goes first, since `retime` works out the slide's times from it. A key alone
        // changes no time, so a broadcast is enough for it.
        retiming.changeRate(live, playbackRate);
        retiming.retime(live);
      } else publishing.broadcast();
      // Waits until the slide has its new key, which the renewed pads have to match.
      features.padAtEnd.renew();
      ports.push('playback:key-tempo-change', { keyOffset, playbackRate });
    },
    // Only passed on: the session keeps nothing of these two.
    setSplitTrackVolumes({ leftVolume, rightVolume }) {
      ports.push('playback:split-track-change', {
        leftVolume: readLevel(leftVolume),
        rightVolume: readLevel(rightVolume),
      });
    },
    // Heard at once, session or not; after that a place to keep it is sought. A preview, or a
    // playlist slide without a row, has none, and then nothing is broadcast.
    setVocalLevel(asked) {
      const level = readLevel(asked);
      ports.push('playback:split-track-change', { leftVolume: 1, rightVolume: level });
      const { live } = core;
      const rowId = live && storedRowOnAir(live);
      if (rowId) features.levels.dragVocal(rowId, level);
      // Stored nowhere, it still holds for a window that opens later.
      else if (live?.tag === 'single') changeSlideOnAir(live, { rightVolume: level });
      else return;
      publishing.broadcast();
    },
    setSpeakers({ mono, oldAppStereo }) {
      ports.push('playback:mono-output-change', { enabled: mono, oldAppStereo });
    },
    setAudioRigs(rigs) {
      ports.push('playback:audio-rigs-change', { rigs });
    },
    setPadLevel(purpose, level) {
      const { live } = core;
      // Taken before the queue is replaced, so that the old volume can still be compared with the
      // new one.
      const before = live && slideOnAir(live);
      // Only a slide's volume is bounded at 1. A level of 1.5 goes to the windows, and into songs
      // for talk pads, as it was asked.
      const volume = Math.min(1, level);
      if (live) {
        features.padAtEnd.setAsideVolume(purpose, volume);
        live.slides = inPlace(live.slides.map((slide) => withPadLevel(slide, purpose, level, volume)));
      }
      // True only if the pad on air has this purpose and really gets another volume; during a
      // crossfade no slide is named.
      const moved = before?.padPurpose === purpose && before.volume !== volume && !live?.crossfade;
      ports.push('playback:pad-level-change', {
        purpose,
        level,
        onAir: moved ? { slideId: before.id, volume } : null,
      });
    },
  };
}

/** A talk pad's level is also the one of the pads inside songs. */
function withPadLevel(slide: PreparedSlide, purpose: PadPurpose, padLevel: number, volume: number): PreparedSlide {
  // Slides that the purpose doesn't concern come back as they are.
  if (slide.padPurpose === purpose) return { ...slide, volume };
  return purpose === 'talk' && slide.song ? { ...slide, song: { ...slide.song, padLevel } } : slide;
}

/** The stored slide that keeps a vocal level set now; null when it is only heard. */
function storedRowOnAir(live: RunningSession): string | null {
  if (live.tag === 'preview') return null;
  if (live.tag === 'single') {
    // A song being edited plays under an id that no stored slide has.
    return live.singleSlideId && !isSongEditPreviewSlideId(live.singleSlideId) ? live.singleSlideId : null;
  }
  const slide = slideOnAir(live);
  if (!slide) return null;
  // A made-up slide has no row of its own. A slideshow's picture points to its source; a pad
  // without one gives null.
  return isPseudoSlideId(slide.id) ? (slide.groupChildSourceId ?? null) : slide.id;
}

/** Anything but a finite number plays as recorded. */
function readLevel(value: unknown): number {
  // A missing or unreadable value must not mute, so it becomes 1 and not 0.
  return typeof value === 'number' && Number.isFinite(value) ? clampLevel(value) : 1;
}

function positiveOrOne(rate: number): number {
  // Zero, negative and infinite rates become 1 as well. The caller applies the limits afterwards.
  return Number.isFinite(rate) && rate > 0 ? rate : 1;
}
