import { withAwaited } from '../../../shared/slides/awaited-files';
import type { SlideDocument } from '../../../shared/slides/document';
import { audioOf } from '../../../shared/slides/document';
import { fileRefs, repointing } from '../../../shared/slides/file-refs';
import { project } from '../../../shared/slides/legacy/project';
import { isObject, nonEmptyString, ownMember, recordOf } from '../../../shared/values/json';
import type { DownloadReference } from '../references/download-reference';
import type { ArrivedFile } from './edit-document';

/**
 * The slots of a song's document that an arrived file is for; null when the document has none for it, or none any more.
 * No columns can tell a song, so its document is only ever pointed at other files.
 */
export function songSlotsFor(
  doc: SlideDocument,
  { slot, documentFileId }: DownloadReference,
  { fileId, mediaType }: ArrivedFile,
): readonly string[] | null {
  const names = (id: unknown) => fileRefs(doc).flatMap((ref) => (ref.file_id === id ? [ref.slot] : []));
  if (slot.startsWith('document:')) {
    const path = slot.slice('document:'.length);
    return [documentFileId, fileId].some((id) => names(id).includes(path)) ? [path] : null;
  }
  if (slot === 'primary') {
    if (audioOf(doc).primary?.pending === true && mediaType !== 'image' && mediaType !== 'video') {
      return ['audio.primary.file_id'];
    }
    if (recordOf(doc.visual).pending === true && mediaType !== 'audio') return ['visual.file_id'];
  }
  const columns = project(doc);
  const named = slot === 'primary' ? columns.file_id : columns.audio_background_id;
  const slots = nonEmptyString(named) ? names(named) : [];
  return slots.length > 0 ? slots : null;
}

/** The document with its slots pointed at the file, which none of them waits for any more. */
export function withSongFile(doc: SlideDocument, slots: readonly string[], fileId: string): SlideDocument {
  const pointed = slots.reduce((song, slot) => arrivedAt(repointing(song, slot, fileId), slot), doc);
  return withAwaited(pointed, Object.fromEntries(slots.map((slot) => [`document:${slot}`, null])));
}

/** The document is a copy of the caller's own. */
function arrivedAt(doc: SlideDocument, path: string): SlideDocument {
  const parents = path.split('.').slice(0, -1);
  const slot = parents.reduce<unknown>((node, name) => (isObject(node) ? ownMember(node, name) : null), doc);
  if (isObject(slot)) {
    delete slot.pending;
    delete slot.preview_url;
  }
  return doc;
}
