/**
 * Rounds once to some decimal places, an exact half toward positive infinity, also below zero. Derived figures stay at
 * full precision until they are stored or shown, and none is computed from another rounded one.
 */
export function round(value: number, places: number): number {
  const scale = 10 ** places;
  // Adding zero turns a negative zero into the plain one.
  return Math.round(value * scale) / scale + 0;
}
