import type { PushChannel, PushContract } from '../../../shared/ipc';
import type { PreparedSlide } from '../../../shared/playback/prepared-slide';
import { rateOf } from '../../../shared/timing/media-time';
import type { PlaybackSession } from '../session/session';
import { hasMediaClock } from '../timing/time-source';
import type { FakeTime } from './fake-time';

/** The window that sounds: it plays the slide on air, and reports its player on every frame as long as it plays. */
export interface FakeWindow {
  take(push: Told): void;
  /** What it shows by now, and whether that plays. */
  shows(): { readonly slideId: string | null; readonly plays: boolean };
}

/** A push as it was told, with its payload. */
export type Told = { readonly [Channel in PushChannel]: readonly [Channel, PushContract[Channel]] }[PushChannel];

export interface FakeWindowOptions {
  readonly time: FakeTime;
  /** How long each file plays. */
  readonly fileSeconds: Readonly<Record<string, number>>;
  readonly session: () => Pick<PlaybackSession, 'updateMediaTime' | 'handleOutputMediaEnded'>;
  /** How long a message is on its way; without one, each side hears the other within its own turn. */
  readonly messageMs?: number;
}

const FRAME_MS = 1000 / 60;

interface Player {
  readonly slide: PreparedSlide;
  readonly occupancyId: string;
  mediaSec: number;
  /** It says so once, until it is sent elsewhere. */
  hasEnded: boolean;
}

export function createFakeWindow(options: FakeWindowOptions): FakeWindow {
  const { time, fileSeconds, session, messageMs } = options;
  const { timers, send } = time.otherProcess;
  let plays = false;
  /** A player that has ended stops the reports of them all, until the next one is started. */
  let silent = false;
  let onAir: Player | null = null;
  /** Rises during a crossfade and goes on as its slide is loaded. */
  let incoming: Player | null = null;

  const open = (slide: PreparedSlide | null, occupancyId: string): Player | null =>
    slide && { slide, occupancyId, mediaSec: slide.startTime, hasEnded: false };

  function endOf({ slide }: Player): number {
    const lengthSec = fileSeconds[slide.fileId ?? ''] ?? 0;
    return Math.min(slide.endTime ?? lengthSec, lengthSec);
  }

  /** Answers whether the player has just come to its end. */
  function playOn(player: Player): boolean {
    if (player.hasEnded) return false;
    const endSec = endOf(player);
    player.mediaSec += (FRAME_MS / 1000) * rateOf(player.slide);
    if (player.mediaSec < endSec) return false;
    player.mediaSec = player.slide.loop ? player.slide.startTime : endSec;
    player.hasEnded = !player.slide.loop;
    return player.hasEnded;
  }

  function frame(): void {
    if (!plays) return;
    for (const player of [onAir, incoming]) {
      if (!player || !hasMediaClock(player.slide)) continue;
      const ends = playOn(player);
      if (player === onAir && !silent) tell('updateMediaTime', player);
      if (!ends) continue;
      tell('handleOutputMediaEnded', player);
      silent ||= player === incoming || !incoming;
    }
  }

  function tell(what: 'updateMediaTime' | 'handleOutputMediaEnded', player: Player): void {
    const report = { currentTime: player.mediaSec, duration: endOf(player), occupancyId: player.occupancyId };
    if (messageMs === undefined) session()[what](report);
    else timers.after(messageMs, () => send(() => session()[what](report)));
  }

  function hear([channel, payload]: Told): void {
    if (channel === 'playback:state-update') {
      if (!plays) silent = false;
      plays = payload?.isPlaying ?? false;
    } else if (channel === 'playback:transition-start') {
      incoming = open(payload.nextSlide, payload.nextOccupancyId ?? '');
    } else if (channel === 'playback:transition-cancel') incoming = null;
    else if (channel === 'playback:slide-change') {
      const occupancyId = String(payload.occupancyId);
      const landed = incoming?.occupancyId === occupancyId ? incoming : null;
      if (!landed) silent = false;
      onAir = landed ?? open(payload.slide, occupancyId);
      incoming = null;
    } else if (channel === 'playback:seek' && onAir) {
      onAir = { ...onAir, mediaSec: payload.time, hasEnded: false };
      silent = false;
    }
  }

  timers.every(FRAME_MS, frame);

  return {
    take(push) {
      if (messageMs === undefined) hear(push);
      else timers.after(messageMs, () => hear(push));
    },
    shows: () => ({ slideId: onAir?.slide.id ?? null, plays }),
  };
}
