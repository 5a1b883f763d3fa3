/** A level as a fader takes it, from 0 to 1. */
export function clampLevel(level: number): number {
  return Math.min(1, Math.max(0, level));
}
