import type { PreparedSlide } from '../playback/prepared-slide';

type MediaClock = Pick<PreparedSlide, 'startTime' | 'playbackRate' | 'loop'>;

/**
 * How far a player may be from where it was sent and still count as there: a seek of what sounds disturbs more than so
 * little drift. The session and both windows judge by it.
 */
export const POSITION_TOLERANCE_SEC = 0.75;

/** The slide's tempo rate. */
export function rateOf(slide: Pick<MediaClock, 'playbackRate'> | null): number {
  return slide && slide.playbackRate > 0 ? slide.playbackRate : 1;
}

/** The second of the media file that plays once the transport has counted so many seconds on the slide. */
export function absoluteMediaTimeOf(slide: MediaClock | null, slideElapsedSec: number): number {
  // A loop is followed in media seconds already.
  const rate = slide?.loop ? 1 : rateOf(slide);
  return (slide?.startTime ?? 0) + slideElapsedSec * rate;
}
