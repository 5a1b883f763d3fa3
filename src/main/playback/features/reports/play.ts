import type { PlayContext } from '../../../../shared/ipc/playback';
import type { Log } from '../../../../shared/log';
import type { NewPlaybackEvent } from '../../../db/playback/playback-report-repository';

/** One play of a file whose owners are paid by it. What counts is the time that it sounded, never how far it got. */
export interface Play {
  /** Does nothing while it plays already. */
  playing(): void;
  paused(positionSec: number): void;
  checkMilestones(positionSec: number): void;
  /** Ends it on the player's own failure. */
  fail(positionSec: number, reason: string): void;
  /** The last call. A play that never sounded was none, and is reported nowhere. */
  end(positionSec: number): void;
}

export interface ReportedFile {
  /** The grant that the file was served under, by which its owners are found. */
  readonly serveId: string;
  readonly fileId: string;
  /** 0 while nobody knows it. */
  readonly durationSec: number;
  readonly title: string | null;
}

export interface PlayPorts {
  /** Milliseconds that never jump. */
  readonly clock: () => number;
  /** The time of day, in milliseconds since 1970. */
  readonly now: () => number;
  readonly queue: (event: NewPlaybackEvent) => void;
  readonly log: Log;
}

/** A service goes on to its next slide a moment before the file's last sample. */
const NEARLY_WHOLE_SEC = 0.25;
const REASON_LENGTH = 200;

export function beginPlay(
  { serveId, fileId, durationSec, title }: ReportedFile,
  context: PlayContext,
  sessionId: string,
  { clock, now, queue, log }: PlayPorts,
): Play {
  const beganMs = now();
  const ahead = milestonesOf(durationSec);
  let playedMs = 0;
  let playsSinceMs: number | null = null;
  let isTold = false;

  const playedSec = () => (playedMs + (playsSinceMs === null ? 0 : clock() - playsSinceMs)) / 1000;

  function report(
    event: 'playback_started' | 'playback_progress' | 'playback_ended',
    positionSec: number,
    more: Pick<NewPlaybackEvent, 'milestone' | 'durationPlayed'> = {},
    atMs = now(),
  ): void {
    queue({
      sessionId,
      serveId,
      fileId,
      event,
      context,
      position: Math.floor(positionSec),
      itemTitle: title,
      eventTimestamp: new Date(atMs).toISOString(),
      createdAt: Math.floor(atMs / 1000),
      ...more,
    });
  }

  /** The start is told once something was heard, of the moment at which it was opened. */
  function tellStart(): void {
    if (isTold || playedSec() <= 0) return;
    isTold = true;
    report('playback_started', 0, {}, beganMs);
  }

  function checkMilestones(positionSec: number): void {
    tellStart();
    while (ahead[0] && playedSec() >= ahead[0].atSec) {
      report('playback_progress', positionSec, { milestone: ahead[0].milestone });
      ahead.shift();
    }
  }

  function paused(positionSec: number): void {
    playedMs = playedSec() * 1000;
    playsSinceMs = null;
    checkMilestones(positionSec);
  }

  function end(positionSec: number): void {
    paused(positionSec);
    if (isTold) report('playback_ended', positionSec, { durationPlayed: Math.floor(playedSec()) });
    else log.event('playback.reporting.zero-play-suppressed', { sessionId, serveId });
  }

  return {
    playing() {
      playsSinceMs ??= clock();
    },
    paused,
    checkMilestones,
    fail(positionSec, reason) {
      log.warn('playback.reporting.play-failed', {
        sessionId,
        serveId,
        position: Math.floor(positionSec),
        reason: reason.slice(0, REASON_LENGTH),
      });
      end(positionSec);
    },
    end,
  };
}

/** By the time at which each is reached. */
function milestonesOf(fileSec: number): { readonly milestone: string; readonly atSec: number }[] {
  if (fileSec <= 0) return [];
  return [
    ...(fileSec < 30 ? [] : [{ milestone: 'time_30', atSec: 30 }]),
    { milestone: 'percent_25', atSec: fileSec * 0.25 },
    { milestone: 'percent_50', atSec: fileSec * 0.5 },
    { milestone: 'percent_75', atSec: fileSec * 0.75 },
    { milestone: 'percent_100', atSec: fileSec - NEARLY_WHOLE_SEC },
  ].sort((a, b) => a.atSec - b.atSec);
}
