import { isObject, numberOrNull } from '../../../../shared/values/json';
import type { Bounds, DisplayRecord } from './display';

/** By what a display is known again: the system may give it another id at every connection. */
export interface SavedDisplayFacts {
  readonly label: string;
  readonly bounds: Bounds;
}

export function savedFactsOf({ label, bounds: { x, y, width, height } }: DisplayRecord): SavedDisplayFacts {
  return { label, bounds: { x, y, width, height } };
}

export function readSavedFacts(stored: unknown): SavedDisplayFacts | null {
  if (!isObject(stored) || !isObject(stored.bounds) || typeof stored.label !== 'string') return null;
  const { label, bounds } = stored;
  const [x, y, width, height] = [bounds.x, bounds.y, bounds.width, bounds.height].map(numberOrNull);
  if (x == null || y == null || width == null || height == null) return null;
  return { label, bounds: { x, y, width, height } };
}

/** The one display that the facts fit. Of two alike, only its place tells one: a guess could light the wrong screen. */
export function findBySavedFacts(
  displays: readonly DisplayRecord[],
  facts: SavedDisplayFacts | null,
): DisplayRecord | null {
  if (!facts) return null;
  const { label, bounds } = facts;
  const alike = displays.filter(
    (display) =>
      display.label === label && display.bounds.width === bounds.width && display.bounds.height === bounds.height,
  );
  return (
    onlyOne(alike) ?? onlyOne(alike.filter((display) => display.bounds.x === bounds.x && display.bounds.y === bounds.y))
  );
}

function onlyOne(displays: readonly DisplayRecord[]): DisplayRecord | null {
  const [first = null, second] = displays;
  return second ? null : first;
}
