/*
 * Lays the title, the clock, the counter and the transport over the picture in presentation mode.
 * PresentationOverlay mounts Bars in that mode alone, so outside it none of the subscriptions in
 * Bars exist. Within the mode, visible changes nothing but a class: the bars stay mounted while
 * hidden and keep following the store. Whether they are visible is decided by the caller.
 */
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { useSpell } from '../../../../window/spelling/spelling';
import { displayTitleOf, isStill } from '../../facts/slide-facts';
import { clockOf } from '../../facts/time/clock';
import { formatTime } from '../../facts/time/times';
import { useComposeAsSingle, usePlayback, usePlaybackStore } from '../../state/playback-context';
import { SlideCounter } from '../header/presenter-header';
import { VocalLevel } from '../song/vocal-level';
import { KeyTempoControls } from '../transport/key-tempo';
import { SeekBar } from '../transport/seek-bar';
import { TransportButtons } from '../transport/transport-buttons';
import { VolumeControl } from '../transport/volume-control';
import './presentation-overlay.css';

/** The controls over a picture that fills the screen. */
export function PresentationOverlay({ visible }: { readonly visible: boolean }) {
  const isPresenting = usePlaybackStore((state) => state.mode === 'presentation');
  return isPresenting && <Bars visible={visible} />;
}

function Bars({ visible }: { readonly visible: boolean }) {
  // This leaves the mode outright, unlike the toggle in the header, although both buttons carry
  // the same data-cmd.
  const { exitPresentation } = usePlayback();
  const title = usePlaybackStore((state) => displayTitleOf(state.currentSlide));
  // Both conditions are needed for the bare form. A still within a playlist keeps its clock and
  // transport, since there are other slides to go to. A still shown as a single item keeps just
  // the title and the exit button, because SlideCounter then draws nothing either.
  const isSingle = useComposeAsSingle();
  // One picture has neither a time nor a next one.
  const isPicture = usePlaybackStore((state) => isStill(state.currentSlide)) && isSingle;
  const spell = useSpell();
  return (
    <div className={`presentation-overlay qx-presentation-overlay ${visible ? 'visible' : ''}`.trimEnd()}>
      <div className="qx-presentation-top">
        <div className="qx-title qx-line">{title}</div>
        {!isPicture && <Clock />}
        <SlideCounter />
        <Button
          variant="ghost"
          size="sm"
          data-cmd="toggle-presentation"
          title={spell('Exit fullscreen (F / Escape)')}
          aria-label={spell('Exit fullscreen')}
          onClick={exitPresentation}
        >
          <Icon name="compress" />
        </Button>
      </div>
      {!isPicture && (
        <div className="qx-presentation-foot">
          <SeekBar />
          <div className="qx-presentation-controls">
            <TransportButtons size="lg" />
            <VolumeControl variant="presentation" />
            <VocalLevel />
            <KeyTempoControls />
          </div>
        </div>
      )}
    </div>
  );
}

function Clock() {
  // Selected as text, so the clock redraws by itself when a shown digit changes and leaves Bars
  // alone.
  const elapsed = usePlaybackStore((state) => formatTime(clockOf(state).elapsedSec));
  const total = usePlaybackStore((state) => formatTime(clockOf(state).totalSec));
  return (
    <div className="qx-presentation-clock">
      {elapsed} <span>/</span> {total}
    </div>
  );
}
