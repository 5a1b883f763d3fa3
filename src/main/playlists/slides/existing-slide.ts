import type { SlideReads, SlideRecord } from '../../db/slides/slide-reads';

/** The slide as it is stored now; fails when there is none. */
export function existingSlide({ getSlide }: Pick<SlideReads, 'getSlide'>, slideId: string): SlideRecord {
  const slide = getSlide(slideId);
  if (!slide) throw new Error('Slide not found');
  return slide;
}
