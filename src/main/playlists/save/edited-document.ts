import { AWAITED, audioOf, type SlideDocument } from '../../../shared/slides/document';
import { LEGACY_CONTENT_COLUMNS, type LegacyCells } from '../../../shared/slides/legacy/columns';
import { lift } from '../../../shared/slides/legacy/lift';
import { playsAudioFile, project } from '../../../shared/slides/legacy/project';
import { normalise } from '../../../shared/slides/normalise';
import { validate } from '../../../shared/slides/validate';
import { isSongSlide } from '../../../shared/songs/slide/holds-song';
import { attempt } from '../../../shared/values/attempt';
import { carryOver, sameJson } from '../../../shared/values/carry-over';
import { isObject, recordOf } from '../../../shared/values/json';

export interface EditOptions {
  /** The type of the file that the slide plays then: to be given whenever the change names another `file_id`. */
  readonly mediaType?: string | null;
  /** Whether the operator has typed the slide's length; left out, that stays as it is. */
  readonly authoredTiming?: boolean;
}

/**
 * A slide's document after a change stated in the older columns; null when that changes nothing. Only what the change
 * moves is written: what no column can tell stays as it is. Fails for a change that a song slide can't hold.
 */
export function editedDocument(
  current: SlideDocument,
  changes: Partial<LegacyCells>,
  options: EditOptions = {},
): SlideDocument | null {
  const columns = project(current);
  const unchanged = () => rewriteDocument(current, columns);
  const next = rewriteDocument(current, { ...columns, ...changes }, options);
  const edited = isSongSlide(current)
    ? editedSong(current, unchanged(), next)
    : editedSlide(current, attempt(unchanged, null), next);
  return sameJson(edited, current) ? null : withoutReplaced(edited, columns);
}

/** What a slot waited for is forgotten once something else was put there. */
function withoutReplaced(edited: SlideDocument, before: LegacyCells): SlideDocument {
  const { [AWAITED]: awaited, ...rest } = edited;
  if (!isObject(awaited)) return edited;
  const after = project(edited);
  const stays = (...columns: (keyof LegacyCells)[]) =>
    columns.every((column) => sameJson(before[column], after[column]));
  const { primary, audio_background, ...others } = awaited;
  const kept = {
    ...(primary !== undefined && stays('slide_type', 'file_id') && { primary }),
    ...(audio_background !== undefined &&
      stays('audio_background_type', 'audio_background_id') && { audio_background }),
    ...others,
  };
  return Object.keys(kept).length > 0 ? { ...rest, [AWAITED]: kept } : rest;
}

/** The document that a whole row in the older columns makes. */
function rewriteDocument(
  current: SlideDocument,
  row: LegacyCells,
  { mediaType = mediaTypeOf(current), authoredTiming = isAuthored(current) }: EditOptions = {},
): SlideDocument {
  const doc = lift(row, row.group_config, mediaType);
  return authoredTiming ? normalise({ ...doc, timing: { ...recordOf(doc.timing), authored: true } }) : doc;
}

/** The type of the file that a slide plays; null for a colour, a text, a slideshow and a song. */
function mediaTypeOf(doc: SlideDocument): 'audio' | 'image' | 'video' | null {
  if (playsAudioFile(doc)) return 'audio';
  const { kind } = recordOf(doc.visual);
  return kind === 'image' || kind === 'video' ? kind : null;
}

export function isAuthored({ timing }: SlideDocument): boolean {
  return recordOf(timing).authored === true;
}

/**
 * A document that can't be told in columns, or that would then tell another slide, is replaced whole. What a later version
 * put into one was never valid here, and stays.
 */
function editedSlide(current: SlideDocument, unchanged: SlideDocument | null, next: SlideDocument): SlideDocument {
  if (!unchanged) return next;
  const edited = normalise(carryOver(unchanged, next, current));
  const isSound = validate(edited).ok || !validate(current).ok;
  return isSound && sameJson(project(edited), project(next)) ? edited : next;
}

const EDITABLE_SONG_ROOTS = ['visual', 'audio', 'text', 'timing'] as const;

/** A song slide is never replaced whole: no column tells its song. */
function editedSong(current: SlideDocument, unchanged: SlideDocument, next: SlideDocument): SlideDocument {
  const [before, after] = [unchanged, next].map((doc) =>
    Object.fromEntries(EDITABLE_SONG_ROOTS.flatMap((root) => (root in doc ? [[root, doc[root]]] : []))),
  );
  const edited = normalise(carryOver(before ?? {}, after ?? {}, current));
  const [was, wanted, given] = [unchanged, next, edited].map(project);
  const changed = LEGACY_CONTENT_COLUMNS.filter((column) => !sameJson(was?.[column], wanted?.[column]));
  if (!keepsSong(current, edited)) {
    throw new Error(`a song slide cannot store this change without losing its song (${changed.join(', ')})`);
  }
  const lost = changed.filter((column) => !sameJson(given?.[column], wanted?.[column]));
  if (lost.length > 0) throw new Error(`${lost.join(', ')} cannot be changed on a song slide`);
  return edited;
}

function keepsSong(current: SlideDocument, edited: SlideDocument): boolean {
  const playsStems = (doc: SlideDocument) => audioOf(doc).primary?.source === 'stems';
  return (
    sameJson(edited.song, current.song) &&
    sameJson(edited.legacy, current.legacy) &&
    (playsStems(edited) || !playsStems(current)) &&
    validate(edited).ok
  );
}
