import { RangeSlider, type RangeSliderProps } from '../../../../kit/controls/range-slider';
import { useSpell } from '../../../../window/spelling/spelling';

/** A slider in per cent, with its value beside it. */
export function Level({ label, value, ...rest }: Omit<RangeSliderProps, 'min' | 'max'> & { readonly label: string }) {
  return (
    <span className="qx-level">
      <RangeSlider {...rest} min={0} max={100} step={1} value={value} aria-label={useSpell()(label)} />
      <span>{value}%</span>
    </span>
  );
}
