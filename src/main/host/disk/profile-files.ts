/*
 * Gives whoever moves the profile folder its file operations, all of them synchronous. Asking for
 * a path's status or its text answers null on failure, while listing, renaming, linking, writing
 * and removing let the failure through.
 */
import {
  existsSync,
  lstatSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmdirSync,
  symlinkSync,
  unlinkSync,
  writeFileSync,
} from 'node:fs';
import { codeOf } from '../../../shared/log';
import { attempt } from '../../../shared/values/attempt';

/** The disk that the profile folder moves on. */
export function createProfileFiles() {
  return {
    // Looks at a link itself: one whose target is gone is found here, while `exists` answers false
    // for it.
    lstat: (path: string) => attempt(() => lstatSync(path), null),
    exists: (path: string) => existsSync(path),
    readdir: (path: string) => readdirSync(path),
    rename: (from: string, to: string) => renameSync(from, to),
    rmdir: (path: string) => rmdirSync(path),
    // On Windows a junction needs no privilege; elsewhere the type is ignored.
    link: (target: string, at: string) => symlinkSync(target, at, 'junction'),
    writeFile: (path: string, text: string) => writeFileSync(path, text),
    createExclusive(path: string, body: string): boolean {
      try {
        // With `wx` the check and the creation are one step, so two processes can't both get true.
        writeFileSync(path, body, { flag: 'wx' });
        return true;
      } catch (failure) {
        if (codeOf(failure) === 'EEXIST') return false;
        throw failure;
      }
    },
    readFile: (path: string) => attempt(() => readFileSync(path, 'utf8'), null),
    unlink: (path: string) => unlinkSync(path),
  };
}
