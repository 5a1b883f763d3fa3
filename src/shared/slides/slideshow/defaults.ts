/** Seconds each slide of a slideshow shows when none are stored. */
export const DEFAULT_EACH_SECONDS = 8;

/** The crossfade from one track of a service-music package into the next when none is stored. */
export const DEFAULT_CROSSFADE_SECONDS = 4;

/** The level of a service-music package when none is stored. */
export const DEFAULT_POOL_VOLUME = 0.2;

/** How a new slideshow steps. */
export const FIRST_ROTATION = {
  each_seconds: DEFAULT_EACH_SECONDS,
  crossfade_seconds: 1.5,
  end_mode: 'loop',
  total_seconds: null,
} as const;
