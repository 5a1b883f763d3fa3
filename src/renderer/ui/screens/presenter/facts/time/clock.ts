import type { PlaybackState } from '../../state/state';
import { logicalPositionAt } from '../running-order';
import { isMusicEntry } from '../slide-facts';

/** What every time readout shows. Within a slideshow it is the slideshow's own time, which has no end that is known. */
export interface TransportClock {
  readonly elapsedSec: number;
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
  return {
    elapsedSec: clock.slideshowElapsedSec ?? clock.elapsedSec,
    totalSec: Number.POSITIVE_INFINITY,
    label: isOneSlide ? 'on this slide' : 'in this slideshow',
  };
}
