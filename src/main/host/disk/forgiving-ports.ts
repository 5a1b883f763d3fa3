import { readdirSync, readFileSync, statfsSync, statSync, unlinkSync, writeFileSync } from 'node:fs';
import { readdir, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { attempt } from '../../../shared/values/attempt';
import { readFileOrNull } from './read-file';

/** The disk as the storage figures see it: a folder being swept meanwhile answers null instead of failing them. */
export function createFiguresDisk() {
  return {
    list: (folder: string): Promise<readonly string[] | null> => readdir(folder).catch(() => null),
    sizeOf: (path: string): Promise<number | null> =>
      stat(path).then(
        (found) => (found.isDirectory() ? null : found.size),
        () => null,
      ),
  };
}

/** The disk as the diagnostics bundle is gathered from it. */
export function createCollectorFs() {
  return { list, sizeOf, join, read: (path: string): Uint8Array => readFileSync(path) };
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

function list(dir: string): readonly string[] | null {
  return attempt(() => readdirSync(dir), null);
}

/** The size of a file; a folder, such as a song's, has none. */
export function sizeOf(path: string): number | null {
  return attempt(() => {
    const found = statSync(path);
    return found.isDirectory() ? null : found.size;
  }, null);
}
