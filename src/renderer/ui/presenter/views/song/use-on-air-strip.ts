import { useEffect, useMemo, useState } from 'react';
import { type SongStripView, songStripOf } from '../../../../../shared/songs/strip/drawn/song-strip';
import { absoluteMediaTimeOf } from '../../../../../shared/timing/media-time';
import { stripSourceOf } from '../../facts/strip-source';
import { usePlayback, usePlaybackStore } from '../../store/playback-context';

/** Far less than a strip shows of a moment, and a third of what a screen could draw. */
const DRAWN_STEP_SEC = 0.05;

/** The strip of the song on air as it plays; null without a song that this computer can play. */
export function useOnAirStrip(): SongStripView | null {
  const slide = usePlaybackStore((state) => state.currentSlide);
  const slideId = slide?.id;
  const order = usePlaybackStore(({ songOrder }) => (songOrder?.slideId === slideId ? songOrder?.order : null)) ?? null;
  const pad = usePlaybackStore(({ songPad }) => (songPad?.slideId === slideId ? songPad?.pad : null)) ?? null;
  const nextFixed = usePlaybackStore(({ songOnAir }) => songOnAir?.slideId === slideId && songOnAir?.lock.nextFixed);

  const strip = useMemo(() => {
    const source = stripSourceOf(slide);
    return source && songStripOf(source, order);
  }, [slide, order]);
  const heardSec = useHeardSec(strip && slide ? slide.id : null);
  // Without a stage that holds the song, the session's own clock tells where it is.
  const toldSec = usePlaybackStore(({ elapsedSec }) =>
    heardSec === null ? absoluteMediaTimeOf(slide, elapsedSec) : 0,
  );
  const planSec = heardSec ?? toldSec;
  return useMemo(
    () => strip?.({ planSec, pad, nextFixed: nextFixed ?? false }) ?? null,
    [strip, planSec, pad, nextFixed],
  );
}

/** Where the stage hears a song: read with each frame, and told when it has moved by a step. */
function useHeardSec(slideId: string | null): number | null {
  const { stage } = usePlayback();
  const [heard, setHeard] = useState<{ readonly slideId: string; readonly planSec: number } | null>(null);
  useEffect(() => {
    if (!slideId) return;
    let step: number | null = null;
    let frame = 0;
    function look() {
      const now = stage.value?.heard() ?? null;
      const isSong = now?.slideId === slideId;
      // Told as heard, not as the step: a pad holds a hair inside its section, and a rounded second would lie in the next one.
      const at = isSong ? Math.round(now.planSec / DRAWN_STEP_SEC) : null;
      if (at !== step) setHeard(isSong ? now : null);
      step = at;
      frame = requestAnimationFrame(look);
    }
    look();
    return () => cancelAnimationFrame(frame);
  }, [slideId, stage]);
  return heard?.slideId === slideId ? (heard?.planSec ?? null) : null;
}
