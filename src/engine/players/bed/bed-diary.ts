/*
 * Turns the course of a bed into log events and a health report that can be read afterwards. The
 * bed player calls it at each turn: when play is asked for, when a track sounds or fails, around
 * each seam and at the end. It keeps only whether the bed should be playing, its seat in the
 * health report and the seam that is open; everything else is read from the queue and the sounding
 * element at that moment. A seam must therefore be announced after the two halves have changed
 * places.
 */
import type { Log } from '../../../shared/log';
import { round } from '../../../shared/values/rounding';
import { type HealthSeat, startSessionHealth } from '../../health/window-health';
import type { PlayerContext } from '../protocol';
import type { BedQueue } from './bed-queue';
import { recordSeam, type SeamRecord } from './seam-record';
import { createTickGaps } from './tick-gaps';

/** What the field log is told of a bed: enough to say, afterwards, why it went quiet. */
export interface BedDiary {
  /** The sounding element has moved on. */
  tick(): void;
  /**
   * The bed goes quiet on purpose: on a pause, a stop or its teardown.
   */
  rest(): void;
  playAsked(reason: 'entry' | 'resume' | 'seam'): void;
  playRefused(refusal: Error): void;
  /**
   * The seam is given as a position in the track, not as the time left until it.
   */
  trackSounds(reason: 'start' | 'seam', level: number, seamSec: number): void;
  trackFailed(id: string | null): void;
  allTracksFailed(): void;
  seamBegins(leaving: HTMLMediaElement, fadeSec: number): void;
  /** Answers whether the seam was heard. */
  seamEnds(): boolean;
  fadeScheduled(to: 0 | 1, seconds: number, delaySec: number): void;
  /** The bed is over. */
  close(reason: string): void;
}

export interface BedDiaryOptions extends Pick<PlayerContext, 'audioContext' | 'log' | 'host'> {
  readonly groupId: string | null;
  readonly queue: Pick<BedQueue, 'current' | 'index' | 'length'>;
  /** The half whose turn it is. */
  sounding(): HTMLMediaElement;
}

/** The layer puts its level right now and then, which is nothing to tell. */
const SHORTEST_FADE_SEC = 0.05;

export function createBedDiary({ audioContext, log, host, groupId, queue, sounding }: BedDiaryOptions): BedDiary {
  const ticks = createTickGaps();
  let playing = false;
  // Taken at the first play and kept through every rest until the bed is closed.
  let seat: HealthSeat | null = null;
  let seam: SeamRecord | null = null;

  // Tells an open seam once and forgets it. Without one it answers false, as for tracks that cross
  // while the bed rests.
  function closeSeam(waitedFor?: 'aborted') {
    if (!seam) return false;
    log.event('engine.bed.seam-gap', { groupId, ...seam.close(waitedFor) });
    seam = null;
    return true;
  }

  return {
    tick: ticks.tick,
    rest() {
      playing = false;
      ticks.rest();
    },
    playAsked(reason) {
      playing = true;
      watchAudioContext(audioContext, log);
      // A bed that only waits for its turn has no say.
      seat ??= startSessionHealth({
        log,
        host,
        // Asks for the sounding element anew at each report, so the figures follow the halves as
        // they take turns.
        contribute: () => ({
          groupId,
          worstTickGapMs: ticks.takeWorstMs(),
          playing,
          paused: sounding().paused,
          readyState: sounding().readyState,
          msSinceTick: ticks.sinceTickMs(),
        }),
      });
      const readiness = readinessOf(sounding());
      // A resume with data at hand is nothing to tell: a ready state of 3 or 4 stays silent, 2 is
      // logged. Entries and seams are told whatever the state.
      if (reason === 'resume' && readiness.readyState >= HTMLMediaElement.HAVE_FUTURE_DATA) return;
      log.event('engine.bed.play', { groupId, reason, ...readiness });
    },
    playRefused: ({ name }) => log.warn('engine.bed.play-rejected', { groupId, reason: name }),
    trackSounds(reason, level, seamSec) {
      const { currentTime, duration } = sounding();
      // The length is NaN before the metadata is in and can be infinite for a stream; neither can
      // be logged as a number of seconds. With a known one, a seam at 174 and a position of 10
      // give 164 seconds to go, and never less than 0.
      const known = Number.isFinite(duration);
      log.event('engine.bed.track-now', {
        groupId,
        reason: known ? reason : 'no-metadata',
        id: queue.current?.id ?? null,
        index: queue.index,
        queueLength: queue.length,
        durationSec: known ? round(duration, 1) : null,
        level,
        secondsToSeam: known ? round(Math.max(0, seamSec - currentTime), 1) : null,
      });
    },
    trackFailed: (trackId) => log.warn('engine.bed.track-failed', { groupId, trackId }),
    allTracksFailed: () => log.warn('engine.bed.all-tracks-failed', { groupId, tracks: queue.length }),
    seamBegins(leaving, fadeSec) {
      // The halves have already changed places, so the sounding one is the track that arrives.
      seam = recordSeam(leaving, sounding(), fadeSec);
    },
    seamEnds: () => closeSeam(),
    fadeScheduled(to, seconds, delaySec) {
      // A delay makes even a very short fade worth telling; 0.05 seconds without one is passed
      // over.
      if (seconds <= SHORTEST_FADE_SEC && delaySec === 0) return;
      log.event('engine.bed.fade-scheduled', {
        groupId,
        direction: to === 1 ? 'in' : 'out',
        target: to,
        seconds: round(seconds, 2),
        delaySeconds: round(delaySec, 2),
      });
    },
    close(reason) {
      log.event('engine.bed.unmounted', { reason, groupId, track: queue.current?.id ?? null });
      // A seam that is cut off by the teardown still gets its line, marked as aborted.
      closeSeam('aborted');
      seat?.stop();
    },
  };
}

/** Whether a half was opened in time. */
function readinessOf({ readyState, networkState, buffered, currentTime }: HTMLMediaElement) {
  // Stays null when the position lies in no buffered range. With ranges 0–10 and 20–30, position 4
  // gives 6 seconds ahead and position 15 gives null.
  let bufferedAheadSec: number | null = null;
  for (let range = 0; range < buffered.length; range += 1) {
    const endSec = buffered.end(range);
    if (buffered.start(range) <= currentTime && currentTime <= endSec)
      bufferedAheadSec = round(endSec - currentTime, 2);
  }
  return { readyState, networkState, bufferedAheadSec, warmed: readyState > 0 };
}

/**
 * Shared by all beds of the window; held weakly, so that it doesn't keep a context alive.
 */
const watched = new WeakSet<AudioContext>();

/** Tells each change of an audio graph's state, once however many beds play into it. */
function watchAudioContext(context: AudioContext, log: Log): void {
  if (watched.has(context)) return;
  // Marked before listening, so a later play finds it and adds no second listener. The one
  // listener outlives the bed that added it and goes on writing to that bed's log.
  watched.add(context);
  const { sampleRate, baseLatency } = context;
  context.addEventListener('statechange', () => {
    log.event('engine.bed.audio-context', { state: context.state, sampleRate, baseLatency });
  });
}
