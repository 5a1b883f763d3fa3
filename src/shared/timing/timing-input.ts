/*
 * Turns a prepared slide into the input its length is computed from, handing on the fields
 * unchanged.
 */
import type { PreparedSlide } from '../playback/prepared-slide';
import { type SlideTimingInput, songInput } from './slide-timing';

/** What a prepared slide's length follows from. */
export function timingInputOf(slide: PreparedSlide, fileDurationSeconds: number | null): SlideTimingInput {
  // A song goes first: its length comes from its own duration and the playback rate, and
  // `fileDurationSeconds` is ignored.
  if (slide.song) return songInput(slide.song.durationSec, slide.playbackRate);
  return {
    mediaType: slide.mediaType,
    isBackground: slide.slideType === 'background',
    holdUntilAdvanced: slide.holdUntilAdvanced,
    loopMedia: slide.loop,
    frameDurationSeconds: slide.frameDuration,
    fileDurationSeconds,
    startTimeSeconds: slide.startTime,
    endTimeSeconds: slide.endTime,
    playbackRate: slide.playbackRate,
  };
}
