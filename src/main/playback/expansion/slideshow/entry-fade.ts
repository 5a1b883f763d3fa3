import type { PreparedSlide, PreparedTransition } from '../../../../shared/playback/prepared-slide';
import { round } from '../../../../shared/values/rounding';
import { slideClockSeconds } from '../../timing/time-source';
import { crossfadeOver } from '../crossfade';

/** Null, a cut, without a length. */
export function groupCrossfadeTransition(fadeSec: number): PreparedTransition | null {
  return fadeSec > 0 ? crossfadeOver(fadeSec) : null;
}

/** No longer than half of the shortest slide that it touches, never below 0, and in hundredths of a second. */
export function fadeWithin(fadeSec: number, slideSeconds: readonly number[]): number {
  const halves = slideSeconds
    .filter((seconds) => Number.isFinite(seconds) && seconds > 0)
    .map((seconds) => seconds / 2);
  return round(Math.max(0, Math.min(fadeSec, ...halves)), 2);
}

/**
 * Fades a slideshow in over the end of the queue before it, where the operator set no connector there. The queue is the
 * caller's own, and its slides are replaced.
 */
export function applyEntryFade(queue: PreparedSlide[], fadeSec: number): void {
  const previous = queue.at(-1);
  if (!previous) return;
  const fade = groupCrossfadeTransition(fadeWithin(fadeSec, [slideClockSeconds(previous, null)]));
  if (!fade) return;
  if (!previous.isGroupChild) {
    if (!previous.transition) queue[queue.length - 1] = { ...previous, transition: fade };
    return;
  }
  if (previous.groupExitTransition) return;
  const { groupId, groupLoop } = previous;
  // Every slide of a slideshow carries the way out of it.
  for (const [at, slide] of queue.entries()) {
    if (slide.isGroupChild && slide.groupId === groupId) queue[at] = { ...slide, groupExitTransition: fade };
  }
  const last = queue.at(-1);
  if (last && !groupLoop && !last.transition) queue[queue.length - 1] = { ...last, transition: fade };
}
