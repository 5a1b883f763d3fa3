import { COUNT_IN_BARS } from '../../../../shared/settings/count-in';
import { type CountInTiming, countInTiming } from '../../timing/count-in-crossfade';
import type { SessionCore } from '../state/core';
import type { RunningSession } from '../state/running-session';

/** The count that goes before a slide of the queue: only a service counts its songs in. */
export function countInto({ ports }: SessionCore, live: RunningSession, index: number): CountInTiming | null {
  if (live.tag !== 'playlist') return null;
  return countInTiming(live.slides[index] ?? null, COUNT_IN_BARS[ports.countIn()]);
}

/** The song on air starts from silence: should it play from its top, it is counted in. */
export function countFromRest({ ports, features }: SessionCore, live: RunningSession): void {
  features.song.countIn(live.currentSlideId, COUNT_IN_BARS[ports.countIn()]);
}
