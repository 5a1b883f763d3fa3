import type { PreparedSlide } from '../../playback/prepared-slide';
import { SOURCE_POOL } from '../../service-music/selection';
import { isObject, type JsonRecord, nonEmptyString } from '../../values/json';

/**
 * The music key that a slide of the live queue offers the automatic pad. Here a slideshow is its slides, and each holds
 * the slideshow's bed as it was resolved when playback started. Ask for the bed's key first, then whether the slide is
 * keyless, and only then read its own key.
 */
export type QueuedSlide = Pick<PreparedSlide, 'slideType' | 'mediaType' | 'isGroupChild' | 'groupBackground'>;

export function isKeylessInPlayback({ slideType, mediaType, isGroupChild }: QueuedSlide): boolean {
  return slideType === 'background' || slideType === 'group' || mediaType === 'image' || isGroupChild;
}

/**
 * Whether the pad after this slide waits for the track then playing. A package whose selection nobody knows resolved
 * to no tracks, so its pad is built ahead like any other.
 */
export function bindsPadKeyAtRuntimeInPlayback(slide: QueuedSlide): boolean {
  const bed = resolvedBed(slide);
  return bed?.source === SOURCE_POOL && isObject(bed.pool);
}

/** The key that the slide's slideshow lends from its bed of one file. */
export function slideshowBedKeyInPlayback(slide: QueuedSlide): string | null {
  const bed = resolvedBed(slide);
  return !bindsPadKeyAtRuntimeInPlayback(slide) && nonEmptyString(bed?.key) ? bed.key : null;
}

function resolvedBed({ isGroupChild, groupBackground }: QueuedSlide): JsonRecord | null {
  const bed = isGroupChild ? groupBackground?.audio : null;
  return isObject(bed) ? bed : null;
}
