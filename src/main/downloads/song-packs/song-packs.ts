import { join } from 'node:path';
import { SONG_PACKAGE_COPY } from '../../../shared/customer-copy/songs';
import { selectSongPacks, songFilesToDownload, songPackKindOf } from '../../../shared/files/song-packs';
import type { Log } from '../../../shared/log';
import { textOrNull } from '../../../shared/values/json';
import type { FileRepository } from '../../db/files/file-repository';
import type { FileRow } from '../../db/schema';
import type { RowKind, SongPackDownloads, SongPackSteps } from '../parts';
import { sanitiseFilename, tempPathFor } from '../policy/disk-names';
import { DownloadError } from '../policy/download-error';

export interface SongPackPorts {
  readonly files: Pick<FileRepository, 'getByVariant'>;
  readonly packages: SongPackages;
  readonly log: Log;
}

/** Where delivered packs become playable songs. */
export interface SongPackages {
  landStandard(zipPath: string, folder: string): Promise<{ readonly bytes: number }>;
  landFull(zipPath: string, stemsFolder: string): Promise<{ readonly bytes: number }>;
  stemsFolderIn(packageFolder: string): string;
  /** Why the store's pack itself is at fault; null for any other failure. */
  refusalOf(failure: unknown): { readonly kind: string; readonly detail: string } | null;
}

/** The network fills the progress up to here. */
const UNPACKING_PERCENT = 95;

/** Songs come as packs: each is a row whose path is the folder that it is unpacked to. */
export function createSongPacks({ files, packages, log }: SongPackPorts, steps: SongPackSteps): SongPackDownloads {
  /** Where a song's Full mix goes: into its package, once that is here. */
  function stemsFolderOf(productId: string, variantId: string | null): string | null {
    const song = files.getByVariant(productId, variantId).find((row) => isStandard(row) && row.status === 'completed');
    return song?.localPath ? packages.stemsFolderIn(song.localPath) : null;
  }

  async function land(row: FileRow, zip: string, folder: string): Promise<number> {
    try {
      return (await (isFull(row) ? packages.landFull : packages.landStandard)(zip, folder)).bytes;
    } catch (failure) {
      const refusal = packages.refusalOf(failure);
      if (!refusal) throw failure;
      const { kind, detail } = refusal;
      log.event('downloads.song-pack.refused', { fileId: row.fileId, kind, detail });
      throw new DownloadError(SONG_PACKAGE_COPY.refused, null, { final: true });
    }
  }

  const kind: RowKind = {
    isFolder: true,
    pathIn: (folder, { id }) => join(folder, sanitiseFilename(id)),
    refreshedPath: (localPath) => localPath,
    retryPath(row, folder) {
      const stems = isFull(row) ? (row.localPath ?? stemsFolderOf(row.productId, row.variantId)) : null;
      return stems ?? join(folder, sanitiseFilename(row.fileId));
    },
    // The pack and what it is unpacked to are on the disk together.
    bytesNeeded: (bytes) => 2 * bytes,
    bytesExpected: () => null,
    bytesOnDisk: () => null,
    async start(row, url) {
      const folder = row.localPath ?? '';
      const zip = tempPathFor(folder);
      const wasHere = steps.exists(folder);
      const served = await steps.transfer(row, url, zip);
      try {
        steps.verifyOnDiskSize(zip, served.totalBytes);
        steps.emitProgress(row, served.totalBytes, served.totalBytes, UNPACKING_PERCENT, 'unpacking');
        const bytes = await land(row, zip, folder);
        steps.complete(row.fileId, bytes, served, steps.retireKeptCopy(row.fileId, folder) || wasHere);
      } finally {
        steps.deleteIfExists(zip);
      }
    },
    deletedWith(row) {
      const stems = isStandard(row) && row.localPath ? packages.stemsFolderIn(row.localPath) : null;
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
      return localPath === null ? null : { localPath, refetch: (row) => isFull(row) && row.status === 'completed' };
    },
  };
}

const isStandard = ({ filename }: FileRow) => songPackKindOf(filename) === 'standard';
const isFull = ({ filename }: FileRow) => songPackKindOf(filename) === 'full';
