import { cell, recordOf } from '../../values/json';
import { TEXT_KEYS } from '../document';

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
  ...TEXT_KEYS,
  'start_time_seconds',
  'end_time_seconds',
  'frame_duration_seconds',
  'hold_until_advanced',
  'loop_media',
] as const;

export type LegacyColumn = (typeof LEGACY_CONTENT_COLUMNS)[number];

/** One slide's cells, every column present. */
export type LegacyCells = Record<LegacyColumn, unknown>;

/** What the older schema gave a column that a writer left out. */
export const LEGACY_COLUMN_DEFAULTS: Partial<LegacyCells> = {
  slide_type: 'media',
  image_fit: 'contain',
  loop_crossfade_seconds: 0,
  volume: 1,
  playback_rate: 1,
  key_offset: 0,
  split_track_enabled: 0,
  split_track_left_volume: 1,
  split_track_right_volume: 1,
  audio_background_image_fit: 'cover',
  text_font_size: 64,
  text_font_color: '#FFFFFF',
  text_font_family: 'Inter',
  text_alignment: 'center',
  text_vertical_alignment: 'middle',
  start_time_seconds: 0,
  hold_until_advanced: 0,
  loop_media: 0,
};

/** The content columns of any row, values untouched, a missing one as null. */
export function canonicalLegacy(row: unknown): LegacyCells {
  const given = recordOf(row);
  // An import does this for every slide: a copy that has its members already is several times as fast.
  const cells = { ...NO_CELLS };
  for (const column of LEGACY_CONTENT_COLUMNS) cells[column] = cell(given[column]);
  return cells;
}

const NO_CELLS = Object.fromEntries(LEGACY_CONTENT_COLUMNS.map((column) => [column, null])) as LegacyCells;

/** Whether two cells count as equal: a number equals the text or flag that spells it, null only null. */
export function sameCell(left: unknown, right: unknown): boolean {
  const [a, b] = [cell(left), cell(right)];
  if (a === null || b === null) return a === b;
  return typeof a === 'number' || typeof b === 'number' ? numberIn(a) === numberIn(b) : a === b;
}

function numberIn(value: unknown): number {
  return typeof value === 'object' ? Number.NaN : Number(value);
}
