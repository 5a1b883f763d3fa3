import type { LegacySlideRow } from '../../../shared/playlists/playlist-rows';
import { recordOf } from '../../../shared/values/json';

type PlacedRow = Pick<LegacySlideRow, 'group_id' | 'service_role' | 'slide_type'>;

/** Whether a song may stand where the slide does: among the service's slides, outside of slideshows. */
export function songCanGo({ group_id, service_role, slide_type }: PlacedRow): boolean {
  return !group_id && !service_role && slide_type !== 'group';
}

export function songCanReplace(row: PlacedRow): boolean {
  return songCanGo(row) && row.slide_type === 'media';
}

export function playsVideo({ layers }: Pick<LegacySlideRow, 'layers'>): boolean {
  return recordOf(layers.visual).kind === 'video';
}
