import type { SeamFacts } from '../../../shared/log/playback/engine';
import { round } from '../../../shared/values/rounding';
import { createTickGaps } from './tick-gaps';

/** How a seam went, as the field log tells it. */
export interface SeamRecord {
  /** `waitedFor` is "aborted" for a seam that was cut off. */
  close(waitedFor?: 'aborted'): SeamFacts;
}

type SeamElement = Pick<HTMLMediaElement, 'addEventListener' | 'currentTime' | 'duration'>;

/** Follows a seam from the moment at which the arriving element is asked to play. */
export function recordSeam(leaving: SeamElement, arriving: SeamElement, fadeSeconds: number): SeamRecord {
  const closed = new AbortController();
  const { signal } = closed;
  const ticks = createTickGaps();
  const askedAt = performance.now();
  let playingAt: number | null = null;
  let endedAt: number | null = null;
  let outgoingCurrentTime: number | null = null;
  let outgoingDuration: number | null = null;
  // A page that stands still from here on holds up the first report too.
  ticks.tick();

  arriving.addEventListener(
    'playing',
    () => {
      // Again after a stall: what left may have run out by then.
      playingAt = performance.now();
      outgoingCurrentTime = hundredths(leaving.currentTime);
      outgoingDuration = hundredths(leaving.duration);
    },
    { signal },
  );
  leaving.addEventListener(
    'ended',
    () => {
      endedAt = performance.now();
    },
    { signal, once: true },
  );
  arriving.addEventListener('timeupdate', ticks.tick, { signal });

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
        outgoingDuration,
        outgoingCurrentTimeAtSettle: hundredths(leaving.currentTime),
        outgoingDurationAtSettle: hundredths(leaving.duration),
      };
    },
  };
}

function hundredths(value: number): number | null {
  return Number.isFinite(value) ? round(value, 2) : null;
}
