/*
 * Draws a mute button and a slider, and the level in figures except in the mini look. All of them
 * read the one stored percent, so they can't disagree, and changes go back through the context.
 */
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { RangeSlider } from '../../../../kit/controls/range-slider';
import { useSpell } from '../../../../window/spelling/spelling';
import { useKeyHint } from '../../state/key-hints';
import { usePlayback, usePlaybackStore } from '../../state/playback-context';

/**
 * Its keys are the variants that the control accepts, so a look added here is at once a valid
 * variant.
 */
const LOOKS = {
  full: 'playback-volume-control qx-volume-full qx-level',
  presentation: 'playback-volume-control qx-volume-presentation qx-level',
  mini: 'mini-volume qx-volume-mini',
} as const;

/** How loud the slide on air is. */
export function VolumeControl({ variant }: { readonly variant: keyof typeof LOOKS }) {
  const { toggleMute, setVolumePercent } = usePlayback();
  // Zero is what shows as muted, however it was reached: dragging the slider to 0 presses the mute
  // button too.
  const percent = usePlaybackStore((state) => state.volumePercent);
  const spell = useSpell();
  return (
    <div className={LOOKS[variant]}>
      <Button
        variant="icon"
        size={variant === 'mini' ? 'sm' : undefined}
        data-cmd="toggle-mute"
        title={useKeyHint('mute', 'Mute')}
        aria-label={spell('Mute')}
        aria-pressed={percent === 0}
        onClick={toggleMute}
      >
        <Icon name={volumeIcon(percent)} />
      </Button>
      <RangeSlider
        className="playback-volume-slider"
        min={0}
        max={100}
        value={percent}
        title={useKeyHint('volume', 'Volume')}
        aria-label={spell('Volume')}
        onChange={({ target }) => setVolumePercent(Number(target.value))}
      />
      {variant !== 'mini' && <span>{percent}%</span>}
    </div>
  );
}

/**
 * Only 0 is crossed out: 1 and 49 give the low icon, 50 the high one. The volume display over the
 * stage uses it too.
 */
export function volumeIcon(percent: number): string {
  if (percent === 0) return 'volume-xmark';
  return percent < 50 ? 'volume-low' : 'volume-high';
}
