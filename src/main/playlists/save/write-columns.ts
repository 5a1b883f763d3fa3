import type { LegacyCells } from '../../../shared/slides/legacy/columns';
import type { SlideEdits } from '../../db/slides/edit-slides';
import type { SlideRecord } from '../../db/slides/slide-reads';
import { type EditOptions, editedDocument } from './edited-document';

/** Stores a change of a slide that is stated in the older columns; answers the slide as it is stored then. */
export type WriteLegacyColumns = (
  slide: SlideRecord,
  changes: Partial<LegacyCells>,
  options?: EditOptions,
) => SlideRecord;

export function createColumnWriter({
  replaceSlideDocument,
}: Pick<SlideEdits, 'replaceSlideDocument'>): WriteLegacyColumns {
  return (slide, changes, options) => {
    const layers = editedDocument(slide.layers, changes, options);
    const stored = layers ? replaceSlideDocument(slide.id, layers) : slide;
    if (!stored) throw new Error('Slide not found');
    return stored;
  };
}
