/*
 * Draws the arrangement as a sortable list, with a menu on each row that may still change. The
 * rows are worked out from the edit's items and the opened song, and an item with a pad after it
 * gives two rows, each with its own drag id. Nothing here changes the edit directly: a menu choice
 * computes a new list of items and hands it to onItems, while drops are dealt with by the host of
 * the drag context. That context must surround the list, because the rows and the list's end
 * register themselves with it.
 */
import { useDroppable } from '@dnd-kit/core';
import { SortableContext, useSortable, verticalListSortingStrategy } from '@dnd-kit/sortable';
import { Fragment, type ReactNode, useMemo } from 'react';
import { SONG_EDITOR_COPY } from '../../../../../../shared/customer-copy/songs';
import { duplicating, removing, removingPad } from '../../../../../../shared/songs/arrangement/arrangement-edits';
import type { SlotItem } from '../../../../../../shared/songs/slide/song-slot';
import { counted } from '../../../../../../shared/words/counted';
import { durationWords } from '../../../../../../shared/words/duration-words';
import { Icon } from '../../../../kit/controls/icon';
import { OptionsMenu } from '../../../../kit/menus/menu';
import { MenuItem } from '../../../../kit/menus/menu-item';
import { sectionColour } from '../../../../kit/strip/section-colour';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { TALK_PAD } from '../../copy';
import { type DragId, type DropMarker, entryIds, LIST_END, padId } from '../../facts/order/drags';
import { type OrderRow, orderRows } from '../../facts/order/section-rows';
import { padMark, rowMark } from '../../facts/preview/shown-page';
import { type RowLock, rowLock } from '../../facts/song-on-air';
import { mintItemId } from '../../state/mint-item-id';
import { useEdit, useEditor, useSong } from '../editor-context';
import { PadWords, SectionButton } from './section-row';
import { useShownRow } from './use-shown-row';

/**
 * Zero, a negative number and NaN all fail the test and read as '--'.
 */
const lengthWords = (seconds: number): string => (seconds > 0 ? durationWords(seconds) : '--');

/** What the song plays, from top to bottom. */
export function OrderList({
  isDragging,
  marker,
  fixedCount,
  onItems,
  onScroll,
}: {
  /**
   * Scrolling is reported only while this is true, so ordinary scrolling doesn't redraw the host.
   */
  readonly isDragging: boolean;
  /**
   * Null when no row is to show a drop line.
   */
  readonly marker: DropMarker | null;
  /**
   * Goes into each menu edit along with the items, just as the host passes it on for a drop, so
   * both kinds of change keep to the same limit.
   */
  readonly fixedCount: number;
  /** Null changes nothing. */
  readonly onItems: (items: readonly SlotItem[] | null) => void;
  /** Only under a drag. */
  readonly onScroll: (top: number) => void;
}) {
  const { opening, preview } = useEditor();
  const items = useEdit(({ arrangement }) => arrangement.items);
  // Null when the song isn't on air or has no lock there; rowLock then decides with that null.
  const lock = useSong(({ onAir }) => onAir?.lock ?? null);
  const shown = useShownRow();
  const spell = useSpell();
  // Redraws caused by the drag marker or the preview reuse these rows. The recording's end needs
  // no dependency of its own, since it is read from opening.
  const { rows, durationSec } = useMemo(
    () => orderRows(opening.song, items, opening.recordingEndSec),
    [opening, items],
  );
  // The sorting strategy works by position, so these ids have to stand in the same order as the
  // rows drawn below, pads included.
  const ids = useMemo(() => entryIds(items), [items]);
  // Gives a class to the one row that the marker names. With a marker over 'a' on its lower half,
  // row 'a' gets 'drop-after' and the others get false, which is filtered out of the class list
  // later.
  const markOf = (id: DragId) => marker?.over === id && (marker.onLowerHalf ? 'drop-after' : 'drop-before');
  const length = `${spell(counted(rows.length, 'section'))} · ${lengthWords(durationSec)}`;

  return (
    <section className="qx-editor-column qx-editor-order" aria-label={spell('Arrangement')}>
      <div className="qx-section-head">
        <h2 className="qx-caption">
          <Spell>Arrangement</Spell>
        </h2>
        <span className="qx-detail qx-line">{length}</span>
      </div>
      <div
        className="qx-editor-scroll qx-scroll"
        onScroll={({ currentTarget }) => isDragging && onScroll(currentTarget.scrollTop)}
      >
        <SortableContext items={ids} strategy={verticalListSortingStrategy}>
          {rows.map((row) => {
            // A section can stand in the order more than once, so the key, the drag id and the
            // edits go by itemId. Going by sectionId would confuse a row with its duplicate.
            const { itemId, sectionId } = row;
            // The same value marks the row and is picked when its words are pressed, so the mark
            // and the preview speak of the same place in the order.
            const picked = { from: 'arrangement', sectionId, itemId } as const;
            return (
              <Fragment key={itemId}>
                <SortableRow
                  id={itemId}
                  name={row.label}
                  number={row.number}
                  colour={sectionColour(row.type)}
                  lock={rowLock(itemId, false, lock)}
                  marks={[rowMark(shown, picked, isDragging), markOf(itemId)]}
                  words={<SectionWords row={row} onShow={() => preview.pickRow(picked)} />}
                  onDuplicate={() => onItems(duplicating(items, fixedCount, itemId, mintItemId))}
                  onRemove={() => onItems(removing(items, fixedCount, itemId))}
                />
                {row.padAfter && (
                  <SortableRow
                    id={padId(itemId)}
                    name={spell(TALK_PAD)}
                    colour="qx-pad"
                    lock={rowLock(itemId, true, lock)}
                    marks={[padMark(shown, itemId), markOf(padId(itemId))]}
                    words={<PadWords detail={SONG_EDITOR_COPY.padHeld} />}
                    onRemove={() => onItems(removingPad(items, fixedCount, itemId))}
                  />
                )}
              </Fragment>
            );
          })}
        </SortableContext>
        <ListEnd isEmpty={rows.length === 0} />
      </div>
    </section>
  );
}

