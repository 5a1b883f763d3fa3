import type { CSSProperties, InputHTMLAttributes } from 'react';

export interface RangeSliderProps extends InputHTMLAttributes<HTMLInputElement> {
  readonly value: number;
  readonly min: number;
  readonly max: number;
}

/** A slider whose track is filled up to its thumb. */
export function RangeSlider({ value, min, max, className = '', style, ...rest }: RangeSliderProps) {
  const fill: CSSProperties & Record<`--${string}`, number> = {
    ...style,
    '--qx-range-fill': rangeShare(value, min, max),
  };
  return (
    <input {...rest} type="range" className={`qx-range ${className}`.trimEnd()} style={fill} {...{ value, min, max }} />
  );
}

/** How far along `value` lies, 0 to 1. */
export function rangeShare(value: number, min: number, max: number): number {
  if (!(max > min) || !Number.isFinite(value)) return 0;
  return Math.min(1, Math.max(0, (value - min) / (max - min)));
}
