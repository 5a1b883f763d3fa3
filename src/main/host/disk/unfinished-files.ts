import { readdir, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { isUnfinished } from '../../utils/unfinished-file';

/** A file that is still being fetched has been written to since. */
const GIVEN_UP_AFTER_MS = 3_600_000;

/** Removes what was being fetched into folders, or below them, as an earlier run was cut off. */
export async function removeUnfinishedFiles(folders: readonly string[], nowMs: number): Promise<void> {
  for (const folder of folders) {
    const names = await readdir(folder, { recursive: true }).catch(() => []);
    for (const path of names.filter(isUnfinished).map((name) => join(folder, name))) {
      const changedMs = await stat(path).then(
        ({ mtimeMs }) => mtimeMs,
        () => nowMs,
      );
      if (nowMs - changedMs > GIVEN_UP_AFTER_MS) await rm(path, { force: true });
    }
  }
}
