import type { SongArrangements } from '../../../../shared/ipc/songs';
import type { Unsubscribe } from '../../../../shared/ipc/surfaces';
import type { ShellApi } from '../shell-api';
import { latest } from '../tools/latest';

/**
 * Reads a song's saved arrangements, and again with each change of them. `fileId` is its package's; null is told of a download
 * that isn't a multitrack song here. What can't be read leaves what was told before.
 */
export function followArrangements(
  { songs, on }: Pick<ShellApi, 'songs' | 'on'>,
  fileId: string,
  take: (arrangements: SongArrangements | null) => void,
): Unsubscribe {
  const ask = latest();
  let ownSongId: string | null = null;

  function read(): void {
    const isOpen = ask();
    songs.arrangements(fileId).then(
      (arrangements) => {
        if (!isOpen()) return;
        ownSongId = arrangements?.songId ?? null;
        take(arrangements);
      },
      () => undefined,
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
