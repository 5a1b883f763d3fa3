import { useEffect, useState } from 'react';
import type { DownloadedFile, PlacedFile } from '../../../../shared/files/file-row';
import { isArriving } from '../../../../shared/files/file-status';
import { useShellApi } from '../shell-api';
import { useDownloadQueue } from './download-queue';
import { stageOfFile } from './queue/selectors';

const NO_FILE: PlacedFile = { file: null, isComing: false, hasFailed: false };

/**
 * A file of the library as it stands now, on its way and once it is here; null while nobody knows it yet. It is read again
 * with each `edition`, for changes that the download queue knows nothing of.
 */
export function useFileRow(fileId: string | null, edition = 0): PlacedFile | null {
  const { files } = useShellApi();
  const stage = useDownloadQueue((state) => (fileId ? stageOfFile(state, fileId) : null));
  const [read, setRead] = useState<(PlacedFile & { readonly fileId: string }) | null>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: `stage` and `edition` aren't read, but each change of them means another row
  useEffect(() => {
    if (!fileId) return;
    let isWanted = true;
    const take = (file: DownloadedFile | null, hasFailed: boolean) =>
      isWanted && setRead({ file, isComing: file !== null && isArriving(file), hasFailed, fileId });
    files.getById(fileId).then(
      (file) => take(file, false),
      () => take(null, true),
    );
    return () => {
      isWanted = false;
    };
  }, [files, fileId, stage, edition]);

  if (!fileId) return NO_FILE;
  return read?.fileId === fileId ? read : null;
}
