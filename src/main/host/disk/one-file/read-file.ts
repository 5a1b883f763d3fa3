import { readFileSync } from 'node:fs';
import { attempt } from '../../../../shared/values/attempt';

/** A file's text, or null when it is missing or can't be read. */
export function readFileOrNull(path: string): string | null {
  return attempt(() => readFileSync(path, 'utf8'), null);
}
