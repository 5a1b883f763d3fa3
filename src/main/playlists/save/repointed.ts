import type { SlideDocument } from '../../../shared/slides/document';
import { repointing } from '../../../shared/slides/file-refs';

/** A slide's document with another file at some of its slots, such as `visual.file_id`; nothing else of it changes. */
export function repointed(doc: SlideDocument, slots: readonly string[], fileId: string): SlideDocument {
  return slots.reduce((pointed, slot) => repointing(pointed, slot, fileId), doc);
}
