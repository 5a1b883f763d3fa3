/*
 * Writes a file that has arrived into the slide, or the transition after it, that was waiting for
 * it. The slot of the reference picks the way: a pad's backdrop goes into the transition, while
 * the other slots lead to a function that answers a new document, or null where the file has no
 * place. `link` then takes the slot off the awaited ones and stores the document; for a main file
 * it also settles title and availability. What is found in a place is checked with `isFree` first,
 * so a file put there since stays.
 */
import { bearsNameOf } from '../../../shared/files/names/media-title';
import type { Log } from '../../../shared/log';
import { padBackdropFileId, withPadBackdropFileId } from '../../../shared/playlists/pad-backdrop';
import { applyPatch } from '../../../shared/slides/apply-patch';
import { type AwaitedSlot, awaitedReference, withAwaited } from '../../../shared/slides/awaited-files';
import { audioOf, isSlideshow, type SlideDocument } from '../../../shared/slides/document';
import { fileRefs } from '../../../shared/slides/file-refs';
import { project } from '../../../shared/slides/legacy/project';
import { isSongSlide } from '../../../shared/songs/slide/holds-song';
import { isEmptySlot, isObject, nonEmptyString, recordOf, textOrNull } from '../../../shared/values/json';
import type { Db } from '../../db/db';
import type { FileRepository } from '../../db/files/file-repository';
import type { PlaylistRepository } from '../../db/playlists/playlist-repository';
import type { SlideRecord } from '../../db/slides/slide-reads';
import { isFileBehind } from '../payload/slide-cells';
import type { DownloadReference } from '../references/download-reference';
import { type ArrivedFile, type EditDocument, isBedType, withFileBehind, withMainFile } from './edit-document';
import { referencedSlide } from './referenced-slide';
import { songSlotsFor, withSongFile } from './song-slots';

/** Where the files go that a playlist came without. */
export interface FileLinks {
  /**
   * Puts a file where its reference wants it. Nothing happens when that place has gone, or holds another file of this
   * computer by now: the operator's choice stands.
   */
  linkDownloadedFile(playlistId: string, reference: DownloadReference, fileId: string, mediaType: string | null): void;
  /** The account no longer has the slide's file. */
  markSlideExpired(playlistId: string, reference: DownloadReference): void;
}

export interface LinkPorts {
  readonly playlists: Pick<
    PlaylistRepository,
    'getSlide' | 'getSlides' | 'replaceSlideDocument' | 'updateSlideMeta' | 'getTransitionsByPlaylist' | 'setTransition'
  >;
  readonly files: Pick<FileRepository, 'getById'>;
  readonly transact: Db['transaction'];
  readonly editDocument: EditDocument;
  readonly log: Log;
}

