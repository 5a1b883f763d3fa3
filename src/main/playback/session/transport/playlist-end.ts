import type { SlideClock } from '../slide/clock';
import type { SessionCore } from '../state/core';
import type { Publishing } from '../state/publishing';
import type { RunningSession } from '../state/running-session';

/** Applies the playlist's final action: a step would land past its last slide. */
export type EndPlaylist = (live: RunningSession) => void;

export function createEndPlaylist(core: SessionCore, clock: SlideClock, publishing: Publishing): EndPlaylist {
  const { ports, diagnostics, features } = core;

  function loop(live: RunningSession): void {
    live.rotation = 'loop-back';
    if (live.slides[0]?.isGroupChild) live.groupRestartToken += 1;
    live.driver.goToSlide(0, false);
  }

  function stop(live: RunningSession): void {
    const playedOut = live.triggers?.advanceStarted === true;
    live.triggers = null;
    live.endOfPlaylist = true;
    clock.stop(live);
    features.reports.onPaused(live.currentTime);
    if (live.finalAction === 'exit') {
      live.isPaused = false;
      live.transitionState = 'idle';
      publishing.broadcast();
      ports.push('playback:ended', { action: 'exit' });
    } else {
      if (playedOut && Number.isFinite(live.slideDuration)) clock.moveTo(live, live.slideDuration);
      live.isPaused = true;
      live.transitionState = 'waiting_final';
      publishing.broadcast();
    }
  }

  return (live) => {
    diagnostics.timeline('lifecycle', 'playlist-end', { action: live.finalAction });
    if (live.finalAction === 'loop') loop(live);
    else stop(live);
  };
}
