/*
 * Lays out the open playlist and lets its cards be reordered by pointer or keyboard. SlideList
 * chooses the middle part: the cards, the open place, or the invitation to add a first slide.
 * Cards wraps them in the drag context, which sets the store's reordering flag when a drag starts
 * and clears it when it ends or is cancelled; other key handling looks at that flag. The order
 * itself changes only on a drop, through moveCard, and comes back as new slides from the store.
 */
import {
  type Announcements,
  closestCenter,
  DndContext,
  type DragEndEvent,
  KeyboardSensor,
  PointerSensor,
  type UniqueIdentifier,
  useSensor,
  useSensors,
} from '@dnd-kit/core';
import { SortableContext, sortableKeyboardCoordinates, verticalListSortingStrategy } from '@dnd-kit/sortable';
import { Fragment, useDeferredValue, useMemo } from 'react';
import { PLAYLIST_EDITOR_COPY } from '../../../../../../shared/customer-copy/playlists';
import { runningOrder } from '../../../../../../shared/playlists/editor/running-order';
import { cardTitle } from '../../../../../../shared/playlists/editor/slide-title';
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { DRAG_AFTER_PX, DRAG_SCROLL } from '../../../../kit/dragging';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { usePlaylists, usePlaylistsStore } from '../../editor';
import { liveIndicators } from '../../facts/live-indicators';
import { FinalStep, StartStep } from './bookends';
import { OpenPlace, useOpenGap } from './open-place';
import { OrderCard } from './order-card';
import './slide-list.css';

/** The open playlist from top to bottom: what is before the service, its slides, what is after it. */
export function SlideList() {
  const slides = usePlaylists((state) => state.slides);
  // Compared with null because 0 is a real gap, and the very one that an empty playlist has.
  const isPicking = useOpenGap() !== null;
  const { cards } = runningOrder(slides);
  const hasSlides = cards.length > 0;
  return (
    <div className={`qx-order ${hasSlides ? '' : 'qx-order-empty'}`.trimEnd()}>
      <StartStep hasSlides={hasSlides} />
      {hasSlides ? <Cards /> : isPicking ? <OpenPlace isAtEnd /> : <NoSlides />}
      <FinalStep hasSlides={hasSlides} />
    </div>
  );
}

/**
 * Physical key codes, as the keyboard sensor expects, not the ' ' that key handlers compare with.
 */
const LIFT = ['Space'];
/** More than a window shows: these are painted first, and a long playlist's others right after. */
const PAINTED_FIRST = 16;

