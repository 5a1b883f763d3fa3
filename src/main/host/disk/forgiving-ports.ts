import { statfsSync, statSync, unlinkSync, writeFileSync } from 'node:fs';
import { readdir, readFile, stat } from 'node:fs/promises';
import { attempt } from '../../../shared/values/attempt';
import { readFileOrNull } from './one-file/read-file';

/** The disk as figures and logs are gathered from it: what goes meanwhile answers null instead of failing the rest. */
export function createGatheringDisk() {
  return {
    list: (folder: string): Promise<readonly string[] | null> => readdir(folder).catch(() => null),
    sizeOf: (path: string): Promise<number | null> =>
      stat(path).then(
        (found) => (found.isDirectory() ? null : found.size),
        () => null,
      ),
    read: (path: string): Promise<Uint8Array> => readFile(path),
  };
}

/** Synchronous throughout: the application may be about to exit or start again. */
export function createGpuGuardFs() {
  return {
    readFile: readFileOrNull,
    writeFile: (path: string, text: string) => writeFileSync(path, text),
    deleteFile: (path: string) => attempt(() => unlinkSync(path), undefined),
  };
}

/** What the application may still write on the disk that holds the path; null when that can't be told. */
export function freeSpaceBytes(path: string): number | null {
  return attempt(() => {
    const { bavail, bsize } = statfsSync(path);
    return bavail * bsize;
  }, null);
}

/** The size of a file; a folder, such as a song's, has none. */
export function sizeOf(path: string): number | null {
  return attempt(() => {
    const found = statSync(path);
    return found.isDirectory() ? null : found.size;
  }, null);
}
