import type { PreparedSlide } from '../../../shared/playback/prepared-slide';

/** The group whose background the slide stands over: its slideshow, or a run of slides that share one. */
export function layerKeyOf(slide: PreparedSlide): string | null {
  return slide.groupId || slide.sharedBackgroundGroup || null;
}

/**
 * The slide is silent, and its slideshow's bed is heard instead. Only the slide is asked: in a muted window the layer
 * has no bed, and its slides are still silent.
 */
export function isBedChild(slide: PreparedSlide): boolean {
  return slide.isGroupChild && slide.groupId !== null && Boolean(slide.groupBackground?.audio);
}
