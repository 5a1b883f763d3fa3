import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';
import type { ProbedLengthOf } from '../../records/playlist-total';
import { hasMediaClock, slideClockSeconds, uncappedLoopLapSec } from '../../timing/time-source';
import type { SessionCore } from './core';
import { type RunningSession, slideOnAir } from './running-session';

/** Times the slide on air. Its file is asked for here alone, never as the state is pushed. */
export function timeSlide(core: SessionCore, live: RunningSession): void {
  const slide = slideOnAir(live);
  if (!slide) return;
  live.fileDurationSec = probedLengthsOf(core, [slide])(slide.fileId);
  live.slideDuration = core.features.song.lengthOf(slide, live.fileDurationSec ?? live.toldLengthSec);
  live.shownLengthSec = streamedLengthOf(live, slide);
}

/**
 * Times a slide of a playlist by its player where nobody has measured its file, or it would stay on air for ever. Answers
 * whether that has changed anything.
 */
export function learnLength(core: SessionCore, live: RunningSession, lengthSec: number): boolean {
  const slide = slideOnAir(live);
  const isOpen = live.tag === 'playlist' && live.fileDurationSec === null && slide && !slide.loop && !slide.song;
  const isLength = Number.isFinite(lengthSec) && lengthSec > 0 && lengthSec !== live.toldLengthSec;
  if (!isOpen || !isLength || !hasMediaClock(slide)) return false;
  live.toldLengthSec = lengthSec;
  live.slideDuration = core.features.song.lengthOf(slide, lengthSec);
  return true;
}

/** The lengths of the slides' files, read in one go. */
export function probedLengthsOf({ ports }: SessionCore, slides: readonly PreparedSlide[]): ProbedLengthOf {
  const files = ports.files.getByIds(slides.flatMap(({ fileId }) => fileId ?? []));
  const lengths = new Map(files.map(({ fileId, durationSeconds }) => [fileId, durationSeconds]));
  return (fileId) => finiteOrNull(lengths.get(fileId ?? '') ?? null);
}

/** The lap that ends the slide: an end override is armed on a loop without an end. */
export function endingLapSec(live: RunningSession): number | null {
  if (live.endOverride === 'none') return null;
  return uncappedLoopLapSec(slideOnAir(live), live.slideDuration, live.fileDurationSec);
}

/**
 * An item streamed from the Store shows the length that came with it. Only its player knows its end, so the session's
 * own length stays open.
 */
function streamedLengthOf(live: RunningSession, slide: PreparedSlide): number | null {
  const isLibraryItem = live.tag === 'single' && live.singleSlideId === null;
  if (!isLibraryItem || Number.isFinite(live.slideDuration) || slide.fileDurationSeconds === null) return null;
  return finiteOrNull(slideClockSeconds(slide, slide.fileDurationSeconds));
}

function finiteOrNull(seconds: number | null): number | null {
  return Number.isFinite(seconds) ? seconds : null;
}
