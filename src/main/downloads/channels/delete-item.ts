import { type Log, reasonOf } from '../../../shared/log';
import type { FileRepository } from '../../db/files/file-repository';
import type { FileRow } from '../../db/schema';
import { inTurns } from '../../utils/in-turns';

/** The saved arrangements of songs, which go with the last download of their song. */
export interface ItemSongs {
  /** The song that a download holds; null for any other file. */
  songOf(fileId: string): string | null;
  /** Whether any download still provides the song. */
  holdsSong(songId: string): boolean;
  deleteArrangements(songId: string): void;
}

export interface DeletePorts {
  readonly files: Pick<FileRepository, 'getById'>;
  deleteDownload(fileId: string): { readonly success: boolean };
  readonly songs: ItemSongs;
  readonly log: Log;
}

export function deleteDownloadFile(fileId: string, { files, deleteDownload, log }: DeletePorts): boolean {
  const row = files.getById(fileId);
  if (!deleteDownload(fileId).success) return false;
  if (row) log.event('downloads.removed.file', { fileId, productId: row.productId, access: accessOf(row) });
  return true;
}

/** Deletes all files of an item; answers whether every one could be. A song whose package stays keeps its arrangements. */
export async function deleteDownloadItem(fileIds: readonly string[], ports: DeletePorts): Promise<boolean> {
  const { files, songs, log } = ports;
  const rows = fileIds.flatMap((fileId) => files.getById(fileId) ?? []);
  // A package tells its song only while it is here.
  const removed = await inTurns(rows, ({ fileId }) => ({ songId: songOf(fileId), isRefused: !remove(fileId) }));
  const refused = removed.filter(({ isRefused }) => isRefused);
  const kept = new Set(refused.map(({ songId }) => songId));
  for (const songId of new Set(removed.map((file) => file.songId))) {
    if (songId !== null && !kept.has(songId)) deleteArrangements(songId);
  }
  if (rows[0]) {
    const access = [...new Set(rows.map(accessOf))].sort().join(',');
    const counts = { files: rows.length - refused.length, refused: refused.length };
    log.event('downloads.removed', { productId: rows[0].productId, ...counts, access });
  }
  return refused.length === 0;

  function songOf(fileId: string): string | null {
    try {
      return songs.songOf(fileId);
    } catch (failure) {
      log.warn('downloads.removed.song-unread', { fileId, reason: reasonOf(failure) });
      return null;
    }
  }

  function remove(fileId: string): boolean {
    try {
      return ports.deleteDownload(fileId).success;
    } catch (failure) {
      log.warn('downloads.removed.file-refused', { fileId, reason: reasonOf(failure) });
      return false;
    }
  }

  function deleteArrangements(songId: string): void {
    try {
      if (!songs.holdsSong(songId)) songs.deleteArrangements(songId);
    } catch (failure) {
      log.warn('downloads.removed.arrangements-kept', { songId, reason: reasonOf(failure) });
    }
  }
}

const accessOf = ({ accessType }: FileRow): string => accessType ?? 'unknown';
