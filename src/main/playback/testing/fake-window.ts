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
}

export function createFakeWindow(options: FakeWindowOptions): FakeWindow {
  const { time, fileSeconds, session, messageMs } = options;
  const { timers, send } = time.otherProcess;
  let plays = false;
  let onAir: Player | null = null;
  /** Rises during a crossfade and goes on as its slide is loaded. */
  let incoming: Player | null = null;

  const open = (slide: PreparedSlide | null, occupancyId: string): Player | null =>
    slide && { slide, occupancyId, mediaSec: slide.startTime };

  function endOf({ slide }: Player): number {
    const lengthSec = fileSeconds[slide.fileId ?? ''] ?? 0;
    return Math.min(slide.endTime ?? lengthSec, lengthSec);
  }

  function playOn(player: Player): void {
    const endSec = endOf(player);
    player.mediaSec += (FRAME_MS / 1000) * rateOf(player.slide);
    if (player.mediaSec >= endSec) player.mediaSec = player.slide.loop ? player.slide.startTime : endSec;
  }

  function frame(): void {
    if (!plays) return;
    if (incoming) playOn(incoming);
    if (!onAir || !hasMediaClock(onAir.slide)) return;
    const { occupancyId, mediaSec: before } = onAir;
    playOn(onAir);
    const report = { currentTime: onAir.mediaSec, duration: endOf(onAir), occupancyId };
    const tell = () => {
      if (report.currentTime !== before) session().updateMediaTime(report);
      else session().handleOutputMediaEnded(report);
    };
    if (messageMs === undefined) tell();
    else timers.after(messageMs, () => send(tell));
  }

  function hear([channel, payload]: Told): void {
    if (channel === 'playback:state-update') plays = payload?.isPlaying ?? false;
    else if (channel === 'playback:transition-start') {
      incoming = open(payload.nextSlide, payload.nextOccupancyId ?? '');
    } else if (channel === 'playback:transition-cancel') incoming = null;
    else if (channel === 'playback:slide-change') {
      const occupancyId = String(payload.occupancyId);
      onAir = incoming?.occupancyId === occupancyId ? incoming : open(payload.slide, occupancyId);
      incoming = null;
    } else if (channel === 'playback:seek' && onAir) onAir.mediaSec = payload.time;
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
