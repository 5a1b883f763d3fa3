/** Milliseconds since 1970 that never jump, as the computer's own clock does when it is set. */
export function steadyClock(): number {
  return Math.round(performance.timeOrigin + performance.now());
}
