import { runningOrder } from '../../../../../shared/playlists/editor/running-order';
import { isLive, type PlaylistsState } from '../state/state';

/** Where the running service has got to, on a card of the playlist on air. */
export interface LiveIndicator {
  readonly category: 'played' | 'current' | 'upcoming';
  /** An edit of it waits to be applied. */
  readonly pending: boolean;
}

export const LIVE_STATE_COPY = {
  played: 'Played — changes won’t apply to this session',
  current: 'Now playing — changes won’t apply',
  upcoming: null,
  pending: 'Unapplied change',
} as const;

type Live = Pick<PlaylistsState, 'slides' | 'playlist' | 'onAir' | 'liveDiff'>;

/** By card; null while another playlist is on air, or none. */
export function liveIndicators(state: Live): ReadonlyMap<string, LiveIndicator> | null {
  const { slides, onAir, liveDiff } = state;
  if (!onAir || !isLive(state)) return null;
  const { cards } = runningOrder(slides);
  // The card that the service counts from: a pad after it, or a slide of its slideshow, plays under its name.
  const anchor = cards.findIndex(
    ({ id }) => id === (liveDiff?.anchorSlideId ?? onAir.currentGroupId ?? onAir.currentSlideId),
  );
  const currentId = liveDiff?.currentSlideId ?? onAir.currentSlideId;
  const current = cards.findIndex(({ id }) => id === currentId);
  const isAnchorOnAir = onAir.currentGroupId
    ? onAir.currentGroupId === cards[anchor]?.id
    : current < 0 && currentId !== null;
  const changed = new Set(liveDiff?.entries.map(({ slideId }) => slideId));

  function categoryOf(index: number): LiveIndicator['category'] {
    if (anchor < 0 || (index > anchor && index !== current)) return 'upcoming';
    return index >= anchor && (index === current || isAnchorOnAir) ? 'current' : 'played';
  }
  return new Map(cards.map(({ id }, index) => [id, { category: categoryOf(index), pending: changed.has(id) }]));
}
