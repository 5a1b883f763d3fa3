import { clone, isObject, nonEmptyString, ownMember, recordOf, setMember } from '../values/json';
import { audioOf, type SlideDocument, toDoc } from './document';
import { backgroundFileId, readBackground } from './look/song-background';

/** A file that a document names, and the slot path that names it. */
export interface SlotFileRef {
  slot: string;
  file_id: string;
}

/**
 * Every file the document names, in slot order. A song's package is not among them: each device downloads its own, so
 * it is no shared reference.
 */
export function fileRefs(input: unknown): SlotFileRef[] {
  const doc = toDoc(input);
  const visual = recordOf(doc.visual);
  const { primary, background } = audioOf(doc);
  const songBackground = isObject(doc.song) ? readBackground(doc.song) : null;
  const candidates: [slot: string, fileId: unknown][] = [
    ['visual.file_id', visual.file_id],
    ['visual.backdrop.file_id', recordOf(visual.backdrop).file_id],
    ['audio.primary.file_id', primary?.file_id],
    ['audio.background.file_id', background?.file_id],
    ['song.backgroundId', songBackground && backgroundFileId(songBackground)],
  ];
  return candidates.flatMap(([slot, fileId]) => (nonEmptyString(fileId) ? [{ slot, file_id: fileId }] : []));
}

/** A copy of the document with another file at a slot path; unchanged when the record that would name it is missing. */
export function repointing(input: unknown, slot: string, fileId: string): SlideDocument {
  const doc = clone(toDoc(input));
  const names = slot.split('.');
  const last = names.pop() ?? '';
  const record = names.reduce<unknown>((node, name) => (isObject(node) ? ownMember(node, name) : null), doc);
  if (isObject(record)) setMember(record, last, fileId);
  return doc;
}
