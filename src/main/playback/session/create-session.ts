/*
 * Wires one playback session together: a single mutable core, the parts that act on it, and the
 * object through which callers drive them. Play, pause, next, previous, seek and advance go to the
 * driver of the running session, which chooses among the steps it was given; other requests go
 * straight to the part concerned. The parts share `core.live`, which is null while nothing is on
 * air and is replaced with each session, so it has to be read at the time of use. The features see
 * the same core through a narrower view that is handed out before the core exists.
 */
import type { Backdrop, PreparedSlide } from '../../../shared/playback/prepared-slide';
import { normaliseFinalAction } from '../../../shared/playlists/stored-choices';
import { sessionDescriptorOf, sessionSnapshotOf } from '../records/session-records';
import { createSessionEnd } from './end';
import { createLevelControls } from './levels';
import type { SessionFeatures, SessionForFeatures } from './ports/features';
import type { SessionPorts } from './ports/session-ports';
import type { PreparedPlaylist } from './ports/start';
import type { PlaybackSession } from './session';
import { createSlideClock } from './slide/clock';
import { countFromRest } from './slide/count-in';
import { createHolds } from './slide/holds';
import { createLoadSlide, preloadNext } from './slide/load';
import { createPauseFade } from './slide/pause-fade';
import { createRetiming } from './slide/retiming';
import { createRunSlide } from './slide/run';
import { createSessionStarts } from './start';
import type { SessionCore } from './state/core';
import { inPlace, type SongOnAirRecord } from './state/live-session';
import { namesFile } from './state/named-files';
import { createPublishing } from './state/publishing';
import { type RunningSession, slideOnAir } from './state/running-session';
import { createSessionTimers } from './state/timers';
import { createAutomaticAdvance } from './transport/automatic-advance';
import { createCrossfades } from './transport/crossfades';
import { createEndPresses } from './transport/end-presses';
import { createItemEnd } from './transport/item-end';
import { createEndPlaylist } from './transport/playlist-end';
import { createSteps } from './transport/steps';
import { createWindowReports } from './window-reports';

