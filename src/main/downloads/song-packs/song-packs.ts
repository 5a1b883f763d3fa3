import { join } from 'node:path';
import { selectSongPacks, songFilesToDownload, songPackKindOf } from '../../../shared/files/song-packs';
import type { StoreFile } from '../../../shared/ipc/catalogue';
import { textOrNull } from '../../../shared/values/json';
import type { FileRow } from '../../db/schema';
import type { RowKind } from '../held/row-kind';
import { sanitiseFilename } from '../policy/disk-names';
import type { DownloadPorts, QueueItem } from '../ports';

/** Songs come as packs: each is a row whose path is the folder that it is unpacked to. */
export interface SongPacks {
  readonly kind: RowKind;
  /** What a download of the item takes of its files. */
  filesToQueue(item: QueueItem, listed: readonly StoreFile[]): readonly StoreFile[];
  /** Where a song's Full mix goes; null while its package isn't here. */
  extrasTarget(item: QueueItem, extras: StoreFile): ExtrasTarget | null;
}

export interface ExtrasTarget {
  readonly localPath: string;
  /** Whether such a row is fetched though it is here. */
  refetch(row: FileRow): boolean;
}

export function createSongPacks({
  files,
  songPackages,
  log,
}: Pick<DownloadPorts, 'files' | 'songPackages' | 'log'>): SongPacks {
  /** Where a song's Full mix goes: into its package, once that is here. */
  function stemsFolderOf(productId: string, variantId: string | null): string | null {
    const song = files.getByVariant(productId, variantId).find((row) => isStandard(row) && row.status === 'completed');
    return song?.localPath ? songPackages.stemsFolderIn(song.localPath) : null;
  }

  const kind: RowKind = {
    isFolder: true,
    pathIn: (folder, { id }) => join(folder, sanitiseFilename(id)),
    refreshedPath: (localPath) => localPath,
    retryPath(row, folder) {
      const stems = isFullPack(row) ? (row.localPath ?? stemsFolderOf(row.productId, row.variantId)) : null;
      return stems ?? join(folder, sanitiseFilename(row.fileId));
    },
    // The pack and what it is unpacked to are on the disk together.
    bytesNeeded: (bytes) => 2 * bytes,
    bytesExpected: () => null,
    bytesOnDisk: () => null,
    deletedWith(row) {
      const stems = isStandard(row) && row.localPath ? songPackages.stemsFolderIn(row.localPath) : null;
      return stems
        ? files.getByVariant(row.productId, row.variantId).filter(({ localPath }) => localPath === stems)
        : [];
    },
  };

  return {
    kind,
    filesToQueue({ productId }, listed) {
      for (const { id } of selectSongPacks(listed).strays) {
        log.event('downloads.queue.pack-stray', { productId, fileId: textOrNull(id) });
      }
      return songFilesToDownload(listed);
    },
    extrasTarget({ productId, variantId }, { filename }) {
      const localPath = songPackKindOf(filename) === 'full' ? stemsFolderOf(productId, variantId) : null;
      return localPath === null ? null : { localPath, refetch: (row) => isFullPack(row) && row.status === 'completed' };
    },
  };
}

const isStandard = ({ filename }: FileRow) => songPackKindOf(filename) === 'standard';

/** The pack of a song's Full mix. */
export const isFullPack = ({ filename }: FileRow): boolean => songPackKindOf(filename) === 'full';