function Cards() {
  const store = usePlaylistsStore();
  const slides = usePlaylists((state) => state.slides);
  const playlist = usePlaylists((state) => state.playlist);
  const onAir = usePlaylists((state) => state.onAir);
  const liveDiff = usePlaylists((state) => state.liveDiff);
  // The result is split into category and pending for each card. Those are plain values, so a
  // fresh map doesn't redraw memoized cards whose state is the same.
  const live = useMemo(
    () => liveIndicators({ slides, playlist, onAir, liveDiff }),
    [slides, playlist, onAir, liveDiff],
  );
  const { cards } = runningOrder(slides);
  // Memoized so that the sortable list gets the same array until the slides change. It holds all
  // cards, even while only the first are painted.
  const ids = useMemo(() => runningOrder(slides).cards.map(({ id }) => id), [slides]);
  // False on the first render, true in a deferred one right after. Of 40 cards, 16 are painted at
  // first and then all 40.
  const isWhole = useDeferredValue(true, false);
  // Gap 0 lies before the first card and gap n after the card with index n - 1, so gap 2 opens
  // below the second card.
  const openGap = useOpenGap();
  const announcements = useAnnouncements();
  // The distance a pointer must travel keeps a plain click on a card a click, which selects it.
  const sensors = useSensors(
    useSensor(PointerSensor, { activationConstraint: { distance: DRAG_AFTER_PX } }),
    useSensor(KeyboardSensor, {
      coordinateGetter: sortableKeyboardCoordinates,
      keyboardCodes: { start: LIFT, cancel: ['Escape'], end: [...LIFT, 'Enter'] },
    }),
  );

  // The flag is cleared first, so it is released even when the card was let go over nothing or
  // over itself. Otherwise the card takes the index of the one it lies on: with a, b, c, dropping
  // a on c calls moveCard('a', 2).
  function drop({ active, over }: DragEndEvent): void {
    store.setReordering(false);
    if (over && over.id !== active.id) void store.moveCard(String(active.id), ids.indexOf(String(over.id)));
  }

  return (
    <DndContext
      sensors={sensors}
      autoScroll={DRAG_SCROLL}
      collisionDetection={closestCenter}
      accessibility={{ announcements }}
      onDragStart={() => store.setReordering(true)}
      onDragCancel={() => store.setReordering(false)}
      onDragEnd={drop}
    >
      <SortableContext items={ids} strategy={verticalListSortingStrategy}>
        {openGap === 0 && <OpenPlace isAtEnd={false} />}
        {(isWhole ? cards : cards.slice(0, PAINTED_FIRST)).map(({ id }, index) => (
          <Fragment key={id}>
            <OrderCard
              id={id}
              index={index}
              isLast={index === cards.length - 1}
              live={live?.get(id)?.category ?? null}
              pending={live?.get(id)?.pending ?? false}
            />
            {openGap === index + 1 && <OpenPlace isAtEnd={openGap === cards.length} />}
          </Fragment>
        ))}
      </SortableContext>
    </DndContext>
  );
}

/** What a screen reader says while a card is moved by keyboard. */
function useAnnouncements(): Announcements {
  const store = usePlaylistsStore();
  return useMemo(() => {
    // Reads the store at the moment of speaking, so the announcements can be made once and still
    // know the current slides.
    const order = () => runningOrder(store.getState().slides);
    const titleOf = (id: UniqueIdentifier) => {
      const row = order().row(String(id));
      return row ? cardTitle(row) : '';
    };
    // Counted from 1 for the listener: the card at index 1 of five is "2 of 5".
    const placeOf = (id: UniqueIdentifier) =>
      `${order().cards.findIndex((card) => card.id === id) + 1} of ${order().cards.length}`;
    return {
      onDragStart: ({ active }) => `${titleOf(active.id)}: lifted, ${placeOf(active.id)}`,
      // The slides don't change during a drag, so the place of the card underneath is the one the
      // moved card would take. Over nothing, nothing is said.
      onDragOver: ({ active, over }) => over && `${titleOf(active.id)}: ${placeOf(over.id)}`,
      onDragEnd: ({ active, over }) => `${titleOf(active.id)}: dropped${over ? `, ${placeOf(over.id)}` : ''}`,
      onDragCancel: ({ active }) => `${titleOf(active.id)}: back in its place`,
    } as Announcements;
  }, [store]);
}

/**
 * Shown only when there are no cards and no place is open. Choosing and pasting both go to the
 * end, which in an empty order is also the beginning.
 */
function NoSlides() {
  const spell = useSpell();
  const { openPicker, pasteSlide } = usePlaylistsStore();
  const canPaste = usePlaylists(({ clipboard }) => clipboard !== null);
  return (
    <div className="qx-empty">
      <Icon name="layer-group" />
      <h2 className="qx-title">{spell('No slides yet')}</h2>
      <p>{spell(PLAYLIST_EDITOR_COPY.emptyPrompt)}</p>
      <div className="qx-actions">
        <Button variant="primary" pill onClick={() => openPicker({ place: { kind: 'end' } })}>
          <Icon name="plus" />
          <span>
            <Spell>{PLAYLIST_EDITOR_COPY.addSlide}</Spell>
          </span>
        </Button>
        {canPaste && (
          <Button variant="ghost" pill onClick={() => pasteSlide({ kind: 'end' })}>
            <Icon name="paste" />
            <span>
              <Spell>Paste slide</Spell>
            </span>
          </Button>
        )}
      </div>
    </div>
  );
}
