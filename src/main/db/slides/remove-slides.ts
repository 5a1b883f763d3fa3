import { isSlideshow } from '../../../shared/slides/document';
import { playlistSlides, playlistTransitions, type SlideRow, type TransitionRow } from '../schema';
import { insertInto } from '../table';
import type { SlideRecord } from './slide-reads';
import type { SlideStore } from './slide-store';

/** A slide and the connector that leaves it, as they were read. */
export interface CapturedSlide {
  readonly slide: SlideRecord;
  readonly transition: TransitionRow | null;
}

export interface SlideRemovals {
  /** Deletes a slide, a slideshow with its slides, and the connectors that leave them; false when there is none. */
  deleteSlide(slideId: string): boolean;
  /** Puts a playlist's slides back as they were captured, ids included; all or nothing. */
  replaceSlides(playlistId: string, rows: readonly CapturedSlide[]): void;
}

export function createSlideRemovals({ db, log, reads, positions, stamps }: SlideStore): SlideRemovals {
  return {
    deleteSlide(slideId) {
      const slide = reads.getSlide(slideId);
      if (!slide) return false;
      const { playlistId } = slide;
      db.transaction(() => {
        // A slide that has become something else may still have those it had as a slideshow.
        const childCount = db.statement<[string]>('DELETE FROM playlist_slides WHERE group_id = ?').run(slideId);
        if (isSlideshow(slide.layers)) {
          db.afterCommit(() => log.event('playlist.slideshow.deleted', { slideId, playlistId, childCount }));
        }
        db.statement<[string]>('DELETE FROM playlist_slides WHERE id = ?').run(slideId);
        positions.write(
          playlistId,
          positions.orderOf(playlistId).map(({ id }) => id),
        );
        stamps.recount(playlistId);
      });
      return true;
    },

    replaceSlides(playlistId, rows) {
      db.transaction(() => {
        db.statement<[string]>('DELETE FROM playlist_slides WHERE playlist_id = ?').run(playlistId);
        for (const { slide, transition } of rows) {
          const row: SlideRow = { ...slide, playlistId, layers: JSON.stringify(slide.layers) };
          db.statement<[SlideRow]>(insertInto(playlistSlides, row)).run(row);
          if (!transition) continue;
          const connector: TransitionRow = { ...transition, playlistId, fromSlideId: slide.id };
          db.statement<[TransitionRow]>(insertInto(playlistTransitions, connector)).run(connector);
        }
        stamps.recount(playlistId);
      });
    },
  };
}
