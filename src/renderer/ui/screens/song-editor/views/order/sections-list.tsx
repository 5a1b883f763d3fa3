/*
 * Lists the song's sections and a talk pad as things to drag into the order, and takes rows of the
 * order back as a removal. The column as a whole is one drop place, while its rows are drag
 * sources that never receive a drop. The host owns the drag and tells the column what kind is
 * under way; the column reports back only through the preview pick and the undo and reset actions.
 */
import { useDraggable, useDroppable } from '@dnd-kit/core';
import type { ReactNode } from 'react';
import { Icon } from '../../../../kit/controls/icon';
import { SongWaysBackRow } from '../../../../kit/panel/panel';
import { sectionColour } from '../../../../kit/strip/section-colour';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { TALK_PAD } from '../../copy';
import { type DragId, PALETTE, PALETTE_PAD, paletteSectionId } from '../../facts/order/drags';
import type { SectionWords } from '../../facts/order/section-rows';
import { rowMark } from '../../facts/preview/shown-page';
import { useEditor } from '../editor-context';
import { PadWords, SectionButton } from './section-row';
import { useShownRow } from './use-shown-row';

/** What the song was recorded in, to be dragged into its order. A row of the order that is dragged back here is removed. */
export function SectionsList({
  sections,
  isDragging,
  removes,
  undo,
  reset,
}: {
  readonly sections: readonly SectionWords[];
  readonly isDragging: boolean;
  /**
   * True while a row of the order is dragged. Together with isDragging it settles whether the
   * column receives drops: a section dragged from here gives true and false, which disables it,
   * while a row of the order gives true and true, which leaves it on.
   */
  readonly removes: boolean;
  /**
   * Null when there is nothing to undo, and likewise for reset below.
   */
  readonly undo: (() => void) | null;
  readonly reset: (() => void) | null;
}) {
  const { preview } = useEditor();
  // Nothing that comes from here is let go here, and the arrow keys lead past it.
  const { setNodeRef, isOver } = useDroppable({ id: PALETTE, disabled: isDragging && !removes });
  // The mark compares this with each row, so a section shown from the order and one picked here
  // can be told apart by their origin.
  const shown = useShownRow();
  const spell = useSpell();
  return (
    <section
      ref={setNodeRef}
      className={`qx-editor-column qx-editor-sections ${isOver && removes ? 'removes' : ''}`.trimEnd()}
      aria-label={spell('Sections')}
    >
      <div className="qx-section-head">
        <h2 className="qx-caption">
          <Spell>Sections</Spell>
        </h2>
      </div>
      <div className="qx-editor-scroll qx-scroll">
        {sections.map((section) => {
          // The null itemId says that the section is meant by itself and not at a place in the
          // order.
          const row = { from: 'sections', sectionId: section.sectionId, itemId: null } as const;
          return (
            <PaletteRow
              key={section.sectionId}
              id={paletteSectionId(section.sectionId)}
              colour={sectionColour(section.type)}
              name={section.label}
              mark={rowMark(shown, row, isDragging)}
            >
              <SectionButton section={section} onShow={() => preview.pickRow(row)} />
            </PaletteRow>
          );
        })}
        <hr className="qx-menu-divider" />
        <PaletteRow id={PALETTE_PAD} colour="qx-pad" name={spell(TALK_PAD)} mark={null}>
          <PadWords detail="Held in the song's key" />
        </PaletteRow>
      </div>
      <SongWaysBackRow place="column" undo={undo} reset={reset && { title: 'Reset sections', action: reset }} />
    </section>
  );
}

function PaletteRow({
  id,
  colour,
  name,
  mark,
  children,
}: {
  /**
   * Used for both the draggable and the disabled droppable below; the drag kit keeps the two kinds
   * in separate registers, so they don't clash.
   */
  readonly id: DragId;
  readonly colour: string;
  readonly name: string;
  /**
   * Null adds no class. The pad row passes null because it can't be picked for the preview.
   */
  readonly mark: string | null;
  readonly children: ReactNode;
}) {
  // A pointer can take the row anywhere, as the listeners are spread over it. The keyboard sensor
  // starts only from the activator, which is the grip, so pressing Enter on the section's words
  // still shows it.
  const { setNodeRef, setActivatorNodeRef, listeners } = useDraggable({ id });
  // The arrow keys lead only what is also known as a place.
  useDroppable({ id, disabled: true });
  const spell = useSpell();
  return (
    <div
      ref={setNodeRef}
      className={`shared-slide-row qx-section-row ${mark ?? ''}`.trimEnd()}
      data-part="row"
      {...listeners}
    >
      <span className={`qx-section-bar ${colour}`} />
      {children}
      <button
        ref={setActivatorNodeRef}
        type="button"
        className="qx-section-grip"
        aria-label={`${spell('Drag')} ${name}`}
      >
        <Icon name="grip-vertical" />
      </button>
    </div>
  );
}