export function createFileLinks(ports: LinkPorts): FileLinks {
  const { playlists, files, transact, editDocument, log } = ports;

  /** Not where another file of this computer was put since. One that was removed has a row only for the slides that name it. */
  function isFree(named: unknown, fileId: string): boolean {
    // Linking the same file again passes. A named file without a row counts as removed: a pulled
    // slide that names "photo" while no such row exists can take "photo-here".
    return !nonEmptyString(named) || named === fileId || (files.getById(named)?.status ?? 'removed') === 'removed';
  }

  // The backdrop stands in the settings of the transition that leaves the slide, but the note that
  // it is awaited stands in the slide's document. So there are two places to write.
  function linkPadBackdrop({ id, playlistId, layers }: SlideRecord, { fileId }: ArrivedFile): void {
    const connector = playlists.getTransitionsByPlaylist(playlistId).find(({ fromSlideId }) => fromSlideId === id);
    const settings = connector?.autoPadConfig ?? null;
    const backdrop = padBackdropFileId(settings);
    // Settings that name no backdrop file are left alone.
    if (settings === null || backdrop === null || !isFree(backdrop, fileId)) return;
    playlists.setTransition({
      playlistId,
      fromSlideId: id,
      autoPadConfig: withPadBackdropFileId(settings, fileId),
    });
    if (awaitedReference(layers, 'auto_pad_background')) {
      playlists.replaceSlideDocument(id, withAwaited(layers, { auto_pad_background: null }));
    }
  }

  function linkSlideshow({ layers }: SlideRecord, slot: AwaitedSlot, fileId: string): SlideDocument | null {
    const isBackdrop = slot === 'group_background:visual';
    const behind = isBackdrop ? recordOf(layers.visual).backdrop : audioOf(layers).background;
    if (!isSlideshow(layers) || !isObject(behind)) return null;
    // A colour chosen for the backdrop meanwhile stays, and a sound is replaced only where the bed
    // is a file.
    const takesFile = isBackdrop ? behind.kind !== 'color' : behind.source === 'file';
    if (!takesFile || !isFree(behind.file_id, fileId)) return null;
    return applyPatch(layers, {
      [isBackdrop ? 'visual.backdrop' : 'audio.background']: { ...behind, file_id: fileId },
    });
  }

  // Answers null, and logs it, when the slide holds no song, when the song has no place for the
  // reference, or when another file is in the way.
  function linkSong(
    { id, layers }: SlideRecord,
    reference: DownloadReference,
    file: ArrivedFile,
  ): SlideDocument | null {
    const slots = isSongSlide(layers) ? songSlotsFor(layers, reference, file) : null;
    // One file can belong in several places of the song. If any of them holds another file that is
    // still here, none is written.
    const held = fileRefs(layers).filter(({ slot }) => slots?.includes(slot));
    if (!slots || !held.every(({ file_id }) => isFree(file_id, file.fileId))) {
      log.event('playlists.slide-shape.song-link-unplaced', { slideId: id, fileId: file.fileId });
      return null;
    }
    return withSongFile(layers, slots, file.fileId);
  }

  function linkMainFile({ id, layers }: SlideRecord, file: ArrivedFile): SlideDocument | null {
    const { slide_type: type, file_id: named } = project(layers);
    // A slide of another type takes the file only while it has no picture, sound or text at all.
    const isBlank = [layers.visual, layers.audio, layers.text].every(isEmptySlot);
    if ((type !== 'media' && !isBlank) || !isFree(named, file.fileId)) return null;
    // Used for the log alone. What the slide becomes follows from the type of the file that came.
    const expected = textOrNull(awaitedReference(layers, 'primary')?.media_type);
    tellMismatch(id, file, expected, expected === file.mediaType);
    return withMainFile(editDocument, layers, file);
  }

  function linkFileBehind({ id, layers }: SlideRecord, file: ArrivedFile): SlideDocument | null {
    const { audio_background_type: type, audio_background_id: named } = project(layers);
    if (isSlideshow(layers) || !isFileBehind(type) || !isFree(named, file.fileId)) return null;
    const isBed = isBedType(type);
    // Only sound against picture counts: a video where an image was expected fits (false ===
    // false), an image where a bed was expected doesn't (true === false).
    tellMismatch(id, file, isBed ? 'audio' : textOrNull(type), isBed === (file.mediaType === 'audio'));
    return withFileBehind(editDocument, layers, file);
  }

  function tellMismatch(slideId: string, file: ArrivedFile, expected: string | null, fits: boolean): void {
    const { fileId, mediaType: actual } = file;
    if (fits || expected === null || actual === null) return;
    log.event('playlists.slide-shape.link-type-mismatch', { slideId, fileId, expected, actual });
  }

  // The order matters: a song slide is sent to `linkSong` even for its main file. What remains at
  // the end is the main file or the one behind it, since the caller has taken out the pad and the
  // song package.
  function linkedDocument(slide: SlideRecord, reference: DownloadReference, file: ArrivedFile): SlideDocument | null {
    const { slot } = reference;
    if (slot.startsWith('group_background:')) return linkSlideshow(slide, slot, file.fileId);
    if (slot.startsWith('document:') || isSongSlide(slide.layers)) return linkSong(slide, reference, file);
    return slot === 'primary' ? linkMainFile(slide, file) : linkFileBehind(slide, file);
  }

  function link(slide: SlideRecord, reference: DownloadReference, file: ArrivedFile): void {
    const { slot } = reference;
    const linked = linkedDocument(slide, reference, file);
    // Turned down: the slot stays awaited, and title and status stay as they are.
    if (!linked) return;
    const layers = withAwaited(linked, { [slot]: null });
    // Linking a file that is already in place gives the same text and spares the write.
    if (JSON.stringify(layers) !== JSON.stringify(slide.layers)) playlists.replaceSlideDocument(slide.id, layers);
    if (slot !== 'primary') return;
    // The name of the operator's own file stood in for a title and goes now; a title that isn't
    // that name stays.
    playlists.updateSlideMeta(slide.id, {
      ...(reference.type === 'user_file' && bearsNameOf(slide.customTitle, reference) && { customTitle: null }),
      // A file on its way is linked too.
      ...(files.getById(file.fileId)?.status === 'completed' && { availabilityStatus: 'available' }),
    });
  }

  return {
    linkDownloadedFile: (playlistId, reference, fileId, mediaType) =>
      transact(() => {
        // A song package has no place in a slide to be written to.
        const slide = reference.slot === 'song_package' ? null : referencedSlide(playlists, playlistId, reference);
        if (!slide) return;
        // An empty type means unknown, like null, so that later checks have one case to deal with.
        const file = { fileId, mediaType: mediaType || null };
        if (reference.slot === 'auto_pad_background') linkPadBackdrop(slide, file);
        else link(slide, reference, file);
      }),
    markSlideExpired(playlistId, reference) {
      const slide = referencedSlide(playlists, playlistId, reference);
      if (!slide) return;
      // An empty title counts as none and gives way to the file's name.
      playlists.updateSlideMeta(slide.id, {
        availabilityStatus: 'media_expired',
        customTitle: slide.customTitle || textOrNull(reference.filename),
      });
    },
  };
}
