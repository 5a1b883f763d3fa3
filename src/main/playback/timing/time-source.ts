import type { PreparedSlide } from '../../../shared/playback/prepared-slide';
import { POSITION_TOLERANCE_SEC, rateOf } from '../../../shared/timing/media-time';
import { resolve } from '../../../shared/timing/slide-timing';
import { timingInputOf } from '../../../shared/timing/timing-input';

/**
 * Which clock reads a slide: `media` follows the reports of the audible window, `elapsed` counts the time on air. Slide
 * seconds count from the trim start at the slide's tempo; media seconds are the file's own.
 */
export type TimeSource = 'media' | 'elapsed';

/** Where the last seek of the slide on air sent its player. */
export interface SeekLanding {
  readonly mediaTimeSec: number;
  readonly atMs: number;
}

export function chooseTimeSource(slide: PreparedSlide | null): TimeSource {
  // The media time of a loop starts again at each lap, while the transport goes on counting.
  return slide && !slide.loop && hasMediaClock(slide) ? 'media' : 'elapsed';
}

/** Whether a player's own time says anything of the slide. */
export function hasMediaClock({ slideType, mediaType }: PreparedSlide): boolean {
  return slideType !== 'background' && (mediaType === 'video' || mediaType === 'audio' || mediaType === 'stems');
}

/** How long the slide is on air; `Infinity` when it has no end of its own. */
export function slideClockSeconds(slide: PreparedSlide, fileDurationSeconds: number | null): number {
  return resolve(timingInputOf(slide, fileDurationSeconds), 'playbackClock');
}

export function mediaElapsedOf(slide: PreparedSlide | null, mediaTimeSec: number): number {
  return Math.max(0, (mediaTimeSec - (slide?.startTime ?? 0)) / rateOf(slide));
}

/** For so long after a seek, a report from elsewhere was sent before it; then the player is believed again. */
const SEEK_LANDING_WINDOW_MS = 1000;

/** Whether a report still tells the position that the seek left. */
export function isPreSeekReport(landing: SeekLanding, mediaTimeSec: number, nowMs: number): boolean {
  if (nowMs - landing.atMs > SEEK_LANDING_WINDOW_MS) return false;
  return Math.abs(mediaTimeSec - landing.mediaTimeSec) > POSITION_TOLERANCE_SEC;
}

/** The lap of a loop without an end, in media seconds: an armed end override makes it the slide's end. */
export function uncappedLoopLapSec(
  slide: PreparedSlide | null,
  slideDurationSec: number,
  fileDurationSec: number | null,
): number | null {
  if (!slide?.loop || slide.isPseudo || Number.isFinite(slideDurationSec)) return null;
  const endSec = slide.endTime ?? fileDurationSec;
  if (endSec === null || !Number.isFinite(endSec)) return null;
  const lapSec = endSec - slide.startTime;
  return lapSec > 0 ? lapSec : null;
}

/**
 * Where a plan measures from: the lap's own clock where a lap ends the slide, since a loop counts on across its laps.
 */
export function planPositionSec(
  slide: PreparedSlide | null,
  elapsedSec: number,
  mediaTimeSec: number | null,
  lapSec: number | null,
): number {
  if (lapSec === null) return elapsedSec;
  return mediaTimeSec === null ? 0 : mediaElapsedOf(slide, mediaTimeSec);
}
