import { type SlideDocument, toDoc } from '../../../../shared/slides/document';
import type { Db } from '../../db';
import { playlistSlides, type SlideRow } from '../../schema';
import { narrowed, rowColumns } from '../../table';

/** A slide as far as a check of its media needs it. */
export interface SlideToCheck
  extends Pick<SlideRow, 'id' | 'position' | 'customTitle' | 'availabilityStatus' | 'primaryFileId'> {
  /** Null for a slide that plays a file of this computer's, which says enough: reading documents takes the longest. */
  readonly layers: SlideDocument | null;
}

const slideToCheck = narrowed(playlistSlides, [
  'id',
  'position',
  'custom_title',
  'availability_status',
  'primary_file_id',
]);

const SLIDES_TO_CHECK = `
  SELECT ${rowColumns(slideToCheck)}, CASE WHEN primary_file_id IS NULL THEN layers END AS layers
  FROM playlist_slides WHERE playlist_id = ? ORDER BY position`;

/** A playlist's slides by position. */
export function slidesToCheck(db: Db, playlistId: string): SlideToCheck[] {
  return db
    .statement<[string], Omit<SlideToCheck, 'layers'> & { readonly layers: string | null }>(SLIDES_TO_CHECK)
    .all(playlistId)
    .map((row) => Object.assign(row, { layers: row.layers === null ? null : toDoc(row.layers) }));
}
