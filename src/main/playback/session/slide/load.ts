import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';
import { groupLoopBackTarget } from '../../drivers/presenter-folding';
import { newOccupancy, type SessionCore } from '../state/core';
import type { RunningSession } from '../state/running-session';
import { timeSlide } from '../state/slide-length';
import type { SlideClock } from './clock';
import { releaseHold } from './holds';
import { bedVolumeOf, nextSlideshowClock } from './slideshow';

/**
 * Puts a slide on air under an occupancy of its own, the one that the windows were told ahead if there is one, and
 * answers false when the queue holds none there. The transport stays as it is: who loads a slide plans its end and tells
 * the windows.
 */
export type LoadSlide = (live: RunningSession, index: number, promisedOccupancyId?: number) => boolean;

export function createLoadSlide(core: SessionCore, clock: SlideClock): LoadSlide {
  const { timers, diagnostics, features } = core;

  /** Pads and bridges that the step leaves behind go first, which may move the slide asked for. */
  function tidyQueue(index: number): number {
    const target = features.padAtEnd.land(index);
    features.exitBridge.dropStaleBridge(target);
    return target;
  }

  function closeOutgoing(live: RunningSession, coming: PreparedSlide): void {
    closePlay(core, live);
    diagnostics.slideEnded();
    features.song.leaving();
    features.levels.leaving(coming);
  }

  function takePlace(live: RunningSession, index: number, slide: PreparedSlide, occupancyId: number): void {
    const outgoingSec = live.currentTime;
    live.occupancyId = occupancyId;
    live.currentIndex = index;
    live.currentSlideId = slide.id;
    clock.moveTo(live, 0);
    live.slideshowClock = nextSlideshowClock(live.slideshowClock, outgoingSec, slide, live.groupRestartToken);
    live.driver.playheadMoved();
  }

  function forgetOutgoing(live: RunningSession): void {
    timers.stop('landing');
    timers.stop('fade-to-pause');
    live.crossfade = null;
    live.triggers = null;
    releaseHold(live);
    live.endedBy = null;
    live.mediaCurrentTime = null;
    live.mediaDuration = null;
    live.toldLengthSec = null;
    live.lastReportedMediaTime = 0;
    live.heldStart = null;
    live.seekLanding = null;
    live.endOverride = 'none';
  }

  function enter(live: RunningSession, slide: PreparedSlide): void {
    live.volume = bedVolumeOf(slide) ?? slide.volume;
    timeSlide(core, live);
    diagnostics.slideLoaded(slide);
    features.reports.slideEntered(slide, { playing: live.isPlaying, positionSec: live.currentTime });
    // An Apply that waited for a crossfade changes the queue here.
    features.liveEdit.landed();
  }

  return (live, asked, promisedOccupancyId) => {
    const index = tidyQueue(asked);
    const target = live.slides[index];
    if (!target) return false;
    closeOutgoing(live, target);
    // What was held back or dragged on the slide that leaves, the one that comes may take.
    const slide = live.slides[index] ?? target;
    takePlace(live, index, slide, promisedOccupancyId ?? newOccupancy(core));
    forgetOutgoing(live);
    enter(live, slide);
    preloadNext(core, live);
    return true;
  };
}

/** The play on air ends here for the reports. */
export function closePlay({ features: { reports } }: SessionCore, { currentTime }: RunningSession): void {
  if (!reports.hasOpenPlay()) return;
  reports.onPaused(currentTime);
  reports.endPlay(currentTime);
}

/** Has the windows ready the slide that comes next. The last one of a looping slideshow goes back instead of on. */
export function preloadNext({ ports }: SessionCore, { slides, currentIndex }: RunningSession): void {
  const index = groupLoopBackTarget(slides, currentIndex)?.index ?? currentIndex + 1;
  const slide = slides[index];
  if (slide) ports.push('playback:preload-slide', { index, slide });
}
