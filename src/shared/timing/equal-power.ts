/** Levels that keep the summed power of two unlike sounds steady as they cross; `progress` runs from 0 to 1. */

export function risingLevel(progress: number): number {
  return Math.sin((progress * Math.PI) / 2);
}

export function fallingLevel(progress: number): number {
  return Math.cos((progress * Math.PI) / 2);
}

/** A level on its way from one to another; it arrives exactly. */
export function equalPower(from: number, to: number, progress: number): number {
  if (progress >= 1) return to;
  return to > from ? from + (to - from) * risingLevel(progress) : to + (from - to) * fallingLevel(progress);
}
