import { toDoc } from '../../../shared/slides/document';
import { fileRefs } from '../../../shared/slides/file-refs';
import { read } from '../../../shared/songs/slide/song-slot';
import { isObject, parseJson } from '../../../shared/values/json';
import type { Db } from '../db';
import type { SlideRow, TransitionRow } from '../schema';

/** One place in a playlist that names a file. */
export interface FileReference {
  /** For a connector, the slide that it leaves. */
  readonly slideId: string;
  readonly playlistId: string;
  /** A slide's own slot, its song's background, its song's download, or the backdrop of an automatic pad. */
  readonly kind: 'slide' | 'song' | 'package' | 'transition';
  readonly slot: string;
}

/** Every slot of a slide or of an automatic pad that names the file, read from the stored documents themselves. */
export function slideFileReferences(db: Db, fileId: string): FileReference[] {
  if (fileId === '') return [];
  // Only a document whose text holds the id as a value is worth parsing.
  const slides = db
    .statement<[string, string], Pick<SlideRow, 'id' | 'playlistId' | 'primaryFileId' | 'layers'>>(
      `SELECT id, playlist_id AS playlistId, primary_file_id AS primaryFileId, layers FROM playlist_slides
        WHERE primary_file_id = ? OR instr(layers, ?) > 0`,
    )
    .all(fileId, JSON.stringify(fileId));
  // A pad's settings are parsed all: those that came from the account may be written in another way.
  const pads = db
    .statement<[], Pick<TransitionRow, 'fromSlideId' | 'playlistId' | 'autoPadConfig'>>(
      `SELECT from_slide_id AS fromSlideId, playlist_id AS playlistId, auto_pad_config AS autoPadConfig
        FROM playlist_transitions WHERE type = 'auto_pad'`,
    )
    .all();

  return [
    ...slides.flatMap(({ id: slideId, playlistId, primaryFileId, layers }) => [
      ...(primaryFileId === fileId ? [{ slideId, playlistId, kind: 'slide', slot: 'primary_file_id' } as const] : []),
      ...slotsNaming(fileId, layers).map((slot) => ({ slideId, playlistId, ...slot })),
    ]),
    ...pads
      .filter(({ autoPadConfig }) => padBackdrop(autoPadConfig) === fileId)
      .map(({ fromSlideId: slideId, playlistId }) => {
        const slot = 'transition.auto_pad.background.file_id';
        return { slideId, playlistId, kind: 'transition', slot } as const;
      }),
  ];
}

/** Whether anything that the operator keeps names the file, so that its row must stay. */
export const isFileReferenced = (db: Db, fileId: string): boolean =>
  slideFileReferences(db, fileId).length > 0 || isArrangementBackground(db, fileId);

/** A saved arrangement keeps its own picture or video, also while no slide plays it. */
export function isArrangementBackground(db: Db, fileId: string): boolean {
  const naming = db.statement<[string], { one: 1 }>(
    "SELECT 1 AS one FROM arrangements WHERE background_id = ? AND background_type IN ('image', 'video')",
  );
  return naming.get(fileId) !== null;
}

function slotsNaming(fileId: string, layers: string): Pick<FileReference, 'kind' | 'slot'>[] {
  const doc = toDoc(layers);
  const slots = fileRefs(doc)
    .filter((ref) => ref.file_id === fileId)
    .map(({ slot }) => ({ kind: slot === 'song.backgroundId' ? 'song' : 'slide', slot }) as const);
  return read(doc.song)?.fileId === fileId ? [...slots, { kind: 'package', slot: 'song.fileId' }] : slots;
}

/** Also a colour's leftover file: a file that is renamed is renamed there too. */
function padBackdrop(config: string | null): unknown {
  const settings = parseJson(config ?? '');
  return isObject(settings) && isObject(settings.background) ? settings.background.file_id : null;
}
