import { endModeOf, holdsUntilAdvanced, type SlideshowSettings } from '../../slides/slideshow/healed-settings';
import { resolve, type TotalStep } from '../../timing/slide-timing';
import { readClockTime } from '../../words/clock-time';
import { slideTimingInput, type TimedRow } from './row-timing';

export const childSeconds = (child: TimedRow, { each_seconds: eachSeconds }: SlideshowSettings): number =>
  resolve(slideTimingInput(child), { name: 'slideshowChild', eachSeconds });

/** What a slideshow adds to its playlist's length: one round, when only the operator ends it. */
export function slideshowDuration(settings: SlideshowSettings, children: readonly TimedRow[]): TotalStep {
  const endMode = endModeOf(settings);
  const round = children.reduce((total, child) => total + childSeconds(child, settings), 0);
  return { seconds: (endMode === 'timed' && settings.total_seconds) || round, indeterminate: endMode === 'loop' };
}

/** What a timed slideshow is given to run, as it is typed: never no time at all. */
export const slideshowTotalSeconds = (typed: string, before: number | null): number =>
  readClockTime(typed) || before || 300;

/** "Until advanced", "1m 30s · loops"; the caller writes lengths in its own form. */
export function slideshowDurationText(
  settings: SlideshowSettings,
  children: readonly TimedRow[],
  formatDuration: (seconds: number) => string,
): string {
  if (holdsUntilAdvanced(settings, children)) return 'Until advanced';
  const { seconds, indeterminate } = slideshowDuration(settings, children);
  return `${formatDuration(seconds)}${indeterminate ? ' · loops' : ''}`;
}
