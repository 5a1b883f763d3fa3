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
  const hud = usePlaybackStore((state) => state.hud);
  const isHidden = usePlaybackStore(selectOperatorOverlaysHidden);
  return !isHidden && hud && <HudBody key={hud.nonce} percent={hud.percent} />;
}

function HudBody({ percent }: { readonly percent: number }) {
  const { dismissHud } = usePlayback();
  useEffect(() => {
    const timer = setTimeout(dismissHud, VISIBLE_MS);
    return () => clearTimeout(timer);
  }, [dismissHud]);
  return (
    <div className="qx-stage-box qx-volume-hud" role="status">
      <Icon name={volumeIcon(percent)} />
      <b>{percent}%</b>
    </div>
  );
}
