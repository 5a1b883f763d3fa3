/** The content columns of a slide row in the older vocabulary, in the order of every record that holds them. */
export const LEGACY_CONTENT_COLUMNS = [
  'slide_type',
  'file_id',
  'image_fit',
  'background_color',
  'loop_crossfade_seconds',
  'group_config',
  'volume',
  'playback_rate',
  'key_offset',
  'music_key',
  'split_track_enabled',
  'split_track_left_volume',
  'split_track_right_volume',
  'audio_background_type',
  'audio_background_id',
  'audio_background_image_fit',
  'text_content',
  'text_font_size',
  'text_font_color',
  'text_font_family',
  'text_alignment',
  'text_vertical_alignment',
  'start_time_seconds',
  'end_time_seconds',
  'frame_duration_seconds',
  'hold_until_advanced',
  'loop_media',
] as const;

export type LegacyColumn = (typeof LEGACY_CONTENT_COLUMNS)[number];

/** One slide's cells, every column present. */
export type LegacyCells = Record<LegacyColumn, unknown>;
