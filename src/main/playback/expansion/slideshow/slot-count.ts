/** How many slides a slideshow shows that stops after a time, and what decided it. */
export interface TimedSlotCount {
  readonly emitCount: number;
  readonly reason: 'cycle' | 'slots' | 'clamped' | 'unusable';
}

export interface TimedSlideshow {
  readonly totalSeconds: number | null;
  readonly eachSeconds: number;
  readonly childCount: number;
}

/** More than the editor can ask for; a damaged total must not fill the memory. */
const MAX_TIMED_SLOTS = 7200;

export function timedSlotCount({ totalSeconds, eachSeconds, childCount }: TimedSlideshow): TimedSlotCount {
  if (childCount <= 1) return { emitCount: 1, reason: 'cycle' };
  if (totalSeconds === null || !(totalSeconds > 0) || !(eachSeconds > 0))
    return { emitCount: childCount, reason: 'cycle' };
  const slots = Math.ceil(totalSeconds / eachSeconds);
  if (!Number.isFinite(slots)) return { emitCount: childCount, reason: 'unusable' };
  if (slots > MAX_TIMED_SLOTS) return { emitCount: MAX_TIMED_SLOTS, reason: 'clamped' };
  return { emitCount: Math.max(1, slots), reason: 'slots' };
}
