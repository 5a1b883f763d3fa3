import { createPortal } from 'react-dom';
import { useShellStore } from '../../../../window/shell-store';
import { usePlaybackStore } from '../../state/playback-context';
import { OnAirSongBar } from '../song/on-air-song-bar';
import { MiniPlayer } from './mini-player';

/** At the window's foot off the presenter, and in any surface that lies over the whole window. */
export function MiniPlayerSlot({ onView }: { readonly onView: boolean }) {
  const host = useShellStore((state) => state.miniPlayerHost);
  const slideId = usePlaybackStore((state) => state.songOnAir?.slideId);
  if (!host) return !onView && <MiniPlayer />;
  return createPortal(
    <>
      {host.songOnAir && slideId && <OnAirSongBar slideId={slideId} />}
      <MiniPlayer leaveHost={host.leave} />
    </>,
    host.element,
  );
}
