import {
  type Collision,
  type CollisionDetection,
  closestCenter,
  type KeyboardCoordinateGetter,
  type Modifier,
  pointerWithin,
} from '@dnd-kit/core';
import { sortableKeyboardCoordinates } from '@dnd-kit/sortable';
import { PALETTE } from '../../facts/order/drags';

/**
 * What is under a drag: for a pointer only what it is inside, so that a drag let go elsewhere changes nothing; by keyboard the
 * nearest row, and never the Sections list, where a row would be lost.
 */
export const findPlace: CollisionDetection = (drag) => {
  const { pointerCoordinates: pointer, collisionRect, droppableContainers, droppableRects } = drag;
  const [found] = pointer
    ? pointerWithin({
        ...drag,
        droppableContainers: droppableContainers.filter(({ node }) => isInSight(node.current, pointer.y)),
      })
    : closestCenter({ ...drag, droppableContainers: droppableContainers.filter(({ id }) => id !== PALETTE) });
  const row = found && droppableRects.get(found.id);
  if (!row) return [];
  const draggedY = pointer?.y ?? collisionRect.top + collisionRect.height / 2;
  return [{ ...found, data: { ...found.data, onLowerHalf: draggedY > row.top + row.height / 2 } }];
};

export const isOnLowerHalf = (collisions: readonly Collision[] | null): boolean =>
  collisions?.[0]?.data?.onLowerHalf === true;

/** The arrow keys lead along the order, and into it from the Sections list, but not back there. */
export const alongTheOrder: KeyboardCoordinateGetter = (event, drag) => {
  const next = sortableKeyboardCoordinates(event, drag);
  const palette = drag.context.droppableRects.get(PALETTE);
  return next && palette && next.x < palette.right ? undefined : next;
};

/** A row that has been scrolled away lies, unseen, behind what is above or under its list. */
function isInSight(row: Element | null, y: number): boolean {
  const list = row?.closest('.qx-editor-scroll')?.getBoundingClientRect();
  return !list || (y >= list.top && y <= list.bottom);
}

const LABEL_GRIP = { x: 16, y: 20 };

/** The label goes where the pointer is, wherever a wide row was taken. */
export const underPointer: Modifier = ({ activatorEvent, draggingNodeRect: row, transform }) => {
  if (!(activatorEvent instanceof PointerEvent) || !row) return transform;
  return {
    ...transform,
    x: transform.x + activatorEvent.clientX - row.left - LABEL_GRIP.x,
    y: transform.y + activatorEvent.clientY - row.top - LABEL_GRIP.y,
  };
};
