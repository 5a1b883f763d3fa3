import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';
import { isSlidePlayable } from '../../expansion/availability';

type Slides = readonly PreparedSlide[];

/**
 * The slides that a service has taken, of which some were left out for want of a file: those whose file is here now are as
 * they are stored. The same slides when there are none.
 */
export function withLandedSlides(taken: Slides, prepare: () => Slides): Slides {
  if (!taken.some(lacksFile)) return taken;
  const landed = new Map(prepare().flatMap((slide) => (lacksFile(slide) ? [] : [[slide.id, slide]])));
  const hasLanded = (slide: PreparedSlide) => lacksFile(slide) && landed.has(slide.id);
  return taken.some(hasLanded) ? taken.map((slide) => (hasLanded(slide) && landed.get(slide.id)) || slide) : taken;
}

/** A slideshow has no file of its own. */
export const lacksFile = (slide: PreparedSlide) => slide.slideType !== 'group' && !isSlidePlayable(slide);
