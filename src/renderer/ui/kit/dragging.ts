/** How rows and cards are dragged, in every list. */

/** A press is a press until the pointer has moved so far. */
export const DRAG_AFTER_PX = 4;

/** At the edge of a list, hundreds of rows run past the dragged one within seconds; further in, one after the other. */
export const DRAG_SCROLL = { acceleration: 90, interval: 16, threshold: { x: 0.2, y: 0.15 } };
