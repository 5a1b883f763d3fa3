import type { PreparedSlide, PreparedTransition } from '../../../../shared/playback/prepared-slide';
import { fadeWithin } from '../../../../shared/timing/crossfade-timing';
import { slideClockSeconds } from '../../timing/time-source';
import { crossfadeOver } from '../crossfade';

/** Null, a cut, without a length. */
export function groupCrossfadeTransition(fadeSec: number): PreparedTransition | null {
  return fadeSec > 0 ? crossfadeOver(fadeSec) : null;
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
