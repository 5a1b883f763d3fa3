import { useEffect } from 'react';
import { Icon } from '../../../../kit/controls/icon';
import { usePlayback, usePlaybackStore } from '../../state/playback-context';
import { selectOperatorOverlaysHidden } from '../../state/selectors';
import { volumeIcon } from './volume-control';
import './volume-hud.css';

/** As long as its animation. */
const VISIBLE_MS = 1100;

/** The level, large, for a moment after it was changed without its slider. */
export function VolumeHud() {
  const { dismissHud } = usePlayback();
  const hud = usePlaybackStore((state) => state.hud);
  const isHidden = usePlaybackStore(selectOperatorOverlaysHidden);

  // Its moment also passes while the room watches: it would stand there once the controls are back.
  useEffect(() => {
    if (!hud) return;
    const timer = setTimeout(dismissHud, VISIBLE_MS);
    return () => clearTimeout(timer);
  }, [hud, dismissHud]);

  if (isHidden || !hud) return null;
  return (
    <div key={hud.nonce} className="qx-stage-box qx-volume-hud" role="status">
      <Icon name={volumeIcon(hud.percent)} />
      <b>{hud.percent}%</b>
    </div>
  );
}
