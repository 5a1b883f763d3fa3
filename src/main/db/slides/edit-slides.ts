import type { SlotPatch } from '../../../shared/slides/apply-patch';
import type { SlideDocument } from '../../../shared/slides/document';
import { playlistSlides, type SlideRow } from '../schema';
import { assignments, cellsOf, narrowed, type RowOf } from '../table';
import { documentCells, storableDocument } from './document/document-cells';
import { patchedDocument } from './document/patched-document';
import type { SlideRecord } from './slide-reads';
import type { SlideStore } from './slide-store';

const meta = narrowed(playlistSlides, [
  'custom_title',
  'presenter_notes',
  'availability_status',
  'last_availability_check',
]);

/** What the operator changes of a slide beside its document. */
export type SlideMeta = Partial<RowOf<typeof meta>>;

/** The first three answer the slide as it is stored then, or null when there is none, and touch its playlist. */
export interface SlideEdits {
  /** Replaces slots, each by its path; a document is never changed otherwise. */
  patchSlideLayers(slideId: string, patch: SlotPatch): SlideRecord | null;
  /** For a slide that becomes something else: a video its song, and back. */
  replaceSlideDocument(slideId: string, layers: SlideDocument): SlideRecord | null;
  updateSlideMeta(slideId: string, patch: SlideMeta): SlideRecord | null;
  clearServiceRole(slideId: string): void;
  setSongReset(slideId: string, atSec: number | null): void;
  setSongUpgradeRequested(slideId: string, atSec: number | null): void;
  /** The result of a check made now. */
  updateAvailability(slideId: string, availabilityStatus: SlideRow['availabilityStatus']): void;
}

export function createSlideEdits({ db, clock, reads, stamps, fileOf }: SlideStore): SlideEdits {
  const write = (slideId: string, cells: Partial<SlideRow>) =>
    void db
      .statement<[object]>(`UPDATE playlist_slides SET ${assignments(playlistSlides, cells)} WHERE id = @slideId`)
      .run({ ...cells, slideId });

  const change = ({ id, playlistId }: SlideRecord, cells: Partial<SlideRow>) =>
    db.transaction(() => {
      write(id, cells);
      stamps.touch(playlistId);
      return reads.getSlide(id);
    });

  const changeDocument = (slide: SlideRecord, layers: SlideDocument) =>
    change(slide, documentCells(storableDocument(layers), fileOf));

  return {
    patchSlideLayers(slideId, patch) {
      const slide = reads.getSlide(slideId);
      return slide && changeDocument(slide, patchedDocument(slide.layers, patch, slide.groupId !== null));
    },
    replaceSlideDocument(slideId, layers) {
      const slide = reads.getSlide(slideId);
      return slide && changeDocument(slide, layers);
    },
    updateSlideMeta(slideId, patch) {
      const slide = reads.getSlide(slideId);
      const cells = cellsOf(meta, patch);
      return slide && Object.keys(cells).length > 0 ? change(slide, cells) : slide;
    },
    clearServiceRole: (slideId) => write(slideId, { serviceRole: null }),
    setSongReset: (slideId, songResetAt) => write(slideId, { songResetAt }),
    setSongUpgradeRequested: (slideId, songUpgradeRequestedAt) => write(slideId, { songUpgradeRequestedAt }),
    updateAvailability: (slideId, availabilityStatus) =>
      write(slideId, { availabilityStatus, lastAvailabilityCheck: clock() }),
  };
}
