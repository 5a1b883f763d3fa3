import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';
import { isSlidePlayable } from '../../expansion/availability';
import { withMixes } from '../song/arrivals';

type Slides = readonly PreparedSlide[];

/**
 * The slides that a service has taken, of which some were left out for want of a file: those whose file is here now are as
 * they are stored, and songs have the mixes that came meanwhile. The same slides when no file has come.
 */
export function withLandedSlides(taken: Slides, prepare: () => Slides): Slides {
  if (!taken.some(lacksFile)) return taken;
  const here = new Map(prepare().flatMap((slide) => (lacksFile(slide) ? [] : [[slide.id, slide]])));
  if (!taken.some((slide) => lacksFile(slide) && here.has(slide.id))) return taken;
  return taken.map((slide) => {
    const now = here.get(slide.id);
    if (now && lacksFile(slide)) return now;
    const download = now?.song?.download;
    return download ? withMixes(slide, download.fileId, download.mixes) : slide;
  });
}

/** A slideshow has no file of its own. */
export const lacksFile = (slide: PreparedSlide) => slide.slideType !== 'group' && !isSlidePlayable(slide);
