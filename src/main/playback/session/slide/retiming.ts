import { absoluteMediaTimeOf } from '../../../../shared/timing/media-time';
import { chooseTimeSource, mediaElapsedOf } from '../../timing/time-source';
import type { SessionCore } from '../state/core';
import type { Publishing } from '../state/publishing';
import { changeSlideOnAir, type RunningSession, slideOnAir } from '../state/running-session';
import { timeSlide } from '../state/slide-length';
import type { SlideClock } from './clock';
import type { PauseFade } from './pause-fade';
import type { RunSlide } from './run';

/** What a change of tempo, order or pad does to the time of the slide on air. */
export interface Retiming {
  /** Plays on from the same place of the media; who changes the rate times the slide again after it. */
  changeRate(live: RunningSession, rate: number): void;
  retime(live: RunningSession): void;
}

export function createRetiming(
  core: SessionCore,
  clock: SlideClock,
  publishing: Publishing,
  pauseFade: PauseFade,
  runSlide: RunSlide,
): Retiming {
  return {
    changeRate(live, playbackRate) {
      const before = slideOnAir(live);
      const mediaSec = absoluteMediaTimeOf(before, live.currentTime);
      changeSlideOnAir(live, { playbackRate });
      if (chooseTimeSource(before) === 'media') clock.moveTo(live, mediaElapsedOf(slideOnAir(live), mediaSec));
    },
    retime(live) {
      timeSlide(core, live);
      pauseFade.liftBeforeWindow(live);
      runSlide(live);
      publishing.broadcast();
    },
  };
}
