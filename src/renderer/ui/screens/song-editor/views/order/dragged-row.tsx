/*
 * Names and draws what is being dragged. A drag id is first traced to a section id through the
 * edit's current items, then to the section in the opened song. The label under the pointer and
 * the words read out during a drag both come from that one lookup.
 */
import type { UniqueIdentifier } from '@dnd-kit/core';
import { sectionColour } from '../../../../kit/strip/section-colour';
import { useSpell } from '../../../../window/spelling/spelling';
import { TALK_PAD } from '../../copy';
import { type DragId, sectionOfDrag } from '../../facts/order/drags';
import { useEdit, useEditor } from '../editor-context';

/** A drag's section, as it goes along with the pointer. */
export function DraggedRow({ id }: { readonly id: DragId }) {
  const section = useDraggedSection()(id);
  const wordsOf = useDragWords();
  return (
    <div className="qx-dragged-row">
      <span className={`qx-section-bar ${section ? sectionColour(section.type) : 'qx-pad'}`} />
      {wordsOf(id)}
    </div>
  );
}

/** What a drag, or a row under it, is called. */
export function useDragWords(): (id: UniqueIdentifier) => string {
  const sectionOf = useDraggedSection();
  const spell = useSpell();
  return (id) => sectionOf(String(id))?.label ?? spell(TALK_PAD);
}

function useDraggedSection() {
  const { opening } = useEditor();
  const items = useEdit(({ arrangement }) => arrangement.items);
  return (id: DragId) => {
    const sectionId = sectionOfDrag(items, id);
    // Null means the drag has no section, so it is named as the talk pad. A section id that the
    // song doesn't list still gets a row, with the id itself as label and an empty type.
    return sectionId === null
      ? null
      : (opening.song.sections.find((section) => section.id === sectionId) ?? { type: '', label: sectionId });
  };
}
