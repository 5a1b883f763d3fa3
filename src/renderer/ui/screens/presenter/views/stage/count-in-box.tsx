/*
 * Shows the count-in over the stage while a song is being counted in and playback runs. The store
 * tells which slide is counted, and a timer then reads the beat from the stage.
 */
import { useEffect, useState } from 'react';
import type { CountInBeat } from '../../../../../../engine/song/song-controls';
import { Icon } from '../../../../kit/controls/icon';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { usePlayback, usePlaybackStore } from '../../state/playback-context';
import { selectOperatorOverlaysHidden } from '../../state/selectors';

const TICK_MS = 50;

/** Counts the band in, over the picture, with the number that they hear. */
export function CountInBox() {
  // Null while paused, which stops the timer below and clears the box.
  const counted = usePlaybackStore(({ snapshot, songCountIn }) =>
    snapshot?.isPlaying ? (songCountIn?.slideId ?? null) : null,
  );
  const isHidden = usePlaybackStore(selectOperatorOverlaysHidden);
  const beat = useCountInBeat(counted);
  const spell = useSpell();
  // Zero beats left means the song has begun, so the box goes.
  if (isHidden || !beat || beat.beatsLeft <= 0) return null;
  const { beatsLeft, cue } = beat;
  return (
    <div
      className="qx-stage-box"
      role="status"
      aria-label={spell(`Count-in, ${beatsLeft} ${beatsLeft === 1 ? 'beat' : 'beats'} to go`)}
    >
      <Icon name="stopwatch" />
      <span aria-hidden="true">
        <Spell>Count-in</Spell>
      </span>
      <b aria-hidden="true" className={cue === null ? 'qx-count-in-rest' : undefined}>
        {cue ?? '•'}
      </b>
    </div>
  );
}

/** Read only while a song is counted in, and drawn only as the beat changes. */
function useCountInBeat(counted: string | null): CountInBeat | null {
  const { stage } = usePlayback();
  const [beat, setBeat] = useState<CountInBeat | null>(null);
  useEffect(() => {
    if (!counted) return;
    const timer = setInterval(() => {
      const now = stage.value?.countInBeat() ?? null;
      // Returning the held object lets React skip the drawing: of the roughly ten looks in a
      // half-second beat, only the first brings a change.
      setBeat((held) => (held?.beatsLeft === now?.beatsLeft && held?.cue === now?.cue ? held : now));
      // Only zero ends the looking; null may just mean that the stage has no count yet.
      if (now?.beatsLeft === 0) clearInterval(timer);
    }, TICK_MS);
    return () => {
      clearInterval(timer);
      // Without this, the last beat of one count would show at the start of the next.
      setBeat(null);
    };
  }, [counted, stage]);
  return beat;
}
