import { useEffect, useState } from 'react';
import type { SongEditorOpening } from '../../../../../../shared/ipc/songs';
import type { SongSlideView } from '../../../../../../shared/playlists/playlist-rows';
import { useShellApi } from '../../../../window/shell-api';

/** The slide's arrangement as it is stored, read anew with each change of it; null until it is known, or while it can't be. */
export function useSongOpening(slideId: string, song: SongSlideView | null): SongEditorOpening | null {
  const { playlists } = useShellApi();
  const [opening, setOpening] = useState<SongEditorOpening | null>(null);
  useEffect(() => {
    if (!song || song.title === null) return;
    let isWanted = true;
    playlists.songEditorOpening(slideId).then(
      (read) => isWanted && setOpening(read),
      () => undefined,
    );
    return () => {
      isWanted = false;
    };
  }, [playlists, slideId, song]);
  return opening;
}
