/*
 * Deletes, moves and copies slides that are already in a playlist. Each operation finds the
 * slide's playlist from the stored slide, makes its change and then reconciles that playlist's
 * order, all in one transaction. The choice of what a copied slide keeps also lives here, and the
 * copying of whole playlists shares it.
 */
import type { LegacySlideRow } from '../../../shared/playlists/playlist-rows';
import { isSlideshow } from '../../../shared/slides/document';
import type { NewSlide, SlideContent } from '../../db/slides/add-slides';
import type { SlideRecord } from '../../db/slides/slide-reads';
import type { OrderUpkeep } from '../order/order-upkeep';
import type { PlaylistsGround } from '../ports';
import { projectSlide } from '../rows/slide-row';
import { existingSlide } from './existing-slide';

/** Where slides stand; a slideshow goes with its slides. */
export interface SlidePlaces {
  /** False when there was none. */
  deleteSlide(slideId: string): boolean;
  /**
   * Answers true even when the slide is gone or nothing moved.
   */
  moveSlide(slideId: string, newPosition: number): true;
  /** An exact copy just after the slide, but without its role and its connector. */
  duplicateSlide(slideId: string): LegacySlideRow;
}

export interface SlidePlacePorts extends Pick<PlaylistsGround, 'playlists' | 'transact'> {
  readonly reconcilePlaylistOrder: OrderUpkeep['reconcilePlaylistOrder'];
}

export function createSlidePlaces({ playlists, transact, reconcilePlaylistOrder }: SlidePlacePorts): SlidePlaces {
  return {
    deleteSlide: (slideId) =>
      transact(() => {
        // Read before the delete, since the playlist to reconcile can't be learned from the slide
        // afterwards.
        const slide = playlists.getSlide(slideId);
        if (!slide || !playlists.deleteSlide(slideId)) return false;
        reconcilePlaylistOrder(slide.playlistId);
        return true;
      }),
    moveSlide: (slideId, newPosition) =>
      transact(() => {
        const slide = playlists.getSlide(slideId);
        // The order is reconciled only when `move` reports a count above zero.
        if (slide && playlists.move(slideId, newPosition) > 0) reconcilePlaylistOrder(slide.playlistId);
        return true;
      }),
    duplicateSlide(slideId) {
      const slide = existingSlide(playlists, slideId);
      const { playlistId, groupId } = slide;
      // A slide that isn't a slideshow has no children to fetch.
      const children = isSlideshow(slide.layers) ? playlists.getGroupChildren(slideId) : [];
      // The copy goes after the last child, so that it doesn't land between a slideshow and its
      // slides. A plain slide at 4 gives 5; a slideshow at 4 whose last child stands at 6 gives 7.
      const position = (children.at(-1) ?? slide).position + 1;
      return transact(() => {
        let copyId = '';
        playlists.addSlides(playlistId, (add) => {
          // The slideshow is added first because its children need the new id as their group. They
          // are given no position, so they follow in the order in which they are added.
          copyId = add({ ...copyOf(slide), position, groupId }).id;
          for (const child of children) add({ ...copyOf(child), groupId: copyId });
        });
        reconcilePlaylistOrder(playlistId);
        return projectSlide(existingSlide(playlists, copyId));
      });
    },
  };
}

/** What a copy takes over of a slide, wherever it goes. */
export function copyOf({
  customTitle,
  presenterNotes,
  availabilityStatus,
  layers,
}: SlideRecord): NewSlide & SlideContent {
  // Position, group and role are left out on purpose: they depend on where the copy goes, and each
  // caller adds those it wants.
  return { customTitle, presenterNotes, availabilityStatus, layers };
}
