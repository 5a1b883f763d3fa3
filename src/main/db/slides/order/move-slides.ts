import type { SlideStore } from '../slide-store';
import { draggedOrder, movedOrder, orderInSlideshow } from './moved-order';
import type { PlacedSlide, RunningOrder } from './running-order';

/** Both answer how many slides changed their position, 0 when there is no such slide or place, and touch the playlist if any did. */
export interface SlideMoves {
  /**
   * The operator's drag. At top level, `target` is the index that the slide, or the slideshow with its slides, takes
   * among the others, held between the pre- and the post-service element; in a slideshow, a position among its slides.
   */
  move(slideId: string, target: number): number;
  /** As a drag at top level, but past the pre- and post-service elements and with them: it puts misplaced ones back. */
  moveTopLevel(slideId: string, index: number): number;
}

export function createSlideMoves({ db, reads, positions, stamps }: SlideStore): SlideMoves {
  const reorder = (
    slideId: string,
    target: number,
    reordered: (order: RunningOrder, slide: PlacedSlide) => string[],
  ) => {
    const slide = reads.getSlide(slideId);
    if (!slide || !Number.isInteger(target)) return 0;
    return db.transaction(() => {
      const moved = positions.write(slide.playlistId, reordered(positions.orderOf(slide.playlistId), slide));
      if (moved > 0) stamps.touch(slide.playlistId);
      return moved;
    });
  };

  return {
    move: (slideId, target) =>
      reorder(slideId, target, (order, slide) =>
        slide.groupId === null ? draggedOrder(order, slide, target) : orderInSlideshow(order, slide, target),
      ),
    moveTopLevel: (slideId, index) => reorder(slideId, index, (order) => movedOrder(order, slideId, index)),
  };
}
