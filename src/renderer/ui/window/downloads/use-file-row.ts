import { useEffect, useState } from 'react';
import type { DownloadedFile } from '../../../../shared/files/file-row';
import { useShellApi } from '../shell-api';
import { useDownloadQueue } from './download-queue';
import { lastCompletionOfFiles } from './queue/selectors';

export interface FileRow {
  /** Null when it has gone, or none was asked for. */
  readonly file: DownloadedFile | null;
  readonly hasFailed: boolean;
}

const NO_FILE: FileRow = { file: null, hasFailed: false };

/** A file of the library as it stands now, read anew when its download lands; null while nobody knows it yet. */
export function useFileRow(fileId: string | null): FileRow | null {
  const { files } = useShellApi();
  const landed = useDownloadQueue((state) => (fileId ? lastCompletionOfFiles(state, [fileId]) : 0));
  const [read, setRead] = useState<(FileRow & { readonly fileId: string }) | null>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: `landed` isn't read, but each change of it means another row
  useEffect(() => {
    if (!fileId) return;
    let isWanted = true;
    const take = (row: FileRow) => isWanted && setRead({ ...row, fileId });
    files.getById(fileId).then(
      (file) => take({ file, hasFailed: false }),
      () => take({ file: null, hasFailed: true }),
    );
    return () => {
      isWanted = false;
    };
  }, [files, fileId, landed]);

  if (!fileId) return NO_FILE;
  return read?.fileId === fileId ? read : null;
}
