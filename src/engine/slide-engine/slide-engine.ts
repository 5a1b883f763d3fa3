import type { BedTrackReport } from '../../shared/ipc/playback-reports';
import type { Log } from '../../shared/log';
import type { BedTrack, PreparedSlide, PreparedTransition } from '../../shared/playback/prepared-slide';
import type { OutputBus } from '../bus/output-bus';
import type { AudioRouting } from '../bus/routing/audio-routing';
import { type HealthSeat, startSessionHealth } from '../health/window-health';
import { createEachFrame, type EachFrame } from '../media/each-frame';
import { createEmitter, type Emitter } from '../players/emitter';
import type { EngineHost, GroupLayerPlayer, PlayerContext, PlayerTime, SlidePlayer } from '../players/protocol';
import type { PlayerRegistry } from '../players/registry';
import { createCrossfadeStack } from '../stack/crossfade-stack';
import { fittedNatural } from '../stack/media-rect';
import type { LayerFactory } from '../stack/mounted-layer';
import { createOverlayStage } from '../stack/overlay-stage';
import { createPersistentLayer } from '../stack/persistent-layer';
import { createCrossfades } from './crossfades';
import { createCut, retire } from './cut';
import type { EngineEvents } from './engine-events';
import { createGroupBackground } from './group/group-background';
import { createGroupSeams } from './group/group-seams';
import { createLoad, type Load } from './load';
import { createDesk, type Desk } from './operator/desk';
import { createLevelSlider, type SetVolume } from './operator/level-slider';
import { createSongUpNow, type SongUpNow } from './operator/song-up-now';
import { createPlayerReports } from './player-reports';
import { createStageState, type StagedPlayer } from './stage-state';
import { createTransport } from './transport';
import { createUpcomingPlayers, discard } from './upcoming-players';

/**
 * Plays prepared slides on one stage, as it is told: it decides nothing about what comes next. Once it is disposed,
 * what would start something fails, and everything else does nothing.
 */
export interface SlideEngine extends Desk {
  load: Load;
  /** A hint: has the slide ready, unseen, for when it is shown. Never fails. */
  preload(slide: PreparedSlide, occupancyId: string): Promise<void>;
  /** Plays the current slide from `atSec` of its media; without it, from where the slide rests. */
  play(atSec?: number): Promise<void>;
  pause(): void;
  /** To a position of the media, whatever the slide's start time is. */
  seek(toSec: number): Promise<void>;
  /** The session is over: nothing sounds. The current slide stays. */
  stop(): void;
  time(): PlayerTime;
  on: Emitter<EngineEvents>['on'];

  /** Settles once the slide has landed or something else took its place; rejects when it can't be brought in. */
  crossfadeTo(slide: PreparedSlide, occupancyId: string, transition: PreparedTransition): Promise<void>;
  /** The operator's Next: lands the crossfade now, or as soon as its slide is ready. */
  finishCrossfade(): void;
  /** The session has called the crossfade off. */
  cancelCrossfade(): void;

  setVolume: SetVolume;
  /** The slide that is asked for next stands over the background that its group's slides share, and comes with it. */
  enterGroup(key: string, factory: LayerFactory<GroupLayerPlayer>, slide?: PreparedSlide): void;
  /** Lets the group go with a crossfade of that length, at once for 0. Settles when it has gone, or stays after all. */
  exitGroup(landsInSec: number): Promise<void>;
  /** Given to the group's bed, which tells its tracks here. */
  bedTrackSink(report: BedTrackReport): void;
  /** Answers how many of the tracks were new to the bed. */
  appendGroupBedTracks(groupId: string, tracks: readonly BedTrack[]): number;

  /** Fades to black, the sound with it. */
  pauseFade(seconds: number): void;
  cancelPauseFade(): void;

  readonly song: SongUpNow;
  readonly stageElement: HTMLElement;
  /** What a group's background is built with. */
  readonly playerContext: PlayerContext;
  dispose(): void;
}

export interface SlideEngineOptions {
  /** The stage is built in here. */
  readonly container: HTMLElement;
  readonly audioContext: AudioContext;
  readonly registry: PlayerRegistry;
  readonly bus: OutputBus;
  readonly host: EngineHost;
  readonly log: Log;
  readonly routing: AudioRouting;
  readonly eachFrame?: EachFrame;
}

const IDLE_TIME: PlayerTime = { kind: 'elapsed', currentSec: 0, durationSec: 0 };

