import { rmSync } from 'node:fs';
import { rename, writeFile } from 'node:fs/promises';
import { attempt } from '../../../../shared/values/attempt';
import { readFileOrNull } from './read-file';

/** A text that is kept for the next start, and nobody misses when it is lost. */
export const createKeptText = (path: string) => ({
  read: () => readFileOrNull(path),
  async write(text: string): Promise<void> {
    const fresh = `${path}.tmp`;
    await writeFile(fresh, text);
    await rename(fresh, path);
  },
  remove: () => attempt(() => rmSync(path, { force: true }), undefined),
});
