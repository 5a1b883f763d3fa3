import { AWAITED } from '../../../../shared/slides/document';
import { type FileReference, slideFileReferences } from '../../files/file-references';
import type { SlideRow } from '../../schema';
import { documentCells } from '../document/document-cells';
import type { SlideStore } from '../slide-store';
import { type MisshapenSlide, misshapenSlides } from './misshapen-slides';
import { type SlideToCheck, slidesToCheck } from './slides-to-check';
import { linkedPreviewUrls, type SlideWithFile, slidesWithFiles } from './slides-with-files';
import { firstThumbnailSlide, type ThumbnailSlide } from './thumbnail-slide';

/**
 * Slides together with the files that they name. A mark tells every slide with the file in a slot of its own what has
 * become of it, and answers how many there are; a song's background or a pad's backdrop doesn't decide whether a slide plays.
 */
export interface SlideFiles {
  getSlidesWithFiles(playlistId: string): SlideWithFile[];
  getSlidesToCheck(playlistId: string): SlideToCheck[];
  getFirstThumbnailSlide(playlistId: string): ThumbnailSlide | null;
  getMisshapenSlides(within: { readonly playlistId: string } | { readonly fileId: string }): MisshapenSlide[];
  getLinkedPreviewUrls(): string[];
  getFileReferences(fileId: string): FileReference[];
  markFileSlidesAvailable(fileId: string): number;
  markFileSlidesMissing(fileId: string): number;
  /** The seller has withdrawn the file. */
  markFileSlidesContentRemoved(fileId: string): number;
}

/** A slide that waits for its own file can't be played, whatever else has come for it. */
const HAS_MAIN_FILE = ` AND json_extract(layers, '$.${AWAITED}.primary') IS NULL`;

export function createSlideFiles({ db, clock, reads, fileOf }: SlideStore): SlideFiles {
  const mark = (availabilityStatus: SlideRow['availabilityStatus'], fileId: string) => {
    const slots = slideFileReferences(db, fileId).filter(({ kind }) => kind === 'slide');
    const slideIds = [...new Set(slots.map(({ slideId }) => slideId))];
    db.statement<[object]>(
      `UPDATE playlist_slides SET availability_status = @availabilityStatus, last_availability_check = @now
        WHERE id IN (SELECT value FROM json_each(@slideIds))${availabilityStatus === 'available' ? HAS_MAIN_FILE : ''}`,
    ).run({ availabilityStatus, now: clock(), slideIds: JSON.stringify(slideIds) });
    return slideIds;
  };

  /** A slide added before its file had come was timed without the file's length. */
  const retime = (slideId: string) => {
    const slide = reads.getSlide(slideId);
    if (!slide) return;
    const { timingResolvedSeconds } = documentCells(slide.layers, fileOf);
    db.statement<[number | null, string]>('UPDATE playlist_slides SET timing_resolved_seconds = ? WHERE id = ?').run(
      timingResolvedSeconds,
      slideId,
    );
  };

  return {
    getSlidesWithFiles: (playlistId) => slidesWithFiles(db, playlistId),
    getSlidesToCheck: (playlistId) => slidesToCheck(db, playlistId),
    getFirstThumbnailSlide: (playlistId) => firstThumbnailSlide(db, playlistId),
    getMisshapenSlides: (within) => misshapenSlides(db, within),
    getLinkedPreviewUrls: () => linkedPreviewUrls(db),
    getFileReferences: (fileId) => slideFileReferences(db, fileId),
    markFileSlidesAvailable: (fileId) =>
      db.transaction(() => {
        const slideIds = mark('available', fileId);
        slideIds.forEach(retime);
        return slideIds.length;
      }),
    markFileSlidesMissing: (fileId) => mark('missing', fileId).length,
    markFileSlidesContentRemoved: (fileId) => mark('content_removed', fileId).length,
  };
}
