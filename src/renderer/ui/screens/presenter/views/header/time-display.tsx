/*
 * Shows the elapsed, remaining and total time of the clock that clockOf derives from the playback
 * state. Each selector returns finished text, not the clock itself, so a tick that leaves the text
 * unchanged causes no redraw.
 */
import { Spell } from '../../../../window/spelling/spelling';
import { clockOf } from '../../facts/time/clock';
import { formatTime, remainingSeconds } from '../../facts/time/times';
import { usePlaybackStore } from '../../state/playback-context';

/** Redrawn once a second, though the session tells ten times as often. */
export function TimeDisplay() {
  const elapsed = usePlaybackStore((state) => formatTime(clockOf(state).elapsedSec));
  // Formatting has to stay inside the selector: returning raw seconds would redraw at every
  // fraction.
  const remaining = usePlaybackStore((state) => {
    const { totalSec, elapsedSec } = clockOf(state);
    return formatTime(remainingSeconds(totalSec, elapsedSec));
  });
  const total = usePlaybackStore((state) => formatTime(clockOf(state).totalSec));
  // A label takes the place of the total, including the word after it.
  const label = usePlaybackStore((state) => clockOf(state).label);
  return (
    <div className="qx-time">
      <div className="qx-time-elapsed">{elapsed}</div>
      <div className="qx-time-remaining">
        <b>{remaining}</b> <Spell>remaining</Spell>
      </div>
      <div className="qx-time-total">
        {label ? (
          <Spell>{label}</Spell>
        ) : (
          <>
            {total} <Spell>total</Spell>
          </>
        )}
      </div>
    </div>
  );
}
