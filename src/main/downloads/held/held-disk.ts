import { basename, dirname, isAbsolute, join, relative, sep } from 'node:path';
import { codeOf, reasonOf } from '../../../shared/log';
import { attempt } from '../../../shared/values/attempt';
import { asidePathFor, landingPathFor, tempPathFor } from '../policy/disk-names';
import type { DownloadPorts } from '../ports';

/**
 * What the downloads remove from the disk. Whatever a row names, nothing outside their own folders is touched. A removed
 * file is out of the way at once; that its room is free takes the system longer, and nobody waits for it.
 */
export interface HeldDisk {
  /** Whether the path lies in a folder of the downloads, also by way of a link. */
  isOurs(path: string): boolean;
  /** Throws when it can't be removed. */
  removePath(path: string): void;
  /** The same for what nobody misses: a failure is logged. */
  deleteIfExists(path: string | null): void;
  /** Removes what attempts have left beside a file, but never the only copy of it. */
  deleteScratchSiblings(localPath: string | null): void;
  /** Removes all downloads; what can't be removed whole loses what it can. */
  removeAll(): void;
  /** Frees the room of what an earlier run has removed. */
  emptyBin(): void;
}

/** The operator has put a folder on another disk, or makes room on one that is full. */
const CANT_MOVE = ['EXDEV', 'ENOSPC', 'EDQUOT'];

export const scratchSiblings = (localPath: string): readonly string[] => [
  tempPathFor(localPath),
  asidePathFor(localPath),
  landingPathFor(localPath),
];

export function createHeldDisk({
  disk,
  downloadsRoot,
  ownMedia,
  nowMs,
  log,
}: Pick<DownloadPorts, 'disk' | 'downloadsRoot' | 'ownMedia' | 'nowMs' | 'log'>): HeldDisk {
  const bin = join(downloadsRoot, '.removed');
  let removed = 0;

  const liesIn = (folder: string, path: string) =>
    isWithin(folder, path) ||
    // Paths stored before the profile moved lead through the link that stands in its old place.
    attempt(() => isWithin(disk.realPath(folder), join(disk.realPath(dirname(path)), basename(path))), false);
  const isOurs = (path: string) => liesIn(downloadsRoot, path) || liesIn(ownMedia.pulled, path);

  const warn = (failure: unknown) => log.warn('downloads.file.unlink-failed', { reason: reasonOf(failure) });

  function removePath(path: string): void {
    if (!isOurs(path)) throw new Error('It lies outside the folders of the downloads');
    removed += 1;
    const away = join(bin, `${nowMs()}-${removed}`);
    try {
      disk.mkdirRecursive(bin);
      disk.rename(path, away);
    } catch (failure) {
      if (!CANT_MOVE.includes(codeOf(failure))) throw failure;
      disk.removeTree(path);
      return;
    }
    disk.erase(away).catch(warn);
  }

  function deleteIfExists(path: string | null): void {
    if (!path || !disk.exists(path)) return;
    try {
      removePath(path);
    } catch (failure) {
      warn(failure);
    }
  }

  return {
    isOurs,
    removePath,
    deleteIfExists,
    deleteScratchSiblings(localPath) {
      if (!localPath) return;
      const isOnlyCopy = (path: string) => path === asidePathFor(localPath) && !disk.exists(localPath);
      for (const path of scratchSiblings(localPath)) if (!isOnlyCopy(path)) deleteIfExists(path);
    },
    removeAll() {
      const names = disk.exists(downloadsRoot) ? disk.readDir(downloadsRoot) : [];
      for (const path of names.map((name) => join(downloadsRoot, name)).filter((path) => path !== bin)) {
        try {
          removePath(path);
        } catch (failure) {
          log.warn('downloads.signout.clear-failed', { reason: reasonOf(failure) });
          disk.erase(path).catch(warn);
        }
      }
    },
    emptyBin() {
      // The folder itself stays: something else may be on its way there.
      for (const name of disk.exists(bin) ? disk.readDir(bin) : []) disk.erase(join(bin, name)).catch(warn);
    },
  };
}

function isWithin(folder: string, path: string): boolean {
  const way = relative(folder, path);
  return way !== '' && way !== '..' && !way.startsWith(`..${sep}`) && !isAbsolute(way);
}
