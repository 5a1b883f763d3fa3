/*
 * Tells which legacy columns a change at a slot path of a document can touch.
 * `legacyColumnsForSlot` looks the path up in a fixed map, taking in the entries below it, and
 * climbs towards the root when it finds none.
 */
import { TEXT_KEYS } from '../document';
import { LEGACY_CONTENT_COLUMNS, type LegacyColumn } from './columns';

const SPLIT = ['split_track_enabled', 'split_track_left_volume', 'split_track_right_volume'] as const;
const BEHIND_TRACK = ['audio_background_type', 'audio_background_id', 'audio_background_image_fit'] as const;
const PRIMARY = [
  'slide_type',
  'file_id',
  'volume',
  'key_offset',
  'music_key',
  'image_fit',
  ...SPLIT,
  'loop_crossfade_seconds',
  ...BEHIND_TRACK,
] as const;

/** The columns that each slot of a document feeds. */
const SLOT_LEGACY_COLUMNS: ReadonlyMap<string, readonly LegacyColumn[]> = new Map<string, readonly LegacyColumn[]>([
  [
    'visual',
    [
      'slide_type',
      'file_id',
      'image_fit',
      'background_color',
      'loop_crossfade_seconds',
      'group_config',
      ...BEHIND_TRACK,
    ],
  ],
  ['visual.rotation', ['group_config']],
  ['visual.backdrop', ['group_config']],
  ['audio', [...PRIMARY, 'group_config']],
  ['audio.primary', PRIMARY],
  ['audio.primary.split', SPLIT],
  ['audio.background', ['audio_background_type', 'audio_background_id', 'group_config']],
  ['text', [...TEXT_KEYS, 'group_config']],
  [
    'timing',
    [
      'playback_rate',
      'hold_until_advanced',
      'loop_media',
      'frame_duration_seconds',
      'start_time_seconds',
      'end_time_seconds',
    ],
  ],
  ['timing.trim', ['start_time_seconds', 'end_time_seconds']],
  ['song', []],
  ['legacy', LEGACY_CONTENT_COLUMNS],
]);

/** The columns that a change at a slot path touches: those of the path and all below it, else of its nearest slot. */
export function legacyColumnsForSlot(path: string): readonly LegacyColumn[] {
  const below = [...SLOT_LEGACY_COLUMNS]
    .filter(([slot]) => slot === path || slot.startsWith(`${path}.`))
    .flatMap(([, columns]) => columns);
  // Nested slots repeat columns: 'timing' also collects 'timing.trim', whose two columns it
  // already lists, so the set brings eight entries down to six.
  if (below.length > 0) return [...new Set(below)];
  // Without a dot `lastIndexOf` gives -1, and a bare `slice(0, -1)` would only cut off the last
  // letter. Clamped to 0, the parent is '' and the climb ends with no columns.
  // 'visual.backdrop.fit' has the parent 'visual.backdrop' and so gives `group_config`.
  const parent = path.slice(0, Math.max(0, path.lastIndexOf('.')));
  return parent === '' ? [] : (SLOT_LEGACY_COLUMNS.get(parent) ?? legacyColumnsForSlot(parent));
}
