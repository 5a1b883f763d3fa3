/*
 * Draws a level as a name or an icon, a slider and a readout in per cent. The value is the
 * parent's: a move reports the slider's number, and both slider and readout follow once it comes
 * back as a prop.
 */
import { useSpell } from '../../window/spelling/spelling';
import { Icon } from '../controls/icon';
import { RangeSlider } from '../controls/range-slider';

/**
 * With icons given, isLong has no effect, since it only styles the label that they replace.
 */
export interface LevelFieldProps {
  readonly label: string;
  /** Whole, from 0 to 100. */
  readonly percent: number;
  readonly onChange: (percent: number) => void;
  readonly onPointerDown?: () => void;
  /** Stands in the label's place, above 0 and at 0. */
  readonly icons?: readonly [sounding: string, silent: string];
  /** The label takes the line above. */
  readonly isLong?: boolean;
  readonly step?: number;
}

/**
 * The order matters: the first is drawn above 0, the second at 0. As const makes it a pair that
 * fits the icons prop, which a plain array of strings wouldn't.
 */
export const VOLUME_ICONS = ['volume-high', 'volume-xmark'] as const;
export const VOCAL_ICONS = ['microphone', 'microphone-slash'] as const;

/** A level from silent to as recorded. */
export function LevelField({
  label,
  percent,
  onChange,
  onPointerDown,
  icons,
  isLong = false,
  step = 1,
}: LevelFieldProps) {
  // Spelled once for both uses: the visible label, and the slider's aria-label, which still names
  // it when an icon takes the label's place.
  const name = useSpell()(label);
  return (
    <div className="qx-level">
      {icons ? (
        <Icon name={icons[percent > 0 ? 0 : 1]} />
      ) : (
        <span className={isLong ? 'qx-field-label' : undefined}>{name}</span>
      )}
      <RangeSlider
        min={0}
        max={100}
        step={step}
        value={percent}
        aria-label={name}
        onPointerDown={onPointerDown}
        onChange={({ currentTarget }) => onChange(currentTarget.valueAsNumber)}
      />
      <span>{percent}%</span>
    </div>
  );
}