const SectionWords = ({ row, onShow }: { readonly row: OrderRow; readonly onShow: () => void }) => (
  <>
    <SectionButton section={row} onShow={onShow} />
    <span className="qx-section-length">{lengthWords(row.durationSec)}</span>
  </>
);

/** A row of the order, or the pad under one. What the room has heard stays where it is. */
function SortableRow({
  id,
  name,
  number,
  colour,
  lock,
  marks,
  words,
  onDuplicate,
  onRemove,
}: {
  readonly id: DragId;
  readonly name: string;
  /**
   * Absent for a pad, whose handle then shows the grip without a number.
   */
  readonly number?: number;
  readonly colour: string;
  /**
   * Any value but 'editable' keeps the row from being dragged, replaces its menu with a lock mark
   * and is itself added as a class name.
   */
  readonly lock: RowLock;
  /**
   * Class names; false and null stand for a mark that doesn't apply.
   */
  readonly marks: readonly (string | false | null)[];
  readonly words: ReactNode;
  /**
   * Absent for a pad, so its menu offers only removal.
   */
  readonly onDuplicate?: () => void;
  readonly onRemove: () => void;
}) {
  const isFixed = lock !== 'editable';
  // Only dragging is switched off for a fixed row. It remains a place that other drags can be
  // over, so the edit made on a drop has to respect the fixed rows itself.
  const sortable = useSortable({ id, disabled: { draggable: isFixed, droppable: false } });
  // The listeners sit on the whole row, but the number button is registered as the activator. The
  // drag kit's keyboard sensor starts only from the activator, so Enter or Space on the row's
  // other buttons keeps its usual meaning.
  const { setNodeRef, setActivatorNodeRef, listeners, transform, transition, isDragging } = sortable;
  const spell = useSpell();
  // For a row that is playing, not dragged and without marks, the list is ['playing', false, null,
  // false] before the filter and ['playing'] after it.
  const states = [isFixed && lock, isDragging && 'dragged', ...marks].filter(Boolean);
  return (
    <div
      ref={setNodeRef}
      className={['shared-slide-row qx-section-row', ...states].join(' ')}
      data-part="row"
      data-row-id={id}
      style={transform ? { translate: `0 ${transform.y}px`, transition } : undefined}
      {...listeners}
      // The row is taken by a press anywhere but on its menu.
      onPointerDown={(event) => isInMenu(event.target) || listeners?.onPointerDown?.(event)}
    >
      <button
        ref={setActivatorNodeRef}
        type="button"
        className="qx-section-number"
        aria-label={`${spell('Move')} ${name}`}
        disabled={isFixed}
      >
        <span>{number}</span>
        <Icon name="grip-vertical" />
      </button>
      <span className={`qx-section-bar ${colour}`} />
      {words}
      {isFixed ? (
        <LockMark isPlaying={lock === 'playing'} />
      ) : (
        <RowMenu name={name} onDuplicate={onDuplicate} onRemove={onRemove} />
      )}
    </div>
  );
}

/**
 * A true result short-circuits the row's pointer handler, so the drag listener never hears a press
 * on the menu. The handler has to stand after the spread listeners, or theirs would replace it. An
 * event target need not be an element, hence the test before closest().
 */
const isInMenu = (target: EventTarget): boolean => target instanceof Element && target.closest('.qx-menu') !== null;

function LockMark({ isPlaying }: { readonly isPlaying: boolean }) {
  // Each fixed state other than 'playing' is worded as played.
  const words = useSpell()(isPlaying ? 'Playing now' : 'Played, locked');
  return (
    <span className="qx-lock-mark" role="img" aria-label={words} title={words}>
      <Icon name={isPlaying ? 'volume-high' : 'lock'} />
    </span>
  );
}

function RowMenu({
  name,
  onDuplicate,
  onRemove,
}: {
  readonly name: string;
  readonly onDuplicate: (() => void) | undefined;
  readonly onRemove: () => void;
}) {
  const spell = useSpell();
  return (
    <OptionsMenu align="end" label={`${name} ${spell('options')}`}>
      {onDuplicate && (
        <MenuItem onClick={onDuplicate}>
          <Spell>Duplicate</Spell>
        </MenuItem>
      )}
      <MenuItem danger onClick={onRemove}>
        <Spell>Remove</Spell>
      </MenuItem>
    </OptionsMenu>
  );
}

function ListEnd({ isEmpty }: { readonly isEmpty: boolean }) {
  // This is a drop place of its own below the rows, so an empty order can still receive a section.
  // It lights itself with 'over', as the host sets no marker for it.
  const { setNodeRef, isOver } = useDroppable({ id: LIST_END });
  return (
    <div ref={setNodeRef} className={`qx-list-end ${isOver ? 'over' : ''}`.trimEnd()}>
      {isEmpty && <Spell>Drag sections here to build the arrangement</Spell>}
    </div>
  );
}
