import {
  KEY_OFFSET_MAX,
  KEY_OFFSET_MIN,
  PLAYBACK_RATE_MAX,
  PLAYBACK_RATE_MIN,
  tempoPercentOf,
} from '../../timing/key-tempo';
import { type JsonRecord, numberOrNull, textOrNull } from '../../values/json';
import { levelsDiffer } from '../mix/channels';
import { withSimpleChange } from '../slide/simple-controls';
import type { SongSlideContent } from '../slide/song-slot';

/** What a song slide takes over from the slide that played the song's video. */
export interface CarriedSettings {
  readonly volume: number;
  /** Null plays the vocals as recorded. */
  readonly vocalLevel: number | null;
  readonly keyOffset: number;
  readonly tempoPercent: number;
  readonly holdUntilAdvanced: boolean;
  readonly loopMedia: boolean;
  /** What the song can't play as the video did. */
  readonly dropped: readonly DroppedSetting[];
}

export type DroppedSetting =
  /** Seconds into another recording, which no section of the song matches. */
  | { readonly kind: 'trim'; readonly start: number; readonly end: number | null }
  /** The song shows its own words. */
  | { readonly kind: 'textOverlay' }
  /** The song's own mix plays the backing. */
  | { readonly kind: 'backingLevel'; readonly level: number };

/** Reads the video slide by the columns of its row, where no text counts as a number. */
export function carriedSettings(row: Readonly<JsonRecord>): CarriedSettings {
  const split = isSet(row.split_track_enabled);
  const vocalLevel = numberOrNull(row.split_track_right_volume) ?? 1;
  const rate = numberOrNull(row.playback_rate) ?? 1;
  return {
    volume: numberOrNull(row.volume) ?? 1,
    vocalLevel: split && levelsDiffer(vocalLevel, 1) ? vocalLevel : null,
    // Adding zero turns the negative zero of -0.5 into the plain one.
    keyOffset: within(KEY_OFFSET_MIN, KEY_OFFSET_MAX, Math.trunc(numberOrNull(row.key_offset) ?? 0) + 0),
    tempoPercent: tempoPercentOf(within(PLAYBACK_RATE_MIN, PLAYBACK_RATE_MAX, rate)),
    holdUntilAdvanced: isSet(row.hold_until_advanced),
    loopMedia: isSet(row.loop_media),
    dropped: droppedSettings(row, split),
  };
}

/** The content with the settings on it; a volume as recorded leaves the arrangement its own. */
export function withCarriedSettings(
  content: SongSlideContent,
  { volume, vocalLevel, keyOffset, tempoPercent }: CarriedSettings,
): SongSlideContent {
  return withSimpleChange(content, {
    master: levelsDiffer(volume, 1) ? volume : undefined,
    vocalLevel: vocalLevel ?? undefined,
    keyOffset,
    tempoPercent,
  });
}

/** Whether the song would lose a trim of the video. */
export function isTrimmed(row: Readonly<JsonRecord>): boolean {
  return carriedSettings(row).dropped.some(({ kind }) => kind === 'trim');
}

/** A dropped setting as the log names it. */
export function describeDropped(setting: DroppedSetting): string {
  switch (setting.kind) {
    case 'trim':
      return `trim ${setting.start}–${setting.end ?? 'end'}`;
    case 'textOverlay':
      return 'text overlay';
    case 'backingLevel':
      return `backing level ${setting.level}`;
  }
}

function droppedSettings(row: Readonly<JsonRecord>, split: boolean): DroppedSetting[] {
  const dropped: DroppedSetting[] = [];
  const start = numberOrNull(row.start_time_seconds) ?? 0;
  const storedEnd = numberOrNull(row.end_time_seconds);
  const end = storedEnd !== null && storedEnd >= 0 ? storedEnd : null;
  if (start > 0 || (end ?? 0) > 0) dropped.push({ kind: 'trim', start, end });
  if (textOrNull(row.text_content) !== null) dropped.push({ kind: 'textOverlay' });
  const level = numberOrNull(row.split_track_left_volume) ?? 1;
  if (split && levelsDiffer(level, 1)) dropped.push({ kind: 'backingLevel', level });
  return dropped;
}

function isSet(value: unknown): boolean {
  return value === true || value === 1;
}

function within(lowest: number, highest: number, value: number): number {
  return Math.min(highest, Math.max(lowest, value));
}
