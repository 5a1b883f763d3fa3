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
  /** Goes by what the slide's player tells. One that is stuck tells the same second again and again. */
  follow(live: RunningSession, slideSec: number): void;
}

/** Where the slide is by the wall clock, beyond its end too, in seconds. */
export interface WallClock {
  /** Since its player last told its time. */
  readonly onAirSec: number;
  /** Since its player last moved on. */
  readonly dueSec: number;
}

const TICK_MS = 100;

export function createSlideClock(
  core: SessionCore,
  ticked: (live: RunningSession, wallClock: WallClock) => void,
): SlideClock {
  const now = core.ports.clock;
  // Time comes from the clock and never from counted ticks, which may be late.
  let baseMs = 0;
  let baseSec = 0;
  let movedMs = 0;

  function moveTo(live: RunningSession, slideSec: number): void {
    live.currentTime = slideSec;
    baseMs = now();
    baseSec = slideSec;
    movedMs = baseMs;
  }

  function follow(live: RunningSession, slideSec: number): void {
    const stuckSinceMs = slideSec === baseSec ? movedMs : null;
    moveTo(live, slideSec);
    movedMs = stuckSinceMs ?? baseMs;
  }

  const secondsSince = (ms: number) => baseSec + (now() - ms) / 1000;

  function tick(): void {
    const { live } = core;
    if (!live) return;
    if (live.song.pad?.holding) {
      moveTo(live, live.currentTime);
      return;
    }
    const onAirSec = secondsSince(baseMs);
    live.currentTime = Math.min(onAirSec, live.slideDuration);
    ticked(live, { onAirSec, dueSec: secondsSince(movedMs) });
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
    follow,
  };
}
