import type { Backdrop } from '../../../shared/playback/prepared-slide';
import { nonEmptyString } from '../../../shared/values/json';
import { sessionDescriptorOf, sessionSnapshotOf } from '../records/session-records';
import { createSessionEnd } from './end';
import { createLevelControls } from './levels';
import type { SessionForFeatures } from './ports/features';
import type { SessionPorts } from './ports/session-ports';
import type { PlaybackSession } from './session';
import { createSlideClock } from './slide/clock';
import { createLoadSlide } from './slide/load';
import { createRetiming } from './slide/retiming';
import { createRunSlide } from './slide/run';
import { createSessionStarts } from './start';
import type { SessionCore } from './state/core';
import { createPublishing } from './state/publishing';
import { type RunningSession, slideOnAir } from './state/running-session';
import { createSessionTimers } from './state/timers';
import { createAutomaticAdvance } from './transport/automatic-advance';
import { createCrossfades } from './transport/crossfades';
import { createHolds } from './transport/holds';
import { createItemEnd } from './transport/item-end';
import { createEndPlaylist } from './transport/playlist-end';
import { createSteps } from './transport/steps';
import { createWindowReports } from './window-reports';

export function createPlaybackSession(ports: SessionPorts): PlaybackSession {
  const core: SessionCore = {
    ports,
    timers: createSessionTimers(ports.timers),
    diagnostics: ports.diagnosticsFor(() => core.live),
    features: ports.featuresFor(forFeatures()),
    live: null,
    occupancyId: 0,
  };
  const { diagnostics, features } = core;

  // Each is made over those before it; what happens in one is heard above it as an event alone.
  const publishing = createPublishing(core);
  const clock = createSlideClock(core, (live, silence) => advance.ticked(live, silence));
  const loadSlide = createLoadSlide(core, clock);
  const runSlide = createRunSlide(core, clock, publishing);
  const crossfades = createCrossfades(core, {
    clock,
    publishing,
    loadSlide,
    runSlide,
    slideEnded: (live, targetIndex) => advance.recordEnd(live, targetIndex),
  });
  const holds = createHolds(core, clock, publishing);
  const advance = createAutomaticAdvance(core, publishing, crossfades, holds);
  const endPlaylist = createEndPlaylist(core, clock, publishing);
  const steps = createSteps(core, { clock, publishing, loadSlide, runSlide, crossfades, endPlaylist });
  const itemEnd = createItemEnd(core, clock, publishing);
  const retiming = createRetiming(core, clock, publishing, runSlide);
  const end = createSessionEnd(core, publishing);
  const starts = createSessionStarts(core, {
    publishing,
    loadSlide,
    reset: end.reset,
    driverOf: (tag) => ports.driverFor(tag, steps, { ...itemEnd, isPlaying: () => core.live?.isPlaying ?? false }),
  });

  return {
    ...starts,
    stop: end.stop,
    fadeOut: end.fadeOut,
    dispose: end.reset,

    play: () => core.live?.driver.play(),
    pause: () => core.live?.driver.pause(),
    next() {
      // The engine that sounds a song lets its holding pad go; the song plays on.
      if (core.live?.transitionState === 'idle' && features.song.releasePad()) return;
      core.live?.driver.next(false);
    },
    previous: () => core.live?.driver.previous(),
    goToSlideByOperator: steps.jump,
    seek: (slideElapsedSec) => core.live?.driver.seek(slideElapsedSec),
    advance: () => core.live?.driver.advance(),
    quickCrossfade: steps.crossfadeNow,
    togglePauseAtEnd: () => ({ pauseAtEnd: false }),
    togglePadAtEnd: () => ({ padAtEnd: false }),
    countInChanged() {
      const { live } = core;
      if (live?.tag !== 'playlist' || !live.isPlaying || live.transitionState !== 'idle') return;
      runSlide(live);
      ports.log.event('playback.count-in.replanned', { slideId: live.currentSlideId, countIn: ports.countIn() });
    },
    logControl: diagnostics.control,

    ...createLevelControls(core, publishing, retiming),
    ...createWindowReports(core, { clock, publishing, runSlide, advance }),

    recheckPadAtEnd() {
      const { live } = core;
      const slide = live && slideOnAir(live);
      if (slide && features.padAtEnd.recheckReady(slide, live.occupancyId)) publishing.broadcast();
    },
    backdropLanded(fileId) {
      if (!core.live?.slides.some(({ audioBackdrop }) => hasFile(audioBackdrop, fileId))) return;
      ports.push('playback:backdrop-landed', { fileId });
      ports.log.event('playback.backdrop.landed', { fileId });
    },
    refreshGroupBedTracks: features.bedTracks.refresh,
    song: features.song,
    asQueued: (slide) => ports.expand([{ ...slide, transition: null }])[0] ?? slide,

    getPublicState: publishing.publicState,
    getState: () =>
      sessionSnapshotOf(core.live, {
        driverName: core.live?.driver.driverName ?? 'inline',
        endOverride: core.live?.endOverride ?? 'none',
      }),
    getPlaylistInfo: () => core.live && publishing.playlistInfo(core.live),
    getSessionDescriptor: () => core.live && sessionDescriptorOf(core.live, publishing.playlistInfo(core.live)),

    applyLiveChanges: features.liveEdit.apply,
    pendingEdits: features.liveEdit.pending,
    revertPendingEdits: features.liveEdit.revert,

    reportPlaybackFailure(positionSec, reason) {
      const position = typeof positionSec === 'number' && Number.isFinite(positionSec) ? Math.max(0, positionSec) : 0;
      features.reports.failPlay(position, nonEmptyString(reason) ? reason : 'Media error');
    },
    flushReportBatch: features.reports.flush,
    stopReporting: features.reports.stopPosting,
  };

  function forFeatures(): SessionForFeatures {
    /** Without a session there is nothing to do. */
    const onAir = (act: (live: RunningSession) => void) => () => {
      if (core.live) act(core.live);
    };
    return {
      live: () => core.live,
      announceQueue: onAir((live) => publishing.announceQueue(live)),
      broadcast: () => publishing.broadcast(),
      retime: onAir((live) => retiming.retime(live)),
      changeRate: (rate) => onAir((live) => retiming.changeRate(live, rate))(),
      replan: onAir((live) => runSlide(live)),
      seek: (slideElapsedSec) => core.live?.driver.seek(slideElapsedSec),
      landFadedHold: onAir((live) => holds.land(live)),
      releaseFadedHold: () => core.live !== null && holds.releaseFaded(core.live),
    };
  }
}

function hasFile(backdrop: Backdrop | null, fileId: string): boolean {
  return backdrop !== null && backdrop.kind !== 'color' && backdrop.fileId === fileId;
}
