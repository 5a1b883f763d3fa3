import { type Log, reasonOf } from '../../shared/log';
import type { PreparedSlide } from '../../shared/playback/prepared-slide';
import type { PlayerContext, SlidePlayer } from '../players/protocol';
import { type PlayerRegistry, UnregisteredMediaKind } from '../players/registry';
import type { CrossfadeStack } from '../stack/crossfade-stack';
import { createStageElement } from '../stack/stage-styles';
import { playsTheSame } from './same-content';
import { soon } from './soon';

/** Builds the players of slides that are coming, out of sight, and keeps those that were asked for ahead. */
export interface UpcomingPlayers {
  /** Has the slide ready for when it is shown; a failure is logged, and the slide built anew then. */
  preload(slide: PreparedSlide, occupancyId: string): Promise<void>;
  /** The slide's player, for good: the one built ahead, or a new one. Throws `UnregisteredMediaKind`. */
  take(slide: PreparedSlide, occupancyId: string): BuiltPlayer;
  /** A saved slide that was built ahead is built anew. */
  takeSaved(slide: PreparedSlide): void;
  /** The players that wait. */
  waiting(): SlidePlayer[];
  clear(): void;
}

export interface BuiltPlayer {
  readonly slide: PreparedSlide;
  readonly player: SlidePlayer;
  /** What the player draws into: moved into a slot when the slide is shown. */
  readonly element: HTMLElement;
  /** Settles once the slide can be started, and in all likelihood seen. */
  readonly ready: Promise<void>;
}

export interface UpcomingPlayersOptions {
  readonly registry: PlayerRegistry;
  readonly context: PlayerContext;
  readonly stack: Pick<CrossfadeStack, 'preload'>;
  readonly log: Log;
  /** Tells a new player where the window's sound lies. */
  layOutSound(player: SlidePlayer): void;
}

interface Waiting extends BuiltPlayer {
  readonly occupancyId: string;
}

/** The session announces the slide after the next one before it shows the next one. */
const MOST_WAITING = 2;

export function createUpcomingPlayers(options: UpcomingPlayersOptions): UpcomingPlayers {
  const { registry, context, stack, log, layOutSound } = options;
  /** The one announced last is the last. */
  let waiting: Waiting[] = [];

  function build(slide: PreparedSlide, occupancyId: string): Waiting {
    const element = createStageElement(context.container.ownerDocument, 'qx-slot');
    const own = { ...context, container: element };
    const player = resolve(slide, occupancyId, own);
    layOutSound(player);
    stack.preload(element);
    const ready = prepare(player, slide, own);
    // Whoever shows the slide hears of a failure; until then nobody may be waiting.
    ready.catch(() => undefined);
    return { slide, player, element, ready, occupancyId };
  }

  function resolve(slide: PreparedSlide, occupancyId: string, own: PlayerContext): SlidePlayer {
    try {
      return registry.resolve(slide, own);
    } catch (failure) {
      if (failure instanceof UnregisteredMediaKind) {
        log.error('engine.player.unregistered', { kind: failure.kind, slideId: slide.id, occupancyId });
      }
      throw failure;
    }
  }

  /** `wanted` is the slide that the others give way to. */
  function keep(kept: Waiting[], wanted?: string) {
    const dropped = waiting.filter((built) => !kept.includes(built));
    waiting = kept;
    for (const built of dropped) {
      const had = built.slide.id;
      if (wanted !== undefined && wanted !== had) log.event('engine.preload.discarded', { had, wanted });
      discard(built);
    }
  }

  async function preload(slide: PreparedSlide, occupancyId: string) {
    const built = waiting.find((ahead) => playsTheSame(ahead.slide, slide));
    if (built) {
      waiting = [...waiting.filter((ahead) => ahead !== built), built];
      return;
    }

    const giveUp = (reason: string) => {
      log.warn('engine.preload.failed', { slideId: slide.id, reason });
      keep(waiting.filter((ahead) => ahead.slide !== slide));
    };
    try {
      const ahead = build(slide, occupancyId);
      keep([...waiting, ahead].slice(-MOST_WAITING), slide.id);
      // Its file may be there by the time it is shown; if not, it fails where somebody hears of it.
      ahead.player.on('error', (message) => waiting.includes(ahead) && giveUp(message));
      await ahead.ready;
    } catch (failure) {
      giveUp(reasonOf(failure));
    }
  }

  return {
    preload,
    take(slide, occupancyId) {
      const built = waiting.find((ahead) => playsTheSame(ahead.slide, slide));
      const announcedLast = waiting.at(-1);
      waiting = waiting.filter((ahead) => ahead !== built);
      keep(
        waiting.filter((ahead) => ahead === announcedLast),
        slide.id,
      );
      return built ?? build(slide, occupancyId);
    },
    takeSaved(slide) {
      const outdated = waiting.find((ahead) => ahead.slide.id === slide.id);
      if (outdated) void preload(slide, outdated.occupancyId);
    },
    waiting: () => waiting.map(({ player }) => player),
    clear: () => keep([]),
  };
}

async function prepare(player: SlidePlayer, slide: PreparedSlide, context: PlayerContext): Promise<void> {
  await player.prepare(slide, context);
  await soon(player.preload());
  await player.decoded?.();
}

/** Lets go of a player and all it drew. */
export function discard({ player, element }: BuiltPlayer): void {
  player.stop();
  player.teardown();
  element.remove();
}
