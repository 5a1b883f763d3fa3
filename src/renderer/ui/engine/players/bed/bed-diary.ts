import type { Log } from '../../../../../shared/log';
import { round } from '../../../../../shared/rounding';

/** What the field log is told of a half that is asked to play: whether it was opened in time. */
export function readinessOf(element: HTMLMediaElement) {
  const { readyState, networkState, buffered, currentTime } = element;
  let bufferedAheadSec: number | null = null;
  for (let range = 0; range < buffered.length; range += 1) {
    const endSec = buffered.end(range);
    if (buffered.start(range) <= currentTime && currentTime <= endSec)
      bufferedAheadSec = round(endSec - currentTime, 2);
  }
  return { readyState, networkState, bufferedAheadSec, warmed: readyState > 0 };
}

/** Follows a seam from the moment at which the arriving half is asked to play; the answer ends it and tells how it went. */
export function recordSeam(
  leaving: HTMLMediaElement,
  arriving: HTMLMediaElement,
  fadeSeconds: number,
): (waitedFor?: 'aborted') => Record<string, unknown> {
  const over = new AbortController();
  const once = { signal: over.signal, once: true };
  const askedAt = performance.now();
  let playingAt: number | null = null;
  let endedAt: number | null = null;
  let outgoingCurrentTime: number | null = null;
  const ticks = createTickGaps();

  arriving.addEventListener(
    'playing',
    () => {
      playingAt = performance.now();
      outgoingCurrentTime = seconds(leaving.currentTime);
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
  arriving.addEventListener('timeupdate', ticks.tick, { signal: over.signal });

  return (waitedFor) => {
    over.abort();
    return {
      fadeSeconds,
      playToPlayingMs: playingAt === null ? null : Math.round(playingAt - askedAt),
      waitedFor: waitedFor ?? (playingAt === null ? 'pending' : 'playing'),
      // This is a gap that was heard.
      outgoingEndedBeforeIncomingPlaying: endedAt !== null && (playingAt === null || endedAt < playingAt),
      worstTickGapMs: ticks.takeWorstMs(),
      outgoingCurrentTime,
      outgoingCurrentTimeAtSettle: seconds(leaving.currentTime),
      outgoingDuration: seconds(leaving.duration),
    };
  };
}

/** The time between the reports of a sounding element: a long one is a page that stood still. */
export interface TickGaps {
  tick(): void;
  /** The element rests: the time until it sounds again is no gap. */
  rest(): void;
  sinceTickMs(): number | null;
  /** The longest gap since the last call. */
  takeWorstMs(): number;
}

export function createTickGaps(now = () => performance.now()): TickGaps {
  let tickAt: number | null = null;
  let worstMs = 0;
  const sinceTickMs = () => (tickAt === null ? null : Math.round(now() - tickAt));
  return {
    tick() {
      worstMs = Math.max(worstMs, sinceTickMs() ?? 0);
      tickAt = now();
    },
    rest() {
      tickAt = null;
    },
    sinceTickMs,
    takeWorstMs() {
      const worst = worstMs;
      worstMs = 0;
      return worst;
    },
  };
}

const watched = new WeakSet<AudioContext>();

/** Tells each change of an audio graph's state, once however many beds play into it. */
export function watchAudioContext(context: AudioContext, log: Log): void {
  if (watched.has(context)) return;
  watched.add(context);
  const { sampleRate, baseLatency } = context;
  context.addEventListener('statechange', () => {
    log.event('engine.bed.audio-context', { state: context.state, sampleRate, baseLatency });
  });
}

function seconds(value: number): number | null {
  return Number.isFinite(value) ? round(value, 2) : null;
}
