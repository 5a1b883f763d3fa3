import { type Log, reasonOf } from '../../shared/log';
import type { PreparedSlide, PreparedTransition } from '../../shared/playback/prepared-slide';
import type { Emitter } from '../players/emitter';
import { createCrossfadeLevel } from '../stack/crossfade-level';
import type { CrossfadeStack } from '../stack/crossfade-stack';
import type { LiftBlack, OverlayStage } from '../stack/overlay-stage';
import { type Cut, retire } from './cut';
import type { EngineEvents } from './engine-events';
import type { EnteredGroup, GroupBackground } from './group/group-background';
import type { CrossfadeFades, GroupSeams } from './group/group-seams';
import type { SongUpNow } from './operator/song-up-now';
import type { PlayerReports } from './player-reports';
import { soon } from './soon';
import { faderOf, type IncomingPlayer, type StageState } from './stage-state';
import type { Transport } from './transport';
import { discard, type UpcomingPlayers } from './upcoming-players';

/** Runs one crossfade at a time, from its request to its landing; of those asked for meanwhile, the last one follows. */
export interface Crossfades {
  /** Settles once the slide has landed or something else took its place; rejects when it can't be brought in. */
  crossfadeTo(slide: PreparedSlide, occupancyId: string, transition: PreparedTransition): Promise<void>;
  /** The transport plays: so does a slide that a crossfade has begun to bring in at rest. */
  play(): Promise<void>;
  /** Lands the crossfade now, or as soon as its slide is ready; so with the one that follows. */
  finish(): void;
  /** The session has called the crossfade off: the current slide stays. */
  cancel(): void;
  /** Drops the crossfade and the one that follows: the current slide has the stage at once. */
  abandon(): void;
  /** A load has shown its slide. */
  releaseHeld(): void;
  /** The stack has landed the crossfade. */
  land(): void;
  /** A slide that was handed over before the level changed takes it along. */
  setTalkPadLevel(level: number): void;
  /** The same for a slide that has been saved since. */
  takeSaved(slide: PreparedSlide): void;
}

export interface CrossfadesOptions {
  readonly state: StageState;
  readonly transport: Transport;
  readonly stack: CrossfadeStack;
  readonly overlay: OverlayStage;
  readonly upcoming: UpcomingPlayers;
  readonly reports: PlayerReports;
  readonly seams: GroupSeams;
  readonly background: GroupBackground;
  readonly song: SongUpNow;
  readonly cut: Cut;
  readonly emit: Emitter<EngineEvents>['emit'];
  readonly log: Log;
}

interface Request {
  slide: PreparedSlide;
  readonly occupancyId: string;
  readonly fades: CrossfadeFades;
  readonly liftBlack: LiftBlack;
  readonly group: EnteredGroup | null;
  landsOnStart: boolean;
}

/** Each wait of a run looks at the run's own mark: by then, the stage may be another run's. */
interface Run {
  readonly request: Request;
  abandoned: boolean;
  /** Its slide came in while the transport rested. */
  rests: boolean;
}

