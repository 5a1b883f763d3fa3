import { loopFadePlan, seamThreshold } from '../../../../../../engine/media/loop-plan';
import type { PreparedSlide } from '../../../../../../shared/playback/prepared-slide';
import type { SessionSnapshot } from '../../state/state';

/**
 * The seek bar's measures, in seconds from the slide's trimmed start. What is drawn, a press on the bar and the ten-second
 * steps all go by the same ones.
 */
export interface BarFacts {
  readonly snapshot: SessionSnapshot | null;
  readonly currentSlide: PreparedSlide | null;
  readonly elapsedSec: number;
}

/** A loop's bar is one lap. Infinity for a slide of a playlist that has no end: it has no bar. */
export function barDurationOf({ snapshot, currentSlide: slide }: BarFacts): number {
  const slideSec = snapshot?.slideDurationSec ?? 0;
  const isSingle = snapshot?.sessionTag === 'single';
  if (!slide?.loop && (Number.isFinite(slideSec) || !isSingle)) return slideSec;
  const mediaSec = snapshot?.mediaDurationSec ?? null;
  if (mediaSec === null) return 0;
  return Math.max(0, (slide?.endTime || mediaSec) - (slide?.startTime ?? 0));
}

/** A loop's clock counts on through its laps. */
export function barPositionOf({ snapshot, currentSlide: slide, elapsedSec }: BarFacts): number {
  if (!slide?.loop) return elapsedSec;
  const mediaSec = snapshot?.mediaCurrentTimeSec ?? null;
  return mediaSec === null ? 0 : Math.max(0, mediaSec - slide.startTime);
}

/**
 * The last place of a crossfading loop where a seek doesn't set its seam off at once; null where nothing needs sparing. A
 * fade that doesn't fit its lap plays as a cut, so the plan is asked, not the setting.
 */
export function loopSeamPointOf(
  { currentSlide: slide }: Pick<BarFacts, 'currentSlide'>,
  lapSec: number,
): number | null {
  if (!slide?.loop || !Number.isFinite(lapSec) || lapSec <= 0) return null;
  const fadeSec = loopFadePlan(lapSec, slide.loopCrossfade);
  return fadeSec > 0 ? seamThreshold(lapSec, fadeSec) : null;
}

/** 0 to 1. A slide that holds at its end has all of it, wherever its media stands. */
export function barFillOf(facts: BarFacts): number {
  const { snapshot, elapsedSec } = facts;
  const holds = snapshot?.transitionState === 'waiting_advance' || snapshot?.transitionState === 'waiting_final';
  const slideSec = snapshot?.slideDurationSec ?? 0;
  if (holds && Number.isFinite(slideSec) && slideSec > 0 && elapsedSec >= slideSec) return 1;
  const durationSec = barDurationOf(facts);
  if (!Number.isFinite(durationSec) || durationSec <= 0) return 0;
  return Math.min(1, Math.max(0, barPositionOf(facts) / durationSec));
}
