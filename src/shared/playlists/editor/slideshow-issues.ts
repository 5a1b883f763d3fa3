import { slideshowConfig, slideshowHasBed, slideshowHasVisual } from '../../slides/slideshow/healed-settings';
import { nonEmptyString } from '../../values/json';
import { counted } from '../../words/counted';
import type { BackgroundIssues } from '../background-issues';
import type { SlideRow } from './slide-row';

/** Why a slideshow won't play as it is set, each as the operator reads it. */
export function computeSlideshowIssues(
  slideshow: SlideRow,
  children: readonly SlideRow[],
  backgrounds: BackgroundIssues | null,
  /** What is wrong with its service music. */
  musicClause: string | null = null,
): readonly string[] {
  const settings = slideshowConfig(slideshow);
  const isEmpty = children.length === 0 && !slideshowHasVisual(settings) && !slideshowHasBed(settings);
  const away = children.filter(({ availability_status: status }) => status !== null && status !== 'available').length;
  return [
    isEmpty && 'Slideshow has no slides',
    backgrounds?.groupBgVisualSlideIds.includes(slideshow.id) && 'Background is missing',
    backgrounds?.groupBgAudioSlideIds.includes(slideshow.id) && 'Audio is missing',
    musicClause,
    away > 0 && `${counted(away, 'slide')} unavailable`,
  ].filter(nonEmptyString);
}

/** Of its slides that are here, those that won't be seen or heard as they should. */
export function unplayableSlides(children: readonly SlideRow[]): readonly string[] {
  const { length } = children.filter(({ playback_fault }) => playback_fault);
  return length > 0 ? [`${counted(length, 'slide')} this computer can't play`] : [];
}

/** All in one line; null without any. */
export const slideshowIssueLine = (reasons: readonly string[]): string | null => reasons.join(' · ') || null;
