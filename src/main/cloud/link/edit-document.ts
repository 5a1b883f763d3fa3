import { applyPatch } from '../../../shared/slides/apply-patch';
import {
  awaitedFiles,
  markWaiting,
  withAwaited,
  withoutAwaited,
  withStandIn,
} from '../../../shared/slides/awaited-files';
import type { SlideDocument } from '../../../shared/slides/document';
import type { LegacyCells } from '../../../shared/slides/legacy/columns';
import { project } from '../../../shared/slides/legacy/project';
import { attempt } from '../../../shared/values/attempt';
import { isFileBehind } from '../payload/slide-cells';

/**
 * The playlists' own way to change a slide by its columns: null when nothing changes. `mediaType` is that of the slide's
 * main file; left out, it stays what the slide's shape says.
 */
export type EditDocument = (
  current: SlideDocument,
  changes: Partial<LegacyCells>,
  options?: { readonly mediaType?: string | null },
) => SlideDocument | null;

export interface ArrivedFile {
  readonly fileId: string;
  /** "audio", "video" or "image"; null while nobody knows. */
  readonly mediaType: string | null;
}

// Files come in any order. Each is written as its column, and the slide is made of all columns anew: it is then what it
// would have been, had the files been here when it was pulled.

export function withMainFile(edit: EditDocument, doc: SlideDocument, file: ArrivedFile): SlideDocument {
  const changes = { slide_type: 'media', file_id: file.fileId };
  return withColumns(edit, doc, 'primary', changes, file.mediaType) ?? withFileAlone(doc, file);
}

/** For a slide whose other settings can't be told in columns. */
function withFileAlone(doc: SlideDocument, { fileId: file_id, mediaType }: ArrivedFile): SlideDocument {
  if (mediaType === 'audio') return applyPatch(doc, { 'audio.primary': { source: 'file', file_id, volume: 1 } });
  return applyPatch(doc, { visual: { kind: mediaType === 'video' ? 'video' : 'image', file_id, fit: 'contain' } });
}

/** With the file as the picture behind the slide's audio or as the bed under the slide, as the file's type says. */
export function withFileBehind(edit: EditDocument, doc: SlideDocument, file: ArrivedFile): SlideDocument | null {
  const changes = { audio_background_type: typeBehind(doc, file), audio_background_id: file.fileId };
  return withColumns(edit, doc, 'audio_background', changes, null);
}

function typeBehind(doc: SlideDocument, { mediaType }: ArrivedFile): unknown {
  const { audio_background_type: type } = project(doc);
  if (mediaType === 'image' || mediaType === 'video') return mediaType;
  return mediaType === 'audio' && !isBedType(type) ? 'file' : type;
}

/** Whether the columns tell of a bed of one file. */
export const isBedType = (type: unknown) => isFileBehind(type) && type !== 'image' && type !== 'video';

/** Null when no slide can have such columns. */
function withColumns(
  edit: EditDocument,
  doc: SlideDocument,
  slot: 'primary' | 'audio_background',
  changes: Partial<LegacyCells>,
  mediaType: string | null,
): SlideDocument | null {
  const whole = withoutAwaited(withStandIn(doc));
  const edited = attempt(() => edit(whole, changes, mediaType === null ? {} : { mediaType }) ?? whole, null);
  if (!edited) return null;
  const next = withAwaited(edited, { ...awaitedFiles(doc), [slot]: null });
  markWaiting(next);
  return next;
}
