import { rateOf } from '../../../../shared/timing/media-time';
import { groupLoopBackTarget } from '../../drivers/presenter-folding';
import { type AdvancePlanInput, type AdvanceTriggers, buildTriggers } from '../../timing/advance';
import { chooseTimeSource, planPositionSec } from '../../timing/time-source';
import type { SessionCore } from '../state/core';
import { type RunningSession, slideOnAir } from '../state/running-session';
import { endingLapSec } from '../state/slide-length';
import type { SlideClock } from './clock';
import { countInto } from './count-in';
import type { Holds } from './holds';
import type { PauseFade } from './pause-fade';

/**
 * Runs the slide on air from where its clock stands, when the transport plays: the clock ticks and its end is planned,
 * never one without the other. A running crossfade keeps its own landing, and the slide that arrives plans its own end.
 */
export type RunSlide = (live: RunningSession) => void;

export function createRunSlide(core: SessionCore, clock: SlideClock, holds: Holds, pauseFade: PauseFade): RunSlide {
  const { features } = core;

  function planEnd(live: RunningSession): void {
    const lapSec = endingLapSec(live);
    if (Number.isFinite(live.slideDuration) || lapSec !== null) {
      live.triggers = triggersOf(live, lapSec);
      pauseFade.keepOnReplan(live);
      return;
    }
    live.triggers = null;
    if (features.padAtEnd.isLastPad(live.currentIndex)) holds.keepPad(live);
    pauseFade.startIfArmed(live);
  }

  function triggersOf(live: RunningSession, lapSec: number | null): AdvanceTriggers | null {
    const slide = slideOnAir(live);
    const entryFade = slide && features.exitBridge.entryFade(slide);
    const loop = groupLoopBackTarget(live.slides, live.currentIndex);
    const input: AdvancePlanInput = {
      transition: slide?.transition ?? null,
      slideDurationSec: lapSec ?? live.slideDuration,
      trimEndSec: slide?.endTime ?? null,
      pauseAtEndOverride: live.endOverride === 'pauseAtEnd',
      groupLoop: loop && { index: loop.index, crossfadeSec: loop.crossfade },
      clockRate: chooseTimeSource(slide) === 'media' ? rateOf(slide) : 1,
      nextCountIn: entryFade ? null : countInto(core, live, live.currentIndex + 1),
      occupancyId: live.occupancyId,
      currentTimeSec: planPositionSec(slide, live.currentTime, live.mediaCurrentTime, lapSec),
    };
    const triggers = buildTriggers(input);
    // The bridge that the slideshow ends on is still to be built, so its own connector reads as a cut.
    return entryFade && triggers?.kind === 'cut' ? buildTriggers({ ...input, transition: entryFade }) : triggers;
  }

  return (live) => {
    if (!live.isPlaying) return;
    clock.start(live);
    if (!live.crossfade) planEnd(live);
  };
}
