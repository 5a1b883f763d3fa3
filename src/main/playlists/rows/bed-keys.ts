import type { LegacySlideRow } from '../../../shared/playlists/playlist-rows';
import { parseJson, recordOf, textOrNull } from '../../../shared/values/json';
import type { NamedFiles } from '../../db/files/reads/named-files';

/**
 * Gives every slideshow the key of its bed. It is never stored, so that it follows the bed, and it isn't the slide's own
 * `music_key`, which a slideshow doesn't have.
 */
export function withBedKeys(
  rows: readonly LegacySlideRow[],
  { getNamedFiles }: Pick<NamedFiles, 'getNamedFiles'>,
): LegacySlideRow[] {
  const beds = new Map(rows.filter(isSlideshow).map((row) => [row.id, bedFileId(row)]));
  const files = getNamedFiles([...beds.values()].filter((fileId) => fileId !== null));
  return rows.map((row) => {
    const fileId = beds.get(row.id);
    return fileId === undefined ? row : { ...row, bed_key: textOrNull(fileId && files.get(fileId)?.stockKey) };
  });
}

const isSlideshow = (row: LegacySlideRow) => row.slide_type === 'group';

function bedFileId({ group_config: stored }: LegacySlideRow): string | null {
  const config = typeof stored === 'string' ? parseJson(stored) : stored;
  return textOrNull(recordOf(recordOf(recordOf(config).background).audio).file_id);
}
