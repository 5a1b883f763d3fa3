/** Why a slide can't go, or become, what it was asked to. */
export const PLAYLIST_RULES_COPY = {
  notASlideshow: 'This slide is not a slideshow',
  roleOnSlideshowChild: 'A slide inside a slideshow cannot be a pre/post-service element',
} as const;
