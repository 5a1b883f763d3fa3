import type { PreparedSlide } from '../../../../../shared/playback/prepared-slide';
import type { PlaybackSessionSnapshot } from '../../../../../shared/playback/session-records';
import { bedOf } from './slide-facts';

/** What the session knows of the slide on air. */
export type SessionFacts = Pick<PlaybackSessionSnapshot, 'transitionState' | 'slideDurationSec' | 'mediaDurationSec'>;

/** How a slide on air ends that doesn't end by itself. */
export type LiveSlideState = 'waiting_advance' | 'plays_until_advanced' | 'holds_until_advanced' | 'looping';

export function liveSlideState(
  slide: PreparedSlide | null,
  facts: Pick<SessionFacts, 'transitionState' | 'slideDurationSec'> | null,
): LiveSlideState | null {
  if (facts?.transitionState === 'waiting_advance') return 'waiting_advance';
  if (facts && !Number.isFinite(facts.slideDurationSec)) {
    return isHeard(slide) ? 'plays_until_advanced' : 'holds_until_advanced';
  }
  return slide?.groupLoop ? 'looping' : null;
}

function isHeard(slide: PreparedSlide | null): boolean {
  if (bedOf(slide)) return true;
  return !slide?.isGroupChild && (slide?.mediaType === 'audio' || slide?.mediaType === 'video');
}

/** Over the seek bar: what the operator does next. */
const CUES: Readonly<Record<LiveSlideState, string>> = {
  waiting_advance: 'Holding until advanced',
  plays_until_advanced: 'Plays until advanced',
  holds_until_advanced: 'Holding until advanced',
  looping: 'Looping — press Next to continue',
};

export function transportStateCue(state: LiveSlideState | null, inSlideshow: boolean): string {
  if (state === 'waiting_advance' && inSlideshow) return 'Paused at end — press Advance to leave the slideshow';
  return state ? CUES[state] : '';
}

/** Among the facts of the slide on air. */
export const STATE_CLAUSES: Readonly<Record<LiveSlideState, string>> = {
  waiting_advance: 'paused at end',
  plays_until_advanced: 'plays until advanced',
  holds_until_advanced: 'holding until advanced',
  looping: 'looping',
};
