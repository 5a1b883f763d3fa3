import type { PreparedSlide } from '../playback/prepared-slide';

type MediaClock = Pick<PreparedSlide, 'startTime' | 'playbackRate' | 'loop'>;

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
