import { numberOrNull } from '../values/json';

/** A stored level as a whole per cent from 0 to 100; null for anything but a number. */
export function readPercent(stored: unknown): number | null {
  const percent = numberOrNull(stored);
  return percent === null ? null : Math.min(100, Math.max(0, Math.round(percent)));
}
