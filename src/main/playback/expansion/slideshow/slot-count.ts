/** How many slides a slideshow shows that stops after a time, and what decided it. */
export interface TimedSlotCount {
  readonly emitCount: number;
  readonly reason: 'cycle' | 'slots' | 'clamped' | 'unusable';
}

export interface TimedSlideshow {
  readonly totalSeconds: number | null;
  /** Each slide's own, in their order. */
  readonly seconds: readonly number[];
  /** Two neighbours share it. */
  readonly fadeSec: number;
}

/** More than the editor can ask for; a damaged total must not fill the memory. */
const MAX_TIMED_SLOTS = 7200;

/** Goes round until the time is filled. */
export function timedSlotCount({ totalSeconds, seconds, fadeSec }: TimedSlideshow): TimedSlotCount {
  if (seconds.length <= 1) return { emitCount: 1, reason: 'cycle' };
  if (totalSeconds === null || !(totalSeconds > 0)) return { emitCount: seconds.length, reason: 'cycle' };
  if (!Number.isFinite(totalSeconds)) return { emitCount: seconds.length, reason: 'unusable' };
  let filledSec = fadeSec;
  for (let count = 1; count <= MAX_TIMED_SLOTS; count += 1) {
    filledSec += (seconds[(count - 1) % seconds.length] ?? 0) - fadeSec;
    if (filledSec >= totalSeconds) return { emitCount: count, reason: 'slots' };
  }
  return { emitCount: MAX_TIMED_SLOTS, reason: 'clamped' };
}
