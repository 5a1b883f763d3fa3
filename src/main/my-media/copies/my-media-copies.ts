import { basenameOf, extensionOf } from '../../../shared/files/names/path-names';
import { type Log, reasonOf } from '../../../shared/log';
import type { FileRepository } from '../../db/files/file-repository';
import type { UserMediaRepository } from '../../db/files/my-media/user-media-repository';
import type { FileRow } from '../../db/schema';
import { type Holding, holdingOf, type OwnMediaFolders } from '../../utils/own-media';
import { type CopyDisk, type CopyRefusal, createCheckedCopy } from './checked-copy';

export type KeptFile = Pick<FileRow, 'fileId' | 'localPath' | 'originalPath'>;

export interface Room {
  /** Null when the system can't tell. */
  readonly freeBytes: number | null;
  readonly neededBytes: number;
  readonly enough: boolean;
}

/**
 * The application's own copies of the operator's files. No row ever names a copy whose bytes haven't been compared, and
 * nothing here writes to the operator's files or deletes one.
 */
export interface MyMediaCopies {
  holdingOf(file: Pick<FileRow, 'localPath'>): Holding;
  room(bytes: number): Room;
  /** Answers the row as it is then; one whose file the application holds already stays as it is. */
  keepCopy(file: Pick<KeptFile, 'fileId'>): Promise<CopyRefusal | { readonly kept: true; readonly row: FileRow }>;
  /** For a file that has no row yet. */
  copyForImport(
    path: string,
    hash: string,
  ): Promise<CopyRefusal | { readonly kept: true; readonly copyPath: string; readonly contentHash: string }>;
  discardFile(copyPath: string): void;
  /**
   * The item plays its original again, which has to hold what the copy does: one that was edited, emptied or replaced counts
   * as missing. `mayDelete` tells whether nobody can be reading the copy.
   */
  dropCopy(file: KeptFile, mayDelete?: () => boolean): Promise<'no-copy' | 'original-missing' | 'restored'>;
  /** Deletes what the application held of an item that was removed, unless another row names it. */
  discardItemFile(file: KeptFile): void;
  /**
   * Finds what the application holds where the profile is now; where that is lost, an item plays its original. Answers how
   * many do so again.
   */
  restoreMissingCopies(): Promise<number>;
  /**
   * Deletes what no row names. Comes after the restoring, or a moved profile would lose what that finds. What is older than
   * every item stays: the database that names it may be away for a while, and a copy the only file that its item has. No
   * database ever named what a power cut left half.
   */
  sweepStrayCopies(): number;
}

export interface CopyPorts {
  readonly media: Pick<UserMediaRepository, 'getAll' | 'getItem' | 'keepCopy' | 'moveCopy' | 'dropCopy'>;
  readonly files: Pick<FileRepository, 'isPathHeld' | 'getNamedPaths'>;
  readonly disk: CopyDisk;
  readonly folders: OwnMediaFolders;
  newCopyName(): string;
  /** On the disk of the profile. */
  freeSpaceBytes(): number | null;
  readonly log: Log;
}

/** Downloads and the application's own records need it: both stop on a full disk. */
const SPARE_BYTES = 1024 ** 3;

