import type { FieldFacts, Log } from '../../../shared/log';
import type { PlaybackPublicState } from '../../../shared/playback/session-records';
import { round } from '../../../shared/values/rounding';
import type { PlayerTime } from '../../players/protocol';
import { heardSecOf, lagSecOf } from '../session-position';
import { type Gap, judge, withGap } from './recent-gaps';

/**
 * Keeps a muted copy of the slide as close to what the room hears as a musician who reads from it can see: a small gap is
 * closed by running the copy a little faster or slower, a large one by a seek. Around whatever moves the transport it lets
 * go of the copy, and gives it a second to settle.
 */
export interface MirrorFollower {
  observe(state: PlaybackPublicState, time: PlayerTime, nowMs: number): void;
  interrupt(what: Interruption, nowMs: number): void;
  /** The copy is out of sight, until `resume`. */
  suspend(nowMs: number): void;
  resume(nowMs: number): void;
  sessionEnded(reason: 'ended' | 'session-ended'): void;
  /** The copy goes too, so nothing is done to it any more. */
  dispose(): void;
}

export type Interruption =
  'crossfade-start' | 'crossfade-end' | 'slide-change' | 'pause-fade-start' | 'pause-fade-end' | 'seek';

export interface MirroredCopy {
  setRateTrim(factor: number): void;
  seek(toSec: number): void;
}

/** The gap at which a correction begins, and the one at which it ends. */
const ENGAGE_SEC = 0.1;
const RELEASE_SEC = 0.035;
const NUDGE = 0.05;
const SEEK_SEC = 1;
/** What a seek takes. */
const SEEK_LEAD_SEC = 0.05;
const SETTLE_MS = 1000;
/** Doubled by each seek that didn't help. */
const SEEK_BACKOFF_MS = 4000;
const SEEK_BACKOFF_MOST_MS = 30_000;
const END_GUARD_SEC = 1;
const MOST_LINES = 12;

/** One slide, for as long as it is followed. */
interface Followed {
  readonly occupancyId: string;
  rate: number;
  seekBlockedUntilMs: number;
  consecutiveSeeks: number;
  seeks: number;
  nudges: number;
  maxGapSec: number;
  lines: number;
}

