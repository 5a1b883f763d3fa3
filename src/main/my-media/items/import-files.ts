/*
 * Brings the operator's files in by path and answers a report of rows and refusals. `take`
 * inspects and hashes a file before it asks the repository, since both the content and the path
 * decide whether an item is there already. A known item is answered, relinked where its hash
 * differs, or left as it is while a second one is added. Refusals travel as strings beside rows,
 * and the returned function sorts the two. Copying takes time, so the path is looked up again
 * before the new row is added.
 */
import { MY_MEDIA_REFUSAL } from '../../../shared/customer-copy/files';
import type { DownloadedFile } from '../../../shared/files/file-row';
import type { UserMediaImportReport } from '../../../shared/ipc/user-media';
import { type Log, reasonOf } from '../../../shared/log';
import { nonEmptyString } from '../../../shared/values/json';
import type { FileRepository } from '../../db/files/file-repository';
import type { UserMediaRepository } from '../../db/files/my-media/user-media-repository';
import type { FileRow } from '../../db/schema';
import type { CopyRefusal } from '../copies/checked-copy';
import type { MyMediaCopies } from '../copies/my-media-copies';
import type { ChangedFiles } from './changed-files';
import type { Relink } from './find-file';
import { inspectFile, type MediaDisk } from './inspect-file';

export interface ImportPorts {
  readonly media: Pick<UserMediaRepository, 'add' | 'findByLocalPath' | 'findByContentHash'>;
  readonly files: Pick<FileRepository, 'getById' | 'update'>;
  /** The row as it leaves for a window. */
  projectRow(row: FileRow): DownloadedFile;
  readonly disk: MediaDisk;
  readonly copies: Pick<MyMediaCopies, 'copyForImport' | 'discardFile' | 'holdingOf'>;
  /** Asked for each file: the operator may change it meanwhile. */
  keepsCopies(): boolean;
  readonly relink: Relink;
  readonly awaitCopied: ChangedFiles['awaitCopied'];
  readonly isAwaited: ChangedFiles['isAwaited'];
  readonly log: Log;
}

export type RegisterFiles = (paths: readonly unknown[]) => Promise<Omit<UserMediaImportReport, 'canceled'>>;

/**
 * Takes files into My Media, one after the other. One that is there already is answered, and read anew where the item holds
 * something else, unless the application may have the only copy of that: then both are items.
 */
export function createFileImport(ports: ImportPorts): RegisterFiles {
  const { media, files, disk, copies, keepsCopies, relink, log } = ports;

  // A string is the refusal of the relink. After a relink the row is read again by its id, as
  // `held` dates from before it.
  async function heldNow(held: FileRow, contentHash: string, path: string): Promise<FileRow | string> {
    if (held.contentHash === contentHash) return held;
    const report = await relink(held.fileId, path, true);
    if (report.status === 'refused') return report.error;
    return files.getById(held.fileId) ?? held;
  }

  /** A camera whose card was emptied gives its next photos the names of those that we keep. */
  async function keepsAnother(held: FileRow, contentHash: string): Promise<boolean> {
    if (held.contentHash === contentHash || copies.holdingOf(held) === 'original') return false;
    // Half a sound plays, too.
    if (held.playbackFault || ports.isAwaited(held.fileId)) return false;
    // What the kept file holds today counts, not the hash in its row: if it has the new contents
    // already, or can't be read, there is nothing else to preserve and `take` goes on to
    // `heldNow`.
    const keptHash = await disk.hash(held.localPath ?? '').catch(() => null);
    return keptHash !== null && keptHash !== contentHash;
  }

  async function take(path: string): Promise<FileRow | string> {
    const found = await inspectFile(disk, path).catch(() => MY_MEDIA_REFUSAL.unreadable);
    if (typeof found === 'string') return found;
    const contentHash = await disk.hash(path).catch(() => null);
    if (contentHash === null) return MY_MEDIA_REFUSAL.unreadable;
    const same = media.findByContentHash(contentHash);
    // Two items may share one original path once a name was used again; the match by content then
    // picks the right one. Equal bytes from another path don't count as the same item by
    // themselves.
    const held = same?.originalPath === path ? same : media.findByLocalPath(path);
    if (held && !(await keepsAnother(held, contentHash))) return heldNow(held, contentHash, path);
    const copy = keepsCopies() ? await copies.copyForImport(path, contentHash) : null;
    // A failed copy refuses the file; it isn't added to play from its original instead.
    if (copy && !copy.kept) return copyRefusalText(copy);

    const sameMeanwhile = media.findByLocalPath(path);
    // Another import may have added this path during the awaits above. The row in `held` is
    // exempt, because `keepsAnother` has just decided that a second item may stand beside it.
    if (sameMeanwhile && sameMeanwhile.fileId !== held?.fileId) {
      if (copy) copies.discardFile(copy.copyPath);
      return sameMeanwhile;
    }
    // With a copy, the hash comes from the copy's own result, so the row describes the bytes that
    // it plays.
    const place = copy
      ? { localPath: copy.copyPath, originalPath: path, contentHash: copy.contentHash }
      : { localPath: path, contentHash };
    try {
      return media.add({ ...found, ...place });
    } catch (failure) {
      // Without a row nothing would refer to the copy, so it goes before the failure is passed on
      // to the loop.
      if (copy) copies.discardFile(copy.copyPath);
      throw failure;
    }
  }

  return async (paths) => {
    const registered: FileRow[] = [];
    const errors: { path: string; error: string }[] = [];
    // Other values are dropped without an error, yet count in the logged total: of `['/a.jpg', 7]`
    // one is tried and the total is 2.
    for (const path of paths.filter(nonEmptyString)) {
      try {
        const taken = await take(path);
        if (typeof taken === 'string') errors.push({ path, error: taken });
        else {
          registered.push(taken);
          ports.awaitCopied(taken.fileId, path);
        }
      } catch (failure) {
        errors.push({ path, error: reasonOf(failure) });
      }
    }
    if (errors.length > 0) log.warn('user-media.import.rejected', { count: errors.length, total: paths.length });
    log.event('user-media.import.completed', { registered: registered.length, errors: errors.length });
    return { registered: registered.map(ports.projectRow), errors };
  };
}

function copyRefusalText({ reason, message }: CopyRefusal): string {
  switch (reason) {
    case 'item-gone':
    case 'original-missing':
      return 'File not found';
    case 'no-room':
      return 'Not enough space on this computer to keep a copy';
    case 'copy-mismatch':
      return 'The copy did not match the original';
    case 'write-failed':
      return `Could not keep a copy${message ? `: ${message}` : ''}`;
  }
}
