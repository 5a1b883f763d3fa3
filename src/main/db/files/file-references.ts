import { toDoc } from '../../../shared/slides/document';
import { fileRefs } from '../../../shared/slides/file-refs';
import { read } from '../../../shared/songs/slide/song-slot';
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

/** The members of a slide's document that name a file. Each has an index: a library's documents take too long to read. */
const NAMING = [
  'visual.file_id',
  'visual.backdrop.file_id',
  'audio.primary.file_id',
  'audio.background.file_id',
  'song.backgroundId',
  'song.fileId',
];

const SLIDES = `
  SELECT id, playlist_id AS playlistId, primary_file_id AS primaryFileId, layers FROM playlist_slides
  WHERE primary_file_id = @fileId ${NAMING.map((path) => `OR json_extract(layers, '$.${path}') = @fileId`).join(' ')}`;

/** Also by a colour's leftover file: one that is renamed is renamed there too. */
const PADS = `
  SELECT from_slide_id AS fromSlideId, playlist_id AS playlistId FROM playlist_transitions
  WHERE type = 'auto_pad'
    AND CASE WHEN json_valid(auto_pad_config) THEN json_extract(auto_pad_config, '$.background.file_id') END = @fileId`;

/** Every slot of a slide or of an automatic pad that names the file, read from the stored documents themselves. */
export function slideFileReferences(db: Db, fileId: string): FileReference[] {
  if (fileId === '') return [];
  const slides = db
    .statement<[object], Pick<SlideRow, 'id' | 'playlistId' | 'primaryFileId' | 'layers'>>(SLIDES)
    .all({ fileId });
  const pads = db.statement<[object], Pick<TransitionRow, 'fromSlideId' | 'playlistId'>>(PADS).all({ fileId });

  return [
    ...slides.flatMap(({ id: slideId, playlistId, primaryFileId, layers }) => [
      ...(primaryFileId === fileId ? [{ slideId, playlistId, kind: 'slide', slot: 'primary_file_id' } as const] : []),
      ...slotsNaming(fileId, layers).map((slot) => ({ slideId, playlistId, ...slot })),
    ]),
    ...pads.map(({ fromSlideId: slideId, playlistId }) => {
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
  const song = read(doc.song);
  if (song?.fileId !== fileId) return slots;
  // A song that is still to come goes by its download.
  const names = song.songId === fileId ? ['song.fileId', 'song.songId'] : ['song.fileId'];
  return [...slots, ...names.map((slot) => ({ kind: 'package', slot }) as const)];
}
