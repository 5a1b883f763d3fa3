import type { Log } from '../../../shared/log';
import type { PreparedSlide } from '../../../shared/playback/prepared-slide';
import type { ExpansionPlugin } from './chain';

export const AVAILABILITY_FILTER_NAME = 'core-availability';

/** Leaves out what this computer can't play. It runs after the slideshows, whose own rows have no file. */
export function createAvailabilityFilter(log: Log): ExpansionPlugin {
  return {
    name: AVAILABILITY_FILTER_NAME,
    expand(slides) {
      const playable = slides.filter(isSlidePlayable);
      const dropped = slides.length - playable.length;
      if (dropped === 0) return slides;
      log.event('playback.expansion.unplayable-dropped', { dropped, of: slides.length });
      return playable;
    },
  };
}

export function isSlidePlayable(slide: PreparedSlide): boolean {
  if (slide.isPseudo || slide.slideType === 'background') return true;
  // A song plays from whichever copy is here, whatever was stored of the one it was planned with.
  if (slide.slideType === 'song') return Boolean(slide.song?.download);
  return (slide.availabilityStatus ?? 'available') === 'available' && slide.mediaUrl !== null;
}
