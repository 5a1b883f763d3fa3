/*
 * Gathers the file operations for the operator's media and for the copies of it. Both disks share
 * the hashing and the two local helpers that make folders and remove files. Failures differ by
 * method: a copy's size, the listing and the write time fall back to a fixed answer, while
 * writing, copying and renaming pass the error on.
 */
import { existsSync, mkdirSync, readdirSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { copyFile, stat } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { attempt } from '../../../shared/values/attempt';
import { readHead, sha256OfFile, withBytes } from './one-file/file-bytes';

/** The operator's own files, read where they are; only posters are written. */
export function createUserMediaDisk() {
  return {
    // Rejects for a missing path, unlike `sizeOf` of the copies, which answers null.
    async stat(path: string): Promise<{ isFile: boolean; size: number }> {
      const found = await stat(path);
      return { isFile: found.isFile(), size: found.size };
    },
    readHead,
    withBytes,
    hash: sha256OfFile,
    writePoster(dir: string, path: string, bytes: Uint8Array): void {
      ensureDir(dir);
      writeFileSync(path, bytes);
    },
    removeFile,
    join: (dir: string, leaf: string) => join(dir, leaf),
  };
}

/** The disk that copies of the operator's own files are kept on. */
export function createMyMediaCopyDisk() {
  return {
    exists: (path: string) => existsSync(path),
    sizeOf: (path: string): Promise<number | null> =>
      stat(path).then(
        ({ size }) => size,
        () => null,
      ),
    ensureDir,
    copyFile: (from: string, to: string) => copyFile(from, to),
    hash: sha256OfFile,
    // Replaces a file already at `to`, but fails between two file systems.
    rename: (from: string, to: string) => renameSync(from, to),
    removeFile,
    /** The full paths of the regular files directly in the folder. */
    listFiles: (dir: string): readonly string[] =>
      attempt(() => readdirSync(dir, { withFileTypes: true }), [])
        .filter((entry) => entry.isFile())
        .map(({ name }) => join(dir, name)),
    // A time that can't be read becomes 0, which sorts before that of an ordinary file.
    writtenMs: (path: string): number => attempt(() => statSync(path).mtimeMs, 0),
    join: (dir: string, leaf: string) => join(dir, leaf),
    baseName: (path: string) => basename(path),
  };
}

function ensureDir(dir: string): void {
  mkdirSync(dir, { recursive: true });
}

/**
 * A missing file is no failure, but a folder is, since `recursive` isn't set.
 */
function removeFile(path: string): void {
  rmSync(path, { force: true });
}
