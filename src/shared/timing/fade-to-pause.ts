import type { PreparedSlide } from '../playback/prepared-slide';

/** As long as a seam between two pieces of service music. */
export const FADE_TO_PAUSE_SECONDS = 4;

/** What is read of the slide on air. */
export interface SlideEndFacts extends Partial<Pick<PreparedSlide, 'loop' | 'isPseudo'>> {
  /** Present on a song. */
  readonly song?: object;
}

/**
 * Whether Pause at End fades the slide out now and holds on black until Next, since the slide has no end to pause at.
 * A song's own end still comes, and so does the end of a stored loop's lap; the last pad of a bridge loops on.
 */
export function pauseAtEndFadesNow(slideDurationSec: number, slide: SlideEndFacts | null): boolean {
  if (Number.isFinite(slideDurationSec) || slide?.song) return false;
  return !slide?.loop || slide.isPseudo === true;
}