export function createSlideEngine(options: SlideEngineOptions): SlideEngine {
  const { container, audioContext, registry, bus, host, log, routing } = options;
  const { eachFrame = createEachFrame(window, { spared: host.staticPreview }) } = options;
  const state = createStageState();
  const { on, emit, clear } = createEmitter<EngineEvents>();

  const stack = createCrossfadeStack({ host: container, eachFrame, log, onCrossfadeComplete: () => crossfades.land() });
  const { stageElement, windowElement } = stack;
  const layer = createPersistentLayer<GroupLayerPlayer>({ mount: stageElement, eachFrame, log });
  const naturalSize = () => state.current && fittedNatural(state.current.element);
  const overlay = createOverlayStage({ windowElement, stageElement, bus, host, log, naturalSize });
  const playerContext: PlayerContext = { audioContext, bus, container: stageElement, log, host, eachFrame };

  const upcoming = createUpcomingPlayers({ registry, context: playerContext, stack, log, layOutSound });
  const song = createSongUpNow({
    isPlaying: () => transport.isPlaying,
    upNow: () => state.current,
    incoming: () => state.incoming,
    takeSaved(slide) {
      upcoming.takeSaved(slide);
      crossfades.takeSaved(slide);
      for (const staged of [state.incoming, state.current]) {
        if (staged?.slideId === slide.id) staged.slide = slide;
      }
    },
    sayPad: (report) => emit('song-pad', report),
    sayLock: (report) => emit('song-lock', report),
    sayMix: (report) => emit('song-mix', report),
  });
  const transport = createTransport({ state, eachFrame, emit, song });
  const reports = createPlayerReports({ state, transport, emit, song, log });
  const seams = createGroupSeams(state, layer);
  const background = createGroupBackground({ transport, layer, context: playerContext, layOutSound, log });
  const cut = createCut(state, stack);
  const parts = { state, transport, stack, layer, overlay, upcoming, reports, seams, background, song, cut, emit, log };
  const crossfades = createCrossfades(parts);
  const load = createLoad({ ...parts, crossfades });
  const { followRouting, ...desk } = createDesk({ ...parts, routing, crossfades, layOutSound });
  const setVolume = createLevelSlider(state, stack, layer);
  const unfollowRouting = routing.subscribe(followRouting);
  let health: HealthSeat | null = null;
  let disposed = false;

  function layOutSound(player: SlidePlayer) {
    player.setPlacement?.(routing.placement);
    player.setRouting?.(routing.inForce);
  }

  function refuseOnceDisposed() {
    if (disposed) throw new Error('SlideEngine has been disposed.');
  }

  /** A slide that still prepares is started as soon as it is ready, if it is to play by then. */
  async function startCurrent(staged: StagedPlayer, atSec: number | undefined) {
    await staged.ready;
    if (transport.isPlaying && state.current === staged) await staged.player.start(atSec);
  }

  async function play(staged: StagedPlayer, atSec?: number) {
    transport.play();
    routing.sessionStarted();
    await Promise.all([startCurrent(staged, atSec), crossfades.play(), background.play()]);
  }

  function stop() {
    transport.rest();
    crossfades.abandon();
    background.pause();
    overlay.endSession();
    overlay.removeCcli();
    state.current?.player.stop();
    routing.sessionEnded();
  }

  return {
    ...desk,
    async load(slide, occupancyId) {
      refuseOnceDisposed();
      health ??= startSessionHealth({ log, host });
      await load(slide, occupancyId);
    },
    async preload(slide, occupancyId) {
      refuseOnceDisposed();
      await upcoming.preload(slide, occupancyId);
    },
    async play(atSec) {
      refuseOnceDisposed();
      if (state.current) await play(state.current, atSec);
    },
    pause() {
      if (disposed) return;
      transport.rest();
      state.current?.player.pause();
      background.pause();
      song.say();
    },
    async seek(toSec) {
      refuseOnceDisposed();
      const { current } = state;
      await current?.ready;
      if (!current || state.current !== current) return;
      await current.player.seek(toSec);
      // The session plays on, and tells only where.
      if (transport.hasPlayedOut && state.current === current) await play(current);
      else if (!transport.isPlaying) song.say();
    },
    stop() {
      if (!disposed) stop();
    },
    time: () => state.current?.player.time() ?? IDLE_TIME,
    on,

    async crossfadeTo(slide, occupancyId, transition) {
      refuseOnceDisposed();
      await crossfades.crossfadeTo(slide, occupancyId, transition);
    },
    finishCrossfade: crossfades.finish,
    cancelCrossfade: crossfades.cancel,

    setVolume(level, occupancyId) {
      refuseOnceDisposed();
      setVolume(level, occupancyId);
    },
    enterGroup(key, factory, slide) {
      refuseOnceDisposed();
      background.enter(key, factory, slide);
    },
    async exitGroup(landsInSec) {
      refuseOnceDisposed();
      await background.exit(landsInSec);
    },
    bedTrackSink({ groupId, id, key }) {
      if (disposed) return;
      if (!layer.isMounted(groupId)) {
        log.warn('engine.bed.report-dropped', { groupId });
        return;
      }
      const { occupancyId = '', slideId = '' } = state.current ?? {};
      emit('bed-track', { occupancyId, slideId, groupId, trackId: id, musicKey: key });
    },
    appendGroupBedTracks(groupId, tracks) {
      if (!layer.player) return 0;
      const added = layer.player.appendTracks(tracks, groupId);
      log.event('engine.bed.tracks-appended', { groupId, offered: tracks.length, added });
      return added;
    },

    pauseFade(seconds) {
      refuseOnceDisposed();
      overlay.pauseFade(seconds);
    },
    cancelPauseFade() {
      if (!disposed) overlay.cancelPauseFade();
    },

    song,
    stageElement,
    playerContext,
    dispose() {
      if (disposed) return;
      health?.stop();
      unfollowRouting();
      stop();
      disposed = true;
      state.loading = null;
      if (state.current) retire(state, state.current);
      state.current = null;
      state.leaving.splice(0).forEach(discard);
      upcoming.clear();
      layer.dispose();
      overlay.dispose();
      stack.dispose();
      clear();
    },
  };
}
