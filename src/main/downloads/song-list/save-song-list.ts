/*
 * Builds a CSV of songs, asks where it should go and writes it there. Both savers pass a name and
 * a function that makes the text to one shared path, which turns each ending into an answer:
 * saved, empty, cancelled or failed. The downloaded songs are read afresh from the completed files
 * at each save.
 */
import type { SongListSaveAnswer } from '../../../shared/ipc/downloads';
import { type Log, reasonOf } from '../../../shared/log';
import { isObject, numberOrNull, textOrNull } from '../../../shared/values/json';
import type { FileRepository } from '../../db/files/file-repository';
import { type DownloadedSong, downloadedSongs, downloadsSongListCsv, storeSongListCsv } from './song-list';

export interface SongListPorts {
  readonly files: Pick<FileRepository, 'getCompleted'>;
  showSaveDialog(options: {
    readonly title: string;
    readonly defaultPath: string;
    readonly filters: readonly { readonly name: string; readonly extensions: readonly string[] }[];
  }): Promise<{ readonly canceled: boolean; readonly filePath: string | null }>;
  writeTextFile(path: string, text: string): Promise<void>;
  nowMs(): number;
  readonly log: Log;
}

/** Saves a list of songs where the operator says; none of it fails. */
export function createSongListSaver({ files, showSaveDialog, writeTextFile, nowMs, log }: SongListPorts) {
  const downloaded = () => downloadedSongs(files.getCompleted());

  // `listSongs` returns null when there is nothing to list, and then no dialog opens. It runs
  // inside the try, so that a failure to read the songs is logged and answered like a failed
  // write.
  async function save(stem: string, listSongs: () => string | null): Promise<SongListSaveAnswer> {
    try {
      const text = listSongs();
      if (text === null) return { success: false, empty: true };
      // The day in the suggested name is the UTC day, because `toISOString` gives UTC.
      const { canceled, filePath } = await showSaveDialog({
        title: 'Save Song List',
        defaultPath: `${stem}-${new Date(nowMs()).toISOString().slice(0, 10)}.csv`,
        filters: [{ name: 'CSV', extensions: ['csv'] }],
      });
      if (canceled || !filePath) return { success: false, canceled: true };
      await writeTextFile(filePath, text);
      return { success: true, filePath };
    } catch (failure) {
      const error = reasonOf(failure);
      log.error('downloads.song-list.save-failed', { reason: error });
      return { success: false, error };
    }
  }

  return {
    saveStoreList(rows: unknown, storeName: unknown) {
      // The rows arrive unchecked: anything but an array counts as an empty list, entries that
      // aren't objects are dropped, and fields of the wrong type become blank.
      const songs = Array.isArray(rows) ? rows.filter(isObject) : [];
      const listed = songs.map(({ productId, title, datePublished }) => ({
        productId: textOrNull(productId) ?? '',
        title: textOrNull(title) ?? '',
        datePublished: numberOrNull(datePublished),
      }));
      // "Étoile & Main Store" becomes "toile-main-store". Each run of other characters turns into
      // a single hyphen, so at most one is left to trim at either end. A name with nothing usable
      // leaves an empty stem, and "store" takes its place.
      const stem = (textOrNull(storeName) ?? '')
        .toLowerCase()
        .replace(/[^a-z0-9]+/g, '-')
        .replace(/^-|-$/g, '');
      return save(`${stem || 'store'}-songs`, () =>
        listed.length > 0 ? storeSongListCsv(listed, downloaded()) : null,
      );
    },
    saveDownloadedList: () =>
      save('downloaded-songs', () => {
        const songs: readonly DownloadedSong[] = downloaded();
        return songs.length > 0 ? downloadsSongListCsv(songs) : null;
      }),
  };
}
