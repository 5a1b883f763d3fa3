/*
 * Answers, for a row kept as one file, where that file belongs, how large it should be and how
 * large it is. It changes nothing on the disk: callers act on the paths and sizes.
 */
import { basename, dirname, join } from 'node:path';
import { attempt } from '../../../shared/values/attempt';
import { fileNameOf, sanitiseFilename, stockFileName, stockFolderIn } from '../policy/disk-names';
import { expectedCompletedBytes } from '../policy/row-rules';
import type { DownloadPorts } from '../ports';
import type { RowKind } from './row-kind';

/** Every file that isn't a song's pack: one file under the name that the store gives it. */
export function createPlainFiles({ disk, downloadsRoot }: Pick<DownloadPorts, 'disk' | 'downloadsRoot'>): RowKind {
  return {
    isFolder: false,
    pathIn: (folder, file) => join(folder, fileNameOf(file)),
    refreshedPath: (localPath, filename) =>
      join(dirname(localPath), filename ? sanitiseFilename(filename) : basename(localPath)),
    retryPath(row, folder) {
      const isStock = row.accessType === 'stock';
      const fresh = isStock ? stockFileName(row.filename ?? row.fileId, row.extension) : fileNameOf(row);
      // A row that had a path keeps its base name, so a numbered `Loop (2).mov` stays that; a
      // stock row goes to the stock folder, whatever `folder` says.
      return join(isStock ? stockFolderIn(downloadsRoot) : folder, row.localPath ? basename(row.localPath) : fresh);
    },
    bytesNeeded: (bytes) => bytes,
    bytesExpected: expectedCompletedBytes,
    bytesOnDisk: ({ localPath }) => (localPath ? attempt(() => disk.size(localPath), null) : null),
    deletedWith: () => [],
  };
}
