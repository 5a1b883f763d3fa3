import type { SongArrangements } from '../../../../shared/ipc/songs';
import type { Unsubscribe } from '../../../../shared/ipc/surfaces';
import type { ShellApi } from '../shell-api';
import { latest } from '../tools/latest';

/**
 * Reads a song's saved arrangements, and again with each change of them. `fileId` is its package's; null is told of a download
 * that isn't a multitrack song here, or can't be read. What can't be read again leaves what was told before.
 */
export function followArrangements(
  { songs, on }: Pick<ShellApi, 'songs' | 'on'>,
  fileId: string,
  take: (arrangements: SongArrangements | null) => void,
): Unsubscribe {
  const ask = latest();
  let ownSongId: string | null = null;
  let hasTold = false;

  function read(): void {
    const isOpen = ask();
    songs.arrangements(fileId).then(
      (arrangements) => {
        if (!isOpen()) return;
        ownSongId = arrangements?.songId ?? null;
        hasTold = true;
        take(arrangements);
      },
      () => isOpen() && !hasTold && take(null),
    );
  }

  const unfollow = on('songs:arrangements-changed', ({ songId }) => {
    if (ownSongId === null || songId === ownSongId) read();
  });
  read();
  return () => {
    ask.close();
    unfollow();
  };
}
