/*
 * Wraps a range input and gives its style sheet the filled share of the track.
 */
import type { InputHTMLAttributes } from 'react';
import { shareOf } from '../../../../shared/values/share-of';
import type { StyleValues } from './style-values';

export interface RangeSliderProps extends InputHTMLAttributes<HTMLInputElement> {
  readonly value: number;
  readonly min: number;
  readonly max: number;
}

/** A slider whose track is filled up to its thumb. */
export function RangeSlider({ value, min, max, className = '', style, ...rest }: RangeSliderProps) {
  // The share comes after the caller's `style`, which so can't replace it. A value of 30 between
  // 20 and 40 is passed as 10 of 20.
  const fill: StyleValues = {
    ...style,
    '--qx-range-fill': shareOf(value - min, max - min),
  };
  return (
    <input {...rest} type="range" className={`qx-range ${className}`.trimEnd()} style={fill} {...{ value, min, max }} />
  );
}