/** The features are made over the session, and handed on to whoever else calls them. */
export function createPlaybackSession<Features extends SessionFeatures>(
  ports: SessionPorts,
  featuresFor: (session: SessionForFeatures) => Features,
): { readonly session: PlaybackSession; readonly features: Features } {
  // `forFeatures` is hoisted, but its closures name `core` and parts that are set further down.
  // `featuresFor` may keep the view, yet must not call it while it makes the features: reading a
  // constant before its line has run throws. Only `push` can be used that early.
  const features = featuresFor(forFeatures());
  // The diagnostics get a function and not the session itself, since `live` is still null here and
  // changes with each start and end.
  const core: SessionCore = {
    ports,
    timers: createSessionTimers(ports.timers),
    diagnostics: ports.diagnosticsFor(() => core.live),
    features,
    live: null,
    occupancyId: 0,
  };
  const { diagnostics } = core;

  // Each is made over those before it; what happens in one is heard above it as an event alone.
  const publishing = createPublishing(core);
  // The clock is needed by the parts that `advance` is made from, so the two form a circle. The
  // arrow function looks `advance` up when a tick comes; passing `advance.ticked` itself would
  // throw on this line.
  const clock = createSlideClock(core, (live, silence) => advance.ticked(live, silence));
  const holds = createHolds(core, clock, publishing);
  const pauseFade = createPauseFade(core, holds);
  const loadSlide = createLoadSlide(core, clock);
  const runSlide = createRunSlide(core, clock, holds, pauseFade);
  const crossfades = createCrossfades(core, {
    clock,
    publishing,
    loadSlide,
    runSlide,
    // Looked up late for the same reason: `advance` takes the crossfades as an argument and hears
    // from them when a slide ends.
    slideEnded: (live, targetIndex) => advance.recordEnd(live, targetIndex),
  });
  const advance = createAutomaticAdvance(core, publishing, runSlide, crossfades, holds, pauseFade);
  const endPlaylist = createEndPlaylist(core, clock, publishing);
  const steps = createSteps(core, { clock, publishing, loadSlide, pauseFade, runSlide, crossfades, endPlaylist });
  const endPresses = createEndPresses(core, { publishing, pauseFade, runSlide, crossfades });
  const itemEnd = createItemEnd(core, clock, publishing);
  const retiming = createRetiming(core, clock, publishing, pauseFade, runSlide);
  const end = createSessionEnd(core, publishing);
  const starts = createSessionStarts(core, {
    publishing,
    loadSlide,
    reset: end.reset,
    // The spread copies the item's own answers, and `isPlaying` completes them. It reads the core
    // at each call, so a driver that outlives its session gets false.
    driverOf: (tag) => ports.driverFor(tag, steps, { ...itemEnd, isPlaying: () => core.live?.isPlaying ?? false }),
  });

  const session: PlaybackSession = {
    ...starts,
    stop: end.stop,
    fadeOut: end.fadeOut,
    dispose: end.reset,

    // Without a session these presses do nothing. They reach the driver and not `steps`, because
    // the same press can mean something else for a playlist than for a single item.
    play: () => core.live?.driver.play(),
    pause: () => core.live?.driver.pause(),
    next() {
      // `releasePad` acts as well as answers, so it is asked last, and only when neither a
      // crossfade nor a hold is there. If it lets a pad go, the press is used up and no step
      // follows.
      const { live } = core;
      // The engine that sounds a song lets its holding pad go; the song plays on.
      if (!live || (!live.crossfade && !live.hold && features.song.releasePad())) return;
      // `false` marks a press, as opposed to a step that the session takes by itself.
      live.driver.next(false);
    },
    previous: () => core.live?.driver.previous(),
    goToSlideByOperator: steps.jump,
    seek: (slideElapsedSec) => core.live?.driver.seek(slideElapsedSec),
    advance: () => core.live?.driver.advance(),
    quickCrossfade: steps.crossfadeNow,
    ...endPresses,
    // Plans a playing playlist slide anew under the changed count-in. Paused sessions, other kinds
    // of session, crossfades and holds are left as they are.
    countInChanged() {
      const { live } = core;
      if (live?.tag !== 'playlist' || !live.isPlaying || live.crossfade || live.hold) return;
      // The first window tells of its click after Play, yet before its song can sound.
      if (live.mediaCurrentTime === null && slideOnAir(live)?.song) {
        // While no media time is known, the count can still begin again from rest. Once there is
        // one, only the plan is renewed below.
        countFromRest(core, live);
        publishing.flush();
      }
      runSlide(live);
      ports.log.event('playback.count-in.replanned', { slideId: live.currentSlideId, countIn: ports.countIn() });
    },
    logControl: diagnostics.control,

    ...createLevelControls(core, publishing, retiming),
    ...createWindowReports(core, { clock, publishing, pauseFade, runSlide, advance }),

    // Only a file that some slide of the running queue has as its audio backdrop is announced;
    // without a session the call ends here too.
    backdropLanded(fileId) {
      if (!core.live?.slides.some(({ audioBackdrop }) => hasFile(audioBackdrop, fileId))) return;
      ports.push('playback:backdrop-landed', { fileId });
      ports.log.event('playback.backdrop.landed', { fileId });
    },
    // Speaks for playlists alone: a single item or a preview answers false even while it uses the
    // file.
    needsFile: (fileId) => core.live?.tag === 'playlist' && namesFile(core.live.slides, fileId),
    playingPlaylistId: () => core.live?.playlistId ?? null,

    getPublicState: publishing.publicState,
    // Answers with nothing on air as well. The name 'inline' is then unmistakable, since the type
    // of `driverName` forbids it to a real driver.
    getState: () =>
      sessionSnapshotOf(core.live, {
        driverName: core.live?.driver.driverName ?? 'inline',
        endOverride: core.live?.endOverride ?? 'none',
      }),
    getPlaylistInfo: () => core.live && publishing.playlistInfo(core.live),
    getSessionDescriptor: () => core.live && sessionDescriptorOf(core.live, publishing.playlistInfo(core.live)),
  };
  return { session, features };

  function forFeatures(): SessionForFeatures {
    /** Without a session there is nothing to do. */
    const onAir =
      <Args extends readonly unknown[]>(act: (live: RunningSession, ...args: Args) => void) =>
      (...args: Args) => {
        // Looked up at the call, so a feature that acts late changes whichever session runs by
        // then, or nothing.
        if (core.live) act(core.live, ...args);
      };
    return {
      live: () => core.live,
      changeQueue: onAir((live, slides: readonly PreparedSlide[]) => {
        // Sends nothing by itself; the windows hear of the new queue through `announceQueue` or a
        // broadcast.
        live.slides = inPlace(slides);
      }),
      changeSong: onAir((live, record: SongOnAirRecord) => {
        live.song = record;
      }),
      changePlaylist: onAir((live, { title, finalAction }: Pick<PreparedPlaylist, 'title' | 'finalAction'>) => {
        // Null keeps the old title, but an empty one replaces it, as `??` doesn't fall back on
        // that.
        live.playlistTitle = title ?? live.playlistTitle;
        if (finalAction !== null) live.finalAction = normaliseFinalAction(finalAction);
      }),
      announceQueue: onAir((live) => {
        // Another queue can bring another next slide, so preloading follows each announcement.
        publishing.announceQueue(live);
        preloadNext(core, live);
      }),
      broadcast: () => publishing.broadcast(),
      retime: onAir((live) => retiming.retime(live)),
      changeRate: onAir((live, rate: number) => retiming.changeRate(live, rate)),
      replan: onAir((live) => runSlide(live)),
      seek: onAir((live, slideElapsedSec: number) => live.driver.seek(slideElapsedSec)),
      push: ports.push,
      // Wrapped in a function because `core` isn't set yet when this object is built, unlike
      // `ports`.
      timeline: (category, message, details) => core.diagnostics.timeline(category, message, details),
    };
  }
}

function hasFile(backdrop: Backdrop | null, fileId: string): boolean {
  // A colour has no file, so that kind is ruled out before `fileId` is read.
  return backdrop !== null && backdrop.kind !== 'color' && backdrop.fileId === fileId;
}
