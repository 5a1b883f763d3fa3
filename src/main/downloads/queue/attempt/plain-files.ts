/*
 * Answers for a single-file row where it belongs, how much room it takes and how it is fetched;
 * the fetching itself is handed in from outside.
 */
import { basename, dirname, join } from 'node:path';
import { attempt } from '../../../../shared/values/attempt';
import type { FileRow } from '../../../db/schema';
import type { RowKind } from '../../parts';
import { fileNameOf, sanitiseFilename, stockFileName } from '../../policy/disk-names';
import { expectedCompletedBytes } from '../../policy/row-rules';
import type { DownloadDisk } from '../../ports';

export interface PlainFilePorts {
  readonly disk: DownloadDisk;
  readonly stockFolder: string;
  fetch(row: FileRow, url: string): Promise<void>;
}

/** Every file that isn't a song's pack: one file under the name that the store gives it. */
export function createPlainFiles({ disk, stockFolder, fetch }: PlainFilePorts): RowKind {
  return {
    isFolder: false,
    pathIn: (folder, file) => join(folder, fileNameOf(file)),
    refreshedPath: (localPath, filename) =>
      join(dirname(localPath), filename ? sanitiseFilename(filename) : basename(localPath)),
    // A name the row already has wins over a fresh one, but the folder is chosen anew: a stock row
    // with localPath /a/b.mp3 goes to b.mp3 in stockFolder.
    retryPath(row, folder) {
      const isStock = row.accessType === 'stock';
      const fresh = isStock ? stockFileName(row.filename ?? row.fileId, row.extension) : fileNameOf(row);
      return join(isStock ? stockFolder : folder, row.localPath ? basename(row.localPath) : fresh);
    },
    bytesNeeded: (bytes) => bytes,
    bytesExpected: expectedCompletedBytes,
    // Gives null both for a row without a path and for a file whose size can't be read, so 0 means
    // a file that is really empty.
    bytesOnDisk: ({ localPath }) => (localPath ? attempt(() => disk.size(localPath), null) : null),
    start: fetch,
    deletedWith: () => [],
  };
}
