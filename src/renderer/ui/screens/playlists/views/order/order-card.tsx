/*
 * Draws one card of the running order with its connector, and handles selecting, dragging and
 * scrolling to it. OrderCard looks up its slide by id, joins the sortable list and hands the drag
 * listeners to CardRow, the element that is actually pressed. CardRow splits the keys between
 * selecting and lifting, and CardFace picks the picture by the kind of slide. Faces and connectors
 * are drawn only once the card is near the view, while the outer elements are there from the
 * start, so that dragging and scrolling have something to measure.
 */
import { useSortable } from '@dnd-kit/sortable';
import { type KeyboardEvent, memo, type ReactNode, type RefObject, useEffect, useRef } from 'react';
import { runningOrder } from '../../../../../../shared/playlists/editor/running-order';
import type { SlideRow } from '../../../../../../shared/playlists/editor/slide-row';
import { cardTitle } from '../../../../../../shared/playlists/editor/slide-title';
import { useNearView } from '../../../../kit/near-view';
import { enterSidePanel } from '../../../../kit/panel/side-panel';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { usePlaylists, usePlaylistsStore } from '../../editor';
import { LIVE_STATE_COPY, type LiveIndicator } from '../../facts/live-indicators';
import { SlideFace } from '../cards/slide-face';
import { SlideshowFace } from '../cards/slideshow-face';
import { SongFace } from '../cards/song-face';
import { Connector } from './connector';
import { InsertButtons } from './insert-buttons';

/** As many as a window shows at once are drawn with the list, the others as they come near. */
const AT_ONCE = 10;

export interface OrderCardProps {
  readonly id: string;
  readonly index: number;
  readonly isLast: boolean;
  /** While the playlist is on air. */
  readonly live: LiveIndicator['category'] | null;
  readonly pending: boolean;
}

/**
 * One slide of the running order, with the connector by which it is left. It is pressed to select the slide, and dragged as a
 * whole. Each card hears only of its own slide.
 */
export const OrderCard = memo(function OrderCard({ id, index, isLast, live, pending }: OrderCardProps) {
  // The row may be gone while the card is still mounted. All hooks therefore cope with undefined,
  // and the return for that case comes after them.
  const row = usePlaylists(({ slides }) => runningOrder(slides).row(id));
  // Null marks an ordinary slide. A card before or after the service is pinned, and so is one
  // without a row, as undefined isn't null either.
  const isPinned = row?.service_role !== null;
  // Only dragging is switched off for a pinned card; it still takes part in the list as something
  // others can be over.
  const { setNodeRef, setActivatorNodeRef, listeners, transform, transition, isDragging } = useSortable({
    id,
    disabled: { draggable: isPinned },
  });
  const element = useRef<HTMLDivElement>(null);
  const isNear = useNearView(element, index < AT_ONCE);
  useFollowSelection(element, id);
  if (!row) return null;
  const look = ['qx-order-card', live && `is-${live}`, isDragging && 'dragging'].filter(Boolean).join(' ');
  return (
    <div
      ref={(node) => {
        // Two parties need the same element: the hooks above for nearness and scrolling, and the
        // sortable list for measuring.
        element.current = node;
        setNodeRef(node);
      }}
      className={look}
      data-part="row"
      data-slide-id={id}
      data-file-id={row.file_id ?? undefined}
      data-role={row.service_role ?? undefined}
      style={transform ? { translate: `${transform.x}px ${transform.y}px`, transition } : undefined}
    >
      <CardRow row={row} activator={setActivatorNodeRef} listeners={isPinned ? undefined : listeners}>
        {isNear && <CardFace row={row} live={live} pending={pending} />}
      </CardRow>
      {isNear && !isLast && (
        <div className="qx-gap">
          <Connector row={row} />
          <InsertButtons place={{ kind: 'after', slideId: id }} label="Insert song or slide" />
        </div>
      )}
    </div>
  );
});

/** The selected slide's card comes into view, by as little as it takes; a slide of a slideshow lies in that one's card. */
function useFollowSelection(card: RefObject<HTMLElement | null>, id: string): void {
  // Stays true when the selection moves between two slides of the same slideshow, so the effect
  // doesn't run again and the card isn't scrolled anew.
  const isFollowed = usePlaylists(
    ({ selection, slides }) =>
      selection?.kind === 'slide' && (selection.id === id || runningOrder(slides).row(selection.id)?.group_id === id),
  );
  useEffect(() => {
    if (!isFollowed) return;
    const frame = requestAnimationFrame(() => card.current?.scrollIntoView({ block: 'nearest' }));
    // When the selection moves on before the frame comes, the scroll is dropped. Holding an arrow
    // key thus doesn't queue a scroll for cards already left.
    return () => cancelAnimationFrame(frame);
  }, [card, isFollowed]);
}

type Listeners = NonNullable<ReturnType<typeof useSortable>['listeners']>;

function CardRow({
  row,
  activator,
  listeners,
  children,
}: {
  readonly row: SlideRow;
  readonly activator: (element: HTMLElement | null) => void;
  readonly listeners: Listeners | undefined;
  readonly children: ReactNode;
}) {
  const store = usePlaylistsStore();
  const isSelected = usePlaylists(({ selection }) => selection?.kind === 'slide' && selection.id === row.id);
  const select = () => store.select({ kind: 'slide', id: row.id });

  // Stands after the spread listeners and so replaces their onKeyDown. Keys it doesn't use itself
  // must be passed on, or cards couldn't be lifted by keyboard.
  function press(event: KeyboardEvent): void {
    // Keys pressed in a control within the card bubble up to here and are left to that control.
    if (event.target !== event.currentTarget) return;
    // The space bar lifts a card that can be moved, and Enter lays it down again.
    const isPress = event.key === 'Enter' || (event.key === ' ' && !listeners);
    // During a move Enter must not select; it is left for the drag to end on. At rest, the first
    // Enter selects the card and the next one goes into the side panel.
    if (isPress && !store.getState().reordering) {
      event.preventDefault();
      if (isSelected) enterSidePanel(event.currentTarget);
      else select();
    } else listeners?.onKeyDown?.(event);
  }

  return (
    <div
      ref={activator}
      className={`qx-order-row ${isSelected ? 'selected' : ''} ${children ? '' : 'qx-order-far'}`.trimEnd()}
      role="button"
      tabIndex={0}
      aria-label={cardTitle(row)}
      aria-pressed={isSelected}
      aria-roledescription={listeners && 'sortable'}
      {...listeners}
      onKeyDown={press}
      onClick={select}
    >
      {children}
    </div>
  );
}

/**
 * The slideshow is tested first, then a song, and whatever remains gets the plain slide face.
 */
const CardFace = memo(function CardFace({
  row,
  live: category,
  pending,
}: { readonly row: SlideRow } & Pick<OrderCardProps, 'live' | 'pending'>) {
  const live = category && <LiveLine category={category} pending={pending} />;
  if (row.slide_type === 'group') return <SlideshowFace row={row} live={live} />;
  return row.song ? <SongFace row={row} song={row.song} live={live} /> : <SlideFace row={row} live={live} />;
});

function LiveLine({ category, pending }: LiveIndicator) {
  const spell = useSpell();
  // A category may have no words; then only the dot for a pending change can appear.
  const line = LIVE_STATE_COPY[category];
  return (
    <div className="qx-slide-live">
      {line && <Spell>{line}</Spell>}
      {pending && <span className="qx-pending-dot" title={spell(LIVE_STATE_COPY.pending)} />}
    </div>
  );
}
