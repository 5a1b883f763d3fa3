import type { PlaybackSession } from './session';
import { closePlay } from './slide/load';
import type { SessionCore } from './state/core';
import type { Publishing } from './state/publishing';
import type { EndFade, RunningSession } from './state/running-session';

/** How a session leaves the air. */
export interface SessionEnd extends Pick<PlaybackSession, 'stop' | 'fadeOut'> {
  /** Ends what is on air, without a word to the windows. */
  reset(): void;
}

/** The output's fader is its player's own volume: a mute and a teardown sent together would click in the room. */
const STOP_MUTE_SETTLE_MS = 50;
const END_FADE_SEC = 0.5;

export function createSessionEnd(core: SessionCore, publishing: Publishing): SessionEnd {
  const { ports, timers, diagnostics, features } = core;

  function takeOffAir(live: RunningSession): void {
    timers.stop('tick');
    timers.stop('landing');
    timers.stop('fade-to-pause');
    timers.stop('push');
    timers.stop('end-fade');
    live.endFade?.finish();
    features.liveEdit.reset();
    closePlay(core, live);
    core.live = null;
    features.padAtEnd.reset();
    features.song.ended();
    features.reports.leaveGroupEntry();
    features.levels.flush();
    ports.display.release();
  }

  function reset(): void {
    // A start during the wait leaves no push behind that would end the new session for the windows.
    timers.stop('stop-settle');
    if (core.live) takeOffAir(core.live);
  }

  return {
    reset,
    stop() {
      if (core.live) diagnostics.timeline('lifecycle', 'stop', { reason: 'user-stop' });
      ports.push('playback:volume-change', { volume: 0 });
      features.levels.flush();
      if (timers.isArmed('stop-settle')) return;
      reset();
      timers.after('stop-settle', STOP_MUTE_SETTLE_MS, publishing.flush);
      // Storing them takes as long as the disk does, which the room's black doesn't wait for.
      void features.reports.flush();
    },
    async fadeOut() {
      const { live } = core;
      if (!live) return;
      live.endFade ??= beginEndFade();
      await live.endFade.done;
    },
  };

  function beginEndFade(): EndFade {
    diagnostics.timeline('lifecycle', 'end-fade', { seconds: END_FADE_SEC });
    ports.push('playback:pause-fade-start', { duration: END_FADE_SEC });
    let finish = (): void => undefined;
    const done = new Promise<void>((resolve) => {
      finish = resolve;
    });
    timers.after('end-fade', END_FADE_SEC * 1000, finish);
    return { done, finish };
  }
}
