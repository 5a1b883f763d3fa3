/*
 * Lays out the transport buttons, the levels, the overrides and the key and tempo in one row;
 * composed as a single, it leaves the overrides out, while the key and tempo decide for themselves
 * whether they show.
 */
import { useComposeAsSingle } from '../../state/playback-context';
import { VocalLevel } from '../song/vocal-level';
import { KeyTempoControls } from './key-tempo';
import { Overrides } from './overrides';
import { TransportButtons } from './transport-buttons';
import './transport.css';
import { VolumeControl } from './volume-control';

/** Under the stage: what is pressed most. */
export function ControlsBar() {
  const isSingle = useComposeAsSingle();
  return (
    <div className="qx-controls-bar">
      <TransportButtons size="lg" />
      <div className="qx-levels">
        <VolumeControl variant="full" />
        <VocalLevel />
      </div>
      {!isSingle && <Overrides />}
      <KeyTempoControls />
    </div>
  );
}
