/*
 * Builds the inputs of slide preparation for tests: a stored slide, a named file, and the
 * surroundings that answer for files and songs. The builders spread a test's changes last, so a
 * given field wins over its default. Slide and file draw on one shared set of empty file fields.
 */
import type { NamedFile } from '../prepare/files';
import type { Preparation, PrepareSlideInput, StoredSlide } from '../prepare/stored/slide-input';

/** A stored slide that plays nothing, but for what a test changes. */
function storedSlide(changes: Partial<StoredSlide> = {}): StoredSlide {
  return {
    id: 'slide-1',
    groupId: null,
    serviceRole: null,
    customTitle: null,
    presenterNotes: null,
    availabilityStatus: 'available',
    layers: {},
    fileTitle: null,
    fileStatus: null,
    previewImagePath: null,
    thumbnailPath: null,
    ...noFile,
    ...changes,
  };
}

/** The only slide of its playlist, followed by a cut. */
export function onlySlide(changes: Partial<StoredSlide> = {}): PrepareSlideInput {
  return { slide: storedSlide(changes), index: 0, transition: null, childCount: 0 };
}

export function namedFile(changes: Partial<NamedFile> = {}): NamedFile {
  return {
    ...noFile,
    fileId: 'file-1',
    filename: null,
    customTitle: null,
    previewImagePath: null,
    thumbnailPath: null,
    status: 'completed',
    ...changes,
  };
}

/** A computer without songs and without a licence, which holds these files. */
export function preparation(changes: Partial<Preparation> = {}, files: readonly NamedFile[] = []): Preparation {
  return {
    // The first match wins, so two files left with the default id hide one another: give each its
    // own fileId. An id that isn't held gives null.
    fileOf: (fileId) => files.find((file) => file.fileId === fileId) ?? null,
    keptCopy: () => null,
    songFor: () => null,
    licenceLine: null,
    creditsLogo: null,
    lyrics: { linesPerPage: 4, chords: 'off', musiciansView: 'pages' },
    songDownloads: null,
    lyricSpelling: null,
    ...changes,
  };
}

/**
 * Stands below the builders that spread it, which works because they read it only when called.
 * Calling one while this module is still loading, above this line, would throw.
 */
const noFile = {
  productId: null,
  productTitle: null,
  variantTitle: null,
  extension: null,
  mediaType: null,
  resolution: null,
  localPath: null,
  contentHash: null,
  accessType: null,
  serveId: null,
  reportPlayback: null,
  durationSeconds: null,
  stockKey: null,
} as const;
