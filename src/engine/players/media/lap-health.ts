import type { Log } from '../../../shared/log';
import type { LoopHealthLine } from '../../../shared/log/playback/engine';

export interface LapHealthOptions {
  readonly element: Pick<HTMLMediaElement, 'currentTime' | 'paused' | 'ended'>;
  /** False while the operator has paused the slide. */
  readonly intendedPlaying: () => boolean;
  /** Plays the lap again from its start. */
  readonly restart: () => void;
  readonly path: 'seamless' | 'crossfade';
  readonly log: Pick<Log, 'event'>;
}

/** Not by display frames: a covered window gets none. */
const TICK_MS = 1000;
const MOVED_SEC = 0.05;
const TICKS_STILL = 2;

/**
 * Watches the lap that a seam brought in: tells the field log how it goes, and starts it over, once, when it stands
 * still. Answers what ends the watch.
 */
export function scheduleLoopHealthCheck({
  element,
  intendedPlaying,
  restart,
  path,
  log,
}: LapHealthOptions): () => void {
  let previousSec: number | null = null;
  let ticksStill = 0;
  let told: 'health-ok' | 'health-paused' | null = null;
  const timer = setInterval(tick, TICK_MS);

  function tick() {
    const { currentTime, paused, ended } = element;
    const advanced = previousSec === null ? 0 : currentTime - previousSec;
    const facts = { path, currentTime, advanced, paused, ended };
    if (paused && !intendedPlaying()) {
      previousSec = null;
      ticksStill = 0;
      tellOnce('health-paused', { ...facts, reason: 'operator' });
      return;
    }
    const isFirst = previousSec === null;
    previousSec = currentTime;
    if (isFirst) return;
    if (!ended && Math.abs(advanced) > MOVED_SEC) {
      ticksStill = 0;
      tellOnce('health-ok', facts);
      return;
    }
    ticksStill += 1;
    if (ticksStill < TICKS_STILL) return;
    clearInterval(timer);
    log.event('engine.loop.health-stall', { ...facts, recovering: true });
    restart();
  }

  function tellOnce(outcome: 'health-ok' | 'health-paused', facts: LoopHealthLine) {
    if (told !== outcome) log.event(`engine.loop.${outcome}`, facts);
    told = outcome;
  }

  return () => clearInterval(timer);
}
