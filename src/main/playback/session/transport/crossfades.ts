import type { PreparedTransition } from '../../../../shared/playback/prepared-slide';
import { countInOnStep } from '../../timing/count-in-crossfade';
import { chooseTimeSource } from '../../timing/time-source';
import { type FadeShape, resolveCrossfade } from '../../timing/transitions';
import type { SlideClock } from '../slide/clock';
import { countInto } from '../slide/count-in';
import { releaseHold } from '../slide/holds';
import type { LoadSlide } from '../slide/load';
import type { RunSlide } from '../slide/run';
import { newOccupancy, type SessionCore } from '../state/core';
import type { RunningCrossfade } from '../state/live-session';
import type { Publishing } from '../state/publishing';
import { type RunningSession, slideOnAir } from '../state/running-session';

/**
 * A crossfade tells the windows what arrives; the slide itself is loaded as the fade lands. One that has begun lands on
 * its own timer, is landed early by a press, or is cancelled: nothing else ends it.
 */
export interface Crossfades {
  /** At the slide's own end. */
  begin(live: RunningSession, fade: CrossfadeStart): void;
  /** An operator's step, on a connector's own fades. */
  step(live: RunningSession, targetIndex: number, connector: PreparedTransition | null): void;
  /** An operator's step into a song that is counted in; false when it isn't. */
  countedStep(live: RunningSession, targetIndex: number, padFadeOutSec?: number): boolean;
  /** Lands where the fade has got to. */
  landNow(live: RunningSession, running: RunningCrossfade, timelineMessage: string): void;
  /** A press means the song that the band plays already, once a count has reached its downbeat. */
  landPastDownbeat(live: RunningSession, press: 'pause' | 'pause-at-end' | 'pad-at-end'): void;
  /** The slide on air stays; who cancels moves on or runs it again. */
  cancel(live: RunningSession): void;
}

export interface CrossfadeStart extends Pick<RunningCrossfade, 'targetIndex' | 'runSec' | 'landing'> {
  readonly shape: Omit<FadeShape, 'totalSec'>;
  readonly countInBars?: number;
  readonly uncarriedSec?: number;
}

export interface CrossfadeParts {
  readonly clock: SlideClock;
  readonly publishing: Publishing;
  readonly loadSlide: LoadSlide;
  readonly runSlide: RunSlide;
  /** A slide's own fade has run, and the slide goes on to this place. */
  readonly slideEnded: (live: RunningSession, targetIndex: number) => void;
}

export function createCrossfades(core: SessionCore, parts: CrossfadeParts): Crossfades {
  const { ports, timers, diagnostics, features } = core;
  const { clock, publishing, loadSlide, runSlide, slideEnded } = parts;

  function begin(live: RunningSession, fade: CrossfadeStart): void {
    const { targetIndex, shape, runSec, landing, countInBars = 0, uncarriedSec = 0 } = fade;
    const running: RunningCrossfade = {
      targetIndex,
      startedAtMs: ports.clock(),
      incomingOccupancyId: newOccupancy(core),
      runSec,
      landing,
      countInBars,
      uncarriedSec,
      slideshowSec: (live.slideshowClock?.bankedSec ?? 0) + live.currentTime,
    };
    const nextSlide = live.slides[targetIndex] ?? null;
    // The windows take a fade to black off with the slide that it was for.
    timers.stop('fade-to-pause');
    live.pauseFade = null;
    live.crossfade = running;
    releaseHold(live);
    if (nextSlide) features.song.countFade(nextSlide.id, countInBars);
    publishing.broadcast();
    ports.push('playback:transition-start', {
      type: 'crossfade',
      duration: shape.overlapSec,
      fadeOutDuration: shape.fadeOutSec,
      fadeInDuration: shape.fadeInSec,
      fadeOutDelay: shape.fadeOutDelaySec,
      nextSlide,
      nextOccupancyId: String(running.incomingOccupancyId),
      countInBars,
    });
    timers.after('landing', runSec * 1000, () => {
      if (landing === 'slide-end') slideEnded(live, targetIndex);
      land(live, running, runSec - uncarriedSec);
    });
  }

  /** An operator's fade replaces the slide's own end. */
  function beginStep(live: RunningSession, fade: Omit<CrossfadeStart, 'landing'>): void {
    live.triggers = null;
    begin(live, { ...fade, landing: 'own-timer' });
  }

  function land(live: RunningSession, running: RunningCrossfade, carriedSec: number): void {
    const { targetIndex, countInBars } = running;
    const target = live.slides[targetIndex];
    if (loadSlide(live, targetIndex, running.incomingOccupancyId)) {
      // Pads that left with the load may have brought another slide here, which nobody counted in.
      if (countInBars > 0 && live.currentSlideId === target?.id) features.song.countIn(target.id, countInBars);
      // While the transport rests, the slide has come in but not begun.
      if (carriedSec > 0 && live.isPlaying) {
        clock.moveTo(live, Math.min(carriedSec, live.slideDuration));
        countOnce(live, running);
      }
    } else drop(live);
    runSlide(live);
    publishing.slideChange(live);
  }

  /** Two slides of one slideshow have both counted the fade. */
  function countOnce(live: RunningSession, running: RunningCrossfade): void {
    const { slideshowClock, currentTime } = live;
    if (!slideshowClock?.bankedSec) return;
    live.slideshowClock = { ...slideshowClock, bankedSec: running.slideshowSec + ageSec(running) - currentTime };
  }

  function landNow(live: RunningSession, running: RunningCrossfade, message: string): void {
    const wallClockCarriedSec = ageSec(running);
    // A still that was fading in gets its full time from here.
    const onMediaClock = chooseTimeSource(live.slides[running.targetIndex] ?? null) === 'media';
    const carried = onMediaClock ? Math.max(0, wallClockCarriedSec - running.uncarriedSec) : 0;
    diagnostics.timeline('nav', message, { toIndex: running.targetIndex, carried, wallClockCarriedSec });
    live.rotation = null;
    ports.push('playback:transition-complete', {});
    land(live, running, carried);
  }

  function ageSec({ startedAtMs }: RunningCrossfade): number {
    return Math.max(0, (ports.clock() - startedAtMs) / 1000);
  }

  function drop(live: RunningSession): void {
    timers.stop('landing');
    live.crossfade = null;
  }

  return {
    begin,
    step(live, targetIndex, connector) {
      const shape = resolveCrossfade(connector);
      beginStep(live, { targetIndex, shape, runSec: shape.totalSec });
    },
    countedStep(live, targetIndex, padFadeOutSec) {
      if (!live.isPlaying || live.crossfade?.targetIndex === targetIndex) return false;
      const count = countInto(core, live, targetIndex);
      if (!count) return false;
      const shape = countInOnStep(count, slideOnAir(live), padFadeOutSec);
      beginStep(live, {
        targetIndex,
        shape,
        runSec: shape.totalSec,
        countInBars: count.bars,
        uncarriedSec: count.sec,
      });
      return true;
    },
    landNow,
    landPastDownbeat(live, press) {
      const { crossfade } = live;
      if (!crossfade || crossfade.countInBars === 0 || ageSec(crossfade) < crossfade.uncarriedSec) return;
      landNow(live, crossfade, `${press}-lands-count`);
    },
    cancel(live) {
      const { crossfade } = live;
      if (!crossfade) return;
      drop(live);
      if (crossfade.countInBars > 0) features.song.fadeCalledOff();
      features.liveEdit.dropDeferred();
      ports.push('playback:transition-cancel', {});
    },
  };
}
