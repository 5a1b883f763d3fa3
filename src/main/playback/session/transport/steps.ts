import type { PreparedTransition } from '../../../../shared/playback/prepared-slide';
import { absoluteMediaTimeOf } from '../../../../shared/timing/media-time';
import { groupExitTarget, groupSpanAt } from '../../drivers/presenter-folding';
import { chooseTimeSource } from '../../timing/time-source';
import { isCrossfade } from '../../timing/transitions';
import type { DriverBody, GroupExit } from '../ports/driver';
import type { SlideClock } from '../slide/clock';
import { countFromRest } from '../slide/count-in';
import { releaseHold } from '../slide/holds';
import type { LoadSlide } from '../slide/load';
import type { PauseFade } from '../slide/pause-fade';
import type { RunSlide } from '../slide/run';
import type { SessionCore } from '../state/core';
import { standsAtEnd } from '../state/live-session';
import type { Publishing } from '../state/publishing';
import { type RunningSession, slideOnAir } from '../state/running-session';
import type { Crossfades } from './crossfades';
import { decideNext, type StepOn } from './next-step';
import type { EndPlaylist } from './playlist-end';

/**
 * The transport's steps. Each does nothing without a session, and nothing moves the picture once the exit's fade has
 * begun. Those that drivers choose from are the body; the others are the operator's own.
 */
export interface Steps extends DriverBody {
  /** The operator picks a slide of the list. */
  jump(index: number): void;
  crossfadeNow(): void;
}

const RAPID_NAV_MS = 500;
const CROSSFADE_NOW_SEC = 2;
const CROSSFADE_NOW: PreparedTransition = {
  type: 'crossfade',
  overlapDuration: CROSSFADE_NOW_SEC,
  fadeOutDuration: CROSSFADE_NOW_SEC,
  fadeInDuration: CROSSFADE_NOW_SEC,
  autoPadConfig: null,
};

export interface StepParts {
  readonly clock: SlideClock;
  readonly publishing: Publishing;
  readonly loadSlide: LoadSlide;
  readonly pauseFade: PauseFade;
  readonly runSlide: RunSlide;
  readonly crossfades: Crossfades;
  readonly endPlaylist: EndPlaylist;
}

