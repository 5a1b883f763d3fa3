import { isObject, nonEmptyString, parseJson, recordOf } from '../../values/json';
import { padBackdropFileId } from '../pad-backdrop';
import type { SlideRow } from './slide-row';

/** Every file that a slide places: its own, and what lies behind it, its connector's pad, its song or its slides. */
export function slideFileIds(row: SlideRow): readonly string[] {
  const { file_id, audio_background_id, transition, song, group_config } = row;
  // Whatever a slot is named: a later version may know more of them.
  const slots = row.slide_type === 'group' ? recordOf(recordOf(parseJson(group_config ?? '')).background) : {};
  return [
    file_id,
    audio_background_id,
    padBackdropFileId(transition?.auto_pad_config ?? null),
    song?.packageFileId,
    song?.background?.fileId,
    ...Object.values(slots).map((slot) => isObject(slot) && slot.file_id),
  ].filter(nonEmptyString);
}

export const playlistFileIds = (rows: readonly SlideRow[]): ReadonlySet<string> => new Set(rows.flatMap(slideFileIds));
