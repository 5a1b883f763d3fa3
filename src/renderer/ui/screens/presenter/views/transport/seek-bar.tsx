import type { MouseEvent } from 'react';
import { useSpell } from '../../../../window/spelling/spelling';
import { barFillOf } from '../../facts/time/progress';
import { usePlayback, usePlaybackStore } from '../../state/playback-context';
import { selectTransitioning } from '../../state/selectors';

/** How far the slide has got. A press goes to that place; during a crossfade there is none to go to. */
export function SeekBar() {
  const { seekFraction } = usePlayback();
  const percent = usePlaybackStore((state) => Math.round(barFillOf(state) * 100));
  const isDisabled = usePlaybackStore(selectTransitioning);
  const spell = useSpell();

  function seek({ currentTarget, clientX }: MouseEvent<HTMLDivElement>): void {
    const { left, width } = currentTarget.getBoundingClientRect();
    if (width > 0) seekFraction((clientX - left) / width);
  }

  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: no control keeps the focus here, since the keys are the service's own
    <div
      className={`playback-progress-bar qx-seek-bar ${isDisabled ? 'disabled' : ''}`.trimEnd()}
      role="progressbar"
      aria-label={spell('Playback progress')}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={percent}
      onClick={seek}
    >
      <div className="playback-progress-filled" style={{ width: `${percent}%` }} />
    </div>
  );
}
