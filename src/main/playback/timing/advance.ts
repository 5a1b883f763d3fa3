import type { PreparedTransition } from '../../../shared/playback/prepared-slide';
import { crossfadeTiming } from '../../../shared/timing/crossfade-timing';
import { type CountInTiming, countInAtSlideEnd } from './count-in-crossfade';
import { type PauseFadePlan, pauseFadePlan } from './pause-fade-plan';
import {
  connectorFade,
  type FadeShape,
  isCrossfade,
  isPauseUntilAdvanced,
  resolveSlideEndCrossfade,
  transitionStartAt,
} from './transitions';

/**
 * What ends the slide on air, and when. One set belongs to one plan of one slide load; each of its events fires once,
 * whichever clock finds it due.
 */
export interface AdvanceTriggers extends Omit<FadeShape, 'totalSec'> {
  readonly kind: 'cut' | 'crossfade' | 'group_loop' | 'pause_until_advanced';
  readonly occupancyId: number;
  /** The trim end, in media seconds; null for a slide that plays to its file's end. */
  readonly endTimeSec: number | null;
  /** How long before the end the fade begins, in the seconds of the clock that reads the slide. */
  readonly transitionStartSec: number | null;
  /** How long the fade runs before it lands. */
  readonly runSec: number;
  /** What the incoming slide's clock leaves out of the run. */
  readonly uncarriedSec: number;
  /** The slide that a looping slideshow goes back to. */
  readonly groupLoopIndex: number | null;
  readonly countInBars: number;
  readonly pauseFadeStartSec: number | null;
  readonly pauseFadeSec: number;
  transitionStarted: boolean;
  pauseFadeStarted: boolean;
  advanceStarted: boolean;
}

export type TriggerEvent = 'transition-start' | 'pause-fade-start' | 'advance';

export interface AdvancePlanInput {
  readonly transition: PreparedTransition | null;
  /** The slide's length, or its lap's where that ends it. */
  readonly slideDurationSec: number;
  readonly trimEndSec: number | null;
  readonly pauseAtEndOverride: boolean;
  readonly groupLoop: { readonly index: number; readonly crossfadeSec: number } | null;
  /** The tempo where the media clock reads the slide, else 1. */
  readonly clockRate: number;
  /** Of the next slide, when it is counted in. */
  readonly nextCountIn: CountInTiming | null;
  readonly occupancyId: number;
  readonly currentTimeSec: number;
}

/** A player's last report falls a little short of its own length. */
const ADVANCE_EPSILON_SEC = 0.1;

/** Null for a slide without an end. Pause at End outranks the connector, and a slideshow's loop outranks a count. */
export function buildTriggers(input: AdvancePlanInput): AdvanceTriggers | null {
  const { transition, slideDurationSec, clockRate, groupLoop, nextCountIn } = input;
  if (!Number.isFinite(slideDurationSec)) return null;
  const remainingSec = Math.max(0, slideDurationSec - input.currentTimeSec);
  const hold = () => pauseTriggers(pauseFadePlan(slideDurationSec, remainingSec), input.trimEndSec, input.occupancyId);

  if (input.pauseAtEndOverride) return hold();
  const cut = cutTriggers(input.trimEndSec, input.occupancyId);
  if (groupLoop) {
    const fadeSec = Math.max(0, groupLoop.crossfadeSec);
    const fades = fadeSec > 0;
    return {
      ...cut,
      ...fadeFields({ overlapSec: fadeSec, ...crossfadeTiming(fadeSec, fadeSec) }),
      kind: 'group_loop',
      groupLoopIndex: groupLoop.index,
      transitionStartSec: fades ? leadInSec(slideDurationSec, fadeSec) : null,
      transitionStarted: !fades,
    };
  }
  if (nextCountIn && !isPauseUntilAdvanced(transition)) {
    const fade = countInAtSlideEnd(nextCountIn, connectorFade(transition), slideDurationSec);
    return {
      ...cut,
      ...fadeFields(fade),
      kind: 'crossfade',
      transitionStartSec: Math.max((fade.fadeOutDelaySec + fade.fadeOutSec) * clockRate, ADVANCE_EPSILON_SEC),
      countInBars: nextCountIn.bars,
      uncarriedSec: nextCountIn.sec,
    };
  }
  if (isCrossfade(transition)) {
    const fade = resolveSlideEndCrossfade(transition, remainingSec);
    return {
      ...cut,
      ...fadeFields(fade),
      kind: 'crossfade',
      transitionStartSec: leadInSec(slideDurationSec, fade.totalSec) * clockRate,
      uncarriedSec: fade.uncarriedSec,
    };
  }
  return isPauseUntilAdvanced(transition) ? hold() : cut;
}