export function createMirrorFollower(copy: MirroredCopy, log: Log): MirrorFollower {
  let slide: Followed | null = null;
  let playing = false;
  let pauseFading = false;
  let suspended = false;
  let gaps: readonly Gap[] = [];
  let settleUntilMs = 0;
  /** Of the nudge in force: 1 is faster, -1 slower. */
  let direction = 0;

  function say(name: 'seek' | 'nudge-start' | 'nudge-stop', facts: FieldFacts) {
    if (!slide || slide.lines >= MOST_LINES) return;
    slide.lines += 1;
    log.event(`playback.mirror.follow.${name}`, { occupancyId: slide.occupancyId, ...facts });
  }

  function saySummary() {
    if (!slide || slide.seeks + slide.nudges === 0) return;
    const { occupancyId, seeks, nudges, maxGapSec } = slide;
    log.event('playback.mirror.follow.summary', { occupancyId, seeks, nudges, maxGapSec: round(maxGapSec, 3) });
  }

  function settle(nowMs: number) {
    gaps = [];
    settleUntilMs = nowMs + SETTLE_MS;
  }

  function nudge(next: 1 | -1, gapSec: number) {
    direction = next;
    const trim = 1 + direction * NUDGE;
    copy.setRateTrim(trim);
    say('nudge-start', { gapSec: round(gapSec, 3), trim });
  }

  function endNudge(reason: string, facts: FieldFacts = {}) {
    if (direction === 0) return;
    direction = 0;
    copy.setRateTrim(1);
    say('nudge-stop', { reason, ...facts });
  }

  function standDown(reason: string, nowMs: number) {
    endNudge(reason);
    settle(nowMs);
  }

  function leaveSlide(reason: string) {
    endNudge(reason);
    saySummary();
    slide = null;
  }

  function reasonToStandDown({ isPlaying, transitionState, slideDuration, remaining }: PlaybackPublicState) {
    if (suspended) return 'suspended';
    if (!isPlaying) return 'paused';
    if (pauseFading) return 'pause-fade';
    if (transitionState !== 'idle') return transitionState;
    // A length of 0 isn't known yet.
    return slideDuration > 0 && remaining < END_GUARD_SEC ? 'near-end' : null;
  }

  function follow(followed: Followed, gapSec: number, heardSec: number, nowMs: number) {
    const distance = Math.abs(gapSec);
    followed.maxGapSec = Math.max(followed.maxGapSec, distance);
    if (distance > SEEK_SEC && nowMs >= followed.seekBlockedUntilMs) {
      seek(followed, gapSec, heardSec, nowMs);
      return;
    }
    if (distance < ENGAGE_SEC) followed.consecutiveSeeks = 0;
    if (direction !== 0) {
      if (direction * gapSec < RELEASE_SEC) endNudge('closed', { gapSec: round(gapSec, 3) });
    } else if (distance > ENGAGE_SEC) {
      followed.nudges += 1;
      nudge(gapSec > 0 ? 1 : -1, gapSec);
    }
  }

  function seek(followed: Followed, gapSec: number, heardSec: number, nowMs: number) {
    endNudge('seek');
    const toSec = Math.max(0, heardSec + SEEK_LEAD_SEC);
    const backoffMs = SEEK_BACKOFF_MS * 2 ** followed.consecutiveSeeks;
    followed.seekBlockedUntilMs = nowMs + Math.min(SEEK_BACKOFF_MOST_MS, backoffMs);
    followed.consecutiveSeeks += 1;
    followed.seeks += 1;
    copy.seek(toSec);
    const { consecutiveSeeks: consecutive } = followed;
    say('seek', { gapSec: round(gapSec, 3), toSec: round(toSec, 3), consecutive });
    settle(nowMs);
  }

  return {
    observe(state, time, nowMs) {
      const rate = state.currentSlide?.playbackRate ?? 1;
      if (slide?.occupancyId !== String(state.occupancyId)) {
        leaveSlide('slide');
        slide = beginFollowing(state);
        settle(nowMs);
      } else if (slide.rate !== rate) {
        slide.rate = rate;
        standDown('tempo', nowMs);
      }
      if (state.isPlaying && !playing) settle(nowMs);
      playing = state.isPlaying;
      if (!playing) pauseFading = false;

      const heardSec = heardSecOf(state);
      const lagSec = lagSecOf(state, time);
      const reason = reasonToStandDown(state);
      if (reason !== null || heardSec === null || lagSec === null) {
        standDown(reason ?? 'not-followable', nowMs);
        return;
      }
      if (nowMs < settleUntilMs) return;
      gaps = withGap(gaps, { atMs: nowMs, heardSec, lagSec });
      const judgement = judge(gaps);
      if (typeof judgement === 'object') follow(slide, judgement.gapSec, heardSec, nowMs);
      else if (judgement !== 'too-early') standDown(judgement, nowMs);
    },
    interrupt(what, nowMs) {
      if (what === 'pause-fade-start') pauseFading = true;
      else if (what === 'pause-fade-end' || what === 'slide-change') pauseFading = false;
      standDown(what, nowMs);
    },
    suspend(nowMs) {
      suspended = true;
      standDown('suspended', nowMs);
    },
    resume(nowMs) {
      suspended = false;
      standDown('resumed', nowMs);
    },
    sessionEnded(reason) {
      leaveSlide(reason);
      playing = false;
      pauseFading = false;
    },
    dispose: saySummary,
  };
}

function beginFollowing({ occupancyId, currentSlide }: PlaybackPublicState): Followed {
  return {
    occupancyId: String(occupancyId),
    rate: currentSlide?.playbackRate ?? 1,
    seekBlockedUntilMs: 0,
    consecutiveSeeks: 0,
    seeks: 0,
    nudges: 0,
    maxGapSec: 0,
    lines: 0,
  };
}
