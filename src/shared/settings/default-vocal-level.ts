import { numberOrNull } from '../values/json';

/** The level, in per cent, that the vocals of a new split-track slide start at; null when none was chosen. */
export function readVocalLevelPercent(stored: unknown): number | null {
  return numberOrNull(typeof stored === 'string' && stored.trim() !== '' ? Number(stored) : stored);
}

/** The same as a gain; null for full vocals too, which need no split. */
export function newSlideVocalLevel(stored: unknown): number | null {
  const percent = readVocalLevelPercent(stored);
  return percent === null || percent >= 100 ? null : Math.max(0, percent) / 100;
}
