import {
  existsSync,
  mkdirSync,
  readdirSync,
  realpathSync,
  renameSync,
  rmdirSync,
  rmSync,
  statSync,
  unlinkSync,
} from 'node:fs';
import { rm, stat } from 'node:fs/promises';
import { attempt } from '../../../shared/values/attempt';

/**
 * The strict disk: what can't be done throws the system's error. A size that can't be read is no 0, or a download of nothing
 * would count as complete.
 */
export function createNodeFsPort() {
  return {
    exists: (path: string) => existsSync(path),
    mkdirRecursive: (path: string) => void mkdirSync(path, { recursive: true }),
    unlink: (path: string) => unlinkSync(path),
    size: (path: string) => statSync(path).size,
    mtimeMs: (path: string) => statSync(path).mtimeMs,
    rename: (from: string, to: string) => renameSync(from, to),
    readDir: (path: string) => readdirSync(path),
    isDirectory,
    removeTree: (path: string) => rmSync(path, { recursive: true, force: true }),
    removeDir: (path: string) => rmdirSync(path),
    realPath: (path: string) => realpathSync(path),
    /** Null where nothing can be read. */
    sizeLater: (path: string): Promise<number | null> =>
      stat(path).then(
        ({ size }) => size,
        () => null,
      ),
    /** Removes whatever is there: the system takes a while over large files, and nobody is held up. */
    erase: (path: string) => rm(path, { recursive: true, force: true }),
  };
}

function isDirectory(path: string): boolean {
  return attempt(() => statSync(path).isDirectory(), false);
}
