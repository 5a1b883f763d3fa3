import type { UserMediaRelinkReport } from '../../../shared/ipc/user-media';
import { type Log, reasonOf } from '../../../shared/log';
import type { FileRepository } from '../../db/files/file-repository';
import type { UserMediaRepository } from '../../db/files/my-media/user-media-repository';
import type { FilePatch } from '../../db/files/writes/edit-files';
import type { FileRow } from '../../db/schema';
import type { MyMediaCopies } from '../copies/my-media-copies';
import { isMediaKind, RELINK_REFUSALS } from '../formats';
import { type AcceptedFile, inspectFile, type MediaDisk } from './inspect-file';
import type { Posters } from './save-poster';

export interface FindFilePorts {
  readonly media: Pick<
    UserMediaRepository,
    'getItem' | 'findByLocalPath' | 'touchPlaylistsUsing' | 'takeNameOffSlides'
  >;
  readonly files: Pick<FileRepository, 'update'>;
  readonly disk: MediaDisk;
  readonly copies: Pick<MyMediaCopies, 'keepCopy'>;
  readonly removePoster: Posters['removePoster'];
  /** A running service plays what the item holds from now on. */
  takeChanged(fileIds: readonly string[]): void;
  keepsCopies(): boolean;
  readonly log: Log;
}

/**
 * Gives an item the file that the operator has found. One that holds something else than the item did waits for their
 * yes, which is `useDifferent`.
 */
export type Relink = (fileId: string, path: string, useDifferent: boolean) => Promise<UserMediaRelinkReport>;

export function createRelink(ports: FindFilePorts): Relink {
  const { media, files, disk, copies, keepsCopies, log } = ports;

  function refusalOf(item: FileRow, path: string, found: AcceptedFile): string | null {
    const { mediaType } = item;
    if (isMediaKind(mediaType) && mediaType !== found.mediaType) return RELINK_REFUSALS.wrongKind(mediaType);
    const other = media.findByLocalPath(path);
    return other && other.fileId !== item.fileId ? RELINK_REFUSALS.alreadyAnItem : null;
  }

  async function relink(item: FileRow, path: string, useDifferent: boolean): Promise<UserMediaRelinkReport> {
    const { fileId } = item;
    const refused = (error: string): UserMediaRelinkReport => {
      log.warn('user-media.relink.refused', { fileId, reason: error });
      return { status: 'refused', error };
    };
    const found = await inspectFile(disk, path);
    if (typeof found === 'string') return refused(found);
    const refusal = refusalOf(item, path, found);
    if (refusal !== null) return refused(refusal);
    const contentHash = await disk.hash(path);
    const changed = item.contentHash
      ? contentHash !== item.contentHash
      : found.filename !== item.filename || found.fileSize !== item.fileSize;
    if (changed && !useDifferent) return { status: 'different', path };
    const now = media.getItem(fileId);
    if (!now) return refused(RELINK_REFUSALS.gone);

    media.takeNameOffSlides(fileId);
    // A save to the account may have read it, too, and a window taken its poster and its length since.
    const isUntried = changed && now.contentHash !== contentHash;
    files.update(fileId, relinkedRow(now, found, path, contentHash, isUntried));
    if (changed) {
      media.touchPlaylistsUsing(fileId);
      ports.removePoster(item);
    }
    log.event('user-media.relinked', { fileId, changed });
    if (keepsCopies()) await keepFoundCopy(fileId);
    if (changed) ports.takeChanged([fileId]);
    return { status: 'relinked', changed };
  }

  /** The item plays the found file where there can be no copy. */
  async function keepFoundCopy(fileId: string): Promise<void> {
    const copied = await copies.keepCopy({ fileId });
    if (copied.kept || copied.reason === 'item-gone') return;
    log.warn('user-media.copy.failed', { fileId, message: copied.reason });
  }

  return async (fileId, path, useDifferent) => {
    const item = media.getItem(fileId);
    if (!item) return { status: 'refused', error: RELINK_REFUSALS.gone };
    try {
      return await relink(item, path, useDifferent);
    } catch (failure) {
      log.warn('user-media.relink.failed', { fileId, message: reasonOf(failure) });
      return { status: 'refused', error: RELINK_REFUSALS.unreadable };
    }
  };
}

/** Its poster and its length are taken anew when it holds something else. */
function relinkedRow(
  { previewImagePath, localPath }: FileRow,
  found: AcceptedFile,
  path: string,
  contentHash: string,
  changed: boolean,
): FilePatch {
  return {
    ...found,
    localPath: path,
    originalPath: null,
    contentHash,
    // It is the operator's own file now, which nobody may delete with the playlist.
    sourcePlaylistId: null,
    // Earlier versions had each picture as its own.
    ...((changed || previewImagePath === localPath) && { previewImagePath: null }),
    ...(changed && { r2Key: null, playbackFault: null, durationSeconds: null, durationFormatted: null }),
  };
}
