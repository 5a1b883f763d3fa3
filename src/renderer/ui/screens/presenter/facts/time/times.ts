import { round } from '../../../../../../shared/values/rounding';
import { clockTime } from '../../../../../../shared/words/clock-time';

/** What has no end, or no known one, reads "∞". */
export function formatTime(sec: number | null | undefined): string {
  if (sec === null || sec === undefined || !Number.isFinite(sec)) return '∞';
  return clockTime(sec);
}

/**
 * Both ends are floored before the subtraction, so that elapsed and remaining tick together and always add up to the total.
 */
export function remainingSeconds(durationSec: number, elapsedSec: number): number {
  if (!Number.isFinite(durationSec)) return Number.NaN;
  return Math.max(0, Math.floor(durationSec) - Math.floor(Number.isFinite(elapsedSec) ? elapsedSec : 0));
}

export const formatEachSeconds = (sec: number): string => String(round(sec, 2));

/** Seconds that can be shown as a length; 0 and what has no end can't. */
export function knownLength(sec: number | null | undefined): number | null {
  return sec && sec > 0 && Number.isFinite(sec) ? sec : null;
}

/** As much of a crossfade as is left, to a tenth. */
export const formatCountdown = (remainingSec: number): string => `${remainingSec.toFixed(1)}s`;