export function createCrossfades(options: CrossfadesOptions): Crossfades {
  const { state, transport, stack, overlay, upcoming, reports, seams, background, song, cut, emit, log } = options;
  let running: Run | null = null;
  let held: { readonly request: Request; settle(): void } | null = null;

  async function run(request: Request) {
    const own: Run = { request, abandoned: false, rests: false };
    running = own;
    void request.group?.mount();
    try {
      await bringIn(own);
    } catch (failure) {
      if (own.abandoned) return;
      dropIncoming();
      seams.failed(request.slide, request.fades);
      const { occupancyId, slide } = request;
      emit('crossfade-error', { occupancyId, slideId: slide.id, message: reasonOf(failure) });
      throw failure;
    } finally {
      if (running === own) {
        running = null;
        releaseHeld();
      }
    }
  }

  async function bringIn(own: Run) {
    const { slide, occupancyId, fades } = own.request;
    if (transport.hasPlayedOut) {
      // The session has not stopped: it asked for the next slide before it heard that the last one had ended.
      transport.play();
      void background.play();
    }
    const staged = reports.follow(upcoming.take(slide, occupancyId), occupancyId);
    const incoming = { ...staged, fade: createCrossfadeLevel(state.level) };
    state.incoming = incoming;
    await incoming.ready;
    if (own.abandoned) return;

    stack.prepareIncoming().append(incoming.element);
    const fader = faderOf(incoming);
    if (transport.isPlaying) {
      fader?.fadeTo(0, 0);
      await soon(start(incoming));
      if (own.abandoned) return;
      // A pause reaches only the slide on screen, which this one wasn't yet.
      if (!transport.isPlaying) incoming.player.pause();
    }
    own.rests = !transport.isPlaying;
    overlay.removeCcli();
    if (own.request.landsOnStart) {
      fader?.setLevel(incoming.fade.arriving(slide.volume));
      fader?.fadeTo(1, 0);
      promote();
      cut(fader, own.request.liftBlack);
      seams.dropLeft();
      return;
    }
    dimCurrent(own.request.liftBlack());
    await stack.crossfadeTo({
      slideId: slide.id,
      ...fades,
      shape: seams.cross(incoming.slide, fades),
      level: incoming.fade,
      ownLevel: slide.volume,
      fader,
    });
  }

  /** What a fade to black has taken of the slide that leaves stays away. */
  function dimCurrent(light: number) {
    if (!state.current || light === 1) return;
    state.current.element.style.opacity = String(light);
    faderOf(state.current)?.fadeTo(light, 0);
  }

  async function start(incoming: IncomingPlayer) {
    const { player, slideId, occupancyId } = incoming;
    const bars = song.fadeStarting(player, slideId);
    try {
      await player.start();
      if (state.incoming === incoming) song.fadeStarted(player, bars);
    } catch (failure) {
      if (state.incoming !== incoming) return;
      log.warn('engine.crossfade.incoming-start-failed', { slideId, occupancyId, message: reasonOf(failure) });
    }
  }

  function promote() {
    if (state.current) retire(state, state.current);
    state.current = state.incoming;
    state.incoming = null;
    seams.landed();
    // Over the next blend, the licence number would only flash.
    if (!held) overlay.showCcli(state.current?.slide.ccliOverlayText ?? null);
  }

  function dropIncoming() {
    state.incoming?.leave();
    if (state.incoming) discard(state.incoming);
    state.incoming = null;
  }

  function releaseHeld() {
    const next = held;
    held = null;
    if (!next) return;
    log.event('engine.crossfade.released', { to: next.request.slide.id });
    run(next.request).then(next.settle, next.settle);
  }

  function abandon() {
    held?.settle();
    held = null;
    if (running) {
      running.abandoned = true;
      running = null;
      stack.cancelCrossfade();
      state.current?.element.style.removeProperty('opacity');
      dropIncoming();
    }
    // A load that still prepares has nothing to do with a crossfade: its cut brings the background.
    if (!state.loading) seams.settleOn(state.current?.slide ?? null);
  }

  return {
    async crossfadeTo(slide, occupancyId, transition) {
      const liftBlack = overlay.liftForSlide();
      const group = background.take();
      const request = { slide, occupancyId, fades: fadesOf(transition), liftBlack, group, landsOnStart: false };
      if (!running && !state.loading) {
        await run(request);
        return;
      }
      const arriving = state.incoming ?? state.loading;
      log.event('engine.crossfade.held', { running: arriving?.slideId, held: slide.id });
      held?.settle();
      await new Promise<void>((settle) => {
        held = { request, settle };
      });
    },
    async play() {
      if (!running?.rests || !state.incoming) return;
      running.rests = false;
      await start(state.incoming);
    },
    finish() {
      if (held) held.request.landsOnStart = true;
      if (running) running.request.landsOnStart = true;
      if (!stack.isTransitioning) return;
      stack.finishCrossfade();
      seams.dropLeft();
    },
    cancel() {
      for (const slideId of [state.incoming?.slideId, held?.request.slide.id]) {
        if (slideId !== undefined) song.fadeCalledOff(slideId);
      }
      abandon();
      song.cuesBack();
    },
    abandon,
    releaseHeld,
    land() {
      promote();
      state.leaving.splice(0).forEach(discard);
    },
    setTalkPadLevel(level) {
      const slide = held?.request.slide;
      if (held && slide?.song) held.request.slide = { ...slide, song: { ...slide.song, padLevel: level } };
    },
    takeSaved(slide) {
      if (held?.request.slide.id === slide.id) held.request.slide = slide;
    },
  };
}

/** A side without a length of its own fades for as long as the two slides overlap. */
function fadesOf({ overlapDuration, fadeInDuration, fadeOutDuration, fadeOutDelaySec }: PreparedTransition) {
  const overlapSec = overlapDuration ?? 0;
  return {
    fadeInSec: fadeInDuration ?? overlapSec,
    fadeOutSec: fadeOutDuration ?? overlapSec,
    fadeOutDelaySec: fadeOutDelaySec ?? 0,
  };
}
