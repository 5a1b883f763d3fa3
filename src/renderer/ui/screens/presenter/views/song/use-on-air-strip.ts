import { useEffect, useMemo, useState } from 'react';
import type { SongPadState } from '../../../../../../shared/playback/song-on-air';
import { type SongStrip, type SongStripView, songStripOf } from '../../../../../../shared/songs/strip/drawn/song-strip';
import { stripLook } from '../../../../../../shared/songs/strip/drawn/strip-look';
import { absoluteMediaTimeOf } from '../../../../../../shared/timing/media-time';
import { stripSourceOf } from '../../facts/strip-source';
import { usePlayback, usePlaybackStore } from '../../state/playback-context';

/** So late a section is seen to begin. */
const LOOKED_EVERY_MS = 100;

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
  const heardSec = useHeardSec(slideId ?? null, strip, pad);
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

/** Where the stage hears the song, if it has it; the second that is drawn stays for as long as the strip looks the same. */
function useHeardSec(slideId: string | null, strip: SongStrip | null, pad: SongPadState | null): number | null {
  const { stage } = usePlayback();
  const [heardSec, setHeardSec] = useState<number | null>(null);
  useEffect(() => {
    if (!slideId || !strip) return;
    let drawn: string | null = null;
    const look = () => {
      const heard = stage.value?.heard() ?? null;
      const planSec = heard?.slideId === slideId ? heard.planSec : null;
      const seen = planSec === null ? '' : stripLook(strip({ planSec, pad, nextFixed: false }));
      if (seen === drawn) return;
      drawn = seen;
      setHeardSec(planSec);
    };
    look();
    const looking = setInterval(look, LOOKED_EVERY_MS);
    return () => clearInterval(looking);
  }, [slideId, strip, pad, stage]);
  return heardSec;
}
