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

/** How long the slide's player has been in trouble, where the slide stands since. */
export interface PlayerSilence {
  readonly atSec: number;
  /** Since the player last told anything. */
  readonly untoldSec: number;
  /** Since it last moved on. */
  readonly stillSec: number;
}

const TICK_MS = 100;

export function createSlideClock(
  core: SessionCore,
  ticked: (live: RunningSession, silence: PlayerSilence) => void,
): SlideClock {
  const now = core.ports.clock;
  // Time comes from the clock and never from counted ticks, which may be late.
  let baseMs = 0;
  let baseSec = 0;
  let untoldMs = 0;
  let stillMs = 0;
  let tickedMs = 0;
  /** Nothing but the slide's player has moved the clock since it began to tick. */
  let runsOn = false;

  function setTo(live: RunningSession, slideSec: number): void {
    live.currentTime = slideSec;
    baseMs = now();
    baseSec = slideSec;
  }

  function moveTo(live: RunningSession, slideSec: number): void {
    setTo(live, slideSec);
    untoldMs = 0;
    stillMs = 0;
    runsOn = false;
  }

  function follow(live: RunningSession, slideSec: number): void {
    const isStuck = slideSec === baseSec;
    setTo(live, slideSec);
    untoldMs = 0;
    if (!isStuck) stillMs = 0;
  }

  /** A tick counts as one, however late: while the computer slept, no player could tell anything. */
  function hearSilence(): PlayerSilence {
    const passedMs = Math.min(TICK_MS, now() - tickedMs);
    tickedMs = now();
    untoldMs += passedMs;
    stillMs += passedMs;
    return { atSec: baseSec, untoldSec: untoldMs / 1000, stillSec: stillMs / 1000 };
  }

  function tick(): void {
    const { live } = core;
    if (!live) return;
    if (live.song.pad?.holding) {
      moveTo(live, live.currentTime);
      return;
    }
    live.currentTime = Math.min(baseSec + (now() - baseMs) / 1000, live.slideDuration);
    ticked(live, hearSilence());
  }

  return {
    start(live) {
      // The end of a slide in play may be planned anew at any time, which costs it neither time nor its next tick.
      if (live.isPlaying && runsOn) return;
      live.isPlaying = true;
      moveTo(live, live.currentTime);
      runsOn = true;
      tickedMs = now();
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
