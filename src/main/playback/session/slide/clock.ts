import type { SessionCore } from '../state/core';
import type { RunningSession } from '../state/running-session';

/**
 * Runs the transport and counts the slide's seconds. It ticks exactly while the transport plays, so nothing else may
 * write `isPlaying` or `currentTime`.
 */
export interface SlideClock {
  start(live: RunningSession): void;
  stop(live: RunningSession): void;
  moveTo(live: RunningSession, slideSec: number): void;
}

const TICK_MS = 100;

/** `ticked` is given the seconds on air, which go on counting beyond the slide's end. */
export function createSlideClock(
  core: SessionCore,
  ticked: (live: RunningSession, onAirSec: number) => void,
): SlideClock {
  const now = core.ports.clock;
  // Time comes from the clock and never from counted ticks, which may be late.
  let baseMs = 0;
  let baseSec = 0;

  function moveTo(live: RunningSession, slideSec: number): void {
    live.currentTime = slideSec;
    baseMs = now();
    baseSec = slideSec;
  }

  function tick(): void {
    const { live } = core;
    if (!live) return;
    if (live.song.pad?.holding) {
      moveTo(live, live.currentTime);
      return;
    }
    const onAirSec = baseSec + (now() - baseMs) / 1000;
    live.currentTime = Math.min(onAirSec, live.slideDuration);
    ticked(live, onAirSec);
  }

  return {
    start(live) {
      live.isPlaying = true;
      moveTo(live, live.currentTime);
      core.timers.every('tick', TICK_MS, tick);
    },
    stop(live) {
      live.isPlaying = false;
      core.timers.stop('tick');
    },
    moveTo,
  };
}
