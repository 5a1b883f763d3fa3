import type { LegacyCells } from '../../../shared/slides/legacy/columns';

/** The settings of a slide's own media, as they are for new media. They end with the media that they describe. */
export const MEDIA_SETTINGS_RESET = {
  volume: 1,
  start_time_seconds: 0,
  end_time_seconds: null,
  loop_media: 0,
  loop_crossfade_seconds: 0,
  split_track_enabled: 0,
  split_track_left_volume: 1,
  split_track_right_volume: 1,
  music_key: null,
  key_offset: 0,
  playback_rate: 1,
} as const satisfies Partial<LegacyCells>;

/** How long a picture or a colour stands that is given no length. */
export const STILL_SECONDS = 30;

/** A colour slide whose colour was never stored. */
export const NO_COLOUR = '#000000';
