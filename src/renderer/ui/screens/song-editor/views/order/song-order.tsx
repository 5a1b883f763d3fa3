/*
 * Hosts the drag between the sections list and the order, and is where the order's changes reach
 * the song. A drag sets the dragged id, then each move refreshes the marker, and letting go clears
 * both before the drop is turned into a new list of items. Menu edits, undo and reset go through
 * the same function as drops, so a null result changes nothing whichever way it came. Both lists
 * and the label under the pointer must stay inside the one drag context to share its state.
 */
import {
  DndContext,
  type DragEndEvent,
  type DragMoveEvent,
  DragOverlay,
  KeyboardSensor,
  PointerSensor,
  useSensor,
  useSensors,
} from '@dnd-kit/core';
import { useEffect, useMemo, useState } from 'react';
import { recordedOrder } from '../../../../../../shared/songs/arrangement/recorded-order';
import type { SlotItem } from '../../../../../../shared/songs/slide/song-slot';
import { DRAG_AFTER_PX } from '../../../../kit/dragging';
import { afterDrag, type DragId, type DropMarker, isFromPalette, LIST_END, PALETTE } from '../../facts/order/drags';
import { paletteSections } from '../../facts/order/section-rows';
import { fixedCountOf } from '../../facts/song-on-air';
import { orderWaysBack, playsAlike } from '../../facts/ways-back';
import { mintItemId } from '../../state/mint-item-id';
import { useEdit, useEditor, useSong } from '../editor-context';
import { DraggedRow, useDragWords } from './dragged-row';
import { alongTheOrder, findPlace, isOnLowerHalf, underPointer } from './find-place';
import { OrderList } from './order-list';
import { SectionsList } from './sections-list';
import './song-order.css';

/** What the song is made of, and the order that it is played in: one is dragged into the other. */
export function SongOrder() {
  const { opening, song } = useEditor();
  const items = useEdit(({ arrangement }) => arrangement.items);
  const lock = useSong(({ onAir }) => onAir?.lock ?? null);
  // Worked out from the current items, so it follows both the edit and the song's progress on air.
  const fixedCount = fixedCountOf(items, lock);
  const sections = useMemo(() => paletteSections(opening.song), [opening]);
  // Null at rest. While it is set, its origin tells whether the sections list acts as a place of
  // removal.
  const [dragged, setDragged] = useState<DragId | null>(null);
  const [marker, setMarker] = useState<DropMarker | null>(null);
  // The drag kit doesn't hear the order scroll under a row from beside it, but looks again whenever it is drawn.
  const [, setScrollTop] = useState(0);
  const wordsOf = useDragWords();
  useEscapeForDrag(dragged !== null);
  const sensors = useSensors(
    useSensor(PointerSensor, { activationConstraint: { distance: DRAG_AFTER_PX } }),
    useSensor(KeyboardSensor, { coordinateGetter: alongTheOrder, scrollBehavior: 'auto' }),
  );

  // Minting must happen once for each opening. Without the memo, every redraw would give the
  // recorded order new item ids, and a reset would depend on which redraw it came from.
  const recorded = useMemo(
    () => recordedOrder(opening.song).map((sectionId): SlotItem => ({ id: mintItemId(), sectionId, padAfter: false })),
    [opening],
  );
  const opened = opening.content.arrangement.items;
  // Undo leads back to the order as it was opened, reset to the recorded one; either flag being
  // false withholds its action.
  const { undo, reset } = orderWaysBack(items, opened, recorded);
  // An edit that gives null stops here, so the song isn't told of a change.
  const take = (next: readonly SlotItem[] | null) => next && song.changeArrangement({ items: next });

  // Runs on both moves and changes of place, since crossing a row's middle changes the half
  // without changing the row.
  function follow({ active, over, collisions }: DragMoveEvent): void {
    // Only a drag from the sections list needs a line between rows, because rows of the order
    // shift aside by themselves. The sections list and the list's end are not rows, so they get no
    // marker.
    const isMarked = over && isFromPalette(String(active.id)) && over.id !== PALETTE && over.id !== LIST_END;
    const next = isMarked ? { over: String(over.id), onLowerHalf: isOnLowerHalf(collisions) } : null;
    // Two moves within the lower half of row 'a' give equal markers, so the earlier object is kept
    // and React sees no change of state. Returning the new object would redraw both lists on each
    // pointer move.
    setMarker((before) => (before?.over === next?.over && before?.onLowerHalf === next?.onLowerHalf ? before : next));
  }

  function end(): void {
    setDragged(null);
    setMarker(null);
  }

  function drop({ active, over, collisions }: DragEndEvent): void {
    // Clears the drag first, so that the early return for a drop over nothing leaves no marker or
    // label behind.
    end();
    if (!over) return;
    // The half is read from this event's collisions and not from the marker, which is null for
    // rows of the order.
    const letGo = { dragged: String(active.id), over: String(over.id), onLowerHalf: isOnLowerHalf(collisions) };
    take(afterDrag(items, fixedCount, letGo, mintItemId));
  }

  return (
    <DndContext
      sensors={sensors}
      collisionDetection={findPlace}
      accessibility={{
        announcements: {
          // These replace the drag kit's default announcements, which would read raw ids to a
          // screen reader.
          onDragStart: ({ active }) => wordsOf(active.id),
          onDragOver: ({ over }) => (over ? wordsOf(over.id) : undefined),
          onDragEnd: ({ active }) => wordsOf(active.id),
          onDragCancel: ({ active }) => wordsOf(active.id),
        },
      }}
      onDragStart={({ active }) => setDragged(String(active.id))}
      onDragMove={follow}
      onDragOver={follow}
      onDragCancel={end}
      onDragEnd={drop}
    >
      <SectionsList
        sections={sections}
        isDragging={dragged !== null}
        removes={dragged !== null && !isFromPalette(dragged)}
        undo={undo ? () => take(opened) : null}
        // Where it opened as recorded, the rows that the room has heard stay the same ones.
        reset={reset ? () => take(playsAlike(opened, recorded) ? opened : recorded) : null}
      />
      <OrderList
        isDragging={dragged !== null}
        marker={marker}
        fixedCount={fixedCount}
        onItems={take}
        onScroll={setScrollTop}
      />
      <DragOverlay dropAnimation={null} modifiers={[underPointer]} style={{ width: 'max-content', height: 'auto' }}>
        {dragged && <DraggedRow id={dragged} />}
      </DragOverlay>
    </DndContext>
  );
}

/** The key gives the drag up, and doesn't close the editor too. */
function useEscapeForDrag(isDragging: boolean): void {
  useEffect(() => {
    if (!isDragging) return;
    // The event is marked as handled but not stopped, so the drag kit still hears Escape and
    // cancels the drag.
    const keep = (event: KeyboardEvent) => event.key === 'Escape' && event.preventDefault();
    // Capturing at the window comes before handlers further down, so they already find the default
    // prevented. The removal has to pass the same capture flag, or the listener would stay.
    window.addEventListener('keydown', keep, true);
    return () => window.removeEventListener('keydown', keep, true);
  }, [isDragging]);
}
