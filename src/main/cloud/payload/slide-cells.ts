import type { LegacyColumn } from '../../../shared/slides/legacy/columns';
import type { JsonRecord } from '../../../shared/values/json';

// The columns in which the account's playlists tell a slide, with what stands there when a slide says nothing. Writer and
// reader share them, so that what nobody changed comes back as it went.

type Rule = (cell: unknown) => unknown;
type Rules = Partial<Record<LegacyColumn, Rule>>;

/** For a cell where 0, false and the empty text say nothing either. */
const filled =
  (otherwise: unknown): Rule =>
  (cell) =>
    cell || otherwise;
const given =
  (otherwise: unknown): Rule =>
  (cell) =>
    cell ?? otherwise;

/** How the slide plays. */
export const PLAYED_CELLS: Rules = {
  start_time_seconds: filled(0),
  end_time_seconds: filled(null),
  frame_duration_seconds: filled(null),
  hold_until_advanced: Boolean,
  image_fit: filled('contain'),
  key_offset: given(0),
  loop_media: Boolean,
  loop_crossfade_seconds: filled(0),
  volume: given(1),
  playback_rate: given(1),
  split_track_enabled: Boolean,
  split_track_left_volume: given(1),
  split_track_right_volume: given(1),
  audio_background_type: filled(null),
};

/** What lies behind it, but for files. */
export const BEHIND_CELLS: Rules = {
  audio_background_image_fit: filled('cover'),
  background_color: filled(null),
};

export const TEXT_CELLS: Rules = {
  text_content: filled(null),
  text_font_size: given(64),
  text_font_color: filled('#FFFFFF'),
  text_font_family: filled('Inter'),
  text_alignment: filled('center'),
  text_vertical_alignment: filled('middle'),
  music_key: filled(null),
};

/** The cells that the rules name, in their order. */
export function cellsBy(rules: Rules, cells: Readonly<JsonRecord>): JsonRecord {
  return Object.fromEntries(Object.entries(rules).map(([column, rule]) => [column, rule(cells[column])]));
}

/** A type whose id names a file. */
export function isFileBehind(type: unknown): boolean {
  return Boolean(type) && type !== 'color' && type !== 'service_music';
}
