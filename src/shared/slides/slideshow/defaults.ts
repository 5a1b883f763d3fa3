/** Seconds each slide of a slideshow shows when none are stored. */
export const DEFAULT_EACH_SECONDS = 8;

/** The crossfade from one track of a service-music package into the next when none is stored. */
export const DEFAULT_CROSSFADE_SECONDS = 4;

/** The level of a service-music package when none is stored. */
export const DEFAULT_POOL_VOLUME = 0.2;
