import { closeSync, fsyncSync, mkdirSync, openSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { attempt } from '../../../../shared/values/attempt';

/** Replaces a file whole: whatever happens meanwhile, also a power cut, the path holds the old text or the new one. */
export function replaceFile(path: string, text: string, { mode }: { mode: number }): void {
  const folder = dirname(path);
  mkdirSync(folder, { recursive: true });
  // One name for all runs, or each power cut would leave a file. An old one may be somebody else's, and read by all.
  const fresh = `${path}.tmp`;
  try {
    rmSync(fresh, { force: true });
    const file = openSync(fresh, 'w', mode);
    try {
      writeFileSync(file, text);
      fsyncSync(file);
    } finally {
      closeSync(file);
    }
    renameSync(fresh, path);
  } catch (failure) {
    rmSync(fresh, { force: true });
    throw failure;
  }
  // The rename itself lasts only once its folder is written; not every system can do that.
  attempt(() => {
    const handle = openSync(folder, 'r');
    try {
      fsyncSync(handle);
    } finally {
      closeSync(handle);
    }
  }, undefined);
}