export function createMyMediaCopies(ports: CopyPorts): MyMediaCopies {
  const { media, files, disk, folders, newCopyName, freeSpaceBytes, log } = ports;
  /** Copies of this run may have no row yet, and are swept at the next start if they never get one. */
  const madeHere = new Set<string>();
  /** So may what is fetched from now on. */
  const pulledBefore = disk.listFiles(folders.pulled);

  function room(bytes: number): Room {
    const freeBytes = freeSpaceBytes();
    const neededBytes = bytes + SPARE_BYTES;
    return { freeBytes, neededBytes, enough: freeBytes === null || freeBytes >= neededBytes };
  }

  function removeQuietly(path: string, fileId: string): boolean {
    try {
      disk.removeFile(path);
      return true;
    } catch (failure) {
      log.warn('user-media.copy.remove-failed', { fileId, message: reasonOf(failure) });
      return false;
    }
  }

  function newCopyPath(source: string): string {
    const extension = extensionOf(source);
    const leaf = `${newCopyName()}${extension && `.${extension}`}`;
    madeHere.add(leaf).add(`${leaf}.partial`);
    return disk.join(folders.copies, leaf);
  }

  async function holdsTheSame(originalPath: string, copyPath: string, fileId: string): Promise<boolean> {
    const [original, copy] = [await disk.sizeOf(originalPath), await disk.sizeOf(copyPath)];
    // Without the copy there is nothing to lose.
    if (original === null || copy === null) return original !== null;
    try {
      return original === copy && (await disk.hash(originalPath)) === (await disk.hash(copyPath));
    } catch (failure) {
      log.warn('user-media.copy.failed', { fileId, message: reasonOf(failure) });
      return false;
    }
  }

  /** Null for a file that the application holds nowhere: its folder would bear the same name in any profile. */
  function todaysPathOf(localPath: string): string | null {
    const folderName = basenameOf(localPath.slice(0, -basenameOf(localPath).length - 1));
    const folder = [folders.copies, folders.pulled].find((path) => basenameOf(path) === folderName);
    return folder ? disk.join(folder, basenameOf(localPath)) : null;
  }

  const writeChecked = createCheckedCopy({
    disk,
    folder: folders.copies,
    hasRoomFor: (bytes) => room(bytes).enough,
    removeQuietly,
    log,
  });

  const keepCopy: MyMediaCopies['keepCopy'] = async ({ fileId }) => {
    const row = media.getItem(fileId);
    if (!row) return { kept: false, reason: 'item-gone' };
    if (holdingOf(row, folders) !== 'original') return { kept: true, row };
    const { localPath: from, contentHash: expectedHash } = row;
    const to = newCopyPath(from ?? '');
    const copied = await writeChecked({ from, to, expectedHash, fileId });
    if (!copied.kept) return copied;
    if (media.getItem(fileId)?.localPath !== from) {
      // The item was given another file, or removed, while this one was copied.
      removeQuietly(to, fileId);
      return keepCopy({ fileId });
    }
    try {
      const kept = media.keepCopy(fileId, to);
      log.event('user-media.copy.kept', { fileId });
      return { kept: true, row: kept };
    } catch (failure) {
      const message = reasonOf(failure);
      removeQuietly(to, fileId);
      log.warn('user-media.copy.failed', { fileId, message });
      return { kept: false, reason: 'write-failed', message };
    }
  };

  return {
    holdingOf: (file) => holdingOf(file, folders),
    room,
    keepCopy,
    async copyForImport(path, hash) {
      const copyPath = newCopyPath(path);
      const copied = await writeChecked({ from: path, to: copyPath, expectedHash: hash, fileId: 'import' });
      return copied.kept ? { kept: true, copyPath, contentHash: copied.hash } : copied;
    },
    discardFile: (copyPath) => void removeQuietly(copyPath, 'import'),
    async dropCopy(file, mayDelete = () => true) {
      const { fileId, localPath, originalPath } = file;
      if (holdingOf(file, folders) !== 'copy') return 'no-copy';
      if (!localPath || !originalPath || !(await holdsTheSame(originalPath, localPath, fileId)))
        return 'original-missing';
      // The item may have been given another file while the two were read.
      if (media.getItem(fileId)?.localPath !== localPath) return 'no-copy';
      media.dropCopy(fileId);
      if (mayDelete()) removeQuietly(localPath, fileId);
      log.event('user-media.copy.dropped', { fileId });
      return 'restored';
    },
    discardItemFile(file) {
      const { fileId, localPath } = file;
      if (!localPath || holdingOf(file, folders) === 'original' || files.isPathHeld(localPath)) return;
      removeQuietly(localPath, fileId);
    },
    async restoreMissingCopies() {
      const isThere = async (path: string) => (await disk.sizeOf(path)) !== null;
      let restored = 0;
      for (const { fileId, localPath, originalPath } of media.getAll()) {
        const todaysPath = localPath && todaysPathOf(localPath);
        if (!todaysPath) continue;
        if (todaysPath !== localPath && (await isThere(todaysPath))) {
          media.moveCopy(fileId, todaysPath);
        } else if (originalPath && !(await isThere(localPath)) && (await isThere(originalPath))) {
          media.dropCopy(fileId);
          restored += 1;
          log.warn('user-media.copy.missing', { fileId });
        }
      }
      return restored;
    },
    sweepStrayCopies() {
      const oldest = media.getAll().at(-1);
      if (!oldest) return 0;
      const sinceMs = (oldest.createdAt ?? 0) * 1000;
      const named = new Set(files.getNamedPaths().map(basenameOf));
      const strays = [...disk.listFiles(folders.copies), ...pulledBefore].filter((path) => {
        const leaf = basenameOf(path);
        const mayBeNamed = disk.writtenMs(path) < sinceMs && !/\.part(ial)?$/.test(leaf);
        return !named.has(leaf) && !madeHere.has(leaf) && !mayBeNamed;
      });
      const count = strays.filter((path) => removeQuietly(path, 'stray')).length;
      if (count > 0) log.event('user-media.copy.swept', { count });
      return count;
    },
  };
}
