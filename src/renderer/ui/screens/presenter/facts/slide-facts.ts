import type { GroupBed, GroupVisual, PreparedSlide } from '../../../../../shared/playback/prepared-slide';
import type { LogicalPosition } from './running-order';

/** What a slide is called, and what sounds and lies behind it. A slideshow's slides share both. */

type Slide = PreparedSlide | null | undefined;

const UNTITLED_SLIDE = 'Untitled slide';

/** The operator's own words: never respelled. */
export function displayTitleOf(slide: Slide): string {
  const title = (slide?.isGroupChild && slide.groupTitle) || slide?.title;
  return title?.trim() ? title : UNTITLED_SLIDE;
}

/** The music under a whole slideshow. */
export function bedOf(slide: Slide): GroupBed | null {
  return slide?.isGroupChild ? (sharedBackgroundOf(slide)?.audio ?? null) : null;
}

export function groupVisualOf(slide: PreparedSlide): GroupVisual | null {
  return sharedBackgroundOf(slide)?.visual ?? null;
}

function sharedBackgroundOf(slide: PreparedSlide) {
  return slide.slideType === 'group' ? null : slide.groupBackground;
}

/** There is no level to set: a slideshow's pictures are silent, but their music isn't. */
export function isNoAudioSlide(slide: Slide): boolean {
  return Boolean(slide) && !bedOf(slide) && isStill(slide);
}

export function isStill(slide: Slide): boolean {
  return slide?.slideType === 'background' || slide?.mediaType === 'image';
}

/** A slideshow of one slide that is there for its music. */
export function isMusicEntry(slide: Slide, position: LogicalPosition | null, slideDurationSec: number): boolean {
  return bedOf(slide) !== null && !Number.isFinite(slideDurationSec) && (position?.childCount ?? 1) <= 1;
}