/** The slide fades to black and holds there until the operator goes on. */
function pauseTriggers(plan: PauseFadePlan, trimEndSec: number | null, occupancyId: number): AdvanceTriggers {
  return {
    ...cutTriggers(trimEndSec, occupancyId),
    kind: 'pause_until_advanced',
    pauseFadeStartSec: plan.startSec,
    pauseFadeSec: plan.durationSec,
    transitionStarted: true,
  };
}

/** The same set for a fade that finds nothing to land on. */
export function cutAtEnd(triggers: AdvanceTriggers): AdvanceTriggers {
  return { ...triggers, ...NO_FADE, kind: 'cut', transitionStartSec: null };
}

/** The events now due, in the order they are acted on. An end that can't be read brings none. */
export function evaluateTriggers(
  triggers: AdvanceTriggers,
  positionSec: number,
  endSec: number,
  advanceEpsilonSec = ADVANCE_EPSILON_SEC,
): TriggerEvent[] {
  const events: TriggerEvent[] = [];
  if (!(Number.isFinite(endSec) && endSec > 0)) return events;

  const { transitionStartSec, pauseFadeStartSec, pauseFadeSec } = triggers;
  if (!triggers.transitionStarted && transitionStartSec !== null && positionSec >= endSec - transitionStartSec) {
    triggers.transitionStarted = true;
    events.push('transition-start');
  }
  if (!triggers.pauseFadeStarted && pauseFadeStartSec !== null && positionSec >= Math.max(0, endSec - pauseFadeSec)) {
    triggers.pauseFadeStarted = true;
    events.push('pause-fade-start');
  }
  if (!triggers.advanceStarted && positionSec >= endSec - advanceEpsilonSec) {
    triggers.advanceStarted = true;
    events.push('advance');
  }
  return events;
}

/** The media second that ends the slide. */
export function mediaEndOf({ endTimeSec }: AdvanceTriggers, reportedDurationSec: number): number {
  return endTimeSec ?? reportedDurationSec;
}

const NO_FADE = {
  overlapSec: 0,
  fadeInSec: 0,
  fadeOutSec: 0,
  fadeOutDelaySec: 0,
  runSec: 0,
  uncarriedSec: 0,
  countInBars: 0,
};

function cutTriggers(endTimeSec: number | null, occupancyId: number): AdvanceTriggers {
  return {
    ...NO_FADE,
    kind: 'cut',
    occupancyId,
    endTimeSec,
    transitionStartSec: null,
    groupLoopIndex: null,
    pauseFadeStartSec: null,
    pauseFadeSec: 0,
    transitionStarted: false,
    pauseFadeStarted: false,
    advanceStarted: false,
  };
}

function fadeFields({ overlapSec, fadeInSec, fadeOutSec, fadeOutDelaySec, totalSec }: FadeShape) {
  return { overlapSec, fadeInSec, fadeOutSec, fadeOutDelaySec, runSec: totalSec };
}

/** A fade longer than the slide begins with it. */
function leadInSec(slideDurationSec: number, totalSec: number): number {
  return slideDurationSec - transitionStartAt(slideDurationSec, totalSec);
}
