import { useEffect, useState } from 'react';
import type { SongArrangements } from '../../../../shared/ipc/songs';
import { useShellApi } from '../../window/shell-api';
import { followArrangements } from '../../window/songs/song-arrangements';

/** The saved arrangements of a song, by its package's file. Null until they are read, and for what is no multitrack song. */
export const useSongArrangements = (fileId: string): SongArrangements | null => useReadArrangements(fileId) ?? null;

/** The same, and undefined until they are read. */
export function useReadArrangements(fileId: string): SongArrangements | null | undefined {
  const api = useShellApi();
  const [read, setRead] = useState<{ readonly fileId: string; readonly song: SongArrangements | null } | null>(null);
  useEffect(() => followArrangements(api, fileId, (song) => setRead({ fileId, song })), [api, fileId]);
  return read?.fileId === fileId ? read.song : undefined;
}
