import { basename, dirname, join } from 'node:path';
import { attempt } from '../../../shared/values/attempt';
import type { FileRow } from '../../db/schema';
import { expectedCompletedBytes } from '../policy/row-rules';
import type { DownloadPorts } from '../ports';
import type { HeldDisk } from './held-disk';
import type { KindOf } from './row-kind';

/**
 * While a file is fetched again, its previous copy stays and plays. Nothing of this outlives the run: what a quit cuts off
 * is found again by the files that lie on the disk.
 */
export interface KeptCopies {
  /** With `restoreOnFailure`, a failure of the new transfer puts the copy back; a cancel always does. */
  remember(fileId: string, previousPath: string | null, restoreOnFailure: boolean): void;
  /** The new copy has landed. Answers whether there was one before. */
  retire(fileId: string, landedPath: string): boolean;
  /** Answers whether the file is complete again, as it was. */
  restoreIfIntact(fileId: string, refreshOnly?: boolean): boolean;
  /** Gives the copy up; it goes, unless the row itself names it. */
  discardStranded(fileId: string): void;
  /**
   * For a row that is fetched again and lost sight of its copy: takes the one file of its folder that must be it. While
   * another of its kind among the `unfinished` lacks its own there, nobody can tell whose it is.
   */
  adoptOrphan(row: FileRow, unfinished: readonly FileRow[]): boolean;
  /** The path that plays meanwhile. */
  pathOf(fileId: string): string | null;
  holds(path: string): boolean;
  /** The seller's replacement has taken the file's place. */
  move(fromFileId: string, toFileId: string): void;
  /** All downloads are gone. */
  forgetAll(): void;
}

interface KeptCopy {
  readonly previousPath: string;
  readonly restoreOnFailure: boolean;
  /** Of a folder, whose size can't be read. */
  readonly folderBytes: number | null;
  /** What the copy should have had: one that was cut short still asks to be fetched once it is back. */
  readonly expectedBytes: number;
}

export function createKeptCopies(
  ports: Pick<DownloadPorts, 'files' | 'library' | 'slides' | 'disk' | 'transact' | 'log'>,
  { held, kindOf }: { readonly held: HeldDisk; readonly kindOf: KindOf },
): KeptCopies {
  const { files, library, slides, disk, transact, log } = ports;
  const copies = new Map<string, KeptCopy>();

  function take(fileId: string): KeptCopy | null {
    const copy = copies.get(fileId) ?? null;
    copies.delete(fileId);
    return copy;
  }

  function remember(fileId: string, previousPath: string | null, restoreOnFailure: boolean): void {
    if (!previousPath || !disk.exists(previousPath)) return;
    const row = files.getById(fileId);
    copies.set(fileId, {
      previousPath,
      // One that is good stays so, however often its file is asked for meanwhile.
      restoreOnFailure: restoreOnFailure || copies.get(fileId)?.restoreOnFailure === true,
      folderBytes: disk.isDirectory(previousPath) ? (row?.totalBytes ?? 0) : null,
      expectedBytes: row?.status === 'completed' ? (expectedCompletedBytes(row)?.expected ?? 0) : 0,
    });
  }

  /** Rows of earlier releases may share a file. */
  const isOthers = (fileId: string, path: string) => files.isPathTaken(path, fileId);

  function restoreIfIntact(fileId: string, refreshOnly = false): boolean {
    const copy = copies.get(fileId);
    if (!copy || (refreshOnly && !copy.restoreOnFailure)) return false;
    const { previousPath, folderBytes, expectedBytes } = copy;
    const size = disk.exists(previousPath) ? (folderBytes ?? attempt(() => disk.size(previousPath), null)) : null;
    const row = files.getById(fileId);
    if (size === null || !row) return false;
    copies.delete(fileId);
    transact(() => {
      files.updateStatus(fileId, 'completed', {
        localPath: previousPath,
        progress: 100,
        downloadedBytes: size,
        totalBytes: Math.max(size, expectedBytes),
        serveId: null,
        errorMessage: null,
      });
      library.recalculateDownloadStatus(row.productId, row.variantId);
      slides.markFileSlidesAvailable(fileId);
    });
    log.event('downloads.refresh.previous-copy-restored', { fileId });
    return true;
  }

  /** The files of the row's folder that nothing but this row can be the owner of. */
  function orphansOf(row: FileRow, localPath: string, unfinished: readonly FileRow[]): readonly string[] {
    const folder = dirname(localPath);
    const ending = `.${row.extension}`.toLowerCase();
    const found = attempt(() => disk.readDir(folder), [])
      .filter((name) => !name.startsWith('.') && name.toLowerCase().endsWith(ending))
      .map((name) => join(folder, name))
      .filter((path) => !disk.isDirectory(path) && attempt(() => disk.size(path), 0) > 0);
    const lacksItsOwn = ({ fileId, localPath: path, completedAt, extension }: FileRow) =>
      fileId !== row.fileId &&
      `.${extension}`.toLowerCase() === ending &&
      completedAt !== null &&
      path !== null &&
      dirname(placeOf(path)) === basename(folder) &&
      !disk.exists(path);
    if (found.length === 0 || unfinished.some(lacksItsOwn)) return [];
    const claimed = new Set(files.getNamedPaths().map(placeOf));
    return found.filter((path) => !claimed.has(placeOf(path)));
  }

  return {
    remember,
    retire(fileId, landedPath) {
      const copy = take(fileId);
      if (!copy) return false;
      if (copy.previousPath !== landedPath && !isOthers(fileId, copy.previousPath)) {
        held.deleteIfExists(copy.previousPath);
        if (disk.exists(copy.previousPath)) log.warn('downloads.refresh.superseded-retire-failed', { fileId });
      }
      return true;
    },
    restoreIfIntact,
    discardStranded(fileId) {
      const copy = take(fileId);
      if (!copy || copy.previousPath === files.getById(fileId)?.localPath) return;
      if (isOthers(fileId, copy.previousPath)) return;
      log.event('downloads.refresh.superseded-orphaned', { fileId });
      held.deleteIfExists(copy.previousPath);
    },
    adoptOrphan(row, unfinished) {
      const { fileId, localPath, completedAt, extension } = row;
      if (!localPath || completedAt === null || !extension || kindOf(row).isFolder) return false;
      if (disk.exists(localPath) || !held.isOurs(localPath)) return false;
      const [orphan, ...others] = orphansOf(row, localPath, unfinished);
      if (orphan === undefined) return false;
      if (others.length > 0) {
        log.warn('downloads.refresh.orphan-ambiguous', { fileId, count: others.length + 1 });
        return false;
      }
      remember(fileId, orphan, true);
      const isAdopted = restoreIfIntact(fileId);
      if (isAdopted) log.event('downloads.refresh.orphan-adopted', { fileId });
      else copies.delete(fileId);
      return isAdopted;
    },
    pathOf: (fileId) => copies.get(fileId)?.previousPath ?? null,
    holds: (path) => [...copies.values()].some(({ previousPath }) => previousPath === path),
    move(fromFileId, toFileId) {
      const copy = take(fromFileId);
      if (copy && !copies.has(toFileId)) copies.set(toFileId, copy);
    },
    forgetAll: () => copies.clear(),
  };
}

/** Paths that were stored before the profile moved begin otherwise, and lead to the same files. */
const placeOf = (path: string) => join(basename(dirname(path)), basename(path));
