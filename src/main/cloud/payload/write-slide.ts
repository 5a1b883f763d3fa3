/*
 * Writes a slide twice into one record: as columns projected from its layers, and as the document
 * itself in JSON. File ids are replaced by references, built from the file where the lookup knows
 * it and otherwise taken from those that the layers still await, so a slide whose files never came
 * can be sent on without losing them. The awaited references themselves are stripped from the
 * document before it goes out.
 */
import { bearsNameOf } from '../../../shared/files/names/media-title';
import {
  type AwaitedSlot,
  awaitedReference,
  type IncomingReference,
  withoutAwaited,
} from '../../../shared/slides/awaited-files';
import type { SlideDocument } from '../../../shared/slides/document';
import { fileRefs } from '../../../shared/slides/file-refs';
import { project } from '../../../shared/slides/legacy/project';
import type { ServiceRole } from '../../../shared/slides/service-role';
import { read } from '../../../shared/songs/slide/song-slot';
import { isObject, type JsonRecord, nonEmptyString } from '../../../shared/values/json';
import { buildFileReference, type FileLookup } from '../references/file-references';
import { BEHIND_CELLS, cellsBy, isFileBehind, PLAYED_CELLS, TEXT_CELLS } from './slide-cells';
import { buildGroupBackgroundRefs } from './slideshow-backgrounds';
import { settingsToSend } from './slideshow-settings';

export interface SlideToWrite {
  readonly position: number;
  /** Its own id for a slideshow, that of its slideshow for a slide inside one. */
  readonly groupIdToken: string | null;
  readonly customTitle: string | null;
  readonly presenterNotes: string | null;
  readonly serviceRole: ServiceRole | null;
  /**
   * May still hold awaited references, which serve as a fallback here and aren't sent inside the
   * document.
   */
  readonly layers: SlideDocument;
}

/** Names the song's own download among the references of a document. */
export const SONG_PACKAGE_SLOT = 'song.fileId';

/** A slide as the account keeps it. Earlier versions change the columns alone, so these count, but for a song. */
export function serializeSlide(slide: SlideToWrite, lookup: FileLookup): JsonRecord {
  const { layers, serviceRole } = slide;
  const cells = project(layers);
  const isSlideshow = cells.slide_type === 'group';

  /** A file that hasn't come keeps the reference by which the slide came. */
  const referenceOf = (fileId: unknown, slot: AwaitedSlot): IncomingReference | null =>
    (nonEmptyString(fileId) ? buildFileReference(lookup.byId(fileId)) : null) ?? awaitedReference(layers, slot);

  // A colour or a theme is sent as its id with no reference. A file is the reverse: the id is null
  // and the reference tells which file it is.
  const { audio_background_type: behindType, audio_background_id: behindId } = cells;
  const tellsBehind = behindType === 'color' || behindType === 'service_music';
  const playsFile = !isSlideshow && cells.slide_type !== 'background';
  // The file ids are read from the text of the settings, which is sent beside these references.
  const backgrounds = isSlideshow
    ? buildGroupBackgroundRefs(cells.group_config, (fileId, slot) => referenceOf(fileId, `group_background:${slot}`))
    : null;
  const references = documentReferences(layers, referenceOf);
  // Null once the main file is here, and then a custom title is sent even if it equals the file's
  // name.
  const awaited = awaitedReference(layers, 'primary');
  // Stored as the slide's own, the name would outlast the file's absence.
  const isNamedByFile = awaited?.type === 'user_file' && bearsNameOf(slide.customTitle, awaited);

  return {
    position: slide.position,
    slide_type: cells.slide_type,
    file_reference: playsFile ? referenceOf(cells.file_id, 'primary') : null,
    ...cellsBy(PLAYED_CELLS, cells),
    audio_background_id: tellsBehind ? behindId || null : null,
    audio_background_ref: isFileBehind(behindType) ? referenceOf(behindId, 'audio_background') : null,
    ...cellsBy(BEHIND_CELLS, cells),
    custom_title: (!isNamedByFile && slide.customTitle) || null,
    presenter_notes: slide.presenterNotes || null,
    ...cellsBy(TEXT_CELLS, cells),
    ...(serviceRole && { service_role: serviceRole }),
    ...(slide.groupIdToken && { group_id: slide.groupIdToken }),
    ...(isSlideshow && { group_config: settingsToSend(layers, cells.group_config) || null }),
    ...(backgrounds && { group_background_refs: backgrounds }),
    layers: JSON.stringify(sharedDocument(layers)),
    ...(references && { layer_refs: references }),
  };
}

/** The preview of a linked picture is this computer's own. */
function sharedDocument(layers: SlideDocument): SlideDocument {
  // Works on copies, so the stored layers keep their awaited references and the preview.
  const doc = withoutAwaited(layers);
  if (!isObject(doc.visual) || !('preview_url' in doc.visual)) return doc;
  const { preview_url: _, ...visual } = doc.visual;
  return { ...doc, visual };
}

function documentReferences(
  layers: SlideDocument,
  referenceOf: (fileId: unknown, slot: AwaitedSlot) => IncomingReference | null,
): JsonRecord | null {
  // The prefix keeps these slots apart from those of the columns; the reader files what it awaits
  // from a document under the same names.
  const references: (readonly [slot: string, reference: IncomingReference | null])[] = fileRefs(layers).map(
    ({ slot, file_id: fileId }) => [slot, referenceOf(fileId, `document:${slot}`)],
  );
  const song = read(layers.song);
  const download = song && referenceOf(song.fileId, 'song_package');
  // A download from anywhere but the store isn't named.
  if (download?.type === 'store') references.push([SONG_PACKAGE_SLOT, download]);
  // Slots without a reference are dropped. If none is left the answer is null, and the slide is
  // sent without `layer_refs`.
  const known = references.filter(([, reference]) => reference !== null);
  return known.length > 0 ? Object.fromEntries(known) : null;
}
