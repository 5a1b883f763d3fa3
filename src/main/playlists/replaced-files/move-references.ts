/*
 * Repoints what names a replaced file to the one in its place, from slide documents and pad
 * backdrops to playlist pictures and the playback position. The references are read once, before
 * anything is written, and split into pads and slide slots, which are stored through different
 * calls. The applier runs this in the same transaction as the move of the file's row: after that
 * row has taken its new id, so that the new file can be asked about, and before its finish, which
 * may delete the old row.
 */
import { withPadBackdropFileId } from '../../../shared/playlists/pad-backdrop';
import { primaryFileId } from '../../../shared/slides/legacy/project';
import type { FileReference } from '../../db/files/file-references';
import type { FileRepository } from '../../db/files/file-repository';
import type { PlaybackStateRepository } from '../../db/playback/playback-state-repository';
import type { PlaylistRepository } from '../../db/playlists/playlist-repository';
import type { ArrangementRepository } from '../../db/songs/arrangement-repository';
import type { SongUpgradeRepository } from '../../db/songs/song-upgrade-repository';
import { repointed } from '../save/repointed';

/** Has everything that names one file name another. */
export type MoveReferences = (oldId: string, newId: string) => MovedReferences;

export interface MovedReferences {
  readonly isAnyMoved: boolean;
  readonly slides: number;
  readonly playlistIds: readonly string[];
}

export interface MoveReferencesPorts {
  readonly playlists: PlaylistRepository;
  readonly files: Pick<FileRepository, 'isDownloaded' | 'relinkVariantsForAlias'>;
  readonly arrangements: Pick<ArrangementRepository, 'replaceFile'>;
  readonly songUpgrades: Pick<SongUpgradeRepository, 'replaceFile'>;
  readonly playbackState: Pick<PlaybackStateRepository, 'rewritePositionFileId'>;
}

export function createReferenceMove(ports: MoveReferencesPorts): MoveReferences {
  const { playlists, files } = ports;

  function moveSlide(slideId: string, slots: readonly string[], oldId: string, newId: string): void {
    const slide = playlists.getSlide(slideId);
    if (!slide) return;
    playlists.replaceSlideDocument(slideId, repointed(slide.layers, slots, newId));
    // These are the layers as read before the rewrite, so they still tell whether the old file was
    // the primary one. A slide that names it only elsewhere keeps its availability.
    if (primaryFileId(slide.layers) !== oldId) return;
    const availabilityStatus = files.isDownloaded(newId) ? 'available' : 'missing';
    playlists.updateSlideMeta(slideId, { availabilityStatus, lastAvailabilityCheck: null });
  }

  function movePad({ playlistId, slideId: fromSlideId }: FileReference, newId: string): void {
    const pad = playlists.getTransitionsByPlaylist(playlistId).find((each) => each.fromSlideId === fromSlideId);
    // A connector that is gone or has no pad settings has no backdrop to repoint.
    if (!pad?.autoPadConfig) return;
    const autoPadConfig = withPadBackdropFileId(pad.autoPadConfig, newId);
    playlists.setTransition({ playlistId, fromSlideId, autoPadConfig });
  }

  return (oldId, newId) => {
    const references = playlists.getFileReferences(oldId);
    const pads = references.filter(({ kind }) => kind === 'transition');
    const slots = references.filter(({ kind }) => kind !== 'transition');
    // A slide may name the file in several slots, and is rewritten once with all of them. Two
    // slots of one slide count as 1 in slides but list its playlist twice; the applier removes the
    // repeats.
    const slideIds = new Set(slots.map(({ slideId }) => slideId));
    for (const slideId of slideIds) {
      // The row's own column follows from the document.
      const named = slots.filter((ref) => ref.slideId === slideId && ref.slot !== 'primary_file_id');
      // A slide referred to by its primary_file_id alone comes here with no slots, and still has
      // its availability set.
      moveSlide(
        slideId,
        named.map(({ slot }) => slot),
        oldId,
        newId,
      );
    }
    for (const pad of pads) movePad(pad, newId);

    const pictured = playlists.getAll().filter(({ thumbnailFileId }) => thumbnailFileId === oldId);
    for (const { id } of pictured) playlists.update(id, { thumbnailFileId: newId });
    ports.arrangements.replaceFile(oldId, newId);
    ports.songUpgrades.replaceFile(oldId, newId);
    ports.playbackState.rewritePositionFileId(oldId, newId);
    files.relinkVariantsForAlias(oldId, newId);

    return {
      isAnyMoved: references.length + pictured.length > 0,
      slides: slideIds.size,
      playlistIds: references.map(({ playlistId }) => playlistId),
    };
  };
}
