/*
 * Draws the song bar only while the given slide is the current one, so it goes as soon as another
 * slide takes its place. Strip, time and pads are read from the playback store, and presses go
 * back to it as actions.
 */
import { ContinueButton, SongBar } from '../../../../kit/strip/song-bar';
import { usePlayback, usePlaybackStore } from '../../state/playback-context';
import { selectPadHolds } from '../../state/selectors';
import { useSongPads } from './song-strip';
import { useOnAirStrip } from './use-on-air-strip';

/** The song that plays, under the Song Editor that is open on it. */
export function OnAirSongBar({ slideId }: { readonly slideId: string }) {
  const isOnAir = usePlaybackStore((state) => state.currentSlide?.id === slideId);
  return isOnAir && <Bar key={slideId} />;
}

function Bar() {
  const { tapSongStrip, next } = usePlayback();
  const view = useOnAirStrip();
  // Rounded down inside the selector, so 12.1 and 12.9 both give 12 and cause no new drawing.
  const elapsedSec = usePlaybackStore((state) => Math.floor(state.elapsedSec));
  const totalSec = usePlaybackStore((state) => state.snapshot?.slideDurationSec ?? 0);
  const padHolds = usePlaybackStore(selectPadHolds);
  const pads = useSongPads();
  if (!view) return null;
  return (
    <SongBar
      view={view}
      {...{ elapsedSec, totalSec, ...pads }}
      onTapItem={tapSongStrip}
      buttons={padHolds && <ContinueButton onContinue={next} />}
    />
  );
}
