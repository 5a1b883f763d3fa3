import { type Log, reasonOf } from '../../../shared/log';
import type { UserMediaRepository } from '../../db/files/my-media/user-media-repository';
import type { MyMediaCopies } from '../copies/my-media-copies';
import type { SizeOf } from '../file-sizes';
import type { Relink } from './find-file';

export interface ChangedFilePorts {
  readonly media: Pick<UserMediaRepository, 'getItem'>;
  readonly copies: Pick<MyMediaCopies, 'holdingOf'>;
  readonly sizeOf: SizeOf;
  readonly relink: Relink;
  /** The same for a file that plays where it lies, and goes on doing so: of a copy, the next change wouldn't be seen. */
  readonly relinkInPlace: Relink;
  wait(ms: number): Promise<void>;
  /** Nobody has asked for it: the windows show the file as it was. */
  tellChanged(fileId: string): void;
  readonly log: Log;
}

/** Reads files anew that hold something else than their items tell, as far as sizes do: to ask for those costs nothing. */
export interface ChangedFiles {
  /** For files that play where they lie: the operator may have exported others over them. */
  lookAgain(fileIds: readonly string[]): void;
  /** For one that has just been brought in, maybe while it was still being copied: until it stands still. */
  awaitCopied(fileId: string, path: string): void;
  /** Whether it may have been brought in half. */
  isAwaited(fileId: string): boolean;
}

const LOOK_AGAIN_MS = 2000;

export function createChangedFiles({ media, copies, sizeOf, log, ...ports }: ChangedFilePorts): ChangedFiles {
  const toLookAt = new Set<string>();
  const awaited = new Set<string>();

  async function readAnew(relink: Relink, fileId: string, path: string, size: number | null): Promise<void> {
    const item = media.getItem(fileId);
    if (size === null || !item || item.fileSize === size) return;
    const report = await relink(fileId, path, true);
    if (report.status === 'relinked' && report.changed) ports.tellChanged(fileId);
  }

  async function readReplaced(fileId: string): Promise<void> {
    const item = media.getItem(fileId);
    if (item?.localPath && copies.holdingOf(item) === 'original')
      await readAnew(ports.relinkInPlace, fileId, item.localPath, await sizeOf(item.localPath));
  }

  async function readCopied(fileId: string, path: string): Promise<void> {
    let before: number | null;
    let size = media.getItem(fileId)?.fileSize ?? null;
    do {
      before = size;
      await ports.wait(LOOK_AGAIN_MS);
      size = await sizeOf(path);
    } while (size !== null && size !== before);
    await readAnew(ports.relink, fileId, path, size);
  }

  /** Nobody waits for it, and the item plays on as it is. */
  async function unasked(fileId: string, read: () => Promise<void>): Promise<void> {
    try {
      await read();
    } catch (failure) {
      log.warn('user-media.relink.failed', { fileId, message: reasonOf(failure) });
    }
  }

  /** One after the other: the service on air reads from the same disks. */
  async function lookAtAll(): Promise<void> {
    for (const fileId of toLookAt) {
      await unasked(fileId, () => readReplaced(fileId));
      toLookAt.delete(fileId);
    }
  }

  return {
    lookAgain(fileIds) {
      const isLooking = toLookAt.size > 0;
      for (const fileId of fileIds) toLookAt.add(fileId);
      if (!isLooking) void lookAtAll();
    },
    awaitCopied(fileId, path) {
      awaited.add(fileId);
      void unasked(fileId, () => readCopied(fileId, path)).finally(() => awaited.delete(fileId));
    },
    isAwaited: (fileId) => awaited.has(fileId),
  };
}
