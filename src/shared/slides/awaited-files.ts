import { isObject, type JsonRecord, nonEmptyString, ownMember, recordOf } from '../values/json';
import { AWAITED, audioOf, type SlideDocument } from './document';
import { playsAudioFile, primaryFileSlot } from './legacy/project';

/** A file as the account's playlists name it. One of a type that a later version writes is a file that isn't here. */
export type IncomingReference = Readonly<JsonRecord>;

/** What a file is to its slide. */
export type AwaitedSlot =
  | 'primary'
  /** The picture behind an audio file, or the bed under what the slide shows. */
  | 'audio_background'
  | `group_background:${SlideshowSlot}`
  /** Behind the automatic pad by which the slide is left. */
  | 'auto_pad_background'
  /** The writer's own download of a song. Each computer plays its own, so it is linked to no slide. */
  | 'song_package'
  /** A path of a song slide's document. */
  | `document:${string}`;

export const SLIDESHOW_SLOTS = ['visual', 'audio'] as const;
export type SlideshowSlot = (typeof SLIDESHOW_SLOTS)[number];

/** The references that a slide's document keeps, by slot. */
export function awaitedFiles({ [AWAITED]: kept }: SlideDocument): Readonly<Record<string, IncomingReference>> {
  const entries = Object.entries(recordOf(kept));
  return Object.fromEntries(entries.flatMap(([slot, reference]) => (isObject(reference) ? [[slot, reference]] : [])));
}

export function awaitedReference(doc: SlideDocument, slot: AwaitedSlot): IncomingReference | null {
  return ownMember(awaitedFiles(doc), slot) ?? null;
}

/** Adds references to those that the document keeps; null takes one away. */
export function withAwaited(
  doc: SlideDocument,
  changes: Readonly<Record<string, IncomingReference | null>>,
): SlideDocument {
  const kept = Object.entries({ ...awaitedFiles(doc), ...changes }).filter(([, reference]) => reference !== null);
  const rest = withoutAwaited(doc);
  return kept.length > 0 ? { ...rest, [AWAITED]: Object.fromEntries(kept) } : rest;
}

/** The document as other computers read it. */
export function withoutAwaited({ [AWAITED]: _, ...doc }: SlideDocument): SlideDocument {
  return doc;
}

/**
 * Stands for the slide's main file in the older columns while that isn't here. Without a file they would make a slide
 * that has no place for it, and nothing could be set of its sound or its picture.
 */
export const STAND_IN = 'awaited-file';

/** Puts the stand-in where the document waits for its main file. */
export function withStandIn(doc: SlideDocument): SlideDocument {
  const { primary } = audioOf(doc);
  const visual = recordOf(doc.visual);
  if (!awaitedReference(doc, 'primary')) return doc;
  if (primary?.source === 'file') {
    return isWaiting(primary) ? { ...doc, audio: { ...recordOf(doc.audio), primary: named(primary) } } : doc;
  }
  return isWaiting(visual) ? { ...doc, visual: named(visual) } : doc;
}

const isWaiting = (slot: JsonRecord) => slot.pending === true && !nonEmptyString(slot.file_id);
const named = (slot: JsonRecord) => ({ ...slot, file_id: STAND_IN });

/** Marks, in a document of the caller's own, the slots that wait for a file; the windows draw them so. */
export function markWaiting(doc: SlideDocument): void {
  const main = primaryFileSlot(doc);
  if (main?.file_id === STAND_IN) setWaiting(main);
  if (!awaitedReference(doc, 'audio_background')) return;
  const behind = playsAudioFile(doc) ? recordOf(doc.visual) : null;
  for (const slot of [behind, audioOf(doc).background]) {
    const takesFile = slot?.kind === 'image' || slot?.kind === 'video' || slot?.source === 'file';
    if (slot && takesFile && !nonEmptyString(slot.file_id)) setWaiting(slot);
  }
}

function setWaiting(slot: JsonRecord): void {
  slot.file_id = null;
  slot.pending = true;
}
