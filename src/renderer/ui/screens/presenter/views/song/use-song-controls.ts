import { useMemo } from 'react';
import { type SongControlsView, songControlsView } from '../../facts/song-controls';
import { usePlaybackStore } from '../../state/playback-context';

/** What can be changed of the song on air; null without one that this computer can play. */
export function useSongControls(): SongControlsView | null {
  const currentSlide = usePlaybackStore((state) => state.currentSlide);
  const songLive = usePlaybackStore((state) => state.songLive);
  const songCapo = usePlaybackStore((state) => state.songCapo);
  const keyOffset = usePlaybackStore((state) => state.keyOffset);
  const heard = usePlaybackStore((state) => state.songMix?.heard ?? null);
  return useMemo(
    () => songControlsView({ currentSlide, songLive, songCapo, keyOffset, heard }),
    [currentSlide, songLive, songCapo, keyOffset, heard],
  );
}
