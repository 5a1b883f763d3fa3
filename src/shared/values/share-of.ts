/** How much of a whole a part is, from 0 to 1; of nothing, none. */
export function shareOf(part: number, whole: number): number {
  return whole > 0 && Number.isFinite(part) ? Math.min(1, Math.max(0, part / whole)) : 0;
}
