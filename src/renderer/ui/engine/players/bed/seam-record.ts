import { round } from '../../../../../shared/values/rounding';
import { createTickGaps } from './tick-gaps';

/** How a seam went, as the field log tells it. */
export interface SeamRecord {
  /** `waitedFor` is "aborted" for a seam that was cut off. */
  close(waitedFor?: 'aborted'): Readonly<Record<string, unknown>>;
}

/** Follows a seam from the moment at which the arriving element is asked to play. */
export function recordSeam(leaving: HTMLMediaElement, arriving: HTMLMediaElement, fadeSeconds: number): SeamRecord {
  const closed = new AbortController();
  const once = { signal: closed.signal, once: true };
  const ticks = createTickGaps();
  const askedAt = performance.now();
  let playingAt: number | null = null;
  let endedAt: number | null = null;
  let outgoingCurrentTime: number | null = null;

  arriving.addEventListener(
    'playing',
    () => {
      playingAt = performance.now();
      outgoingCurrentTime = hundredths(leaving.currentTime);
    },
    once,
  );
  leaving.addEventListener(
    'ended',
    () => {
      endedAt = performance.now();
    },
    once,
  );
  arriving.addEventListener('timeupdate', ticks.tick, { signal: closed.signal });

  return {
    close(waitedFor) {
      closed.abort();
      return {
        fadeSeconds,
        playToPlayingMs: playingAt === null ? null : Math.round(playingAt - askedAt),
        waitedFor: waitedFor ?? (playingAt === null ? 'pending' : 'playing'),
        // This is a gap that was heard.
        outgoingEndedBeforeIncomingPlaying: endedAt !== null && (playingAt === null || endedAt < playingAt),
        worstTickGapMs: ticks.takeWorstMs(),
        outgoingCurrentTime,
        outgoingCurrentTimeAtSettle: hundredths(leaving.currentTime),
        outgoingDuration: hundredths(leaving.duration),
      };
    },
  };
}

function hundredths(value: number): number | null {
  return Number.isFinite(value) ? round(value, 2) : null;
}
