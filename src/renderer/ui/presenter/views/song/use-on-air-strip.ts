import { useEffect, useMemo, useState } from 'react';
import { type SongStripView, songStripOf } from '../../../../../shared/songs/strip/drawn/song-strip';
import { absoluteMediaTimeOf } from '../../../../../shared/timing/media-time';
import { stripSourceOf } from '../../facts/strip-source';
import { usePlayback, usePlaybackStore } from '../../store/playback-context';

/** A song of four minutes moves by less than half a pixel meanwhile. */
const DRAWN_EVERY_MS = 100;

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

/** Where the stage hears the song, if it has it. A paused one stands still, and is drawn no more. */
function useHeardSec(slideId: string | null): number | null {
  const { stage } = usePlayback();
  const [heardSec, setHeardSec] = useState<number | null>(null);
  useEffect(() => {
    if (!slideId) return;
    function look() {
      const heard = stage.value?.heard() ?? null;
      setHeardSec(heard?.slideId === slideId ? heard.planSec : null);
    }
    look();
    const looking = setInterval(look, DRAWN_EVERY_MS);
    return () => clearInterval(looking);
  }, [slideId, stage]);
  return heardSec;
}
