import type { PreparedSlide } from '../../../../../../shared/playback/prepared-slide';

/**
 * Has the music of a slideshow looked for again as the service comes to it: what has been downloaded since the start plays
 * then too. Once for each time that it is entered.
 */
export interface BedEntries {
  comesTo(slide: PreparedSlide | null): void;
  /** The slide is on air after all, and the one that was to come isn't. */
  staysOn(slide: PreparedSlide | null): void;
}

export function createBedEntries(refresh: (groupId: string) => void): BedEntries {
  let entered: string | null = null;
  const groupOf = (slide: PreparedSlide | null) => (slide?.isGroupChild && slide.groupId) || null;
  return {
    comesTo(slide) {
      const groupId = groupOf(slide);
      if (groupId && groupId !== entered) refresh(groupId);
      entered = groupId;
    },
    staysOn(slide) {
      entered = groupOf(slide);
    },
  };
}
