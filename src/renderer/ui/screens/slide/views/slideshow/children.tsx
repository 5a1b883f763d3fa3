/*
 * Lists the slides of a slideshow as rows that can be dragged into order. The list owns the drag:
 * its sensors start it, and `drop` turns the end of it into a new index for `moveSlideshowChild`.
 * A row registers itself by its slide id, works out its own title and note, and sends select and
 * remove to the playlists store. Adding slides goes through `slideshows` instead.
 */
import {
  closestCenter,
  DndContext,
  type DragEndEvent,
  KeyboardSensor,
  PointerSensor,
  useSensor,
  useSensors,
} from '@dnd-kit/core';
import {
  SortableContext,
  sortableKeyboardCoordinates,
  useSortable,
  verticalListSortingStrategy,
} from '@dnd-kit/sortable';
import { playbackFaultLine } from '../../../../../../shared/customer-copy/files';
import type { SlideRow as SlideRecord } from '../../../../../../shared/playlists/editor/slide-row';
import { childLabel } from '../../../../../../shared/playlists/editor/slide-title';
import { slideshowHasBed } from '../../../../../../shared/slides/slideshow/healed-settings';
import { Icon } from '../../../../kit/controls/icon';
import { DRAG_AFTER_PX, DRAG_SCROLL } from '../../../../kit/dragging';
import { DashedAddButton, PanelSection } from '../../../../kit/panel/panel';
import { SlideRow } from '../../../../kit/rows/slide-row';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { usePlaylists, usePlaylistsStore } from '../../../playlists/editor';
import { childLine, childThumb } from '../../facts/slideshow/child-row';
import { useSlideStore } from '../../state/slide-store';
import { useOpenSlideshow } from './open-slideshow';

/** The slides of a slideshow: each can be opened, moved and taken out. */
export function Children() {
  const { row, children } = useOpenSlideshow();
  const { slideshows } = useSlideStore();
  const { moveSlideshowChild } = usePlaylistsStore();
  // The pointer must travel `DRAG_AFTER_PX` before a drag begins, so a plain press on the grip
  // doesn't start one. The keyboard sensor uses the sortable getter, so arrow keys step from row
  // to row.
  const sensors = useSensors(
    useSensor(PointerSensor, { activationConstraint: { distance: DRAG_AFTER_PX } }),
    useSensor(KeyboardSensor, { coordinateGetter: sortableKeyboardCoordinates }),
  );
  // Must keep the order in which the rows are drawn: the sortable context relies on it, and `drop`
  // reads the new index from it.
  const ids = children.map(({ id }) => id);

  function drop({ active, over }: DragEndEvent): void {
    // `over` is null when the row is let go over no target, and it is the row itself when nothing
    // moved. Neither needs a move.
    if (!over || over.id === active.id) return;
    // The index is that of the row dropped on, in the order before the move: with a, b, c,
    // dropping a on c sends 2. dnd-kit ids may be numbers or strings, so they are turned into
    // strings to match `ids`.
    void moveSlideshowChild(String(active.id), row.id, ids.indexOf(String(over.id)));
  }

  return (
    <PanelSection title="Slides">
      {children.length > 0 ? (
        <DndContext sensors={sensors} autoScroll={DRAG_SCROLL} collisionDetection={closestCenter} onDragEnd={drop}>
          <SortableContext items={ids} strategy={verticalListSortingStrategy}>
            <div className="qx-rows">
              {children.map((child) => (
                <ChildRow key={child.id} child={child} />
              ))}
            </div>
          </SortableContext>
        </DndContext>
      ) : (
        <div className="qx-empty">
          <Icon name="images" />
          <strong>
            <Spell>Add slides to rotate automatically</Spell>
          </strong>
          <p>
            <Spell>
              Text, images, colours or videos — they’ll fade between each other over your background. Or leave it empty
              and just set a background and audio for a music-only slide.
            </Spell>
          </p>
        </div>
      )}
      <DashedAddButton title="Add slides" onClick={() => slideshows.addSlides(row.id)} />
    </PanelSection>
  );
}

function ChildRow({ child }: { readonly child: SlideRecord }) {
  const { row, settings } = useOpenSlideshow();
  const { select, removeSlideshowChild } = usePlaylistsStore();
  const reason = usePlaylists(({ issues }) => issues.find(({ slideId }) => slideId === child.id)?.reason);
  // A listed issue comes before the fault on the row; the fault is only asked for when there is no
  // issue.
  const issue = reason ?? playbackFaultLine(child.playback_fault);
  const spell = useSpell();
  // Two refs split the work: `setNodeRef` marks the whole row as what moves, while the activator
  // ref, attributes and listeners go to the grip. The rest of the row stays free for clicks.
  const { setNodeRef, setActivatorNodeRef, attributes, listeners, transform, transition } = useSortable({
    id: child.id,
  });
  const words = childLabel(child);
  // Fixed wording is passed through `spell`; a name is shown exactly as it was given.
  const title = 'copy' in words ? spell(words.copy) : words.name;
  // Its music plays on over them.
  const isMuted = child.media_type === 'video' && slideshowHasBed(settings);
  // The note has room for one line, so an issue hides the remark about muting, and the tone
  // follows the same choice. `transform` is null while a row is at rest, and then no style is set.
  // Only x and y are used, so any scaling dnd-kit suggests is left out.
  return (
    <SlideRow
      slideId={child.id}
      title={title}
      subtitle={spell(childLine(child, settings))}
      note={issue ?? (isMuted ? spell('Muted by background audio') : null)}
      noteTone={issue ? 'warning' : 'muted'}
      thumb={childThumb(child)}
      grip
      gripLabel={`Reorder ${title}`}
      gripRef={setActivatorNodeRef}
      gripProps={{ ...attributes, ...listeners }}
      nodeRef={setNodeRef}
      style={transform ? { translate: `${transform.x}px ${transform.y}px`, transition } : {}}
      onSelect={() => select({ kind: 'slide', id: child.id })}
      onRemove={() => void removeSlideshowChild(child.id, row.id)}
      removeLabel={`Remove ${title}`}
    />
  );
}
