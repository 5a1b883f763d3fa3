import type { PreparedSlide } from '../../../../../shared/playback/prepared-slide';
import { timingInputOf } from '../../../../../shared/playback/timing-input';
import { resolve } from '../../../../../shared/timing/slide-timing';
import { round } from '../../../../../shared/values/rounding';
import type { PlaybackState } from '../../store/state';
import { logicalPositionAt } from '../running-order';
import { isMusicEntry } from '../slide-facts';

/** What every time readout shows. Within a slideshow it is the slideshow's own time. */
export interface TransportClock {
  readonly elapsedSec: number;
  /** Infinity for what plays until the operator goes on. */
  readonly totalSec: number;
  /** What the time is counted on, in the total's place. */
  readonly label: 'on this slide' | 'in this slideshow' | null;
}

export type ClockFacts = Pick<
  PlaybackState,
  'snapshot' | 'playlist' | 'currentSlide' | 'elapsedSec' | 'slideshowElapsedSec'
>;

export function clockOf({ snapshot, playlist, currentSlide, ...clock }: ClockFacts): TransportClock {
  const slideDurationSec = snapshot?.slideDurationSec ?? 0;
  const position = logicalPositionAt(playlist?.slides, snapshot?.currentIndex);
  if (!currentSlide?.isGroupChild || !position?.groupId) {
    return { elapsedSec: clock.elapsedSec, totalSec: slideDurationSec, label: null };
  }
  const isOneSlide = currentSlide.groupIsEntry || isMusicEntry(currentSlide, position, slideDurationSec);
  const elapsedSec = clock.slideshowElapsedSec ?? clock.elapsedSec;
  const later = playlist?.slides.slice((snapshot?.currentIndex ?? 0) + 1, position.first + position.spanCount) ?? [];
  const beforeSec = elapsedSec - clock.elapsedSec;
  return {
    elapsedSec,
    // Rounded, or the last second would flicker with each push.
    totalSec: currentSlide.groupLoop
      ? Number.POSITIVE_INFINITY
      : round(beforeSec + slideDurationSec + lengthOf(later), 3),
    label: isOneSlide ? 'on this slide' : 'in this slideshow',
  };
}

const lengthOf = (slides: readonly PreparedSlide[]): number =>
  slides.reduce((sec, slide) => sec + resolve(timingInputOf(slide, slide.fileDurationSeconds), 'playbackClock'), 0);
