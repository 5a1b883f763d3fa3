import type { TransitionFacts } from '../../../shared/playlists/editor/connectors/transition-facts';
import type {
  LegacySlideRow,
  LegacySlideWithTransition,
  LegacyTransitionRow,
} from '../../../shared/playlists/playlist-rows';

/** Knows everything about the connectors of one type. */
export interface TransitionFactsProvider {
  readonly transitionType: LegacyTransitionRow['type'];
  /** Null when there is nothing to tell. */
  facts(connector: ConnectorInPlace): TransitionFacts | null;
}

/** A connector, the slides on both sides of it, and the keys that they give it. */
export interface ConnectorInPlace extends ConnectorKeys {
  readonly slide: LegacySlideWithTransition;
  readonly neighbour: LegacySlideWithTransition | null;
  readonly transition: LegacyTransitionRow;
}

export interface ConnectorKeys {
  readonly outgoingKey: string | null;
  readonly incomingKey: string | null;
}

export function transitionFactsFor(
  rows: readonly LegacySlideWithTransition[],
  slideId: string,
  providers: readonly TransitionFactsProvider[],
  keys: ConnectorKeys,
): TransitionFacts | null {
  const slide = rows.find(({ id }) => id === slideId);
  if (!slide?.transition) return null;
  const { transition } = slide;
  const provider = providers.find(({ transitionType }) => transitionType === transition.type);
  return provider?.facts({ slide, neighbour: nextTopLevelSlide(rows, slideId), transition, ...keys }) ?? null;
}

/** The slide that a connector leads to: past a slideshow's own slides, whose connectors are the slideshow's. */
export function nextTopLevelSlide<Row extends Pick<LegacySlideRow, 'id' | 'group_id'>>(
  rows: readonly Row[],
  slideId: string,
): Row | null {
  const slide = rows.find(({ id }) => id === slideId);
  if (!slide) return null;
  const topLevel = rows.filter(isTopLevel);
  const index = topLevel.findIndex(({ id }) => id === (slide.group_id || slide.id));
  return index < 0 ? null : (topLevel[index + 1] ?? null);
}

export const isTopLevel = ({ group_id }: Pick<LegacySlideRow, 'group_id'>): boolean => !group_id;
