import type { SlideClock } from '../slide/clock';
import type { SessionCore } from '../state/core';
import type { Publishing } from '../state/publishing';
import type { RunningSession } from '../state/running-session';
import { endingLapSec } from '../state/slide-length';

/** A slide that has ended and holds on black until the operator goes on. */
export interface Holds {
  /** A pause counts from here on: one pressed inside Fade to pause, or in the hold before, doesn't stop the next slide. */
  land(live: RunningSession): void;
  /** Takes the hold of Fade to pause back; true when it started the transport. */
  releaseFaded(live: RunningSession): boolean;
}

export function createHolds(core: SessionCore, clock: SlideClock, publishing: Publishing): Holds {
  const { ports, features } = core;

  function land(live: RunningSession): void {
    live.transitionState = 'waiting_advance';
    live.isPaused = false;
    live.triggers = null;
    clock.stop(live);
    features.reports.onPaused(live.currentTime);
    const endSec = Number.isFinite(live.slideDuration) ? live.slideDuration : endingLapSec(live);
    if (endSec !== null) clock.moveTo(live, endSec);
    publishing.broadcast();
    ports.push('playback:waiting-advance', {});
  }

  return {
    land,
    releaseFaded(live) {
      live.transitionState = 'idle';
      const wasStopped = !live.isPlaying;
      if (wasStopped) live.driver.play();
      else publishing.broadcast();
      return wasStopped;
    },
  };
}
