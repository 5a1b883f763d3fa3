import type { PreparedSlide } from '../../shared/playback/prepared-slide';
import type { PlayerContext, PlayerFactory, SlidePlayer } from './protocol';
import { type MediaKind, mediaKindOf } from './slide-kind';

/** The players that an engine has, one factory a kind of slide. */
export interface PlayerRegistry {
  /** Takes the place of an earlier factory of the kind. */
  register(kind: MediaKind, factory: PlayerFactory): void;
  /** A new player of the slide's kind. Throws `UnregisteredMediaKind`: no kind is ever played as another. */
  resolve(slide: PreparedSlide, context: PlayerContext): SlidePlayer;
}

export class UnregisteredMediaKind extends Error {
  override readonly name = 'UnregisteredMediaKind';

  constructor(
    readonly kind: MediaKind,
    registered: readonly MediaKind[],
  ) {
    super(`No SlidePlayer registered for media kind "${kind}" (registered: ${registered.join(', ') || 'none'}).`);
  }
}

export function createPlayerRegistry(): PlayerRegistry {
  const factories = new Map<MediaKind, PlayerFactory>();
  return {
    register: (kind, factory) => void factories.set(kind, factory),
    resolve(slide, context) {
      const kind = mediaKindOf(slide);
      const factory = factories.get(kind);
      if (!factory) throw new UnregisteredMediaKind(kind, [...factories.keys()]);
      return factory(context, slide);
    },
  };
}
