/*
 * Writes a dragged level to its stored slide: the bed level into the slide's layers, the vocal
 * level through the given slide update.
 */
import type { LiveLevelPorts } from '../../../playback/features/levels/live-levels';
import { bedVolumeSlots, vocalLevelColumns } from '../../../playlists/save/levels';
import type { UpdateSlide } from '../../../playlists/slides/slide-settings';
import type { Repositories } from '../application/repositories';

/** Where the levels are kept that the operator drags during a service. */
export function composeStoredLevels(
  { playlists }: Pick<Repositories, 'playlists'>,
  updateSlide: UpdateSlide,
): Pick<LiveLevelPorts, 'storeBedLevel' | 'storeVocalLevel'> {
  return {
    storeBedLevel(slideshowId, level) {
      const slide = playlists.getSlide(slideshowId);
      // The id is looked up as a slide's id. An id without a slide gives no slots, and then
      // nothing is written.
      const slots = slide && bedVolumeSlots(slide.layers, level);
      if (slots) playlists.patchSlideLayers(slideshowId, slots);
    },
    storeVocalLevel: (slideId, level) => void updateSlide(slideId, vocalLevelColumns(level)),
  };
}
