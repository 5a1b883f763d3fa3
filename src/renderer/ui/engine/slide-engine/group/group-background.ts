import { type Log, reasonOf } from '../../../../../shared/log';
import type { PreparedSlide } from '../../../../../shared/playback/prepared-slide';
import type { GroupLayerPlayer, PlayerContext } from '../../players/protocol';
import type { LayerFactory } from '../../stack/mounted-layer';
import type { PersistentLayer } from '../../stack/persistent-layer';
import type { StageState } from '../stage-state';
import { layerKeyOf } from './group-slides';

/**
 * Plays the background that a group's slides share. It starts once: however many slides it outlasts, and whichever
 * group comes in between, it goes on from where it is.
 */
export interface GroupBackground {
  /** Mounts the group's background, unless it is up already; it is prepared with the slide, and left still without one. */
  enter(key: string, factory: LayerFactory<GroupLayerPlayer>, slide?: PreparedSlide): void;
  /** For a slide that is asked for now: answers what brings its group back, if another slide's has taken its place. */
  reentryFor(slide: PreparedSlide): () => void;
  /** Lets the group go with a crossfade of that length. Settles when it has gone, or stays after all. */
  exit(landsInSec: number): Promise<void>;
  /** Sounds the background on screen while the transport plays. */
  play(): Promise<void>;
  pause(): void;
}

interface Prepared {
  readonly done: Promise<void>;
  started: boolean;
}

export interface GroupBackgroundOptions {
  readonly state: StageState;
  readonly layer: PersistentLayer<GroupLayerPlayer>;
  readonly context: PlayerContext;
  readonly log: Log;
  /** Tells a new player where the window's sound lies. */
  layOutSound(player: GroupLayerPlayer): void;
}

export function createGroupBackground(options: GroupBackgroundOptions): GroupBackground {
  const { state, layer, context, log } = options;
  const prepared = new WeakMap<GroupLayerPlayer, Prepared>();
  let entered: Parameters<GroupBackground['enter']> | null = null;

  async function prepare(player: GroupLayerPlayer, slide: PreparedSlide) {
    try {
      await player.prepare(slide, context);
    } catch (failure) {
      log.warn('engine.layer.background-prepare-failed', { groupId: slide.groupId, reason: reasonOf(failure) });
    }
  }

  async function play() {
    const { player } = layer;
    const background = player && prepared.get(player);
    if (!background) return;
    await background.done;
    if (layer.player !== player || !state.playing) return;
    if (background.started) {
      player.resume();
    } else {
      background.started = true;
      await player.start();
    }
  }

  function mount(...[key, factory, slide]: Parameters<GroupBackground['enter']>) {
    layer.enterGroup(key, factory);
    const { player } = layer;
    if (!player || !slide || prepared.has(player)) return;
    options.layOutSound(player);
    prepared.set(player, { done: prepare(player, slide), started: false });
    if (state.playing) void play();
  }

  return {
    enter(...entry) {
      entered = entry;
      mount(...entry);
    },
    reentryFor(slide) {
      const own = entered?.[0] === layerKeyOf(slide) ? entered : null;
      return () => own && mount(...own);
    },
    exit(landsInSec) {
      entered = null;
      return layer.exitGroup(landsInSec);
    },
    play,
    pause() {
      if (layer.player && prepared.has(layer.player)) layer.player.pause();
    },
  };
}
