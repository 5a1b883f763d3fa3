import type { FinalAction } from '../../../../shared/playback/session-records';
import type { SlideClock } from '../slide/clock';
import type { SessionCore } from '../state/core';
import type { Publishing } from '../state/publishing';
import type { RunningSession } from '../state/running-session';

/** Applies the playlist's final action: a step would land past its last slide. */
export type EndPlaylist = (live: RunningSession) => void;

export function createEndPlaylist(core: SessionCore, clock: SlideClock, publishing: Publishing): EndPlaylist {
  const { ports, timers, diagnostics, features } = core;

  function loop(live: RunningSession): void {
    live.rotation = 'loop-back';
    if (live.slides[0]?.isGroupChild) live.groupRestartToken += 1;
    live.driver.goToSlide(0, false);
  }

  function stop(live: RunningSession, finalAction: Exclude<FinalAction, 'loop'>): void {
    const playedOut = live.triggers?.advanceStarted === true;
    live.triggers = null;
    live.endedBy = finalAction;
    // What the operator plays after the end plays, but where the transport had not played before it either.
    live.isPaused = finalAction === 'pause' && !live.isPlaying;
    clock.stop(live);
    // A fade that runs still goes to black, and has nothing to hold for.
    timers.stop('fade-to-pause');
    features.reports.onPaused(live.currentTime);
    if (finalAction === 'exit') {
      publishing.broadcast();
      ports.push('playback:ended', { action: 'exit' });
    } else {
      if (playedOut && Number.isFinite(live.slideDuration)) clock.moveTo(live, live.slideDuration);
      publishing.broadcast();
    }
  }

  return (live) => {
    const { finalAction } = live;
    diagnostics.timeline('lifecycle', 'playlist-end', { action: finalAction });
    if (finalAction === 'loop') loop(live);
    else stop(live, finalAction);
  };
}
