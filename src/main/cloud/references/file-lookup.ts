import type { FileRepository } from '../../db/files/file-repository';
import type { UserMediaRepository } from '../../db/files/my-media/user-media-repository';
import type { FileLookup } from './file-references';

export interface FileLookupPorts {
  readonly files: Pick<FileRepository, 'getById' | 'getPadByKey'>;
  readonly userMedia: Pick<UserMediaRepository, 'findByContentHash'>;
}

/** For a push, which writes references alone. */
export function createFileLookup({ files, userMedia }: FileLookupPorts): FileLookup {
  return {
    byId: files.getById,
    byStockKey: files.getPadByKey,
    byContentHash: userMedia.findByContentHash,
  };
}

/**
 * For a pull: a file of the operator's own that the disk has lost has to be fetched from the account. Any other is the
 * download manager's to fetch again.
 */
export function createLookupOnDisk(ports: FileLookupPorts, fileExists: (path: string) => boolean): FileLookup {
  return {
    ...createFileLookup(ports),
    byContentHash(hash) {
      const file = ports.userMedia.findByContentHash(hash);
      return file?.localPath && fileExists(file.localPath) ? file : null;
    },
  };
}