export function createSteps(core: SessionCore, parts: StepParts): Steps {
  const { ports, diagnostics, features } = core;
  const { clock, publishing, loadSlide, pauseFade, runSlide, crossfades, endPlaylist } = parts;

  function cutTo(live: RunningSession, index: number, { paused = false, fromRest = false } = {}): void {
    if (!loadSlide(live, index)) return;
    if (paused) {
      clock.stop(live);
      live.isPaused = true;
      features.reports.onPaused(live.currentTime);
    }
    if (live.isPlaying && fromRest) countFromRest(core, live);
    runSlide(live);
    publishing.slideChange(live);
  }

  function next(auto: boolean): void {
    const { live } = core;
    if (!live || live.endFade) return;
    const { slides, currentIndex, crossfade } = live;
    const exit = auto ? null : groupExitTarget(slides, currentIndex);
    const holding = isAtRest(live);
    const step = decideNext({
      auto,
      holding,
      plays: holding ? !live.isPaused : live.isPlaying,
      padSounds: padSounds(live),
      pendingCut: live.pendingCut,
      crossfadeTo: crossfade?.targetIndex ?? null,
      inRapidWindow: ports.clock() < live.rapidNavUntilMs,
      fadingToPause: pauseFade.fadesToPause(),
      currentIndex,
      exitIndex: exit?.index ?? null,
      slideCount: slides.length,
    });
    if (step.kind === 'stay') return;
    if (holding) leaveRest(live);
    live.pendingCut = null;
    if (crossfade && step.kind === 'land-crossfade') {
      openRapidWindow(live);
      crossfades.landNow(live, crossfade, 'next-lands-crossfade');
      return;
    }
    // The slideshow is left from the slide that its own fade brings: the one before would come back.
    if (crossfade && step.kind === 'go' && step.mayFade) {
      crossfades.landNow(live, crossfade, 'next-lands-crossfade');
      // Edits that waited for the landing may have changed what comes next.
      next(auto);
      return;
    }
    crossfades.cancel(live);
    if (step.kind === 'go') {
      if (step.opensRapidWindow) openRapidWindow(live);
      live.rotation = auto ? 'auto-advance' : null;
      go(live, step, exit);
    } else endPlaylist(live);
  }

  function go(live: RunningSession, { index, ...step }: StepOn, exit: GroupExit | null): void {
    const own = slideOnAir(live)?.transition ?? null;
    const connector = exit ? (features.exitBridge.bind(exit) ?? exit.transition) : own;
    if (step.mayCountIn && crossfades.countedStep(live, index)) return;
    if (step.mayFade && isCrossfade(connector)) crossfades.step(live, index, connector);
    else cutTo(live, index, { fromRest: step.fromRest });
  }

  /** The operator's own step leaves a paused transport paused. */
  function leaveRest(live: RunningSession): void {
    if (live.hold) diagnostics.timeline('nav', 'next-releases-hold');
    releaseHold(live);
    if (!live.isPaused) clock.start(live);
  }

  /** Leaves a slideshow backwards whole, and enters one at its first slide. */
  function previous(): void {
    const { live } = core;
    if (!live || live.endFade) return;
    crossfades.cancel(live);
    openRapidWindow(live);
    const left = groupSpanAt(live.slides, live.currentIndex);
    const before = (left?.first ?? live.currentIndex) - 1;
    const entered = before < 0 ? left : groupSpanAt(live.slides, before);
    if (entered) live.groupRestartToken += 1;
    live.rotation = null;
    goToSlide(entered?.first ?? Math.max(0, before), false);
  }

  function goToSlide(index: number, paused: boolean): void {
    const { live } = core;
    if (!live || live.endFade || !live.slides[index]) return;
    if (isAtRest(live)) leaveRest(live);
    cutTo(live, index, { paused });
  }

  /** The session plays on also when the operator had paused in the hold. A pad that sounds is left as by Next. */
  function advance(): void {
    const { live } = core;
    if (!live || live.endFade || !isAtRest(live)) return;
    if (padSounds(live)) {
      live.driver.next(false);
      return;
    }
    const { occupancyId, slides, currentIndex } = live;
    releaseHold(live);
    live.pendingCut = 'released-hold';
    clock.start(live);
    // By itself a session would go on to the slideshow's next slide.
    live.driver.next(groupSpanAt(slides, currentIndex) === null);
    if (live.occupancyId !== occupancyId || !live.isPlaying) return;
    // An item with nothing after it plays on from where it was moved in the hold, else it is over.
    if (live.currentTime < live.slideDuration) runSlide(live);
    else live.driver.slideEnded('plan');
    publishing.flush();
  }

  /** From where it stands, the last slide would only end once more. */
  function playLastAgain(live: RunningSession): void {
    const slideshow = groupSpanAt(live.slides, live.currentIndex);
    if (slideshow) live.groupRestartToken += 1;
    clock.start(live);
    cutTo(live, slideshow?.first ?? live.currentIndex, { fromRest: true });
  }

  function openRapidWindow(live: RunningSession): void {
    live.rapidNavUntilMs = ports.clock() + RAPID_NAV_MS;
  }

  return {
    next,
    previous,
    goToSlide,
    advance,
    play() {
      const { live } = core;
      if (!live) return;
      live.isPaused = false;
      if (hasPlayedOut(live) && !live.endFade) return playLastAgain(live);
      if (!live.isPlaying) countFromRest(core, live);
      clock.start(live);
      features.reports.onPlaying();
      if (live.hold) pauseFade.startIfArmed(live);
      else {
        pauseFade.leaveEnd(live);
        runSlide(live);
      }
      publishing.broadcast();
    },
    pause() {
      const { live } = core;
      if (!live) return;
      crossfades.landPastDownbeat(live, 'pause');
      clock.stop(live);
      live.isPaused = true;
      features.reports.onPaused(live.currentTime);
      const { crossfade } = live;
      if (crossfade && !live.endFade) {
        crossfades.cancel(live);
        cutTo(live, crossfade.targetIndex);
      } else {
        live.triggers = null;
        publishing.broadcast();
      }
    },
    seek(slideElapsedSec) {
      const { live } = core;
      if (!live || live.endFade || live.crossfade || !Number.isFinite(slideElapsedSec)) return;
      live.driver.playheadMoved();
      features.reports.onPaused(live.currentTime);
      clock.moveTo(live, Math.min(Math.max(0, slideElapsedSec), live.slideDuration));
      const slide = slideOnAir(live);
      const mediaSec = absoluteMediaTimeOf(slide, live.currentTime);
      if (live.mediaCurrentTime !== null) live.mediaCurrentTime = mediaSec;
      // A player that is still to open, maybe in a window that is, opens where the operator now wants it.
      else if (live.heldStart || chooseTimeSource(slide) === 'media') {
        live.heldStart = { occupancyId: live.occupancyId, seconds: mediaSec };
      }
      pauseFade.liftBeforeWindow(live);
      if (live.isPlaying) {
        runSlide(live);
        features.reports.onPlaying();
      }
      publishing.broadcast();
      sendPlayerTo(core, live, mediaSec);
    },
    jump(index) {
      const { live } = core;
      if (!live || live.endFade || !live.slides[index]) return;
      if (live.crossfade) diagnostics.timeline('nav', 'operator-jump-cancels-crossfade', { toIndex: index });
      crossfades.cancel(live);
      if (live.slides[index].isGroupChild) live.groupRestartToken += 1;
      live.driver.goToSlide(index, false);
    },
    crossfadeNow() {
      const { live } = core;
      if (!live || live.endFade) return;
      const exit = groupExitTarget(live.slides, live.currentIndex);
      const index = exit?.index ?? live.currentIndex + 1;
      // A second crossfade into the same slide would start it over.
      if (!live.slides[index] || live.crossfade?.targetIndex === index) return;
      // At rest there is nothing that could fade.
      if (isAtRest(live) && !padSounds(live)) return advance();
      if (live.endOverride === 'pauseAtEnd') live.endOverride = 'none';
      ports.push('playback:pause-at-end-change', { pauseAtEnd: false, lapIsSlideEnd: false });
      // The bridge's pads now stand where the slide after the slideshow did.
      if (exit) features.exitBridge.bind(exit);
      if (!crossfades.countedStep(live, index, CROSSFADE_NOW_SEC)) crossfades.step(live, index, CROSSFADE_NOW);
    },
  };
}

/** The playlist has ended at the end of its last slide, and no other has been put after it since. */
function hasPlayedOut(live: RunningSession): boolean {
  const { currentTime, slideDuration, currentIndex, slides } = live;
  return standsAtEnd(live) && currentTime >= slideDuration && currentIndex === slides.length - 1;
}

/** The operator alone goes on from here. */
export function isAtRest(live: RunningSession): boolean {
  return live.hold !== null || standsAtEnd(live);
}

/** The one hold that isn't on black. */
function padSounds({ isPlaying, hold }: RunningSession): boolean {
  return isPlaying && hold === 'pad';
}

/** Remembers where the player was sent: reports that it made before it got there are dropped. */
export function sendPlayerTo({ ports }: SessionCore, live: RunningSession, mediaTimeSec: number): void {
  live.seekLanding = { mediaTimeSec, atMs: ports.clock() };
  live.playedOutId = null;
  ports.push('playback:seek', { time: mediaTimeSec });
}
