import { type Log, reasonOf } from '../../../shared/log';

/** Why there is no copy. */
export type CopyRefusal = {
  readonly kept: false;
  /** The file isn't in My Media any more; it can't be reached; the copy holds other bytes than the file. */
  readonly reason: 'item-gone' | 'original-missing' | 'no-room' | 'copy-mismatch' | 'write-failed';
  /** The system's words, where it said any. */
  readonly message?: string;
};

export interface CopyDisk {
  sizeOf(path: string): Promise<number | null>;
  ensureDir(dir: string): void;
  copyFile(from: string, to: string): Promise<void>;
  /** SHA-256, in lower-case hexadecimal. */
  hash(path: string): Promise<string>;
  rename(from: string, to: string): void;
  /** Whether or not it is there. */
  removeFile(path: string): void;
  /** The full paths of the files directly in the folder. */
  listFiles(dir: string): readonly string[];
  /** When the file was written; 0 for one that has gone. */
  writtenMs(path: string): number;
  join(dir: string, leaf: string): string;
}

export interface CheckedCopyPorts {
  readonly disk: CopyDisk;
  /** Where copies are put. */
  readonly folder: string;
  hasRoomFor(bytes: number): boolean;
  /** Answers whether the file is gone. */
  removeQuietly(path: string, fileId: string): boolean;
  readonly log: Log;
}

export interface CopyTask {
  readonly from: string | null;
  readonly to: string;
  /** Null where nobody has told what the file holds. */
  readonly expectedHash: string | null;
  readonly fileId: string;
}

export type CheckedCopy = (task: CopyTask) => Promise<CopyRefusal | { readonly kept: true; readonly hash: string }>;

/** Copies a file in such a way that the copy's name never stands for anything but the whole, right file. */
export function createCheckedCopy({ disk, folder, log, ...ports }: CheckedCopyPorts): CheckedCopy {
  return async ({ from, to, expectedHash, fileId }) => {
    const bytes = from ? await disk.sizeOf(from) : null;
    if (!from || bytes === null) return { kept: false, reason: 'original-missing' };
    if (!ports.hasRoomFor(bytes)) {
      log.warn('user-media.copy.no-room', { fileId, bytes });
      return { kept: false, reason: 'no-room' };
    }
    const partial = `${to}.partial`;
    try {
      disk.ensureDir(folder);
      await disk.copyFile(from, partial);
      const hash = await disk.hash(partial);
      // The operator may have edited their file since it was brought in: then the copy is right as it is.
      if (hash !== expectedHash && hash !== (await disk.hash(from))) {
        ports.removeQuietly(partial, fileId);
        log.warn('user-media.copy.mismatch', { fileId });
        return { kept: false, reason: 'copy-mismatch' };
      }
      disk.rename(partial, to);
      return { kept: true, hash };
    } catch (failure) {
      const message = reasonOf(failure);
      ports.removeQuietly(partial, fileId);
      log.warn('user-media.copy.failed', { fileId, message });
      return { kept: false, reason: 'write-failed', message };
    }
  };
}
