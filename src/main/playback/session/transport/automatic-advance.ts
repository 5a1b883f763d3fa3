import { groupExitTarget } from '../../drivers/presenter-folding';
import { type AdvanceTriggers, cutAtEnd, evaluateTriggers, type TriggerEvent } from '../../timing/advance';
import { chooseTimeSource } from '../../timing/time-source';
import { isCrossfade } from '../../timing/transitions';
import type { PlayerSilence } from '../slide/clock';
import type { Holds } from '../slide/holds';
import { closePlay } from '../slide/load';
import type { PauseFade } from '../slide/pause-fade';
import type { RunSlide } from '../slide/run';
import type { SessionCore } from '../state/core';
import type { Publishing } from '../state/publishing';
import { type RunningSession, slideOnAir } from '../state/running-session';
import { learnLength } from '../state/slide-length';
import type { Crossfades } from './crossfades';

/** How a slide ends by itself. Every way there, on either clock, acts on the one trigger set of the slide on air. */
export interface AutomaticAdvance {
  /** The slide's clock has ticked. */
  ticked(live: RunningSession, silence: PlayerSilence): void;
  /** Acts on what one look at the triggers found due. */
  fire(live: RunningSession, events: readonly TriggerEvent[]): void;
  /** Ends the slide now, unless its end has begun. */
  endNow(live: RunningSession, triggers: AdvanceTriggers): void;
  /** Marks that the slide on air ended by itself, and went on or back to this place. */
  recordEnd(live: RunningSession, targetIndex: number): void;
}

/** How long a slideshow's video may tell nothing past its end before it is cut away. */
const SILENT_CHILD_SEC = 0.5;
/**
 * How long any slide's player may stand still, which has failed, is stuck or has gone, beyond the time that the slide had
 * left: the service must go on. A player that only has to wait for a slow disk gets there first.
 */
const STUCK_SEC = 5;

export function createAutomaticAdvance(
  core: SessionCore,
  publishing: Publishing,
  runSlide: RunSlide,
  crossfades: Crossfades,
  holds: Holds,
  pauseFade: PauseFade,
): AutomaticAdvance {
  const { ports, diagnostics, features } = core;

  /** Acts on the set that the events came from, since acting on one may replace it. */
  function fire(live: RunningSession, events: readonly TriggerEvent[]): void {
    const { triggers } = live;
    if (!triggers || live.endFade) return;
    for (const event of events) {
      if (event === 'transition-start') startFade(live, triggers);
      else if (event === 'pause-fade-start') fadeToHold(live, triggers);
      else if (!live.crossfade) end(live, triggers);
    }
  }

  function fadeToHold(live: RunningSession, triggers: AdvanceTriggers): void {
    triggers.pauseFadeStarted = true;
    pauseFade.show(live, triggers.pauseFadeStartSec ?? 0, triggers.pauseFadeSec);
  }

  function startFade(live: RunningSession, triggers: AdvanceTriggers): void {
    if (live.crossfade) return;
    const bridged = bindsExit(live, triggers);
    const targetIndex = triggers.groupLoopIndex ?? live.currentIndex + 1;
    if (!bridged || !live.slides[targetIndex]) {
      live.triggers = cutAtEnd(triggers);
      return;
    }
    const counted = triggers.countInBars > 0;
    // A counted slide is heard to its end, any other ends for the reports where its fade begins.
    if (counted) live.rotation = 'auto-advance';
    else closePlay(core, live);
    triggers.advanceStarted = true;
    crossfades.begin(live, {
      targetIndex,
      shape: triggers,
      runSec: triggers.runSec,
      landing: counted ? 'own-timer' : 'slide-end',
      countInBars: triggers.countInBars,
      uncarriedSec: triggers.uncarriedSec,
    });
  }

  /** Builds the bridge that the fade was planned on; false when there turns out to be none. */
  function bindsExit(live: RunningSession, { kind }: AdvanceTriggers): boolean {
    const slide = slideOnAir(live);
    if (kind !== 'crossfade' || !slide || !features.exitBridge.entryFade(slide)) return true;
    const exit = groupExitTarget(live.slides, live.currentIndex);
    return exit !== null && isCrossfade(features.exitBridge.bind(exit));
  }

  function end(live: RunningSession, triggers: AdvanceTriggers): void {
    if (live.endFade) return;
    if (triggers.kind === 'pause_until_advanced') {
      // A player that ended early came to no fade, and the slide still holds on black.
      if (!triggers.pauseFadeStarted) fadeToHold(live, triggers);
      holds.land(live, 'connector');
    } else if (!live.hold) goOn(live, triggers.groupLoopIndex);
  }

  function goOn(live: RunningSession, loopIndex: number | null): void {
    recordEnd(live, loopIndex ?? live.currentIndex + 1);
    if (loopIndex === null) {
      // A crossfade that comes here has missed its time.
      live.pendingCut = live.triggers?.kind === 'crossfade' ? 'faded' : null;
      live.driver.slideEnded('plan');
    } else live.driver.goToSlide(loopIndex, false);
  }

  function endNow(live: RunningSession, triggers: AdvanceTriggers): void {
    triggers.advanceStarted = true;
    end(live, triggers);
  }

  function recordEnd(live: RunningSession, targetIndex: number): void {
    diagnostics.timeline('nav', 'advance-won', {
      source: 'main',
      pauseAtEnd: live.endOverride === 'pauseAtEnd',
      kind: live.triggers?.kind ?? null,
    });
    const loopsBack = targetIndex <= live.currentIndex;
    live.rotation = loopsBack ? 'loop-back' : 'auto-advance';
    if (loopsBack) diagnostics.timeline('nav', 'group-loop-back', { toIndex: targetIndex });
  }

  function cutSilent(
    live: RunningSession,
    triggers: AdvanceTriggers,
    { atSec, untoldSec, stillSec }: PlayerSilence,
  ): void {
    if (triggers.advanceStarted) return;
    // A file may well play on past its stored length.
    const leftSec = Math.max(0, live.slideDuration - atSec);
    const isSilentChild = slideOnAir(live)?.isGroupChild && untoldSec >= leftSec + SILENT_CHILD_SEC;
    if (!isSilentChild && stillSec < leftSec + STUCK_SEC) return;
    ports.log.warn(isSilentChild ? 'playback.slideshow.child-no-media-time' : 'playback.slide.no-media-time', {
      slideId: live.currentSlideId,
      slideDurationSec: live.slideDuration,
      lastMediaTimeSec: live.mediaCurrentTime,
    });
    endNow(live, triggers);
  }

  return {
    ticked(live, silence) {
      const { triggers } = live;
      const slide = slideOnAir(live);
      if (triggers && Number.isFinite(live.slideDuration)) {
        if (chooseTimeSource(slide) === 'elapsed') {
          fire(live, evaluateTriggers(triggers, live.currentTime, live.slideDuration, 0));
        } else if (live.playedOutId === live.occupancyId && !live.crossfade) {
          live.playedOutId = null;
          endNow(live, triggers);
        } else cutSilent(live, triggers, silence);
      } else if (silence.stillSec >= STUCK_SEC && learnLength(core, live, silence.atSec + STUCK_SEC)) {
        // Nobody has measured its file, and its player tells nothing either.
        runSlide(live);
      }
      publishing.broadcast();
    },
    fire,
    endNow,
    recordEnd,
  };
}
