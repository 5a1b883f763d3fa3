/*
 * Draws a progress bar, handing the share done to the stylesheet as `--done` and the percentage to
 * assistive technology.
 */
import type { HTMLAttributes } from 'react';
import type { StyleValues } from './controls/style-values';

/** How far something has got, in per cent. */
export function ProgressBar({
  percent,
  label,
  className = '',
  ...rest
}: { readonly percent: number; readonly label: string } & HTMLAttributes<HTMLDivElement>) {
  // 40 per cent becomes 0.4; nothing clamps it, so `percent` should stay within 0 to 100.
  const done: StyleValues = { '--done': percent / 100 };
  return (
    <div
      {...rest}
      role="progressbar"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={percent}
      className={`qx-progress ${className}`.trimEnd()}
      style={done}
    />
  );
}
