import { endingOf } from '../../../shared/files/names/path-names';
import { diskSafe } from '../../utils/disk-safe';

const LONGEST_ENDING = 16;

/** What a file of the account is called on this disk. Of the name that was sent only the ending counts, so it leads nowhere. */
export function cloudUserMediaFilename(hash: string, filename: string): string {
  const ending = diskSafe(endingOf(filename)).slice(0, LONGEST_ENDING);
  return `${diskSafe(hash)}${ending && `.${ending}`}`;
}
