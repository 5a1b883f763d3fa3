import { clone, isEmptySlot, isObject, type JsonRecord, ownMember, recordOf, setMember } from '../values/json';
import { isSlideshow, type SlideDocument, toDoc } from './document';
import { ridesOnSlideshow } from './legacy/carry/carry-rules';
import { rebaseGroupConfig } from './legacy/carry/settings-carry';
import { legacyColumnsForSlot } from './legacy/slot-columns';
import { normalise } from './normalise';

/** Slot paths, such as "audio.background", and what each becomes; null deletes it. They apply in their order. */
export type SlotPatch = Readonly<Record<string, unknown>>;

/**
 * The normalised document after a change. A slot is overwritten whole, so nothing of what it replaces is left, and the
 * older cells that spoke for it go too.
 */
export function applyPatch(input: unknown, patch: SlotPatch): SlideDocument {
  const before = normalise(toDoc(input));
  const doc = clone(before);
  for (const [path, value] of Object.entries(patch)) {
    dropCarriedColumns(doc, path);
    writeSlot(doc, path, value);
  }
  const after = normalise(doc);
  const statesCarry = Object.keys(patch).some((path) => path === 'legacy' || path.startsWith('legacy.'));
  return statesCarry ? after : keepUnexpressedCarry(before, after);
}

/** A cell left behind would win over the slot's new value wherever the document is read in columns. */
function dropCarriedColumns(doc: SlideDocument, path: string): void {
  if (!isObject(doc.legacy)) return;
  for (const column of legacyColumnsForSlot(path)) delete doc.legacy[column];
  if (isEmptySlot(doc.legacy)) delete doc.legacy;
}

function writeSlot(doc: SlideDocument, path: string, value: unknown): void {
  const names = path.split('.');
  const last = names.pop() ?? '';
  let record: JsonRecord = doc;
  for (const name of names) {
    const member = ownMember(record, name);
    const next = isObject(member) ? member : {};
    if (next !== member) setMember(record, name, next);
    record = next;
  }
  if (value === null || value === undefined) delete record[last];
  else setMember(record, last, withoutForeignKey(clone(value), ownMember(record, last)));
}

/** Another file is in another key: unless the new value states one, the old one's is not kept for it. */
function withoutForeignKey(value: unknown, replaced: unknown): unknown {
  if (!isObject(value) || value.file_id === undefined || value.music_key !== undefined) return value;
  return isObject(replaced) && replaced.file_id !== value.file_id ? { ...value, music_key: null } : value;
}

/** Gives a slideshow back the cells that a change took although its slots still cannot hold them. */
function keepUnexpressedCarry(before: SlideDocument, after: SlideDocument): SlideDocument {
  const { legacy: carried } = before;
  if (!isObject(carried) || !isSlideshow(before) || !isSlideshow(after)) return after;
  const kept = recordOf(after.legacy);
  const carry: JsonRecord = {};
  for (const [column, value] of Object.entries(carried)) {
    if (value === undefined) continue;
    const keptValue = ownMember(kept, column);
    if (keptValue !== undefined) setMember(carry, column, keptValue);
    else if (column === 'group_config') {
      const rebased = rebaseGroupConfig(value, after);
      if (rebased !== null) carry[column] = rebased;
    } else if (ridesOnSlideshow(column)) carry[column] = value;
  }
  if (isEmptySlot(carry)) delete after.legacy;
  else after.legacy = carry;
  return after;
}
