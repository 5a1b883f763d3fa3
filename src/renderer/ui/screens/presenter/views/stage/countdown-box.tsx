import { useState } from 'react';
import { Icon } from '../../../../kit/controls/icon';
import { Spell } from '../../../../window/spelling/spelling';
import { formatCountdown } from '../../facts/time/times';
import { usePlaybackStore } from '../../state/playback-context';
import { selectOperatorOverlaysHidden } from '../../state/selectors';
import { type Countdown, useCountdown } from './use-countdown';

/** The seconds of a running crossfade, over the picture. It fades out on its last one; a count-in has a box of its own. */
export function CountdownBox() {
  const countdown = useCountdown();
  const isHidden = usePlaybackStore(selectOperatorOverlaysHidden);
  const [last, setLast] = useState<Countdown | null>(null);
  const live = countdown?.label === 'Crossfade' ? countdown : null;
  if (live && (live.label !== last?.label || live.remainingSec !== last.remainingSec)) setLast(live);
  const shown = live ?? last;
  if (isHidden || !shown) return null;
  return (
    // Told ten times a second: not for reading aloud.
    <div className={`qx-stage-box qx-countdown ${live ? 'visible' : ''}`.trimEnd()} aria-hidden="true">
      <Icon name="right-left" />
      <span>
        <Spell>{shown.label}</Spell>
      </span>
      <b>{formatCountdown(shown.remainingSec)}</b>
    </div>
  );
}
