import { endModeOf, holdsUntilAdvanced, type SlideshowSettings } from '../../slides/slideshow/healed-settings';
import { fadeWithin } from '../../timing/crossfade-timing';
import { resolve, type TotalStep } from '../../timing/slide-timing';
import { readClockTime } from '../../words/clock-time';
import { slideTimingInput, type TimedRow } from './row-timing';

export const childSeconds = (child: TimedRow, { each_seconds: eachSeconds }: SlideshowSettings): number =>
  resolve(slideTimingInput(child), { name: 'slideshowChild', eachSeconds });

/** How long all its slides take: each shares its crossfade with the next, and where they go round, the last with the first. */
export function roundSeconds(settings: SlideshowSettings, children: readonly TimedRow[]): number {
  const seconds = children.map((child) => childSeconds(child, settings));
  const total = seconds.reduce((before, each) => before + each, 0);
  if (seconds.length <= 1) return total;
  const fades = endModeOf(settings) === 'once' ? seconds.length - 1 : seconds.length;
  return total - fades * fadeWithin(settings.crossfade_seconds, seconds);
}

/** What a slideshow adds to its playlist's length: one round, when only the operator ends it. */
export function slideshowDuration(settings: SlideshowSettings, children: readonly TimedRow[]): TotalStep {
  const endMode = endModeOf(settings);
  return {
    seconds: (endMode === 'timed' && settings.total_seconds) || roundSeconds(settings, children),
    indeterminate: endMode === 'loop',
  };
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
