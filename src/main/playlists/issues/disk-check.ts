import { isUserMedia } from '../../../shared/files/access-type';
import { MISSING_FROM_DISK_REASON } from '../../../shared/files/file-status';
import { songPackKindOf } from '../../../shared/files/song-packs';
import type { Log } from '../../../shared/log';
import type { FileRepository } from '../../db/files/file-repository';
import type { FileToCheck } from '../../db/files/reads/files-to-check';

/** The files of one check, each as the disk shows it: what has gone from there is marked, what has come back is mended. */
export interface DiskCheck {
  /** Whether it is there to be played. Asks the disk once for each path. */
  isOnDisk(file: PlacedFile): boolean;
  /** Null for a file without a row. */
  fileOf(fileId: string | null): FileToCheck | null;
}

type PlacedFile = Pick<FileToCheck, 'localPath' | 'filename'>;

export interface DiskCheckPorts {
  readonly files: Pick<FileRepository, 'getFilesToCheck' | 'updateStatus'>;
  readonly fileExists: (path: string) => boolean;
  /** Whether the folder of a song's package holds a song that can be played: a damaged one is there, too. */
  readonly holdsSong: (folder: string) => boolean;
  /** The operator may have exported files of their own over the old ones. */
  readonly lookAgain: (fileIds: readonly string[]) => void;
  readonly log: Log;
}

/** Called inside the transaction of the check. */
export function checkFiles(
  { files, fileExists, holdsSong, lookAgain, log }: DiskCheckPorts,
  fileIds: readonly (string | null)[],
): DiskCheck {
  const asked = new Map<string, boolean>();
  const isOnDisk = ({ localPath, filename }: PlacedFile) => {
    if (!localPath) return false;
    const isThere = songPackKindOf(filename) === 'standard' ? holdsSong : fileExists;
    const known = asked.get(localPath) ?? isThere(localPath);
    asked.set(localPath, known);
    return known;
  };

  /** Only what a check has marked is mended: a download that failed otherwise may have left half a file. */
  function asOnDisk(file: FileToCheck): FileToCheck {
    const { fileId, status, errorMessage, localPath, accessType } = file;
    if (!localPath) return file;
    if (status === 'failed' && errorMessage === MISSING_FROM_DISK_REASON && isOnDisk(file)) {
      files.updateStatus(fileId, 'completed', { errorMessage: null });
      log.event('playlists.file.healed-on-disk', { fileId });
      return { ...file, status: 'completed', errorMessage: null };
    }
    // A completed file would never be fetched again. The operator's own isn't fetched, and its drive may only be unplugged.
    if (status === 'completed' && !isUserMedia(accessType) && !isOnDisk(file)) {
      files.updateStatus(fileId, 'failed', { errorMessage: MISSING_FROM_DISK_REASON });
      return { ...file, status: 'failed', errorMessage: MISSING_FROM_DISK_REASON };
    }
    return file;
  }

  const named = files.getFilesToCheck([...new Set(fileIds.filter((fileId) => fileId !== null))]);
  lookAgain([...named.values()].flatMap(({ fileId, accessType }) => (isUserMedia(accessType) ? [fileId] : [])));
  const checked = new Map([...named].map(([fileId, file]) => [fileId, asOnDisk(file)]));
  return { isOnDisk, fileOf: (fileId) => checked.get(fileId ?? '') ?? null };
}
