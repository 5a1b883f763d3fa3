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

/** Where the slide is by the wall clock, which counts on beyond its end. */
export interface WallClock {
  /** Counted on from the last time that its player told. */
  readonly onAirSec: number;
  /** Where it would be if its player had moved on ever since it last did. */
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
  /** When the slide came to `baseSec`: earlier than `baseMs` while its player is stuck there. */
  let movedMs = 0;
  /** Nothing but the slide's player has moved the clock since it began to tick. */
  let runsOn = false;

  function setTo(live: RunningSession, slideSec: number): void {
    live.currentTime = slideSec;
    baseMs = now();
    baseSec = slideSec;
  }

  function moveTo(live: RunningSession, slideSec: number): void {
    setTo(live, slideSec);
    movedMs = baseMs;
    runsOn = false;
  }

  function follow(live: RunningSession, slideSec: number): void {
    const isStuck = slideSec === baseSec;
    setTo(live, slideSec);
    if (!isStuck) movedMs = baseMs;
  }

  const countedOnFrom = (ms: number) => baseSec + (now() - ms) / 1000;

  function tick(): void {
    const { live } = core;
    if (!live) return;
    if (live.song.pad?.holding) {
      moveTo(live, live.currentTime);
      return;
    }
    const onAirSec = countedOnFrom(baseMs);
    live.currentTime = Math.min(onAirSec, live.slideDuration);
    ticked(live, { onAirSec, dueSec: countedOnFrom(movedMs) });
  }

  return {
    start(live) {
      // The end of a slide in play may be planned anew at any time, which costs it neither time nor its next tick.
      if (live.isPlaying && runsOn) return;
      live.isPlaying = true;
      moveTo(live, live.currentTime);
      runsOn = true;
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
