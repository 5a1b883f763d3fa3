/** A stored level as a whole per cent from 0 to 100; null for anything but a number. */
export function readPercent(stored: unknown): number | null {
  if (typeof stored !== 'number' || !Number.isFinite(stored)) return null;
  return Math.min(100, Math.max(0, Math.round(stored)));
}
