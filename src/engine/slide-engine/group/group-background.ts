import { type Log, reasonOf } from '../../../shared/log';
import type { PreparedSlide } from '../../../shared/playback/prepared-slide';
import type { GroupLayerPlayer, PlayerContext } from '../../players/protocol';
import type { LayerFactory } from '../../stack/mounted-layer';
import type { PersistentLayer } from '../../stack/persistent-layer';
import { soon } from '../soon';
import type { Transport } from '../transport';

/**
 * Mounts the background that a group's slides share, and plays it with them; when it is seen and heard is up to the cut
 * and to `GroupSeams`. It starts once: however many slides it outlasts, and whichever group comes in between, it goes on
 * from where it is.
 */
export interface GroupBackground {
  /** The slide that is asked for next stands over the group's background; without the slide, it is left still. */
  enter(key: string, factory: LayerFactory<GroupLayerPlayer>, slide?: PreparedSlide): void;
  /** For the slide that is asked for now: the group that was entered for it. */
  take(): EnteredGroup | null;
  /** Lets the group go with a crossfade of that length. Settles when it has gone, or stays after all. */
  exit(landsInSec: number): Promise<void>;
  /** Sounds what is mounted while the transport plays. */
  play(): Promise<void>;
  pause(): void;
}

export interface EnteredGroup {
  readonly key: string;
  /** Mounts the background, unless it is up already. Settles, in all likelihood, once it can be seen and heard. */
  mount(): Promise<void>;
}

interface Prepared {
  /** It can be started. */
  readonly done: Promise<void>;
  /** In all likelihood, it can be seen and heard too. */
  readonly ready: Promise<void>;
  started: boolean;
}

export interface GroupBackgroundOptions {
  readonly transport: Pick<Transport, 'isPlaying'>;
  readonly layer: PersistentLayer<GroupLayerPlayer>;
  readonly context: PlayerContext;
  readonly log: Log;
  /** Tells a new player where the window's sound lies. */
  layOutSound(player: GroupLayerPlayer): void;
}

export function createGroupBackground(options: GroupBackgroundOptions): GroupBackground {
  const { transport, layer, context, log } = options;
  const prepared = new WeakMap<GroupLayerPlayer, Prepared>();
  let entered: EnteredGroup | null = null;

  async function play(player: GroupLayerPlayer) {
    const background = prepared.get(player);
    if (!background) return;
    await background.done;
    if (!layer.players.includes(player) || !transport.isPlaying) return;
    if (background.started) {
      player.resume();
    } else {
      background.started = true;
      await player.start();
    }
  }

  function tellFailure(groupId: string | null, failure: unknown) {
    log.warn('engine.layer.background-prepare-failed', { groupId, reason: reasonOf(failure) });
  }

  function prepare(player: GroupLayerPlayer, slide: PreparedSlide) {
    options.layOutSound(player);
    const done = player.prepare(slide, context).catch((failure) => tellFailure(slide.groupId, failure));
    prepared.set(player, { done, ready: done.then(() => soon(player.preload())), started: false });
    if (transport.isPlaying) void play(player);
  }

  async function mount(key: string, factory: LayerFactory<GroupLayerPlayer>, slide?: PreparedSlide) {
    try {
      layer.enterGroup(key, factory);
      const { player } = layer;
      if (player && slide && !prepared.has(player)) prepare(player, slide);
      await (player && prepared.get(player)?.ready);
    } catch (failure) {
      tellFailure(key, failure);
    }
  }

  return {
    enter(key, factory, slide) {
      entered = { key, mount: () => mount(key, factory, slide) };
    },
    take() {
      const group = entered;
      entered = null;
      return group;
    },
    exit(landsInSec) {
      entered = null;
      return layer.exitGroup(landsInSec);
    },
    async play() {
      await Promise.all(layer.players.map(play));
    },
    pause() {
      for (const player of layer.players) if (prepared.has(player)) player.pause();
    },
  };
}
