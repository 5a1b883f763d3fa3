import type { SlideClock } from '../slide/clock';
import type { SessionCore } from '../state/core';
import type { Hold } from '../state/live-session';
import type { Publishing } from '../state/publishing';
import type { RunningSession } from '../state/running-session';
import { endingLapSec } from '../state/slide-length';

/** Keeps the slide on air where it is until the operator goes on. */
export interface Holds {
  /**
   * The slide has ended on black. A pause counts from here on: one pressed inside Fade to pause, or in the hold before,
   * doesn't stop the next slide.
   */
  land(live: RunningSession, hold: Exclude<Hold, 'pad'>): void;
  /** The last pad after a slide has begun to sound. */
  keepPad(live: RunningSession): void;
  /** Takes the hold of Fade to pause back; true when it started the transport. */
  releaseFaded(live: RunningSession): boolean;
}

export function createHolds(core: SessionCore, clock: SlideClock, publishing: Publishing): Holds {
  const { ports, features } = core;

  function tell(): void {
    publishing.broadcast();
    ports.push('playback:waiting-advance', {});
  }

  return {
    land(live, hold) {
      live.hold = hold;
      live.isPaused = false;
      live.triggers = null;
      clock.stop(live);
      features.reports.onPaused(live.currentTime);
      const endSec = Number.isFinite(live.slideDuration) ? live.slideDuration : endingLapSec(live);
      if (endSec !== null) clock.moveTo(live, endSec);
      tell();
    },
    keepPad(live) {
      // It may have faded to pause already.
      live.hold ??= 'pad';
      tell();
    },
    releaseFaded(live) {
      releaseHold(live);
      const wasStopped = !live.isPlaying;
      if (wasStopped) live.driver.play();
      else publishing.broadcast();
      return wasStopped;
    },
  };
}

/** The slide goes on, or another one comes; who does either tells the windows. */
export function releaseHold(live: RunningSession): void {
  live.hold = null;
}
