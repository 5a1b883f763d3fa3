/*
 * Mends slides whose document holds a file in the wrong place for its media type. Repair by
 * playlist and repair by file share one path: repair reads the misshapen slides, asks mended for a
 * new document for each, and stores what it gets, all inside one transact call. Where the primary
 * sound is a file, mended leaves the decision to exchanged; a lone picture file goes to
 * withMainFile. A null from either leaves that slide as it was.
 */
import { type Log, reasonOf } from '../../../shared/log';
import { audioOf, type SlideDocument } from '../../../shared/slides/document';
import { isSongSlide } from '../../../shared/songs/slide/holds-song';
import { attempt } from '../../../shared/values/attempt';
import { recordOf, textOrNull } from '../../../shared/values/json';
import type { Db } from '../../db/db';
import type { PlaylistRepository } from '../../db/playlists/playlist-repository';
import type { MisshapenSlide } from '../../db/slides/files/misshapen-slides';
import { type EditDocument, withMainFile } from './edit-document';

/** A file linked before its type was known stands on its slide as a picture. */
export interface ShapeRepair {
  /** Answers how many slides were mended, as the next one does. */
  repairSlideShapes(playlistId: string): number;
  /** For a file that has come, whose type is known from now on. */
  relinkCompletedFile(fileId: string): number;
  /** The same as a file lands. Never fails. */
  fileLanded(fileId: string): void;
}

export interface ShapeRepairPorts {
  readonly playlists: Pick<PlaylistRepository, 'getMisshapenSlides' | 'replaceSlideDocument'>;
  readonly transact: Db['transaction'];
  readonly editDocument: EditDocument;
  readonly log: Log;
}

export function createShapeRepair({ playlists, transact, editDocument, log }: ShapeRepairPorts): ShapeRepair {
  /** With the sound and the picture each in its own place. */
  function exchanged({ slide, visualType, primaryType }: MisshapenSlide): SlideDocument | null {
    const { id: slideId, playlistId, layers } = slide;
    const audioFileId = textOrNull(recordOf(layers.visual).file_id);
    const imageFileId = textOrNull(audioOf(layers).primary?.file_id);
    // A sound slide must never be turned round.
    if (visualType !== 'audio' || (primaryType !== 'image' && primaryType !== 'video')) {
      const files = { primaryFileId: imageFileId, visualFileId: audioFileId, primaryType, visualType };
      // Logs only when a type is unknown. A slide with visual 'video' and primary 'audio' is in
      // order and passes silently.
      if (!visualType || !primaryType) log.event('playlists.slide-shape.heal-type-unknown', { slideId, ...files });
      return null;
    }
    const changes = { file_id: audioFileId, audio_background_id: imageFileId };
    // When editDocument throws, the slide gets null and stays as it is, while the other slides of
    // the same transaction go on.
    const mended = attempt(() => editDocument(layers, changes, { mediaType: 'audio' }), null);
    const facts = { playlistId, slideId, audioFileId, imageFileId };
    if (mended) log.event('playlists.slide-shape.healed-swapped-ends', facts);
    return mended;
  }

  function mended(found: MisshapenSlide): SlideDocument | null {
    const { layers } = found.slide;
    const { primary } = audioOf(layers);
    const { kind, file_id: fileId } = recordOf(layers.visual);
    // Songs must leave before the next test, because a song's document can have a primary file too
    // and would then be exchanged.
    if (isSongSlide(layers)) return null;
    if (primary?.source === 'file') return exchanged(found);
    // Goes by the stored kind, not by the file: kind 'image' with no primary qualifies even when
    // visualType is 'audio', and that type is what withMainFile receives.
    const isUnlifted = kind === 'image' && !primary && typeof fileId === 'string';
    return isUnlifted ? withMainFile(editDocument, layers, { fileId, mediaType: found.visualType }) : null;
  }

  const repair = (within: Parameters<typeof playlists.getMisshapenSlides>[0]) =>
    transact(() => {
      // This filter also writes. A slide counts when it got a new document and
      // replaceSlideDocument accepted it, so three found with one null give at most two.
      const slides = playlists.getMisshapenSlides(within).filter((found) => {
        const layers = mended(found);
        return layers && playlists.replaceSlideDocument(found.slide.id, layers);
      });
      return slides.length;
    });

  const relinkCompletedFile = (fileId: string) => repair({ fileId });

  return {
    repairSlideShapes: (playlistId) => repair({ playlistId }),
    relinkCompletedFile,
    fileLanded(fileId) {
      // A failure ends here as a warning; relinkCompletedFile called directly lets it through to
      // its caller.
      try {
        const slides = relinkCompletedFile(fileId);
        if (slides > 0) log.event('playlists.slide-shape.relinked', { fileId, slides });
      } catch (failure) {
        log.warn('playlists.slide-shape.relink-failed', { fileId, error: reasonOf(failure) });
      }
    },
  };
}
