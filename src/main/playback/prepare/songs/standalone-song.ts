/*
 * Builds in memory the row that the loader would otherwise read from the database, so that a song
 * outside a playlist passes through the same preparation. The content is written into the slot
 * because preparation reads it back from there; the file's columns stay null, as the song source
 * finds the package by the content.
 */
import { DOCUMENT_VERSION } from '../../../../shared/slides/document';
import { normalise } from '../../../../shared/slides/normalise';
import { type SongContentToWrite, write } from '../../../../shared/songs/slide/song-slot';
import type { StoredSlide } from '../stored/slide-input';

/** The row that a song slide would have: nothing but its song, which brings its own file. */
export function standaloneSongRow(content: SongContentToWrite, slideId: string): StoredSlide {
  return {
    id: slideId,
    groupId: null,
    serviceRole: null,
    customTitle: null,
    presenterNotes: null,
    availabilityStatus: 'available',
    layers: normalise({ v: DOCUMENT_VERSION, song: write(content) }),
    productId: null,
    productTitle: null,
    variantTitle: null,
    fileTitle: null,
    fileStatus: null,
    extension: null,
    mediaType: null,
    resolution: null,
    localPath: null,
    contentHash: null,
    previewImagePath: null,
    thumbnailPath: null,
    accessType: null,
    serveId: null,
    reportPlayback: null,
    durationSeconds: null,
    stockKey: null,
  };
}
